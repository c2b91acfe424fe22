/*
 * Plays one social story with two clients: a player who comes in from the portal, and a neighbour
 * whose part is a test that the player's test hands to a SecondClient. The two keep in step
 * through what appears on their screens, so every line that one side awaits has to be written by
 * the other in the same order. After the talk the player's sessions are made to expire, and
 * crafting, rankings, points and the net cafe follow on from there. Keys and chat lines are
 * gathered on the way and checked against the leavings at the very end.
 */
#include "base/text/base64.h"
#include "game/login/login_helper.h"
#include "game/mail/gift_box_helper.h"
#include "game/menu/hud_manager.h"
#include "game/menu/navi_node_ids.h"
#include "game/social/dunnet/dunnet_helper.h"
#include "support/journeys/leavings.h"
#include "support/journeys/second_client.h"
#include "support/journeys/social_town.h"
#include "support/journeys/town_robot.h"
#include "support/robot/list_hand.h"
#include "support/sample_items.h"

namespace {

using Id = UIFileCID;

constexpr const char *GREETING = "Good day, neighbour!", *ANSWER = "Shall we fish?",
                     *FAREWELL = "At the mill pond, then.";
constexpr int PATIENCE_MS = SecondClient::PATIENCE_MS;

struct Player : SocialTown {
  using SocialTown::SocialTown;

  // Uses the long patience meant for a second client, because the text may depend on how far the
  // other player has come.
  void await(const std::string& text) {
    robot.until([&] { return robot.sees(text); }, PATIENCE_MS);
  }
  void write(const std::string& line) {
    robot.type(line);
    robot.key(13);
    // Waits for the count to be back at 0 before returning, so that a following line is not typed
    // onto this one.
    await("0/128");
  }
  void dismiss(const std::string& notice) {
    await(notice);
    // The tap goes to a fixed point of the screen and not to a button, so the wait that follows is
    // what proves that the notice has closed.
    robot.tapAt({20, 600});
    robot.until([&] { return !robot.sees(notice); });
  }
  // Goes back once and waits for the named screen to close, so nested screens must be left from
  // the innermost outwards, as DunPoint before DunnetMenu.
  void leave(Id screen) {
    robot.back();
    robot.until([&] { return !robot.isOpen(screen); });
    robot.wait(300);
  }
};

// --- The neighbour, whom the portal's page has sent, on a PC ---

struct CommunityNeighbour : Player {
  CommunityNeighbour() : Player(RigOptions{}) {}
};

// GoogleTest skips a DISABLED_ test in an ordinary run; this one makes sense only beside
// CommunityJourney, which names it as its second client.
TEST_F(CommunityNeighbour, DISABLED_AcceptsAndAnswers) {
  SecondClient::join(robot);
  robot.pressStart();
  robot.agreeToTerms();
  robot.awaitArrival();
  enter();
  robot.tap("Friends");
  robot.tap("Requests");
  // This is the name that introduceOneself() gives the player, so the request can be found only if
  // the renaming came first.
  robot.tap("Ann of the mill");
  robot.tap("Accept");
  dismiss("You are friends now.");
  leave(Id::DunnetMenu);

  // The mark on the icon tells that the player has written; until then she has to notice the new
  // friendship and find her way to the talk.
  robot.until([this] { return robot.sees(Id::DunnetIcon, "group_noti"); }, PATIENCE_MS);
  look("somebody has written");
  open();
  robot.tap("Talk");
  robot.tap("Ann of the mill");
  // Greeting, answer and farewell alternate, and neither side writes before it has read the line
  // before its own.
  await(GREETING);
  robot.tap("Write");
  robot.wait(300);
  write(ANSWER);
  await(FAREWELL);
  look("both talk");
}

// --- The player ---

struct CommunityJourney : Player {
  CommunityJourney() : Player({.phone = true}, {"use_pyx_login", "use_netcafe"}) {
    robot.server.add("ann", "veteran").m_nChannel = kv_LoginChannelType::PYX;
    Account& own = robot.server.add("portal", "veteran");
    // Two charms at 150 each need 300, which leaves 0. The present of 5000 is therefore the whole
    // balance that buyAPresent() expects at the end.
    own.m_User.m_StatusInfo.m_nBrem = 2 * CHARM_PRICE;
    // With an empty mailbox to begin with, buyAPresent() can wait for exactly one present.
    own.m_vecPresent.clear();
    own.m_vecStack = {{itemNamed("millstone_grit"), 901, 6}, {itemNamed("rope"), 902, 2}};
  }
  static constexpr int CHARM_PRICE = 150;
  Account& account() { return robot.server.account("portal"); }

  // Copies the keys as they are at this moment. The test calls it before the sessions expire and
  // again at the end, so that keys from both times are searched for.
  void noteSecrets() {
    const auto& session = qd_DunnetHelper::session();
    for (const std::string& key : {session.preparedKey, session.commonKey, session.sessionKey_TempForAuth,
                                   session.sessionKeyPYXCA, session.pyxKey, qd_LoginHelper::GameSessionKey()})
      secrets.push_back(key);
    // A search for the raw key would miss its encoded form, so these two are noted in both.
    for (const std::string& key : {session.preparedKey, session.commonKey})
      secrets.push_back(Base64::encodeForUrl(key));
  }

  void introduceOneself() {
    enter();
    robot.tap("Change name");
    robot.wait(300);
    // Selecting the old name first lets the typed one replace it instead of being added to it.
    robot.edit({platform::EditKey::SelectAll});
    robot.type("Ann of the mill");
    robot.tap("OK");
    robot.until([this] { return robot.text(Id::DunnetMenu, "label_user_name") == "Ann of the mill"; });
    robot.tap(Id::DunnetMenu, "image_user");
    await("Choose a picture");
    ListHand(robot, onTop("list_item")).tap(2, "btn_icon");
    robot.until([this] { return !robot.sees("Choose a picture"); });
    // Rows are counted from 0 and icons from 1, so row 2 gives icon 3.
    EXPECT_EQ(pal().icon, 3);
    look("the player");
  }
  void askForFriendship() {
    robot.tap("Friends");
    robot.tap("Find");
    robot.tap(Id::DunTomo, "input_code");
    robot.type(robot.social->userOf("ann").id);
    robot.tap(Id::DunTomo, "btn_search");
    await("Would you like to be friends?");
    robot.tap("OK");
    dismiss("Your request is on its way.");
  }
  void talk() {
    // The list stays empty until the neighbour has accepted, which may take her whole sign-in.
    robot.until([this] { return !pal().friends.empty(); }, PATIENCE_MS);
    robot.tap(Id::DunTomo, "btn_list");
    // The neighbour is listed under her own name, "ann"; "Ann of the mill" is what the player now
    // calls herself.
    robot.tap("ann");
    robot.tap(Target::inPopup("event_0"));
    robot.tap("Write");
    robot.wait(300);
    write(GREETING);
    await(ANSWER);
    write(FAREWELL);
    await(FAREWELL);
    look("both talk");
  }

  void makeTwoCharms() {
    robot.tap(TownRobot::hudItem(HudItemId::BUILDINGS));
    robot.tap(TownRobot::naviButton(NaviNodeId::ALCHEMY));
    robot.until([this] { return robot.isOpen(Id::StoreCraft); });
    for (int i = 0; i < 2; ++i) {
      robot.wait(500);
      ListHand(robot, {Id::StoreCraft, "list_item"}).tapInSelected("Pebble charm", "btn_craft");
      robot.tap(Id::StoreCraft_Confirm, "btn_confirm");
      robot.tap(Id::StoreCraft_Confirm_Last, "btn_confirm");
      robot.until([this] { return robot.isOpen(Id::StoreCraft_Result); });
      robot.tap(Id::StoreCraft_Result, "btn_close");
      robot.tap("Cancel");  // it need not be worn
    }
    // The last question has to be gone before leave() goes back, or the step back might meet it
    // instead of the workshop.
    robot.until([this] { return !robot.sees("Cancel"); });
    leave(Id::StoreCraft);
  }
  void closeRanking() {
    robot.tap(onTop("btn_close"));
    robot.until([this] { return !robot.sees("My friends"); });
  }
  void readTheRankings() {
    open();
    robot.tap("Rankings");
    robot.tap("The busiest hands");
    // The score is the number of charms just made, so makeTwoCharms() has to run before this and
    // its loop count has to agree with the "2".
    robot.until([this] { return robot.text(onTop("label_user_score")) == "2"; });
    look("two charms");
    closeRanking();
    robot.tap("The best friend");
    robot.tap("All players");
    await("OLD00001");
    robot.tap(onTop("event_3"));
    await("OLD00101");
    look("the second page");
    closeRanking();
    robot.tap(Id::DunRanking, "btn_close");
    robot.until([this] { return !robot.isOpen(Id::DunRanking); });
    leave(Id::DunnetMenu);
  }
  void buyAPresent() {
    open();
    robot.tap("Trophies");
    await("The harbour of wishes");
    robot.awaitFreeInput();
    look("trophies");
    leave(Id::DunTrophy);
    robot.tap("Points");
    ListHand(robot, {Id::DunPoint, "list_item"}).tap("Five thousand coins", "btn_exchange");
    robot.tap(Target::inPopup("btn_confirm"));
    await("The goods are waiting in your mailbox.");
    // Nothing taps this notice away, so the step waits until it has vanished before it leaves the
    // screen.
    robot.until([this] { return !robot.sees("The goods are waiting in your mailbox."); });
    leave(Id::DunPoint);
    leave(Id::DunnetMenu);
    robot.until([] { return GiftBoxHelper::Presents().size() == 1; });
    robot.tap(TownRobot::hudItem(HudItemId::MAIL));
    ListHand(robot, {Id::Postbox, "list_gift"}).tap("Coins 5000", "btn_get_item");
    // This looks at the server's account, so the present has really been taken there before the
    // balance is compared.
    robot.until([this] { return account().m_vecPresent.empty(); });
    EXPECT_EQ(account().m_User.m_StatusInfo.m_nBrem, 5000);
    look("the present");
    leave(Id::Postbox);
  }

  std::vector<std::string> secrets{GREETING, ANSWER, FAREWELL};
};

TEST_F(CommunityJourney, FriendsMeetTalkAndComparePointsOverAnExpiredSession) {
  Leavings leavings(robot);
  robot.startAtPortal();
  introduceOneself();
  askForFriendship();
  // The neighbour starts after the request has been sent, because she goes straight to her list of
  // requests and taps the name there.
  SecondClient neighbour("CommunityNeighbour.DISABLED_AcceptsAndAnswers", robot, "ann");
  talk();
  // Her last step is to read the farewell, so the talk may be closed once she has ended.
  neighbour.awaitEnd();
  robot.tap(onTop("btn_close"));  // the line
  robot.wait(300);
  leave(Id::DunTalkChat);
  leave(Id::DunnetMenu);

  // The keys in use so far are noted before the expiry, after which the session may hold others.
  noteSecrets();
  robot.social->expireSessions();
  makeTwoCharms();
  readTheRankings();
  buyAPresent();
  robot.tap(TownRobot::hudItem(HudItemId::NET_CAFE));
  look("the net cafe");
  leave(Id::NetCafePop);

  // From here on opening the menu must end in a notice, and after its OK the menu must not be
  // open.
  robot.social->isInMaintenance = true;
  open();
  await("This service is being looked after.");
  look("maintenance");
  robot.tap("OK");
  robot.until([this] { return !robot.sees("OK"); });
  EXPECT_FALSE(robot.isOpen(Id::DunnetMenu));
  noteSecrets();
  leavings.expectNoneOf(secrets);
}

}  // namespace
