/*
 * Exchanges points for presents on the hub's points page and compares what the player reads with
 * the mailbox on the game server. Each test starts with 300 points on an open, loaded page.
 */
#include "support/journeys/social_town.h"
#include "support/robot/list_hand.h"

namespace {

struct Points : SocialTown {
  void SetUp() override {
    robot.startAtPortal();
    enter();
    robot.tap("Points");
    awaitBalance("300 points");
    await("Two crystals");
  }
  std::size_t presents() { return robot.server.account("portal").m_vecPresent.size(); }
  void awaitBalance(const std::string& balance) {
    robot.until([&] { return robot.text(Screen::DunPoint, "label_point") == balance; });
  }
  void exchange(const std::string& name) {
    // Several rows have the same button, so it is looked up within the row of that name.
    ListHand(robot, {Screen::DunPoint, "list_item"}).tap(name, "btn_exchange");
    await("Exchange your points?");
    look(name);
    robot.tap(Target::inPopup("btn_confirm"));
  }
  void awaitToast(const std::string& text) {
    await(text);
    look(text);
    // Waits for the text to go away by itself, so it can't cover the next tap or be mistaken for a
    // later one.
    robot.until([&] { return !robot.sees(text); });
  }
};

TEST_F(Points, BuyAPresentAsLongAsTheyLast) {
  robot.picture("points");
  const std::size_t before = presents();
  exchange("Two crystals");
  awaitToast("The goods are waiting in your mailbox.");
  awaitBalance("200 points");
  await("None left today");
  // After 100 of the 300 points are spent, the remaining 200 are too few for this one, and no
  // present may arrive.
  exchange("Ten friend points");
  awaitToast("You have too few points.");
  EXPECT_EQ(presents(), before + 1);

  robot.tap("History");
  robot.until([this] { return robot.sees("What you exchanged") && robot.sees("100"); });
  look("history");
  robot.back();
  robot.until([this] { return !robot.sees("What you exchanged"); });
  robot.tap("?");
  robot.tap("How to earn them");
  look("help");
}

TEST_F(Points, AreNeverTakenTwiceForALostAnswerAndAreReadAgain) {
  const std::size_t before = presents();
  // The service carries out the purchase and only its answer is cut off. Asking again could take
  // the points twice, so the client must send one request and then read the balance anew.
  robot.rig().web().next("/api/dunnet/buy_point_item", [](auto& reply) { reply.end = WebServer::Reply::Cut; });
  robot.rig().web().takePaths("");
  exchange("Two crystals");
  await("OK");
  look("lost");
  robot.tap("OK");
  robot.until([this] { return !robot.sees("OK"); });
  awaitBalance("200 points");
  EXPECT_EQ(robot.rig().web().takePaths("/api/dunnet/buy_point_item").size(), 1U);
  EXPECT_EQ(presents(), before + 1);
  // The row still offers the goods, so it is the service that refuses. That refusal must also
  // bring the list up to date.
  exchange("Two crystals");  // the list does not know yet
  awaitToast("None is left.");
  EXPECT_EQ(presents(), before + 1);
  await("None left today");
}

}  // namespace
