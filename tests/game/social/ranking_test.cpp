#include "support/social_town.h"

namespace {

using RankingScreens = SocialTown;

TEST_F(RankingScreens, ShowThePlacesOfFriendsAndOfEverybody) {
  signIn();
  const std::string marigold = robot.social->userOf("@Marigold").id;
  pal().friends[marigold] = 1;
  robot.social->rankings[1].scores[pal().id] = 4985;  // the second
  enter();
  robot.tap("Rankings");
  robot.until([this] { return robot.sees("The best friend"); });
  robot.wait(400);
  robot.picture("rankings");

  robot.tap("The best friend");
  robot.until([this] { return robot.sees("Marigold"); });
  robot.wait(300);
  robot.picture("among friends");
  robot.tap("All players");
  robot.until([this] { return robot.sees("OLD00001") && robot.sees("1") && robot.sees("50"); });
  robot.wait(300);
  robot.picture("everybody");
  robot.back();
  robot.until([this] { return !robot.sees("All players"); });
  robot.tap("Ended");
  robot.tap("The old summer games");
  robot.until([this] { return robot.sees("Tilda"); });
  robot.wait(300);
  robot.tap("My friends");
  robot.until([this] { return robot.sees("This ranking has ended. Your place stands below."); });
}

}  // namespace
