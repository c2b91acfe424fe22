#include "support/social_town.h"

namespace {

using Hub = SocialTown;

TEST_F(Hub, AGuestIsAskedForAnAccountAndMayGoBack) {
  robot.startAsGuest();
  NaviHandler::INSTANCE().OnUI_DunnetMenu();
  robot.until([this] { return robot.sees("Back"); });
  robot.picture("a guest");
  robot.back();
  robot.until([this] { return !robot.isOpen(Screen::DunnetMenu); });
  open();
  robot.tap("OK");
  robot.until([this] { return robot.isOpen(Screen::PrepareLogin); });
}

TEST_F(Hub, ShowsTheProfileAndChangesNameAndPicture) {
  signIn();
  enter();
  robot.wait(400);
  robot.picture("hub");
  EXPECT_TRUE(pal().isLinked);

  robot.tap("Change name");
  robot.wait(300);
  robot.picture("name");
  robot.edit({platform::EditKey::SelectAll});
  robot.type("admin");
  robot.tap("OK");
  robot.wait(200);
  EXPECT_TRUE(robot.sees("OK"));  // refused: it stays open
  robot.tap("admin");
  robot.edit({platform::EditKey::End});
  robot.type("istrator of all the valley");
  robot.tap("OK");
  robot.until([this] { return robot.text(Screen::DunnetMenu, "label_user_name") == "administrator of all"; });

  robot.tap(Screen::DunnetMenu, "image_user");
  robot.until([this] { return robot.sees("Choose a picture"); });
  robot.wait(500);
  robot.picture("pictures");
}

TEST_F(Hub, AServiceInMaintenanceLeadsBackToTheTown) {
  signIn();
  robot.social->isInMaintenance = true;
  NaviHandler::INSTANCE().OnUI_DunnetMenu();
  robot.until([this] { return robot.sees("This service is being looked after."); });
  robot.tap("OK");
  EXPECT_FALSE(robot.isOpen(Screen::DunnetMenu));
  robot.social->isInMaintenance = false;
  open();
  robot.until(
      [this] { return robot.sees("Community") && robot.text(Screen::DunnetMenu, "label_user_id") == pal().id; });
}

}  // namespace
