/*
 * Tests the UI layer with three small screens of its own, a coloured meadow for a world, and a
 * robot that taps, types and takes pictures. The journey fills in a guest book, to see that text
 * input, dialogs, layers and closing work together and that presses reach the world just when
 * nothing lies above it. Then every screen row is opened and closed once. The last tests take
 * popups alone: their styles, their buttons and the ways to close them.
 */
#include "app/features.h"
#include "base/time/time_helper.h"
#include "data/enums/screen_ids.h"
#include "engine/empty_scene.h"
#include "support/robot/robot.h"
#include "ui/controls/bitmap_button.h"
#include "ui/controls/slice_panel.h"
#include "ui/popups/popup_manager.h"
#include "ui/text/text_input.h"
#include "ui/ui_mgr.h"

namespace {

using Popups = kv_PopupManager;

// These must differ from the ids of the game's screens, since the table test opens both kinds
// together and counts each id.
constexpr UIFileCID SIGN_UP = 1000, PURSE = 1001, CONTROLS = 1002;

// Stands for the world: a meadow that counts the presses which reach it.
struct Meadow final : kv_EmptyScene {
  static constexpr std::uint32_t GREEN = 0xFF9DBF8E;

  // Low priority puts the UI first, so a press counts here if no screen or dialog has taken it.
  int EPriority() const override { return kv_EScenePriority::LOW; }
  int OnMouseEventProc(kv_Mouse& mouse, kv_Touch&, kv_InputDevice&) override {
    // Adds 1 in the frame in which the button goes down and 0 while it is held, so a long press
    // counts once.
    presses += mouse.IsKeyDownOnce(kv_MouseType::LBUTTON);
    return kv_ReturnCodeType::S_OK_CONTINUE;
  }
  void Render(kv_IRenderer& renderer, const kv_IRenderableArgs*) override {
    // Larger than the windows used here, so any pixel without UI above it has exactly this colour.
    renderer.FillRect(0, 0, 4000, 4000, GREEN, true);
  }

  int presses = 0;
};

// A form with a name and a password. Signing asks first and writes signedAs after a yes, which is
// where the test reads the outcome.
class SignUp_UI final : public kv_CoreLayerUI {
 public:
  std::string signedAs;

 private:
  void InitializedCall() override {
    bind("input_name", m_name);
    bind("input_password", m_password);
    // The journey relies on this limit: pasting " of the valley" after "Ann 花" leaves "Ann 花 of
    // the", which is twelve characters.
    m_name->maxcharacterlength = 12;
    Set_UIGuageValue("img_done", 2, 3);
    onClick("btn_close", [this] { close(); });
    onClick("btn_sign", [this] { ask(); });
    SetBackKey(BackKeyHelper::BackKeyBreakDeActive(GetID()));
  }
  void ask() {
    // The handler reads the fields when "Yes" is pressed, not when the question opens. It closes
    // the question itself, because a popup's buttons close nothing.
    const kv_UIHandler sign(this, [this] {
      signedAs = m_name->text() + '/' + m_password->text();
      Popups::INST->Close(m_question);
    });
    m_question = Popups::INST
                     ->PopupCommonDialog_Style_1("The guest book", "Sign as " + m_name->text() + "?", "Yes", sign, "No",
                                                 {this, [this] { Popups::INST->Close(m_question); }},
                                                 {.options = Popups::E_OPT_SHOW_CLOSE})
                     .get();
  }

  kv_Ref<kv_TextInput> m_name, m_password;
  // Weak, so the form does not keep the question alive after it has closed.
  kv_Weak<kv_PopupWindow> m_question;
};

// SIGN_UP names a factory for its own class, while the other two rows do without one. PURSE lies
// in the top group, above the form.
constexpr ScreenDef SCREENS[] = {
    {SIGN_UP, "media/ui/bin/test/sign_up.ui.xml", UILayerGroup::NORMAL, makeScreen<SignUp_UI>},
    {PURSE, "media/ui/bin/test/purse.ui.xml", UILayerGroup::TOP},
    {CONTROLS, "media/ui/bin/test/controls.ui.xml", UILayerGroup::NORMAL},
};

void signTheGuestBook(const RigOptions& options) {
  Robot robot(options);
  robot.start();
  const auto meadow = kv_Make<Meadow>();
  robot.client().Enter(meadow, true);
  // The purse stays open through the whole journey, and the restart at the end has to remove it.
  kv_UIMgr::INST->ckey_active(PURSE)->Set_UILabelText("label_money", "4,820");
  kv_UIMgr::INST->ckey_active(SIGN_UP);

  robot.tap(SIGN_UP, "input_name");
  robot.type("Ann ");
  // Text that is still being composed must not show up in the field's value. It joins when it is
  // committed.
  robot.compose("はな");
  EXPECT_EQ(robot.text(SIGN_UP, "input_name"), "Ann ");
  robot.picture("composing");
  robot.commit("花");
  robot.paste(" of the valley");
  EXPECT_EQ(robot.text(SIGN_UP, "input_name"), "Ann 花 of the");
  // SignUp_UI does not bind this field. Writing in it must leave name and password alone, which
  // the signature shows later.
  robot.tap(SIGN_UP, "input_motto");
  robot.paste("Slow and steady");
  robot.tap(SIGN_UP, "input_password");
  robot.type("sesame");
  // The corner shows the bare meadow, so no dimming is at work before the question opens.
  EXPECT_EQ(robot.picture("filled")->pixel(4, 4), Meadow::GREEN);

  // The dialog dims, and shields both the screen and the world.
  robot.tap("Sign");
  robot.wait(300);
  EXPECT_EQ(robot.text(Target::inPopup("label_desc")), "Sign as Ann 花 of the?");
  // The mask keeps the green part: 0xBF00 is 48896, and a third of it is 16298. A green value of
  // 63 gives 16128 and passes, 64 gives 16384 and fails.
  EXPECT_LT(robot.picture("question")->pixel(4, 4) & 0xFF00, (Meadow::GREEN & 0xFF00) / 3);
  const kv_Rectangle cross = robot.box({SIGN_UP, "btn_close"});
  // Both taps go by position to what lies under the dialog: first the form's own close button,
  // then the open meadow. If the shield leaked, the form would close or a press would be counted.
  robot.tapAt({cross.x + 30, cross.y + 20});
  robot.tapAt({20, 300});
  robot.back();
  // The back key takes away the question alone. The form under it must still be open.
  robot.until([&] { return !kv_UIMgr::INST->IsExistActivedPopupWindow(); });
  EXPECT_TRUE(robot.isOpen(SIGN_UP));
  EXPECT_EQ(meadow->presses, 0);

  robot.tap("Sign");
  robot.tap("Yes");
  robot.until([&] { return !robot.sees("Yes"); });
  EXPECT_EQ(kv_UIMgr::INST->ckey_find<SignUp_UI>(SIGN_UP)->signedAs, "Ann 花 of the/sesame");

  // A tap on the purse's label must not fall through to the meadow, while the next one, beside the
  // screens, must.
  robot.tap(PURSE, "label_money");
  EXPECT_EQ(meadow->presses, 0);
  robot.tapAt({20, 300});
  EXPECT_EQ(meadow->presses, 1);

  robot.back();
  // Closing takes time: after 60 ms the form is still open, and it must be gone within a further
  // 200.
  robot.wait(60);
  robot.picture("closing");
  EXPECT_TRUE(robot.isOpen(SIGN_UP));
  robot.until([&] { return !robot.isOpen(SIGN_UP); }, 200);

  // Nothing of it outlives the client.
  robot.restart();
  // The purse was open before the restart, so finding it closed shows that the UI was built anew.
  // The form then works again from the start.
  EXPECT_FALSE(robot.isOpen(PURSE));
  kv_UIMgr::INST->ckey_active(SIGN_UP);
  robot.tap(SIGN_UP, "input_name");
  robot.type("Bo");
  robot.tap("Sign");
  robot.until([&] { return robot.sees("Sign as Bo?"); });
}

TEST(ScreensJourney, AtADesk) { signTheGuestBook({.screens = SCREENS, .isSeen = true}); }

TEST(ScreensJourney, OnASquarerPhone) {
  // The same journey in a window of four to three and with the phone setting, to see that nothing
  // in it depends on the desk's size.
  signTheGuestBook({.width = 1024, .height = 768, .phone = true, .screens = SCREENS, .isSeen = true});
}

// Binding, the setters by id, forms, animations and labels all tell their misses.
TEST(ScreenTables, EveryRowOpensAndClosesWithoutAMiss) {
  Robot robot({.screens = SCREENS});
  robot.start();
  // A copy of the game's rows, to which the three of this test are added.
  std::vector<ScreenDef> rows = gameScreens();
  rows.insert(rows.end(), std::begin(SCREENS), std::end(SCREENS));
  for (const ScreenDef& row : rows) {
    SCOPED_TRACE(row.path);
    // The row finds itself, so the count is 1. A second row with the same id would make it 2, and
    // both would be reported.
    EXPECT_EQ(std::ranges::count(rows, int(row.id), [](auto& other) { return int(other.id); }), 1);
    EXPECT_TRUE(kv_UIMgr::INST->ckey_active(row.id));
    robot.wait(200);
    // Checked twice, once open and once closed, so a miss is blamed on the right half and on the
    // path in the trace.
    robot.check();
    kv_UIMgr::INST->ckey_force_sleep(row.id);
    robot.step();
    robot.check();
  }
}

// Gives each popup test a running client with the meadow behind it. The log gathers words from the
// handlers, so a test can tell which of them ran and in what order.
struct Dialogs : testing::Test {
  void SetUp() override {
    robot.start();
    robot.client().Enter(meadow, true);
  }
  kv_UIHandler logs(const std::string& word) {
    // The word is copied into the handler, which may run long after the argument is gone. The log
    // belongs to the fixture.
    return [this, word] { log += word; };
  }
  static int lookOf(kv_PopupWindow& window, std::string_view button) {
    // Reads which template the button's normal state is drawn with, so two looks can be compared
    // without pictures.
    return static_cast<kv_Slice9Panel&>(*window.Find_UIButton(button)->LsNormal()->Children()[0]).templateIndex;
  }
  void untilGone(const Popups::Window& window, Where where = Where::current()) {
    robot.until([&] { return window->IsGone(); }, 400, where);
  }

  Robot robot{{.isSeen = true}};
  // Declared after the robot, so this reference is released before the robot is destroyed.
  kv_Ref<Meadow> meadow = kv_Make<Meadow>();
  std::string log;
};

TEST_F(Dialogs, TheStyles) {
  const auto show = [&](const char* name, const Popups::Window& window) {
    robot.wait(200);
    robot.picture(name);
    const kv_Rectangle box = robot.box(*window);
    // The middle of the default window: 568 and 320 are half of 1136 and 640. One pixel is allowed
    // for rounding.
    EXPECT_NEAR(box.x + box.width / 2, 568, 1) << name;
    EXPECT_NEAR(box.y + box.height / 2, 320, 1) << name;
    // Closed twice in a row: the second call meets a window that is already closing and must
    // change nothing.
    Popups::INST->Close(window.get()), Popups::INST->Close(window.get());
    untilGone(window);
  };
  show("plain", Popups::INST->PopupCommonDialog_Style_1("", "The connection was lost.", "OK", nullptr));
  show("item",
       Popups::INST->PopupCommonDialog_Style_2("More room", "Make room for ten more things?", "ETC_64", 57, 120, "Buy",
                                               nullptr, "Cancel", nullptr, {.options = Popups::E_OPT_SHOW_TITLE}));
  show("wide",
       Popups::INST->Popup(Popups::E_POPUP_STYLE02, Popups::E_CONTENT_SKIN_COMMON_3,
                           {.title = "A rest",
                            .data = {"The inn is closed until six o'clock."},
                            .buttonNames = {"Leave", "Knock", "Wait"}},
                           {.options = Popups::E_OPT_SHOW_CLOSE, .buttonSize = Popups::POPUP_BUTTONGROUP_SIZE_GRANDE}));
  show("page", Popups::INST->Popup(Popups::E_POPUP_STYLE02, Popups::E_CONTENT_SKIN_COMMON_4,
                                   {.title = "Missions",
                                    .data = {"Whoever leaves a mission early keeps nothing that was found in it."}},
                                   {.options = Popups::E_OPT_SHOW_CLOSE, .modal = false}));
  // A notice has no window to hand back, so its end is seen by no popup being active. A tap on its
  // text dismisses it.
  Popups::INST->PopupNoti("The bag is full.");
  robot.wait(200);
  robot.picture("notice");
  robot.tap("The bag is full.");
  robot.until([&] { return !kv_UIMgr::INST->IsExistActivedPopupWindow(); }, 400);
}

TEST_F(Dialogs, ButtonsKeepTheirHandlersAndLooksAndCloseNothing) {
  const auto both = Popups::INST->PopupCommonDialog_Style_1("", "Sell?", "Yes", logs("sold"), "No", nullptr);
  // "No" has no handler, so nothing is logged and the window stays. "Yes" can therefore still be
  // pressed on the same dialog.
  robot.tap("No");
  EXPECT_EQ(log, "");
  robot.tap("Yes");
  robot.wait(400);
  EXPECT_EQ(log, "sold");
  EXPECT_EQ(robot.box({*both, "btn_2"}).x - robot.box({*both, "btn_1"}).x, 155);
  // With two buttons, "No" is btn_1 on the left and "Yes" is btn_2, 155 further right. Their looks
  // serve as the measure for the lone buttons below.
  const int negative = lookOf(*both, "btn_1"), positive = lookOf(*both, "btn_2");
  EXPECT_NE(negative, positive);

  // Gives exactly one name, either yes or no. A lone button is always btn_1, so its look must
  // follow its meaning and not its place.
  const auto lone = [&](const Popups::Name& yes, bool buttonType) {
    return Popups::INST->PopupCommonDialog_Style_1("", "", yes, nullptr, yes ? Popups::Name() : "No", nullptr,
                                                   {.buttonType = buttonType});
  };
  EXPECT_EQ(lookOf(*lone("Yes", true), "btn_1"), positive);
  EXPECT_EQ(lookOf(*lone({}, false), "btn_1"), negative);
  // Here the type asks for the yes button but the name given is the "No", so no button is left and
  // the whole group is hidden.
  EXPECT_FALSE(lone({}, true)->Is_UIControlVisible("group_btn_list"));
}

TEST_F(Dialogs, TheWaysToClose) {
  const auto dialog = [&](int options, bool modal = true, bool dontDestroy = false) {
    return Popups::INST->PopupCommonDialog_Style_1("Title", "Text", "OK", nullptr, {}, nullptr,
                                                   {.options = options, .modal = modal, .dontDestroy = dontDestroy});
  };
  auto window = dialog(Popups::E_OPT_CLICKOUT_CLOSE, false);
  // A tap inside the window must not count as one outside, and the wait gives a wrong closing time
  // to finish.
  robot.tap("Text");
  robot.wait(400);
  EXPECT_FALSE(window->IsGone());
  robot.tapAt({10, 10}), robot.tapAt({10, 10});
  untilGone(window);
  // The window is not modal, so both taps outside also reach the meadow, even the one that comes
  // while it is already closing.
  EXPECT_EQ(meadow->presses, 2);

  // This one is kept for the end of the test. dontDestroy lets it live through DestoryForce()
  // below, which removes the other at once.
  const auto lower = dialog(0, true, true);
  window = dialog(Popups::E_OPT_SHOW_CLOSE);
  robot.tap(Target::inPopup("btn_x"));
  untilGone(window);
  window = dialog(0);
  kv_UIMgr::INST->DestoryForce();
  EXPECT_TRUE(window->IsGone());

  // One that was never shown, and one while the game's clock stands.
  kv_UIMgr::setExistApplicationExit(lower.get());
  window = dialog(0);
  EXPECT_FALSE(window->IsActivated());
  Popups::INST->Close(window.get());
  // A window that was never activated has no closing to play, so it is gone right after Close(),
  // without any waiting.
  EXPECT_TRUE(window->IsGone());
  // With the clock paused, the back key must still bring the closing to its end. The same number
  // is resumed afterwards.
  qd_TimeHelper::PauseTick(1);
  robot.back();
  untilGone(lower);
  qd_TimeHelper::ResumeTick(1);
}

TEST_F(Dialogs, WithoutItsContentOneCanStillBeAnswered) {
  // The missing file is announced beforehand, so the robot takes the report as expected and not as
  // a failure.
  robot.expect(Trouble::FILE, "lost.ui.xml");
  Popups::INST->Popup(Popups::E_POPUP_STYLE01, "lost.ui.xml",
                      {.data = {"Text"}, .buttonNames = {"OK"}, .buttonHandlers = {logs("ok")}});
  // Without its content the window still has its button and handler, so the player is not stuck in
  // front of it.
  robot.tap("OK");
  EXPECT_EQ(log, "ok");
  // A style that does not exist gives an empty result and no window.
  EXPECT_FALSE(Popups::INST->Popup(3, Popups::E_CONTENT_SKIN_COMMON_1));
}

}  // namespace
