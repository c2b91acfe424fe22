/*
 * Drives the first login screen with a phone robot: the fixture starts the client and opens the
 * screen, and each test taps through the dialogs on it and checks whether it is still there.
 */
#include "data/enums/screen_ids.h"
#include "game/login/login_helper.h"
#include "platform/loop.h"
#include "support/journeys/channel_robot.h"
#include "ui/ui_mgr.h"

namespace {

struct PrepareLogin : testing::Test {
  PrepareLogin() {
    robot.start();
    kv_UIMgr::INST->ckey_active(UIFileCID::PrepareLogin);
  }
  // The comma makes the wait come first, so a screen that is about to close has time to go.
  bool isOpen() { return robot.wait(300), robot.isOpen(UIFileCID::PrepareLogin); }
  ChannelRobot robot{{.phone = true}};
};

TEST_F(PrepareLogin, StaysUntilAChannelIsChosen) {
  robot.rig().draw();
  robot.picture("choice");
  robot.tap("Sign in with an account");
  robot.tap("Cancel");
  EXPECT_TRUE(isOpen());
  robot.tap("Sign in with an account");
  robot.tap("Portal account");
  EXPECT_FALSE(isOpen() || robot.sees("Portal account"));
  EXPECT_EQ(qd_LoginHelper::LoginState(), LOGINSTATE_PYX_SMARTDEVICE);
  EXPECT_EQ(robot.openedPages.size(), 1u);
}

TEST_F(PrepareLogin, TheBackKeyAsksBeforeItEndsTheGame) {
  robot.back();
  robot.tap("Cancel");
  EXPECT_TRUE(isOpen());
  EXPECT_FALSE(robot.sees("Exit?") || platform::isExiting());
  robot.back();
  robot.tap("OK");
  EXPECT_TRUE(platform::isExiting());
}

}  // namespace
