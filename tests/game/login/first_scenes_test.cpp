/*
 * Drives the login screen, the end-of-service screen and views of different shapes through a robot
 * that taps, types and reads what is shown. The fixture starts the client before the test body
 * runs and diverts opened addresses into a string. Tests then enter a login scene or open the last
 * screen, act on it, and wait for texts that tell them the client has caught up. The final test
 * builds its own robots, because the size of the view is given at construction.
 */
#include <fmt/format.h>

#include "data/enums/screen_ids.h"
#include "files/local_storage.h"
#include "game/login/login_helper.h"
#include "game/login/steps/step_expired_services.h"
#include "game/login/steps/step_login.h"
#include "platform/display/edit_field.h"
#include "platform/loop.h"
#include "platform/network.h"
#include "support/robot/robot.h"
#include "ui/lists/item_renderer.h"
#include "ui/lists/list_control.h"
#include "ui/text/caret_manager.h"
#include "ui/text/font_mgr.h"
#include "ui/text/text_input.h"
#include "ui/ui_mgr.h"

namespace {

struct FirstScenes : testing::Test {
  FirstScenes() {
    robot.start();
    // Addresses are appended, so a second opening, or one where none is expected, changes the
    // string that a test compares.
    platform::setUrlOpener([this](const std::string& url) { opened += url; });
  }
  // The opener holds a pointer to this fixture and must be taken away before the fixture is gone.
  ~FirstScenes() override { platform::setUrlOpener(nullptr); }

  kv_Ref<Step_Login> enterLogin() {
    // Leaving first lets one test call this twice and get a new scene that follows the login state
    // of that moment.
    robot.client().LeaveRunning();
    const auto scene = kv_Make<Step_Login>();
    robot.client().EnterRunning(scene);
    robot.until([this] { return robot.sees("Start"); });
    return scene;
  }

  Robot robot{{.isSeen = true}};
  std::string opened;
};

TEST_F(FirstScenes, TheLoginScreenHasFieldsOnlyForTheDeveloperLoginAndLeavesNothingBehind) {
  kv_LocalStorage::INST().Set(kv_StorageType::E_STORAGE_TYPE_DEV_CASH_ID, 0, std::string("ann"));
  enterLogin();
  EXPECT_TRUE(robot.sees("Account") && robot.sees("ann"));
  EXPECT_TRUE(kv_FontMgr::ForceUsingDefaultFont);
  robot.picture("developer");

  // The saved name is still in the storage here; only the login state differs, and it must keep
  // both the field and the name off the screen.
  qd_LoginHelper::setLoginState(LOGINSTATE_PYX_PC);
  enterLogin();
  EXPECT_FALSE(robot.sees("Account") || robot.sees("ann"));
  robot.picture("portal");

  // The font flag is static, so a scene that left it set would change the scenes after it.
  robot.client().LeaveRunning();
  EXPECT_FALSE(robot.sees("Start"));
  EXPECT_FALSE(kv_FontMgr::ForceUsingDefaultFont);
}

TEST_F(FirstScenes, TheBackKeyAsksBeforeItEndsTheGame) {
  enterLogin();
  robot.back();
  robot.tap("Cancel");
  // The first question must be gone before the next back key, which has to ask anew.
  robot.until([this] { return !robot.sees("Leave the game?"); });
  EXPECT_FALSE(platform::isExiting());
  robot.back();
  robot.wait(300);
  robot.picture("question");
  robot.tap("OK");
  EXPECT_TRUE(platform::isExiting());
}

TEST_F(FirstScenes, TabLeadsToThePasswordAndTheQuestionEndsTheTyping) {
  enterLogin();
  robot.tapAt({620, 432});  // the account's field
  robot.type("ann");
  robot.key('\t');
  robot.type("secret");
  // The reference keeps the field readable after the question has ended the typing.
  const kv_Ref edited = kv_CaretManager::Target();
  ASSERT_TRUE(edited && edited->Field().displayAsPassword());
  EXPECT_TRUE(robot.sees("ann"));
  robot.back();
  EXPECT_FALSE(kv_CaretManager::Field().visible);
  EXPECT_EQ(edited->text(), "secret");
  // With the typing ended, a tab must not bring the caret back.
  robot.key('\t'), robot.key('\t');
  EXPECT_FALSE(kv_CaretManager::IsEditing());
}

TEST_F(FirstScenes, TheEndOfTheServiceReplacesTheGameAndShowsItsWholeMessage) {
  const auto login = enterLogin();
  std::string message = "After many happy seasons the valley closes its gates. Thank you for playing with us.";
  for (int line = 1; line <= 50; ++line) message += fmt::format("\n{}. Crystals that are left will be refunded.", line);
  qd_LoginHelper::setUniqueId("4711-0815");
  Step_ExpiredServices::Open(Step_ExpiredServices::ERefund, message, "https://news.example/end");
  // The second call comes while the first screen is up. The type, message and link of the first
  // must stay.
  Step_ExpiredServices::Open(Step_ExpiredServices::EExpireService, "Another", "https://news.example/other");
  EXPECT_EQ(Step_ExpiredServices::ServicesExpiredType(), Step_ExpiredServices::ERefund);
  EXPECT_TRUE(login->IsGone());
  robot.wait(300);
  EXPECT_TRUE(kv_UIMgr::INST->isAnswerWanted()) << "nothing below it takes a tap";

  robot.tap("Read more");
  robot.picture("message");
  EXPECT_EQ(opened, "https://news.example/end");
  EXPECT_EQ(robot.text(UIFileCID::ExpiredServices, "id_userid"), "4711-0815");
  auto& list = *kv_UIMgr::INST->ckey_find(UIFileCID::ExpiredServices)->FindCustomId<kv_ListControl>("id_desc");
  const kv_ItemRenderer& row = *list.GetItemRenderer(0);
  const platform::TextField& shown = row.FindCustomId<kv_TextLabel>("id_desc")->Field();
  EXPECT_EQ(shown.text(), message);
  // The row follows the measured text: a text 1000.4 high gives a row of 1000 + 50 = 1050.
  EXPECT_EQ(row.height(), int(shown.textHeight()) + 50);

  for (int drag = 0; drag < 5; ++drag) robot.dragAt({568, 450}, {568, 150}), robot.wait(500);
  robot.picture("its end");
  robot.back();
  robot.tap("Quit");
  EXPECT_TRUE(platform::isExiting());
}

TEST_F(FirstScenes, TheEndOfTheServiceOpensNoLinkButAWebAddress) {
  for (const char* link : {"undefined", "file:///etc/passwd"}) {
    // The link serves as the message too, so seeing it after the tap shows that the screen is
    // still there. The restart below is needed because an open screen ignores a second Open().
    Step_ExpiredServices::Open(Step_ExpiredServices::EExpireService, link, link);
    robot.tap("Read more");
    EXPECT_TRUE(robot.sees(link));
    robot.restart();
  }
  EXPECT_EQ(opened, "");
}

TEST(LoginScreen, FillsAViewOfAnotherShape) {
  for (const auto& [width, height] : {std::pair{1400, 640}, {800, 600}}) {
    Robot robot({.width = width, .height = height, .isSeen = true});
    robot.startAtLogin();
    robot.rig().draw();  // asks for its picture
    robot.wait(100);
    robot.picture(std::to_string(width));
    const auto picture = robot.rig().draw();
    // Looks at the four corners. The mask drops the top byte, so 0xFF000000, an opaque black,
    // counts as 0 and fails as unpainted.
    for (const int x : {0, width - 1})
      for (const int y : {0, height - 1}) EXPECT_NE(picture->pixel(x, y) & 0xFFFFFF, 0u) << x << ',' << y;
    EXPECT_TRUE(robot.sees("Start"));
  }
}

}  // namespace
