/*
 * Plants a score of 4985 for the player and one friendship before the ranking screens open, so the
 * places they show are known. It then goes from the list of rankings to the friends of one, on to
 * the pages of everybody, and back to a ranking that has ended.
 */
#include "support/journeys/social_town.h"
#include "support/robot/list_hand.h"

namespace {

using RankingScreens = SocialTown;

TEST_F(RankingScreens, ShowThePlacesOfFriendsAndOfEverybody) {
  robot.startAtPortal();
  const std::string marigold = robot.social->userOf("@Marigold").id;
  pal().friends[marigold] = 1;
  robot.social->rankings[1].scores[pal().id] = 4985;
  enter();
  robot.tap("Rankings");
  await("The best friend");
  look("rankings");
  const ListHand rankings(robot, {Screen::DunRanking, "list_rankings"});
  const auto places = [&](const char* ranking) {
    return robot.text(rankings.row(ranking, "label_duntomo_rank")) + ", " +
           robot.text(rankings.row(ranking, "label_all_rank"));
  };
  EXPECT_EQ(places("The best friend"), "2, 5");
  EXPECT_EQ(places("The busiest hands"), "0, 0");

  robot.tap("The best friend");
  await("Marigold");
  look("among friends");
  const auto pages = [this] {
    return robot.text(onTop("label_cur_scroll_num")) + " of " + robot.text(onTop("label_max_scroll_num"));
  };
  EXPECT_EQ(pages(), "1 of 1");
  robot.tap("All players");
  // Places 1 and 50 together show that the whole first page has come; OLD00100 then stands on the
  // second of the two.
  robot.until([this] { return robot.sees("OLD00001") && robot.sees("1") && robot.sees("50"); });
  look("everybody");
  EXPECT_EQ(pages(), "1 of 2");
  robot.tap(onTop("event_3"));
  await("OLD00100");
  EXPECT_EQ(pages(), "2 of 2");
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
