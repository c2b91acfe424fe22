/*
 * Checks the stored form of each control class, with a sample that moves its fields away from
 * their defaults. The sample is saved and read in turns, its saved XML is compared with the
 * source, and the binary records are cut, damaged or matched against bytes written by hand.
 * Controls made from damaged bytes are put on the screen of the fixture, drawn, pressed and
 * disposed, so that faults show in use as well as in reading.
 */
#include <map>

#include "base/bytes.h"
#include "control_stage.h"
#include "platform/real_work.h"
#include "ui/documents/ui_document.h"

namespace {

// One of each class, with every field that documents hold of it away from its default. A new class adds its own.
const std::string EVERY_CONTROL = uiDocument("", R"(
  <Component type='GROUP' customid='group'><Component type='COLORPANEL' fill_color='4278190335'/></Component>
  <Component type='SLICE9PANEL' itemplate='2' static='false'/>
  <Component type='IMAGE' imat='3' boundfit='true'/>
  <Component type='IMAGELOADABLE' image='dot.png' boundfit='true' keepratio='true' cropratio='true'/>
  <Component type='TEXTUREMASK' image='dot.png' keepratio='true'/>
  <Component type='ICON' category='SKILL' index='70000' boundfit='true'/>
  <Component type='LABEL' customid='label'><textformat fontalias='subfont01' size='21' color='255' align='left'/></Component>
  <Component type='TEXT_INPUT' customid='input'/>
  <Component type='SKINABLE' skinres='skin.ui.xml'/>
  <Component type='BUTTON' customid='button' width='60'>
    <State type='normal' width='61'><Component type='IMAGE' customid='face' imat='1'/></State>
    <State type='over' width='62'/>
    <State type='hit' ty='2'><Component type='BUTTON' customid='inner'/></State>
    <State type='disable' visible='false'/>
  </Component>
  <Component type='SIMPLE_BUTTON' width='61' pivot_x='0' btn_panel='1' btn_image='2' text_id='5' font_size='14'
             font_color='4294967295' font_letterspacing='-1' text_padding_center='-2' text_padding_middle='3'
             hit_sound_id='131073' filter_color='70000'/>
  <Component type='TAB_NAVIGATOR' width='300' header_height='30' header_padding='-4' body_padding='6' bg_panel='1'
             body_panel='2' tab_panel='3' tab_sel_panel='4' header_font_size='15' header_font_color='16711680'
             header_filter_color='70001' header_font_letterspacing='-2' header_text_padding_center='7'
             header_text_padding_middle='8'>
    <content customid='first' tabtid='5' tabsize='80'><Component type='IMAGE' imat='2'/></content>
    <content customid='second' tabtid='6' tabsize='90'><Component type='GROUP' customid='deep'/></content>
  </Component>
  <Component type='SCROLLER' clipcontent='false' elasticitem='true'><Component type='GROUP'/></Component>
  <Component type='LIST' clipcontent='false' elasticitem='true' layout_h='false' layout_v='true' scrollpolicy_h='off'
             scrollpolicy_v='on' multiline='true' itemgab='-4' linegab='6' default_selection='false'
             itemrenderer='skin.ui.xml' direct_input='false' arrow_top='true' arrow_bottom='false' arrow_left='true'
             arrow_right='true'/>
  <Component type='UI_ENTITY' customid='figure'/>)");

struct EveryControl : ControlStage {
  // The sample names both files, so they must exist before any test makes a layer from it.
  EveryControl() { write("skin.ui.xml", uiDocument("")), paint("dot.png", "r"), ResourceStage::loaded(); }

  // The record of one control without its type number, which the parent writes.
  static std::string bytesOf(kv_CoreControl& control) {
    kv_ByteWriter out;
    return control.SerializeBinarys(out), out.bytes;
  }

  // Whether the bytes read as a control of that type. Whatever reads is shown and pressed: the sanitizers watch.
  bool readsAs(int type, std::string_view bytes) {
    // The type is given apart from the bytes, so a record can also be read as another class. Bytes
    // left over at the end are not an error.
    const auto control = kv_ControlFactory::CreateEmpty(type);
    kv_ByteReader in(bytes);
    const bool isRead = control->DeserializeBinarys(in, kv_CoreControl::CurrentVersion);
    if (isRead) {
      control->Initialize();
      screen->AddChild(control);
      screen->ValidateNow();
      screen->Render(*engine->Renderer(), ui->RendererArgs());
      screen->OnMouseDown({20, 20}, engine->InputDevice()->Mouse());
      engine->Renderer()->ClearScreen();
    }
    // Done for failed controls too, so that the screen is empty again for the next of the many
    // calls.
    control->dispose();
    return isRead;
  }

  // Every attribute of the source stands in the same place of what was saved.
  static void expectKept(const pugi::xml_node& source, const pugi::xml_node& saved) {
    for (const pugi::xml_attribute& attribute : source.attributes())
      EXPECT_STREQ(saved.attribute(attribute.name()).value(), attribute.value())
          << source.attribute("type").value() << ' ' << attribute.name();
    // Remembers the last saved element of each name, so that the second State of the source is
    // matched with the second one saved, whatever elements of other names lie between. A missing
    // element has empty attribute values and fails the comparison.
    std::map<std::string, pugi::xml_node> last;
    for (const pugi::xml_node& part : source.children()) {
      pugi::xml_node& twin = last[part.name()];
      twin = twin ? twin.next_sibling(part.name()) : saved.child(part.name());
      expectKept(part, twin);
    }
  }
};

TEST_F(EveryControl, ReadsBackAlikeFromBothFormsAfterManySaves) {
  auto layer = make(EVERY_CONTROL);
  const std::string firstXml = kv_UIDocument::toXml(*layer), firstBinary = kv_UIDocument::toBinary(*layer);
  for (int save = 0; save < 3; ++save) layer = make(kv_UIDocument::toXml(*make(kv_UIDocument::toBinary(*layer))));
  EXPECT_EQ(kv_UIDocument::toXml(*layer), firstXml);
  EXPECT_EQ(kv_UIDocument::toBinary(*layer), firstBinary);

  // Repeated saves cannot reveal a field that is dropped at the first reading, since all later
  // copies would lack it alike. Hence the comparison with the source itself.
  pugi::xml_document source, saved;
  source.load_string(EVERY_CONTROL.c_str()), saved.load_string(firstXml.c_str());
  expectKept(source, saved);
}

// Record by record, since a damage leaves those before it whole. DocumentTest damages what stands around them.
TEST_F(EveryControl, FailsCleanlyWhenCutOrDamaged) {
  const auto layer = make(EVERY_CONTROL);
  const std::string file = kv_UIDocument::toBinary(*layer);
  // The sample stays alive in the local layer, while the screen becomes an empty one to try the
  // controls on.
  screen = make(uiDocument(""));
  kv_ByteWriter color;
  // The bytes of an unchanged colour matrix, searched for below in order to skip it.
  kv_ColorMatrix().SerializeBinarys(color);
  for (const auto& control : layer->Children()) {
    const int type = control->GetType();
    SCOPED_TRACE(kv_EControlType::toString(type));
    const std::string record = bytesOf(*control);
    // The whole record must read, or the failures of the cut ones would prove nothing.
    ASSERT_TRUE(readsAs(type, record));
    for (std::size_t place = 0; place < record.size(); ++place) {
      // Colours are most of a record, and have their own test.
      if (std::string_view(record).substr(place).starts_with(color.bytes)) place += color.bytes.size() - 1;
      ASSERT_FALSE(readsAs(type, record.substr(0, place))) << place;
      std::string damaged = record + file;  // a count that has grown finds bytes to read
      damaged[place] = place % 2 ? '\x7F' : '\xFF';
      // The result is ignored, since a damaged value may still be readable; what counts is getting
      // through.
      readsAs(type, damaged);
    }
    for (const auto& other : layer->Children()) readsAs(other->GetType(), record + file);  // a damaged type
  }
  turnsUntil([] { return !platform::RealWork::isUnderWay(); });  // the pictures that the masks have asked for
  misses->take();
}

TEST_F(EveryControl, TheOwnFieldsOfButtonsTabsAndListsAreAsStoredFilesHaveThem) {
  const auto layer = make(EVERY_CONTROL);
  kv_ByteWriter simple, tabs;
  // Widths matter as much as order: panel, image and text id take 32 bits, the font size 16. The
  // comparison is with the end of the record, as the shared fields come first.
  simple.i32(1), simple.i32(2), simple.i32(5), simple.i16(14), simple.u32(0xFFFFFFFF);
  simple.i16(-1), simple.i16(-2), simple.i16(3), simple.i32(131073), simple.u32(70000);
  EXPECT_TRUE(bytesOf(*layer->Children().at(10)).ends_with(simple.bytes));

  for (const short number : {30, -4, 6, 1, 2, 3, 4, 15}) tabs.i16(number);
  tabs.i32(16711680), tabs.i32(70001);
  // The last number, 2, is the count of tabs, and their records follow without type numbers.
  for (const short number : {-2, 7, 8, 2}) tabs.i16(number);
  tabs.bytes += bytesOf(*layer->FindCustomId("first")) + bytesOf(*layer->FindCustomId("second"));
  EXPECT_TRUE(bytesOf(*layer->Children().at(11)).ends_with(tabs.bytes));

  kv_ByteWriter list;
  // Clipping, elasticity, then the horizontal and the vertical layout.
  for (const bool flag : {false, true, false, true}) list.flag(flag);
  list.text("off"), list.text("on"), list.flag(true), list.i32(-4), list.i32(6), list.flag(false);
  list.text("skin.ui.xml");
  // Direct input, then the arrows at top, bottom, left and right.
  for (const bool flag : {false, true, false, true, true}) list.flag(flag);
  list.i16(0);  // no tweeners, and no count of children
  EXPECT_TRUE(bytesOf(*layer->Children().at(13)).ends_with(list.bytes));

  const kv_Ref button = layer->FindCustomId("button");
  std::string looks;
  for (const auto& look : button->Children()) looks += bytesOf(*look);
  // The over state has no children, so without its two counts of 2 bytes the shared fields remain.
  // In the button the four states follow these at once, with no count and no types.
  const std::size_t body = bytesOf(*button->Children().at(1)).size() - 4;  // an empty group has two counts more
  EXPECT_EQ(bytesOf(*button).substr(body), looks);
}

}  // namespace
