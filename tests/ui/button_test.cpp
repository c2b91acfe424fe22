/*
 * Drives buttons with a simulated mouse and checks what they show, log and sound like.
 * Button::play() turns a string of one-letter steps into moves, presses and releases on the two
 * buttons that pair() puts up, and mixes the look after each step with the touches and clicks
 * logged on the way. The tests of layout, colour and label read the rendered picture instead. The
 * sound tests use no screen: heardOf() builds one button from XML and calls its mouse handler
 * directly.
 */
#include <fmt/format.h>

#include "control_stage.h"
#include "engine/mouse.h"
#include "support/stages/sound_stage.h"
#include "ui/controls/bitmap_button.h"
#include "ui/core/ui_value.h"
#include "ui/documents/ui_document.h"
#include "ui/screens/state_monitor.h"
#include "ui/text/text_label.h"

namespace {

// Green, yellow, red and blue, each with an empty label.
const std::string LOOKS = [] {
  std::string looks;
  // Only the first pair names its type; the braced ones are converted to it.
  for (const auto& [state, cell] : {std::pair("normal", 2), {"over", 4}, {"hit", 1}, {"disable", 3}})
    looks += fmt::format(
        "<State type='{}'><Component type='IMAGE' imat='{}'/><Component type='LABEL' ty='90'/></State>", state, cell);
  return looks;
}();

struct Button : ControlStage {
  // Logs touches into the same log as the clicks, so that the order of the two can be compared.
  struct Monitor : kv_EventDispatcher {
    explicit Monitor(Log& log) : log(log) {
      addEventListener<&Monitor::onTouch>(kv_EventType_UIEventMonitor::UI_BUTTON_TOUCH, this);
    }
    void onTouch(const kv_Ref<kv_CoreControl>& button) { log.add("touch:" + button->GetCustomID()); }
    Log& log;
  };

  // Member initialisers run before this body, so monitor already exists when it becomes the sink.
  Button() { kv_UIStateMonitor::setSink(monitor.get()), ResourceStage::loaded(); }

  // "a" in the upper left corner and "b" beside it, each 40 by 40.
  kv_CoreControl& pair(const std::string& attributes, const std::string& children = "") {
    // Without children the buttons are placed 20 further right, for callers that pivot at the
    // middle: 20 - 40 / 2 = 0. Either way they cover x 0 to 40 and 100 to 140.
    std::string buttons;
    for (const auto& [name, x] : {std::pair("a", 0), {"b", 100}})
      buttons += fmt::format("<Component customid='{}' tx='{}' width='40' height='40' {}>{}</Component>", name,
                             x + (children.empty() ? 20 : 0), attributes, children);
    const auto group = show("type='GROUP' width='400' inputenable='false'", buttons);
    for (const auto& button : group->Children())
      button->setEvt_click([this](kv_CoreControl& sender) { log->add("click:" + sender.GetCustomID()); });
    return *group->Children().at(0);
  }

  // Moves, presses and releases over a, b or nothing; "-" and "+" disable and enable a. After each the look is noted.
  template <class Look>
  std::string play(kv_CoreControl& a, std::string_view gesture, Look look) {
    // At 300 the mouse is over neither button, so no gesture starts where the one before it ended.
    double x = 300;
    move(x, 10), log->take();
    for (const char step : gesture) {
      if (step == 'a' || step == 'b' || step == '.') move(x = step == 'a' ? 10 : step == 'b' ? 110 : 60, 10);
      else if (step == 'v') press(x, 10);
      else if (step == '^') release(x, 10);
      else a.SetEnable(step == '+');
      // Handlers log during the step, so touches and clicks stand before the look that follows
      // them.
      log->add(look());
    }
    return log->take();
  }

  kv_Ref<Monitor> monitor = kv_Make<Monitor>(*log);
};

TEST_F(Button, ABitmapButtonShowsOneLookAndTellsOfItsTouchBeforeItsClick) {
  // Hovering keeps the green look; yellow never shows. In "av.a^" leaving turns red back to green
  // and returning does not bring red back, yet the release over a still clicks. In "av^bva^" the
  // second press began on b, so its release over a clicks neither.
  const std::pair<const char*, const char*> cases[] = {
      {"av^", "g r touch:a click:a g"},
      {"av.^", "g r g g"},
      {"av.a^", "g r g g touch:a click:a g"},
      {".va^", "g g g g"},
      {"av^bva^", "g r touch:a click:a g g g g g"},
      {"av-^+", "g r b b g"},
      {"-av^.", "b b b b b"},
  };
  for (const auto& [gesture, expected] : cases)
    EXPECT_EQ(play(pair("type='BUTTON'", LOOKS), gesture, [&] { return spotsNow(); }), expected) << gesture;
}

TEST_F(Button, ASimpleButtonGoesThroughItsStates) {
  // After a release the state is normal though the mouse is still over the button. Moving onto it
  // again gives over, even while a press that began on b is held.
  const std::pair<const char*, const char*> cases[] = {
      {"av^.", "over hit touch:a click:a normal normal"},
      {"av^bva^", "over hit touch:a click:a normal normal normal over normal"},
      {"av-^+", "over hit disabled disabled normal"},
      {"-av^", "disabled disabled disabled disabled"},
  };
  // Indexed by LocalState(), so the order must be that of its values.
  constexpr const char* NAMES[] = {"normal", "over", "hit", "disabled"};
  for (const auto& [gesture, expected] : cases) {
    kv_CoreControl& a = pair("type='SIMPLE_BUTTON' ty='20' pivot_x='0.5' pivot_y='0.5'");
    EXPECT_EQ(play(a, gesture, [&] { return NAMES[a.LocalState()]; }), expected) << gesture;
  }
}

TEST_F(Button, ALabelReachesEveryLookAndAStateOfNoNameTheNormalOne) {
  const auto button = show<kv_BitmapButton>("type='BUTTON'", LOOKS);
  button->setProperty("label", 6);
  EXPECT_EQ(button->label(), 6u);
  for (const auto& look : button->Children()) EXPECT_EQ(look->Children().at(1)->getProperty("text").text(), "No");

  const auto odd = show("type='BUTTON'",
                        "<State type='normal'><Component type='IMAGE' imat='1'/></State>"
                        "<State type='on_active'><Component type='IMAGE' imat='2' tx='8'/></State>");
  // The on_active part is drawn along with the normal one, red at 0 and green at 8. No look is
  // given for the disabled state, so disabling leaves nothing.
  EXPECT_EQ(spots(), "rg");
  odd->SetEnable(false);
  EXPECT_EQ(spots(), "");
}

TEST_F(Button, ASimpleButtonIsScaledAndRecolouredAsAWhole) {
  const auto button = show("type='SIMPLE_BUTTON' btn_image='1' width='200' tx='150' ty='100' pivot_x='0.5'");
  const auto look = [&] {  // where it begins, and its colour
    const auto shown = picture();
    int left = 0;
    while (left < WIDTH && shown->pixel(left, 100) == 0xFF000000) ++left;
    // The mask drops alpha and the lowest bit of each channel, so FF and FE read alike.
    return fmt::format("{} {:06X}", left, shown->pixel(150, 100) & 0xFEFEFE);
  };
  // The left edge is 150 less half the drawn width: 100 at rest gives 50, about 102 under the
  // mouse gives 48, about 97 when pressed gives 53.
  EXPECT_EQ(look(), "50 FE0000");
  move(150, 100);
  EXPECT_EQ(look(), "48 FE0000");
  press(150, 100);
  EXPECT_EQ(look(), "53 FE3232");
  button->SetEnable(false);
  EXPECT_EQ(look(), "50 242424");
}

TEST_F(Button, ASimpleButtonBuildsItsPartsAtTheSizeOfThatMoment) {
  const auto button =
      show<kv_SimpleButton>("type='SIMPLE_BUTTON' btn_panel='2' width='24' height='8' pivot_x='0' pivot_y='0'");
  button->setWidth(32), button->setSampleText("unseen");
  // The three parts fill 24 pixels with 8 each. The new width does not rebuild them;
  // Initialize(true) does, and the middle then takes two cells. The appended label text must be
  // empty.
  EXPECT_EQ(spots() + std::string(button->labelText()), "rbg");
  EXPECT_NE(kv_UIDocument::toXml(*screen).find("hit_sound_id=\"196609\""), std::string::npos);
  button->Initialize(true);
  EXPECT_EQ(spots(), "rbbg");
}

TEST_F(Button, ItsLabelIsCentredButForItsPaddings) {
  const auto inkAt = [&](const std::string& paddings) {
    show("type='SIMPLE_BUTTON' tx='50' ty='50' text_id='5' font_size='20' font_color='16777215' " + paddings);
    const auto shown = picture();
    // Rows are scanned downwards, so the last bright pixel gives high.y without a maximum.
    kv_Point low{WIDTH, HEIGHT}, high;
    for (int y = 0; y < HEIGHT; ++y)
      for (int x = 0; x < WIDTH; ++x)
        if ((shown->pixel(x, y) & 0xFF) > 0xC0)
          low = {std::min<double>(low.x, x), std::min<double>(low.y, y)},
          high = {std::max<double>(high.x, x), double(y)};
    return kv_Point{(low.x + high.x) / 2, (low.y + high.y) / 2};
  };
  const kv_Point centre = inkAt("");
  EXPECT_LT(std::hypot(centre.x - 50, centre.y - 50), 3);
  EXPECT_EQ(inkAt("text_padding_center='4' text_padding_middle='6'"), (kv_Point{centre.x + 4, centre.y + 6}));
}

TEST_F(Button, ElevenColoursGlow) {
  std::string glowing;
  // A colour stays counted after its button is gone: the second 1 takes no new place, 11 is the
  // eleventh and glows, 12 gets no filter, and 11 still glows after that.
  for (const std::uint32_t color : {1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 1, 11, 12, 11}) {
    const auto button = show<kv_SimpleButton>(fmt::format("type='SIMPLE_BUTTON' text_id='5' filter_color='{}'", color));
    const auto& filters = button->labelPart()->textGraphic().Filters();
    glowing += filters.empty() ? '-' : filters[0].color == color && filters[0].strength == 8 ? '+' : '?';
  }
  EXPECT_EQ(glowing, "++++++++++++-+");
}

// What a press in its middle sounds like.
std::string heardOf(const std::string& xml, bool isEnabled = true) {
  const SoundStage sound;
  sound.preload();
  pugi::xml_document document;
  document.load_string(xml.c_str());
  const auto button = kv_ControlFactory::CreateEmpty(kv_EControlType::toUint(document.first_child().name()));
  button->DeserializeXMLs(document.first_child());
  button->Initialize(), button->OnActive(), button->SetEnable(isEnabled);
  const auto stage = kv_Make<platform::Stage>(100, 100);
  const auto mouse = kv_Make<kv_Mouse>(stage, stage.get());
  // Called on the button itself, so a disabled button, or one with inputenable='false', has to
  // refuse the press on its own.
  button->OnMouseDown({10, 10}, *mouse);
  qd_EventHelper::ForceFlush();
  const std::string heard = sound.heard(kv_SoundManager::SE);
  button->dispose();
  return heard;
}

TEST(ButtonSound, APressSoundsOnce) {
  EXPECT_EQ(heardOf("<SIMPLE_BUTTON hit_sound_id='131073'/>"), "1:100");
  EXPECT_EQ(heardOf("<SIMPLE_BUTTON hit_sound_id='131073'/>", false), "");
  EXPECT_EQ(heardOf("<SIMPLE_BUTTON hit_sound_id='131073' inputenable='false'/>"), "");

  // It also closes the element, hence the open tags before it. Beside a hit_sound_id only that
  // sound is heard.
  const std::string bell = " sound='{tap:{n:tap,k:2,c:2,p:0,t:5,a:,d:0}}'/>";
  EXPECT_EQ(heardOf("<SIMPLE_BUTTON hit_sound_id='131073'" + bell), "1:100");
  EXPECT_EQ(heardOf("<BUTTON" + bell), "2:50");
  EXPECT_EQ(heardOf("<BUTTON" + bell, false), "");
}

}  // namespace
