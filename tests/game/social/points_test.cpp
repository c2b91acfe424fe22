#include "support/social_town.h"

namespace {

struct Points : SocialTown {
  void dismissToast(const std::string& text) {
    robot.until([&] { return robot.sees(text); });
    robot.until([&] { return !robot.sees(text); });
  }
};

TEST_F(Points, BuyAPresentOnceAndNeverTwice) {
  signIn();
  enter();
  robot.tap("Points");
  robot.until(
      [this] { return robot.text(Screen::DunPoint, "label_point") == "300 points" && robot.sees("Two crystals"); });
  robot.picture("points");
  const std::size_t presents = robot.server.account("portal").m_vecPresent.size();
  robot.tap("1 left today");
  robot.until([this] { return robot.sees("Exchange your points?"); });
  robot.wait(300);
  robot.picture("question");
  robot.tap(Target::inPopup("btn_confirm"));
  dismissToast("The goods are waiting in your mailbox.");
  EXPECT_EQ(robot.server.account("portal").m_vecPresent.size(), presents + 1);
  robot.until([this] { return robot.sees("200 points") && robot.sees("None left today"); });
}

}  // namespace
