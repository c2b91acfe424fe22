/*
 * Checks the two pages that show other players after a mission. After a single mission it is the
 * one who lent a skill: the page asks the server about that player and adds a row when the answer
 * arrives, from where a friend request can be sent. After a multiplayer mission it is the
 * companions who are still in the party, each with the partner stored for them. Both are opened
 * through the same function, with the friend list, helper or party prepared beforehand.
 */
#include "game/actors/players/multiplayer/partner_stat_storage.h"
#include "game/actors/players/player_field.h"
#include "game/results/pages/result_pages.h"
#include "player/social/friend_model.h"
#include "player/user_db.h"
#include "protocol/messages/friend_messages.h"
#include "support/robot/list_hand.h"
#include "ui/lists/list_control.h"

namespace {

constexpr auto SINGLE = UIFileCID::RewardResult_Friend_Single, MULTI = UIFileCID::RewardResult_Friend_Multi;

int forest() { return MissionCID::names().value("forest_01"); }

// One page class serves both screens; the second argument tells it which kind of mission was
// played.
void open(kv_IBase& owner, UIFileCID screen) {
  kv_UIMgr::INST->ckey_active<FriendResultPage>(
      screen, &owner, [&](FriendResultPage& page) { page.RecvMissionRewardPoint(forest(), screen == SINGLE, 0); });
}

// Hands over a list with this one entry. The status decides whether the name counts as a friend or
// only as somebody with an open request.
void befriend(const std::string& name, int status) {
  CPacket_FRIEND_INFO_RES friends;
  friends.m_FreindListVec = {{.m_usFriendStatus = std::uint32_t(status), .m_wstrUserName = name}};
  kv_UserDB::FriendModel().InitFriendList(friends);
}

// --- After a single mission ---

struct HelperPage : testing::Test {
  // The name has to be set before SetActivateFriendSkillData, which is given none itself, and both
  // before the page opens and looks for its helper.
  void play(const std::string& helper) {
    kv_UserDB::FriendModel().SetFriendSkillUser(helper);
    kv_UserDB::FriendModel().SetActivateFriendSkillData();
    open(robot.client(), SINGLE);
    robot.wait(500);
  }
  std::vector<std::string> rows() { return ListHand(robot, {SINGLE, "list_friends"}).texts(); }
  // Looks through whatever was logged up to now, so a test that expects no request has to read the
  // log once beforehand.
  bool asksFor(const char* message) { return robot.server.log().find(message) != std::string::npos; }

  // The helpers are made known as strangers first, as if the server had offered them for the
  // choice of a skill.
  HelperPage() {
    CPacket_OTHER_USER_INFO_LIST_RES strangers;
    for (const char* const name : {"Hazel", "Corin", "Nobody"})
      strangers.m_OtherUserDataListVec.push_back(
          {.m_nClass = ClassCID(ClassCID::names().value("witch")), .m_wstrOtherUserName = name});
    kv_UserDB::FriendModel().RecvUpdateRandomUserList(strangers);
  }
  OnlineRobot robot;
};

TEST_F(HelperPage, TellsWhoLentTheSkillAndSendsThemARequest) {
  play("Hazel");
  robot.picture("stranger");
  EXPECT_TRUE(robot.sees("Hazel"));
  EXPECT_TRUE(robot.sees("Good to meet you!"));
  EXPECT_EQ(rows().size(), 1u);
  robot.tap("Be my friend");
  robot.until([&] { return robot.sees("Hazel now knows that you would like to be friends."); });
  EXPECT_TRUE(asksFor("FRIEND_CONTACT_REQ"));
  robot.tap("Close");
  // The message has to be gone before the button beneath it is pressed again.
  robot.until([&] { return !robot.sees("Close"); });

  // The same request, now refused: the player is told why, and the page stays usable.
  robot.server.next<CPacket_FRIEND_CONTACT_REQ>().refuse<CPacket_FRIEND_CONTACT_RES>(-29970);
  robot.tap("Be my friend");
  robot.until([&] { return robot.sees("You do not have enough coins."); });
  robot.back();
  robot.wait(300);

  // Only the friend list has changed, yet the page opened anew shows the friendship in place of
  // the button.
  befriend("Hazel", FriendStatusType::Accept_Request);
  play("Hazel");
  robot.picture("friend");
  EXPECT_TRUE(robot.sees("You are friends"));
  EXPECT_FALSE(robot.sees("Be my friend"));
}

TEST_F(HelperPage, OnlyWaitsForItsOwnHelperAndOnce) {
  play("Nobody");  // whom the server does not know
  EXPECT_TRUE(rows().empty());
  robot.picture("nobody");

  // The server keeps silent, so the test decides which answers come, and in which order.
  robot.server.next<CPacket_OTHER_USER_INFO_REQ>().ignore();
  play("Corin");
  EXPECT_TRUE(rows().empty());
  const auto answerFor = [&](const char* name, const char* itsClass) {
    CPacket_OTHER_USER_INFO_RES answer;
    answer.m_OtherUserData = {.m_nClass = ClassCID(ClassCID::names().value(itsClass)),
                              .m_wstrOtherUserName = name,
                              .m_wstrComment = "{#1Bring bread!"};
    robot.push(answer);
    robot.wait(100);
  };
  // An answer about somebody else, perhaps to an older question, must not fill the row meant for
  // Corin.
  answerFor("Hazel", "witch");
  EXPECT_TRUE(rows().empty());
  answerFor("Corin", "witch");
  // The second answer must not add a second row.
  answerFor("Corin", "witch");
  EXPECT_EQ(rows().size(), 1u);
  // The brace is never closed, so the text is no valid markup and has to appear as it was written.
  EXPECT_TRUE(robot.sees("{#1Bring bread!"));

  // Without a helper in use there is nobody to ask about, so neither a request nor a row may come.
  kv_UserDB::FriendModel().RemoveActivateFriendSkillData();
  robot.server.log();
  open(robot.client(), SINGLE);
  robot.wait(300);
  EXPECT_FALSE(asksFor("OTHER_USER_INFO_REQ"));
  EXPECT_TRUE(rows().empty());
}

// --- After a multiplayer mission ---

struct CompanionsPage : PlayerField {
  // The storage is a single instance that outlives the test, so its partners have to be taken out
  // again.
  ~CompanionsPage() override {
    for (const std::uint32_t user : {STRANGER, STRANGER + 1}) kv_SwitchingFellowStatStorage::INST().Remove(user, true);
  }
  // Puts a companion into the party as if the server had announced them. The class is a parameter
  // so that a test can pass one that does not exist.
  void join(std::uint32_t uid, const std::string& name, int classCid) {
    Step_MissionPlay::running()->party().SetOtherUser(uid, 1,
                                                      {.m_ActorBasicInfo = {.m_uid = uid},
                                                       .m_nClass = ClassCID(classCid),
                                                       .m_sClassLevel = 3,
                                                       .m_sLevel = 14,
                                                       .m_sGender = 1,
                                                       .m_wstrUserName = name,
                                                       .m_sDragonLv = 2,
                                                       .m_sDragonTier = 1},
                                                      0);
  }
  void show() {
    open(robot.client(), MULTI);
    robot.wait(500);
  }
  // The list is centred, so its left edge tells how many rows it has.
  int left() { return int(robot.box({MULTI, "list_friends"}).x); }
};

TEST_F(CompanionsPage, ListsWhoeverIsStillThereWithTheirPartner) {
  const int itsClass = player->ClassInfo()->m_cidKey;
  Step_MissionPlay::running()->SetMultiMode();
  Step_MissionPlay::running()->_readyToSuccessStepResult();
  join(STRANGER, "Wren", itsClass);
  join(STRANGER + 1, "Moss", itsClass);
  join(STRANGER + 2, "Ivy", itsClass);
  // No class has this number, so Ghost must be left out without disturbing the other three.
  join(STRANGER + 3, "Ghost", 9999);
  const CPartnerData partner{.m_UserUID = STRANGER, .m_PartnerUID = PARTNER, .m_PartnerData = fellow()};
  kv_SwitchingFellowStatStorage::INST().Store(STRANGER, &partner, true);
  befriend("Moss", FriendStatusType::Receive_Request);  // which is no friendship yet

  show();
  robot.picture("three");
  EXPECT_TRUE(robot.sees("Wren") && robot.sees("Moss") && robot.sees("Ivy"));
  EXPECT_FALSE(robot.sees("Ghost") || robot.sees("You are friends"));
  const int ofThree = left();

  Step_MissionPlay::running()->party().PushDisconnectID(STRANGER + 2);
  show();
  robot.picture("two");
  EXPECT_FALSE(robot.sees("Ivy"));
  // A row is 340 wide with a gap of 16. One row less makes the list 356 narrower, and being
  // centred it moves right by half of that, 178.
  EXPECT_EQ(left() - ofThree, (340 + 16) / 2);

  const ListHand list(robot, {MULTI, "list_friends"});
  robot.tap(list.row("Moss", "group_partner_portrait"));  // she came alone
  robot.wait(300);
  // A companion without a stored partner opens nothing, while the same tap on Wren's row shows the
  // fellow.
  EXPECT_FALSE(robot.sees("Fellow"));
  robot.tap(list.row("Wren", "group_partner_portrait"));
  robot.until([&] { return robot.sees("Fellow"); });
  robot.picture("partner");
  robot.back();

  // With Ivy gone before, only Ghost is left in the party, and the page has to open with no row at
  // all.
  for (const std::uint32_t user : {STRANGER, STRANGER + 1}) Step_MissionPlay::running()->party().PushDisconnectID(user);
  robot.wait(300);
  show();
  EXPECT_FALSE(robot.sees("Wren") || robot.sees("Moss"));
}

}  // namespace
