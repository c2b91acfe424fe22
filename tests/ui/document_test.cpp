/*
 * Checks that documents keep their content in the XML and the binary form, and that bad input
 * gives null instead of a broken layer. Most tests read a document, write it again and compare
 * texts, bytes or single properties. Others cut or alter bytes, nest too deeply, repeat custom ids
 * or let documents host each other. Those about hosting need real files, which must be written
 * before the document that names them is opened.
 */
#include "base/bytes.h"
#include "data/text_l10n.h"
#include "document_stage.h"
#include "ui/control_classes.h"
#include "ui/controls/color_panel.h"
#include "ui/controls/group.h"
#include "ui/controls/skinable.h"
#include "ui/core/ui_value.h"

namespace {

// Every field of the common body away from its default, and a layer inside the layer.
const std::string SAMPLE = uiDocument(
    "customid='root' width='300' height='150'",
    "<Component type='GROUP' customid='box' width='100' height='49' tx='-3.5' ty='8' sx='2' sy='0.5' visible='false'"
    "  color='0.5,0,0,0,0,1,0,0,0,0,1,0,0,0,0,1,0.25,0,0,0' inputenable='false' inputchildren='false' flip_h='true'"
    "  flip_v='true' pivot_x='0.335' pivot_y='0.5' align_h='center' align_v='bottom' padding_left='1' padding_top='2'"
    "  padding_right='3' padding_bottom='4' padding_center='-5' padding_middle='6'"
    "  clip_left='1' clip_top='2' clip_right='30' clip_bottom='40'>"
    "  <Component type='COLORPANEL' customid='dot' fill_color='4278190335'/></Component>"
    "<Component type='LAYER'><header><magiccode>KUI</magiccode><version>1.0.0</version></header>"
    "  <body><Component customid='inner'><Component type='GROUP' customid='box'/></Component></body></Component>");

using DocumentTest = DocumentStage;

TEST_F(DocumentTest, TheBinaryFormIsAsStoredFilesHaveIt) {
  kv_ByteWriter out;
  // Writes the fields that every control shares, in stored order: for the layer the defaults, for
  // the box the values from the XML below.
  const auto body = [&](std::string_view customId, bool isBox) {
    out.text(customId);
    // The vertical place follows from the bottom alignment: 100 for the parent, less 4 of padding
    // and 40 of height, gives a top of 56, and the pivot at half the height adds 20, so 76.
    out.f32(isBox ? -32 : 0), out.f32(isBox ? 76 : 0);  // reading has aligned it
    out.i32(100), out.i32(isBox ? 40 : 100);
    out.f32(isBox ? 2 : 1), out.f32(1);
    // Four rows of four with ones on the diagonal, at 0, 5, 10 and 15, then four offsets of zero:
    // a colour matrix that changes nothing.
    for (int i = 0; i < 20; ++i) out.f64(i < 16 && i % 5 == 0);
    // The order is visible, input enabled, input for children, flip_h, flip_v.
    for (const bool flag : {true, !isBox, true, false, isBox}) out.flag(flag);
    for (const int number : {32, 4, 1, 2, 3, 4, -5, 6}) out.i32(isBox ? number : 0);
    out.flag(false), out.flag(isBox);
    // Written just when the flag before it is set. These are the four edges, not a size; once
    // read, the rectangle is 29 wide and 38 high.
    if (isBox) out.f32(1), out.f32(2), out.f32(30), out.f32(40);
    out.f32(isBox ? 0.25 : 0), out.f32(isBox ? 0.5 : 0);
  };
  // The length is given because the text holds zero bytes, at the first of which a plain string
  // constructor would stop.
  out.bytes = std::string("IUK\0\1\0\2\0", 8);
  body("", false), out.i16(1);
  // The parent writes the type number, here 3, ahead of the record. The component without a type
  // inside this leaf is passed over, while under a group it would make reading fail.
  out.i16(3), body("dot", true), out.u32(0xFF0000FF), out.i16(0);  // a leaf: no count of children
  // The closing counts differ in width: states in 16 bits, data and event forms in 32, animations
  // and play infos in 16.
  out.i16(0), out.i32(0), out.i32(0), out.i16(0), out.i16(0);

  const auto layer = read(
      uiDocument("",
                 "<Component type='COLORPANEL' customid='dot' tx='-3.5' ty='8' height='40' sx='2' inputenable='false'"
                 " flip_v='true' align_h='center' align_v='bottom' padding_left='1' padding_top='2' padding_right='3'"
                 " padding_bottom='4' padding_center='-5' padding_middle='6' clip_left='1' clip_top='2' clip_right='30'"
                 " clip_bottom='40' pivot_x='0.25' pivot_y='0.5' fill_color='4278190335'><Component/></Component>"));
  EXPECT_EQ(binary(layer), out.bytes);
}

TEST_F(DocumentTest, ATreeReadsBackAlikeAfterManySavesInBothForms) {
  auto layer = read(SAMPLE);
  const std::string firstXml = xml(layer), firstBinary = binary(layer);
  // Each round goes through both forms, so a value that drifts a little at each save would show
  // after four.
  for (int save = 0; save < 4; ++save) layer = read(xml(read(binary(layer))));
  EXPECT_EQ(xml(layer), firstXml);
  EXPECT_EQ(binary(layer), firstBinary);

  // The pivot is turned into whole pixels by rounding down: -0.335 * 100 is -33.5 and gives -34,
  // and -0.5 * 49 is -24.5 and gives -25.
  EXPECT_EQ(first(layer).GetLocalBound(), (kv_Rectangle{-34, -25, 100, 49}));
  EXPECT_EQ(first(layer).scissorClipping, (kv_Rectangle{1, 2, 29, 38}));
  // The first of the four offsets, the seventeenth number of the colour attribute.
  EXPECT_EQ(first(layer).LocalColor().OR(), 0.25);
  EXPECT_EQ(layer->FindCustomId<kv_ColorPanel>("dot")->fillColor, 0xFF0000FF);
}

TEST_F(DocumentTest, EveryClassReadsBackAlikeAndFailsWhenItIsCut) {
  for (const auto& [type, controlClass] : kv_StandardControlClasses()) {
    SCOPED_TRACE(kv_EControlType::toString(type));
    auto layer = kv_ControlFactory::Create<kv_CoreLayerUI>();
    layer->AddChild(kv_ControlFactory::CreateEmpty(type, nullptr, 3, 4, 50, 60));
    layer = read(binary(layer));  // reading initialises, which may fill in defaults
    ASSERT_TRUE(layer);
    const std::string file = binary(layer);
    for (int save = 0; save < 3; ++save) layer = read(xml(read(binary(layer))));
    EXPECT_EQ(binary(layer), file);
    // Even a file that lacks just its last byte must fail, since its closing counts are required.
    for (std::size_t length = 0; length < file.size(); ++length) ASSERT_FALSE(read(file.substr(0, length))) << length;
  }
}

TEST_F(DocumentTest, EveryPivotSurvivesASave) {
  const auto layer = kv_ControlFactory::Create<kv_CoreLayerUI>();
  for (const int width : {49, 100, 1136}) {
    layer->setWidth(width);
    // Runs from beyond one edge to beyond the other. The step is 1 for the small widths and 6 for
    // 1136, to keep the number of saves low.
    for (int offset = -width - 3; offset < 4; offset += width / 200 + 1) {
      // Puts the pivot in the middle of a pixel, so that rounding down gives the offset again and
      // the loss of precision in storing cannot tip it into the next one.
      layer->setPivot_x(-(offset + 0.5) / width);
      ASSERT_EQ(read(binary(layer))->GetLocalBound().x, offset) << width;
      ASSERT_EQ(read(xml(layer))->GetLocalBound().x, offset) << width;
    }
  }
}

TEST_F(DocumentTest, EachAttributeHasItsOwnRule) {
  // Flags are compared exactly, each with one word: visible needs true, while inputchildren is off
  // just for false, so True hides and False does not disable. Alignment ignores case and gives -1
  // for an unknown word. Numbers lose their fraction towards zero, -2.9 becoming -2. The property
  // name can differ from the attribute, as scale_x does from sx.
  const struct {
    const char *attributes, *property, *value;
  } cases[] = {{"visible='True'", "visible", "false"},     {"inputchildren='False'", "inputchildren", "true"},
               {"inputenable=''", "inputenable", "false"}, {"align_h='LeFt'", "align_h", "64"},
               {"align_h='leftish'", "align_h", "-1"},     {"width='wide'", "width", "0"},
               {"width='-1'", "width", "16777216"},        {"padding_top='-2.9'", "padding_top", "-2"},
               {"color=''", "LocalColor.MA", "1"},         {"", "scale_x", "1"}};
  for (const auto& [attributes, property, value] : cases)
    EXPECT_EQ(read(uiDocument(attributes))->getProperty(property).text(), value) << attributes;
  // A clip needs all four edges; with three there is none.
  EXPECT_FALSE(read(uiDocument("clip_left='1' clip_top='2' clip_right='3'"))->scissorClipping);
}

TEST_F(DocumentTest, ANestedLayerHasItsOwnCustomIdsAndVersion) {
  const auto layer = read(SAMPLE);
  auto& inner = dynamic_cast<kv_CoreLayerUI&>(*layer->Children().at(1));
  // Both layers hold a box, and each finds its own. The inner layer is found by its id from within
  // itself, not from the outer layer.
  EXPECT_EQ(layer->FindCustomId("box"), &first(layer));
  EXPECT_EQ(inner.FindCustomId("box"), inner.Children().at(0).get());
  EXPECT_EQ(inner.FindCustomId("inner"), &inner);
  EXPECT_FALSE(layer->FindCustomId("inner") || layer->FindCustomId(""));
  // A control has the version of the document it was read from, so one tree can mix versions.
  EXPECT_EQ(inner.FindCustomId("box")->DocumentVer(), kv_CoreControl::VER_1_0_0);
  EXPECT_EQ(first(layer).DocumentVer(), kv_CoreControl::VER_2_0_1);
}

TEST_F(DocumentTest, TheFirstControlKeepsACustomId) {
  const auto layer =
      read(uiDocument("", "<Component type='GROUP' customid='x'/><Component type='GROUP' customid='x'/>"));
  EXPECT_EQ(layer->FindCustomId("x"), &first(layer));
  EXPECT_EQ(layer->SearchCustomIDBy(first(layer).GetID()), "x");
  // The second control stays in the tree, but its id leads nowhere.
  EXPECT_EQ(layer->SearchCustomIDBy(layer->Children().at(1)->GetID()), "");
  // The forms differ here: XML writes the id that the control carries, whereas binary leaves out
  // the duplicate.
  EXPECT_EQ(read(xml(layer))->Children().at(1)->GetCustomID(), "x");
  EXPECT_EQ(read(binary(layer))->Children().at(1)->GetCustomID(), "");
  first(layer).dispose();
  // The id is not handed on to the second control when its holder goes.
  EXPECT_FALSE(layer->FindCustomId("x"));
}

TEST_F(DocumentTest, XmlMayLackPartsButNotItsMagicOrAKnownType) {
  const std::string header = "<header><magiccode>KUI</magiccode></header>";
  // Neither the name of the root nor a body is needed; components may stand right under the root.
  EXPECT_EQ(read("<any width='5'>" + header + "<Component type='GROUP'/></any>")->Children().size(), 1u);
  EXPECT_EQ(read("<kv>" + header + "<body/></kv>")->width(), 100);
  EXPECT_FALSE(read("<kv><header><magiccode>KUX</magiccode></header><body/></kv>"));
  EXPECT_FALSE(read("<kv><body/></kv>"));
  // One bad child inside a group fails the whole document. Type names are matched with case, and a
  // nested layer needs a header with its own magic.
  for (const std::string child : {"", "type='group'", "type='SLIDER'", "type='LAYER'"})
    EXPECT_FALSE(read(uiDocument("", "<Component type='GROUP'><Component " + child + "/></Component>"))) << child;

  const auto stray = kv_ControlFactory::Create<kv_Group>();
  stray->SetCustomID("stray");
  // Registering works through the layer that is being read at the moment. The failed reads above
  // must have reset it too, or the stray control would land in a dead layer.
  EXPECT_FALSE(kv_ControlFactory::RegisterCustomID(stray.get())) << "no layer is being read any more";
}

TEST_F(DocumentTest, ACutOrDamagedFileFailsCleanly) {
  const std::string file = binary(read(SAMPLE));
  for (std::size_t length = 0; length < file.size(); ++length) ASSERT_FALSE(read(file.substr(0, length))) << length;

  // An empty layer ends in its counts: children, states, data forms, event forms, animations, play infos.
  const std::string empty = binary(read(uiDocument("")));
  // The counts take 2, 2, 4, 4, 2 and 2 bytes, 16 in all, so these are the distances of their high
  // bytes from the end.
  for (const std::size_t highByte : {15, 13, 9, 5, 3, 1})
    for (const char value : {'\x7F', '\x80'}) {
      std::string damaged = empty;
      // 7F in the high byte makes a count huge and 80 makes it negative; both must be refused.
      damaged[damaged.size() - highByte] = value;
      EXPECT_FALSE(read(damaged)) << highByte;
    }

  // Whatever reads is shown: the sanitizers watch.
  for (std::size_t place = 0; place < file.size(); ++place)
    for (const char value : {'\x7F', '\xFF'}) {
      std::string damaged = file;
      damaged[place] = value;
      const auto layer = read(damaged);
      // Damage may hit a harmless value such as a colour, so both outcomes are allowed here.
      if (!layer) continue;
      layer->ValidateNow();
      layer->Render(*engine->Renderer());
      layer->OnMouseDown({50, 50}, engine->InputDevice()->Mouse());
      layer->dispose();
    }
  misses->take();
}

TEST_F(DocumentTest, NestingHasAnEnd) {
  const auto nested = [](int depth) {
    std::string open, close;
    while (--depth > 0) open += "<Component type='GROUP'>", close += "</Component>";
    return uiDocument("", open + close);
  };
  EXPECT_TRUE(read(nested(64)));
  EXPECT_FALSE(read(nested(65)));
  EXPECT_FALSE(read(nested(20000)));
}

TEST_F(DocumentTest, ASkinableHostsADocumentOfEitherFormAndTakesItsSize) {
  write("small.ui.xml", uiDocument("width='20' height='10'", "<Component type='GROUP' customid='part'/>"));
  write("large.ui", binary(read(SAMPLE)));
  const auto layer = open(uiDocument("width='400'",
                                     "<Component type='SKINABLE' customid='skin' align_h='right' "
                                     "skinres='small.ui.xml'/>"));
  kv_Skinable& skin = *layer->FindCustomId<kv_Skinable>("skin");
  // Held by reference so that it can still be asked whether it is gone after the skin has changed.
  const kv_Ref before = skin.Content();
  // The layer is 400 wide and the skin takes the 20 of its document, so aligned right it stands at
  // 380. With the sample, 300 wide, it moves to 100.
  EXPECT_EQ(skin.local_x(), 380);
  EXPECT_TRUE(before->FindCustomId("part") && !layer->FindCustomId("part"));
  // The hosted document is loaded anew from its name. Were it also saved as a child, there would
  // be two.
  EXPECT_EQ(read(binary(layer))->FindCustomId<kv_Skinable>("skin")->Children().size(), 1u);

  skin.setProperty("skinres", "large.ui");
  EXPECT_TRUE(before->IsGone());
  EXPECT_TRUE(skin.Content()->IsActivated());
  EXPECT_EQ(skin.local_x(), 100);

  skin.setSkinres("None");
  skin.setSkinres("lost.ui.xml");
  EXPECT_TRUE(skin.Children().empty());
  // Losing its content does not give the skin its former size back.
  EXPECT_EQ(skin.width(), 300);
  EXPECT_EQ(misses->take(), "file:lost.ui.xml");
}

TEST_F(DocumentTest, ADocumentCannotHostItself) {
  write("a.ui.xml", uiDocument("", "<Component type='SKINABLE' customid='skin' skinres='b.ui.xml'/>"));
  // Names the first document in another case; this must not lead into an endless chain either.
  write("b.ui.xml", uiDocument("", "<Component type='SKINABLE' customid='skin' skinres='A.ui.xml'/>"));
  const auto a = ui->CreateUI_Immediately("a.ui.xml", nullptr, UILayerGroup::TOP);
  const kv_CoreLayerUI* b = a->FindCustomId<kv_Skinable>("skin")->Content();
  EXPECT_FALSE(b->FindCustomId<kv_Skinable>("skin")->Content());
  EXPECT_EQ(misses->take(), "file:A.ui.xml");
}

TEST_F(DocumentTest, DocumentsThatHostEachOtherManyTimesHaveAnEnd) {
  std::string tenfold;
  // Starts at the innermost level, so that each file can name the one written just before it ten
  // times.
  for (int level = 6; level-- > 0;) {
    write("level" + std::to_string(level) + ".ui.xml", uiDocument("", tenfold));
    tenfold.clear();
    for (int i = 0; i < 10; ++i)
      tenfold += "<Component type='SKINABLE' skinres='level" + std::to_string(level) + ".ui.xml'/>";
  }
  const std::function<int(const kv_CoreControl&)> count = [&](const kv_CoreControl& control) {
    int all = 1;
    for (const auto& child : control.Children()) all += count(*child);
    return all;
  };
  // Followed to the end, this would be 111,111 layers and 111,110 skins, so the limit must have
  // stopped the loading long before.
  EXPECT_LT(count(*ui->CreateUI_Immediately("level0.ui.xml", nullptr, UILayerGroup::TOP)), 25'000);
  misses->take();
}

TEST_F(DocumentTest, ATextWithoutARowIsAMiss) {
  // The ids 0 and -1 give no miss; of the three, just 77 does.
  for (const int id : {0, -1, 77}) kv_TextL10N::INST().Get(std::uint32_t(id));
  EXPECT_EQ(misses->take(), "text:77");
}

}  // namespace
