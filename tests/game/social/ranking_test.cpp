#include "support/journeys/social_town.h"

namespace {

using RankingScreens = SocialTown;

TEST_F(RankingScreens, ShowThePlacesOfFriendsAndOfEverybody) {
  robot.startAtPortal();
  const std::string marigold = robot.social->userOf("@Marigold").id;
  pal().friends[marigold] = 1;
  robot.social->rankings[1].scores[pal().id] = 4985;  // the second
  enter();
  robot.tap("Rankings");
  await("The best friend");
  look("rankings");

  robot.tap("The best friend");
  await("Marigold");
  look("among friends");
  robot.tap("All players");
  robot.until([this] { return robot.sees("OLD00001") && robot.sees("1") && robot.sees("50"); });
  look("everybody");
  robot.tap(onTop("btn_close"));
  robot.until([this] { return !robot.sees("All players"); });
  robot.tap("Ended");
  robot.tap("The old summer games");
  await("Tilda");
  robot.wait(300);
  robot.tap("My friends");
  await("This ranking has ended. Your place stands below.");
}

}  // namespace
