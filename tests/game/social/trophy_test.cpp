/*
 * Opens the trophies from the portal and follows them to the page of another title, its reward and
 * the game's own list. The second test scripts failing replies before it opens the same screen,
 * and checks that the player can still leave and come back.
 */
#include "support/journeys/social_town.h"
#include "support/robot/list_hand.h"

namespace {

struct Trophies : SocialTown {
  void openTrophies() {
    robot.startAtPortal();
    enter();
    robot.tap("Trophies");
  }
  // The reply is captured by value, since the callback runs later, when the caller's temporary is
  // gone.
  void fail(const char* path, const WebServer::Reply& scripted) {
    robot.rig().web().next(path, [scripted](WebServer::Reply& reply) { reply = scripted; });
  }
};

TEST_F(Trophies, AreListedByTitleAndLeadToItsPage) {
  openTrophies();
  await("The harbour of wishes");
  robot.awaitFreeInput();
  robot.picture("titles");
  robot.tap("The harbour of wishes");
  await("A hundred wishes");
  look("another title");
  robot.tap("To its page");
  EXPECT_EQ(robot.openedPages.back(), "https://example.org/harbour");
  robot.tap("Take the reward");
  await("Check out gift box");
  robot.tap("OK");
  robot.until([this] { return !robot.sees("OK"); });
  robot.back();
  robot.until([this] { return !robot.sees("To its page"); });
  robot.tap("Trophies of this game");
  await("The first dragon");
  const ListHand own(robot, onTop("list_trophy"));
  EXPECT_TRUE(robot.sees(own.row("The first dragon", "image_clear")));
  EXPECT_FALSE(robot.sees(own.row("A fish of a metre", "image_clear")));
  robot.tap("The first dragon");
  await("You have it!");
  look("own trophy");
}

TEST_F(Trophies, NoFailureOnTheWayLocksTheInput) {
  fail("/api/dunnet/set_trophy_item_sync", {.body = "<html>"});
  fail("/api/dunnet/set_trophy_flag_sync", {.status = 404});
  fail("/social/content/achievement", {.body = "damaged"});
  openTrophies();
  robot.wait(800);
  robot.awaitFreeInput();
  EXPECT_FALSE(robot.sees("The harbour of wishes"));
  robot.social->isInMaintenance = true;  // in the middle of the steps
  robot.back();
  robot.until([this] { return !robot.sees("Trophies of this game"); });
  robot.tap("Trophies");
  robot.wait(800);
  // This wait is the check itself: it succeeds when the input is free again, though the service
  // went into maintenance between the two visits.
  robot.awaitFreeInput();
}

}  // namespace
