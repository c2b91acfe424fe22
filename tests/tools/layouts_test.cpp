/*
 * Forges layout sources with the sample's skin, loads the result through the control factory as a
 * layer, and checks places, input, data, animations and materials of its controls. The usual path
 * is make(), which wraps the content in one piece, forges it without a fault and reads it back;
 * tests with several pieces call forge() and read() themselves. boxes() turns a layer into one
 * line of text, so that a whole arrangement is compared at once. Other tests compare the text of
 * the faults that forge() returns.
 */
#include <fmt/format.h>
#include <gtest/gtest.h>

#include <pugixml.hpp>

#include "base/events/event_helper.h"
#include "forge/format.h"
#include "forge/io.h"
#include "fresh_folder.h"
#include "ui/animation/animator.h"
#include "ui/controls/image_material.h"
#include "ui/controls/slice_panel.h"
#include "ui/core/control_factory.h"
#include "ui/documents/data_forms.h"
#include "ui/screens/layer_ui.h"
#include "ui/text/text_label.h"

namespace {

// Layouts in the sample's skin, forged and then read as the client reads them.
class ForgedLayouts : public testing::Test {
 protected:
  // The layers are disposed of first and waiting events flushed after that, while the references
  // in layers still keep the controls alive; the members go once this body has ended.
  ~ForgedLayouts() override {
    for (const auto& layer : layers) layer->dispose();
    qd_EventHelper::ForceFlush();
  }

  // Gives the faults, with the file's name for its path.
  std::string forge(const std::string& documents) const {
    writeOrThrow(path("source/a.layout.xml"), "<layouts>" + documents + "</layouts>");
    platform::copyFile("sample/asset/layouts/skin.xml", path("source/skin.xml"));
    try {
      forgeLayouts(std::vector{path("source")}, folder.path());
    } catch (const std::runtime_error& error) {
      std::string text = error.what();
      // The text may hold several faults, so the folder is removed wherever it occurs, which
      // leaves beginnings such as "a.layout.xml:1: ".
      for (std::size_t at; (at = text.find(path("source/"))) != text.npos;) text.erase(at, path("source/").size());
      return text;
    }
    return "";
  }

  // The returned reference stays good until the test ends, even when the vector grows, because
  // layers holds a counted reference to the control.
  kv_CoreLayerUI& read(const std::string& file) {
    auto& layer = *layers.emplace_back(kv_ControlFactory::Create<kv_CoreLayerUI>());
    EXPECT_TRUE(layer.DeserializeXMLs(readXmlOrThrow(path("media/ui/bin/" + file + ".ui.xml")).document_element()));
    return layer;
  }
  kv_CoreLayerUI& make(const std::string& attributes, const std::string& content) {
    EXPECT_EQ(forge("<piece file='a' " + attributes + ">" + content + "</piece>"), "");
    return read("a");
  }

  // "a 0,0 40x20 b …": the controls with an id, in the layer's space.
  static std::string boxes(const kv_CoreControl& parent, kv_Point origin = {}) {
    std::string text;
    for (const auto& child : parent.Children()) {
      // Offsets add up on the way down, through controls without an id as well. The bound's own x
      // and y are added below, since it need not begin at the control's origin, as with
      // origin='center'.
      const kv_Point at{origin.x + child->local_x(), origin.y + child->local_y()};
      const kv_Rectangle box = child->GetLocalBound();
      if (!child->GetCustomID().empty())
        text += fmt::format("{} {},{} {}x{} ", child->GetCustomID(), at.x + box.x, at.y + box.y, box.width, box.height);
      text += boxes(*child, at);
    }
    return text;
  }

  std::string path(const std::string& name) const { return folder.path() + "/" + name; }

  FreshFolder folder;
  std::vector<kv_Ref<kv_CoreLayerUI>> layers;
};

TEST_F(ForgedLayouts, ControlsLieWhereTheRulesSay) {
  // The area is 200 x 100. In the first case the padding leaves 180 x 90; 50 and two gaps of 4 are
  // taken, and the remaining 122 are shared as 61 and 61, so b begins at 10+50+4=64 and c at
  // 64+61+4=129. In the last case a height of 5 within 100 would lie at 47.5, which becomes 47.
  // Its ids show that the inner suffix is added before the outer one, while what comes through the
  // slot keeps its own id.
  const std::pair<const char*, const char*> cases[] = {
      {"<row pad='10,5' gap='4'><stack id='a' size='50,-'/><stack id='b' size='*,20'/><stack id='c' size='*,*'/></row>",
       "a 10,5 50x90 b 64,40 61x20 c 129,5 61x90 "},
      {"<column pad='1,2,3,4'><space/><stack id='a' size='20,10' at='right'/></column>", "a 177,86 20x10 "},
      {"<stack id='a' size='20,10' at='top right' move='6,-6'/><stack id='b'/><stack id='c' at='left' pad='4'/>",
       "a 186,-6 20x10 b 0,0 200x100 c 0,46 8x8 "},
      {"<grid columns='2' gap='2' at='bottom left'><stack repeat='3' from='1' id='a{i}' size='10,20'/></grid>",
       "a1 0,58 10x20 a2 12,58 10x20 a3 0,80 10x20 "},
      {"<stack id='a' size='41,40' origin='center' at='left'><stack id='b' size='10,10' at='top left'/></stack>",
       "a 0,30 41x40 b 0,30 10x10 "},
      {"<stack size='30,40' at='top left'><icon id='a' of='🪙'/></stack><icon id='b' of='🪙'/>",
       "a 0,5 30x30 b 68,18 64x64 "},
      {"<either size='150,50'><button id='a' look='primary'/><button id='b' look='tab'>Hi</button></either>",
       "a 25,25 150x50 b 25,25 150x50 "},
      {"<column><label id='a' like='Hi'/><label id='b' wrap='true'>Three lines of a text that is wrapped at "
       "200</label></column>",
       "a 0,0 200x29 b 0,29 200x79 "},
      {"<row><label id='a' like='Lv99'/><label id='b'>Lv44</label></row>",
       "a 0,35 52x29 b 52,35 52x29 "},  // 4 is the widest digit
      {"<row><label id='a' like='Lv29'/><label id='b'>Lv24</label></row>", "a 0,35 50x29 b 50,35 50x29 "},
      {"<stack id='a' size='20,10' at='left' sx='-1'/>", "a 20,45 20x10 "},  // from its corner to the left
      {"<outer prefix='p_' suffix='_s' w='30'><stack id='given' size='5,5'/></outer>",
       "p_in_1_s 0,45 30x10 given 30,47 5x5 "},
  };
  std::string documents =
      "<block name='outer'><row><inner suffix='_1' w='{w}'/><slot/></row></block>"
      "<block name='inner' h='10'><stack id='in' size='{w},{h}'/></block>";
  // A text that wraps gets its height from its lines, so its piece leaves the height open; the
  // others are 100 high. The pieces are named by their number, by which the second loop finds
  // them.
  for (int i = 0; const auto& [content, expected] : cases)
    documents +=
        fmt::format("<piece file='{}' size='200,{}'>{}</piece>", i++, strstr(content, "wrap") ? "-" : "100", content);
  ASSERT_EQ(forge(documents), "");
  for (int i = 0; const auto& [content, expected] : cases)
    EXPECT_EQ(boxes(read(std::to_string(i++))), expected) << content;
}

TEST_F(ForgedLayouts, EachFaultIsToldWithItsLineInOneRun) {
  // Each case becomes one source line, so its place in this list is the line number expected in
  // its fault. In the second case 200+9+100 make 309 in a piece of 300.
  const std::pair<const char*, const char*> cases[] = {
      {"<label size='40,30'>Far too long</label>", "<label> \"Far too long\" needs a width of"},
      {"<row gap='9'><space size='200,-'/><space size='100,-'/></row>", "<piece> needs a width of 309 and has 300"},
      {"<label size='90,60' wrap='true'>More than two lines of text</label>", "needs a height of"},
      {"<label>One</label><label>Two</label>", "<label> \"Two\" overlaps <label> \"One\""},
      {"<stack look='card'><label text='number'>9</label></stack>", "<label> \"9\" cannot be read on \"card\""},
      {"<button look='tab'/><stack><button look='tab'/></stack>", "<button> overlaps <button>"},
      {"<button look='tab' size='80,47'/>", "is 80 x 47: a finger needs 48"},
      {"<panel look='window' size='43,80'/>", "the corners of \"window\" take 44 x 49"},
      {"<label/>", "has no room for a text"},
      {"<stack id='a'/><stack id='a'/>", "has the id of the one at"},
      {"<button look='tab'><label id='a'>Hi</label></button>", "{state} or {n} in a button"},
      {"<label like='1' data='1'/>", "has data 1, but nothing has data 0"},
      {"<row><button event='0'/><button event='0'/></row>", "has event 0, as has the one at"},
      {"<label like='1' data='0:txt'/>", "has no property txt"},
      {"<labl/>", "<labl> is no element"},
      {"<panel look='wndow'/>", "there is no look \"wndow\". There are: accent"},
      {"<label text='huge'>Hi</label>", "there is no text style \"huge\""},
      {"<icon of='SKILL 999'/>", "there is no icon SKILL 999"},
      {"<icon of='é'/>", "no such glyph"},
      {"<picture image='media/none.png'/>", "which the sample lacks"},
      {"<control type='DIAL'/>", "there is no control type \"DIAL\""},
      {"<picture bondfit='true'/>", "has no attribute bondfit"},
      {"<picture cropratio='yes'/>", "does not understand cropratio=\"yes\""},
      {"<row gab='4'/>", "<row> has no attribute gab"},
      {"<row size='40'/>", "size is \"WIDTH,HEIGHT\""},
      {"<row>Hello</row>", "holds no text"},
      {"<stack id='{name}'/>", "nothing fills {name}"},
      {"<list of='none'/>", "no <piece> has that file"},
      {"<stack play='ACTIVE:fade_in'/>", "needs an id to be animated"},
      {"<stack id='a' play='ACTIVE:pop_in'/>", "needs origin=\"center\""},
      {"<stack id='a' origin='center' play='CLOSE:pulse'/>", "would never end CLOSE"},
      {"<stack id='a' play='INACTIVE:fade_out'/>", "would stay away"},
  };
  std::string documents;
  for (int line = 1; const auto& [content, fault] : cases)
    documents += fmt::format("<piece file='{}' size='300,200'>{}</piece>\n", line++, content);
  const std::string faults = "\n" + forge(documents) + "\n";
  for (int line = 1; const auto& [content, fault] : cases) {
    const std::size_t begin = faults.find(fmt::format("\na.layout.xml:{}: ", line++));
    ASSERT_NE(begin, faults.npos) << content;
    const std::string told = faults.substr(begin, faults.find('\n', begin + 1) - begin);
    EXPECT_NE(told.find(fault), told.npos) << told;
  }
}

TEST_F(ForgedLayouts, AFaultNamesItsCauseAndTheUseOfItsBlock) {
  EXPECT_EQ(forge("<block name='pair'><row size='{width},-'>\n"
                  "  <space size='60,-'/>\n"
                  "  <image id='mark' look='ring'/></row></block>\n"
                  "<piece file='a'><pair width='100'/></piece>"),
            "a.layout.xml:1: <row> needs a width of 156 and has 100\n"
            "  a.layout.xml:2: <space> takes 60\n"
            "  a.layout.xml:3: <image id=\"mark\"> takes 96\n"
            "  in <pair> at a.layout.xml:4");
  // Both pieces lead back to themselves and have to end in a fault instead of unfolding without
  // end.
  EXPECT_NE(forge("<block name='a'><a/></block><piece file='a'><a/></piece>").find("uses itself"), std::string::npos);
  EXPECT_NE(forge("<piece file='a'><list of='a'/></piece>").find("which it lies in"), std::string::npos);
}

TEST_F(ForgedLayouts, OnlyWhatIsMeantToTakesInput) {
  kv_CoreLayerUI& layer = make("", R"(<row>
    <button id='button'/><label id='label' like='1'/><input id='field' like='1'/><icon id='told' input='true'/>
    <either><button id='first'/><stack id='second'><button id='inner'/></stack><row><button id='third'/></row></either>
    <button id='shown_by_code' hidden='true' input='true'/></row>)");
  std::string deaf, hidden;
  for (const char* id : {"button", "label", "field", "told", "first", "second", "inner", "third", "shown_by_code"}) {
    if (!layer.FindCustomId(id)->inputenable) deaf += fmt::format("{} ", id);
    if (!layer.FindCustomId(id)->visible()) hidden += fmt::format("{} ", id);
  }
  // Of an either, only the first child starts out shown. The stack second blocks its button
  // through inputchildren, so inner itself stays enabled; the row hands both settings on to its
  // button, so third is hidden and deaf itself.
  EXPECT_EQ(deaf, "label second third ");
  // shown_by_code is hidden but not deaf, so making it visible is enough to let it take input.
  EXPECT_EQ(hidden, "second third shown_by_code ");
  EXPECT_FALSE(layer.inputenable);
  EXPECT_FALSE(layer.FindCustomId("second")->inputchildren);
}

TEST_F(ForgedLayouts, AButtonIsWhatCodeCountsOnAndFormsKeepWhatTheLayoutSays) {
  kv_CoreLayerUI& layer = make("", R"(<row>
    <icon id='icon' of='🪙' data='5:visible 4'/>
    <button id='button' look='tab' event='0'><row><label id='label_{n}' data='0'>Hello</label></row></button></row>)");
  // The button's children are its states, and in each the panel comes first and the label second.
  // The casts are to references, so another order throws std::bad_cast instead of giving a null
  // pointer.
  const auto& states = layer.FindCustomId("button")->Children();
  const auto face = [&](std::size_t i) {
    return dynamic_cast<kv_Slice9Panel&>(*states[i]->Children()[0]).templateIndex;
  };
  const auto label = [&](std::size_t i) -> auto& { return dynamic_cast<kv_TextLabel&>(*states[i]->Children()[1]); };
  EXPECT_EQ(face(0), face(2));
  EXPECT_NE(face(0), face(3)) << "the open tab";
  EXPECT_EQ(label(3).GetCustomID(), "label_3");
  EXPECT_EQ(label(3).text(), "Hello");
  EXPECT_EQ(label(0).textGraphic().Formats().size(), 3u);
  EXPECT_TRUE(layer.FindCustomId("icon")->visible());
  EXPECT_EQ(layer.FindCustomId("icon")->getProperty("index").number(), 1000);

  // The source gives the label data 0 once, but its copies in states 0 to 3 take items 0 to 3.
  // Items 4 and 5 go to the icon, where 5 is bound to visible and hides it.
  layer.DataFormContainer().setDataFormSource({"a", "b", "c", "d", 7, false});
  EXPECT_EQ(label(0).text() + label(1).text() + label(2).text() + label(3).text(), "abcd");
  EXPECT_FALSE(layer.FindCustomId("icon")->visible());
}

TEST_F(ForgedLayouts, WhatShowsAnotherDocumentTakesItsSize) {
  const std::string row = "<piece file='row' size='50,30'/>";
  ASSERT_EQ(forge(R"(<piece file='a'><column>
    <list id='grid' of='row' columns='3' rows='2' gap='4'/><list id='strip' of='row' across='2' at='left'/>
    <control type='SKINABLE' id='skin' of='row' at='right'/></column></piece>)" +
                  row),
            "");
  // Three columns of 50 and two gaps of 4 make 158; two rows of 30 and one gap make 64. The strip
  // shows two pieces side by side, 100 wide. The column is as wide as its widest child, so the
  // skin at the right begins at 158-50=108.
  EXPECT_EQ(boxes(read("a")), "grid 0,0 158x64 strip 0,64 100x30 skin 108,94 50x30 ");
  EXPECT_TRUE(read("row").inputenable) << "or no tap would select it";
  EXPECT_EQ(forge("<piece file='a'><list of='row' columns='2' size='101,-'/></piece>" + row),
            "a.layout.xml:1: <list> takes its width from its columns, which make 100: leave that size \"-\"");
}

TEST_F(ForgedLayouts, ATabLiesWhereTheNavigatorPutsIt) {
  kv_CoreLayerUI& layer = make("size='400,200'", R"(<tabs>
    <tab id='first' title='One'><stack id='a' size='10,10' at='bottom right'/></tab>
    <tab title='Two'><label id='b' like='1' data='0'/></tab></tabs>)");
  // The page lies 8 from the sides and the bottom and 60 from the top: 400-16=384 and 200-68=132.
  // The label of the second tab is not among the controls, yet the next line can already set its
  // data.
  EXPECT_EQ(boxes(layer), "first 8,60 384x132 a 382,182 10x10 ");
  EXPECT_TRUE(layer.DataFormContainer().SetDataFormProperty(0, "2"));
}

TEST_F(ForgedLayouts, WhatIsLiveFollowsItsParent) {
  kv_CoreLayerUI& layer = make("size='200,100'", R"(<row pad='10' gap='5'>
    <stack id='a' size='20,20' at='top' live='true'/><stack id='b' size='*,*' live='true'/>
    <stack id='c' size='30,20' live='true'/><stack id='d' size='10,20'/></row>)");
  layer.setWidth(300);
  layer.setHeight(140);
  layer.ValidateNow();
  // The layer grew by 100 x 40. b takes all of that, 105 x 80 becoming 205 x 120, and pushes c
  // from 145 to 245. d is not live and stays where it was forged, at 180,40, even though b now
  // lies over it.
  EXPECT_EQ(boxes(layer), "a 10,10 20x20 b 35,10 205x120 c 245,60 30x20 d 180,40 10x20 ");
}

TEST_F(ForgedLayouts, WhatComesInUndoesWhateverWentOut) {
  kv_CoreLayerUI& layer = make("size='200,100' play='ACTIVE:fade_in INACTIVE:pop_out GO:slide_out'", "<stack id='a'/>");
  const std::string atRest = boxes(layer);
  kv_CoreControl& content = *layer.Children()[0];
  for (const char* leaving : {"INACTIVE", "GO"}) {
    ASSERT_TRUE(layer.OnAnimationPlayInfo(leaving));
    layer.Update(0.2);
    EXPECT_FALSE(layer.GetAnimator().IsPlayedAnimation());
    EXPECT_EQ(content.LocalColor().getAlpha(), 0);
    // pop_out changes the scale and slide_out the place, so either will do.
    EXPECT_TRUE(content.scale_x() < 1 || boxes(layer) != atRest);
    ASSERT_TRUE(layer.OnAnimationPlayInfo("ACTIVE"));
    layer.Update(0.2);
    // ACTIVE is a mere fade, yet it must also put back the scale and place that the other
    // animation left changed, or the layer would come back small or shifted.
    EXPECT_EQ(content.LocalColor().getAlpha(), 1);
    EXPECT_EQ(content.scale_x(), 1);
    EXPECT_EQ(boxes(layer), atRest);
  }
}

TEST_F(ForgedLayouts, NumbersThatCodeNamesStayAndTheOthersAreShared) {
  kv_CoreLayerUI& layer = make("", R"(<row><image id='a' look='fire'/><gauge id='b' look='life' size='90,9'/>
    <gauge id='c' look='life' size='90,9'/><gauge id='d' look='life' size='80,9'/>
    <panel id='e' look='buy_one' size='60,60'/></row>)");
  const auto cell = [&](const char* id) { return dynamic_cast<kv_ImageMaterial&>(*layer.FindCustomId(id)).material(); };
  // This look must have its fixed number. The gauges may get any, so they are compared with one
  // another: b and c agree in look and size and share one, while d is narrower.
  EXPECT_EQ(cell("a"), 1326);
  EXPECT_EQ(cell("b"), cell("c"));
  EXPECT_EQ(dynamic_cast<kv_Slice9Panel&>(*layer.FindCustomId("e")).templateIndex, 63);

  const auto file = readXmlOrThrow(path("media/ui/material/common_layout.mat.xml"));
  const auto widthOf = [&](int number) {
    // XPath counts from 1 and the materials from 0, hence the + 1. A missing node or attribute
    // gives 0 in pugixml.
    return file.select_node(fmt::format("//material[{}]", number + 1).c_str()).node().attribute("width").as_int();
  };
  EXPECT_EQ(widthOf(1326), 84);
  // A number with no picture still takes its place in the file, so that those after it don't move
  // up.
  EXPECT_EQ(widthOf(1325), 0);
  EXPECT_EQ(widthOf(cell("d")), 80);
}

}  // namespace
