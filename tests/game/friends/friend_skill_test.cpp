/*
 * Tests the picker that offers a friend or stranger whose skill is lent for a mission. Opening it
 * may ask the server for strangers; confirming closes it, calls the start callback and leaves the
 * choice in the friend model, where chosen() reads it. The other tests delay, drop or ignore that
 * request, or close the socket, and expect that the player can still go on.
 */
#include "data/enums/screen_ids.h"
#include "data/tables/world/mission_tables.h"
#include "game/friends/friend_skill_screen.h"
#include "game/login/steps/step_restore_disconnecting.h"
#include "game/scenes/loading/loading_bar_helper.h"
#include "player/social/friend_model.h"
#include "player/user_db.h"
#include "protocol/messages/friend_messages.h"
#include "protocol/network_util.h"
#include "support/journeys/online_robot.h"
#include "support/journeys/town_robot.h"
#include "support/robot/list_hand.h"
#include "ui/lists/list_control.h"
#include "ui/ui_mgr.h"

namespace {

constexpr auto PICKER = UIFileCID::FriendSkill;

// A wait above 0 is the time left until this friend's skill is ready again.
CFriendData companion(std::string name, int status, int lastLogin, int wait = 0) {
  return {.m_usFriendStatus = std::uint32_t(status),
          .m_wstrUserName = std::move(name),
          .m_PCCID = 1,
          .m_sGender = 1,
          .m_nClass = ClassCID(ClassCID::names().value("swordsman")),
          .m_sLevel = 9,
          .m_sClassLevel = 2,
          .m_nLastLoginTime = lastLogin,
          .m_nSkillRemainTime = wait};
}

struct FriendSkill : testing::Test {
  void open() {
    kv_UIMgr::INST->ckey_active<Friend_Skill_UI>(PICKER, owner.get(), [this](Friend_Skill_UI& picker) {
      // The callback only counts, so a test can tell one start from none or from two.
      picker.InitFriendSkill(MissionCID::names().value("forest_01"), {owner.get(), [this] { ++starts; }});
    });
  }
  ListHand list() { return {robot, {PICKER, "list_friends"}}; }
  // Gives 1 or 0: whether strangers were asked for since the log was last read, not how often.
  int requests() {
    const std::string log = robot.server.log();
    return log.find("OTHER_USER_INFO_LIST_REQ") != std::string::npos;
  }
  static std::string chosen() {
    // The choice has to be activated before it can be read, so calling this changes the model.
    kv_UserDB::FriendModel().SetActivateFriendSkillData();
    const auto* const lender = kv_UserDB::FriendModel().GetActiveFriendSkillData();
    return lender ? lender->username : "";
  }

  OnlineRobot robot;
  struct Owner : kv_IBase {};
  // Declared after robot and so released before it. It owns both the opening of the picker and the
  // start callback.
  const kv_Ref<Owner> owner = kv_Make<Owner>();
  int starts = 0;
};

TEST_F(FriendSkill, OffersReadyFriendsByTheirLastLoginAndThenStrangers) {
  using Status = FriendStatusType;
  CPacket_FRIEND_INFO_RES friends;
  // Only Hazel and Wren can be offered, Hazel first with the later login, 300 against 100. Ivy is
  // merely a request, and Moss has 60 left to wait.
  friends.m_FreindListVec = {
      companion("Wren", Status::Accept_Request, 100), companion("Ivy", Status::Receive_Request, 900),
      companion("Moss", Status::Accept_Request, 800, 60), companion("Hazel", Status::Accept_Request_New, 300)};
  kv_UserDB::FriendModel().InitFriendList(friends);
  open();
  robot.until([&] { return robot.sees("Hazel"); });
  robot.picture("picker");
  EXPECT_EQ(requests(), 1);
  EXPECT_EQ(list().control().DataProvider().length(), 2 + 5);  // one of the six strangers has a friend's name
  EXPECT_EQ(list().control().selectedIndex(), 0);

  list().tap("Tansy");
  // Wren leaves while the picker is open. The rows move up, but Tansy must stay the chosen one.
  friends.m_FreindListVec.erase(friends.m_FreindListVec.begin());
  kv_UserDB::FriendModel().InitFriendList(friends);
  robot.wait(100);
  EXPECT_FALSE(robot.sees("Wren")) << "who is a friend no more";
  robot.tap(PICKER, "btn_confirm");
  robot.until([&] { return !robot.isOpen(PICKER); });
  EXPECT_EQ(starts, 1);
  EXPECT_EQ(chosen(), "Tansy");

  open();  // five strangers are too few
  robot.until([&] { return robot.sees("Hazel"); });
  EXPECT_EQ(requests(), 1);
  // Going back closes the picker without starting, which is why starts is still 1 at the end.
  robot.back();
  robot.until([&] { return !robot.isOpen(PICKER); });
  open();
  robot.wait(100);
  EXPECT_TRUE(robot.sees("Hazel"));
  // The strangers fetched by the opening before are enough this time, so nothing is asked.
  EXPECT_EQ(requests(), 0);
  EXPECT_EQ(starts, 1);
}

TEST_F(FriendSkill, StartsAlsoWhenNobodyCanBeAskedFor) {
  // With the socket closed no question can be sent. The picker must then not wait behind the
  // loading bar, and the mission starts without a lender.
  kv_NetworkUtil::PhysicalSocket().Close();
  open();
  robot.step();
  EXPECT_FALSE(qd_LoadingBarHelper::NowSemiLoading());
  robot.tap(PICKER, "btn_confirm");
  robot.until([&] { return !robot.isOpen(PICKER); });
  EXPECT_EQ(starts, 1);
  EXPECT_EQ(chosen(), "");
}

TEST_F(FriendSkill, AnAnswerThatComesTooLateOrWithStrangersOfNoClassHarmsNothing) {
  robot.server.next<CPacket_OTHER_USER_INFO_LIST_REQ>().delay(500);
  // Otherwise the robot would wait for the answer, and the loading bar could not be seen while the
  // question is open.
  robot.rig().waitsForNetwork = false;
  open();
  robot.wait(100);
  EXPECT_TRUE(qd_LoadingBarHelper::NowSemiLoading());
  kv_UIMgr::INST->ckey_force_sleep(PICKER);
  EXPECT_FALSE(qd_LoadingBarHelper::NowSemiLoading());
  // Long enough for the delayed answer to arrive while the picker is asleep.
  robot.wait(1000);

  CPacket_OTHER_USER_INFO_LIST_RES answer;
  // Seven strangers, numbered 9993 to 9999, whose classes are unknown. The list must leave them
  // all out.
  for (int cid = 9993; cid < 10000; ++cid) answer.m_OtherUserDataListVec.push_back({.m_nClass = ClassCID(cid)});
  kv_UserDB::FriendModel().RecvUpdateRandomUserList(answer);
  open();
  robot.wait(300);
  EXPECT_EQ(list().control().DataProvider().length(), 0);
}

TEST_F(FriendSkill, AServerThatNeverAnswersHoldsNobodyUp) {
  robot.server.next<CPacket_OTHER_USER_INFO_LIST_REQ>().ignore();
  open();
  robot.tap(PICKER, "btn_confirm");  // which waits until the input is free
  robot.until([&] { return !robot.isOpen(PICKER); });
  EXPECT_EQ(starts, 1);
}

// Only phones connect again by themselves.
TEST(FriendSkillOnPhone, AQuestionThatIsLostWithTheConnectionIsAskedAgain) {
  TownRobot robot({.phone = true});
  robot.signIn();
  robot.wait(500);
  int starts = 0;
  // Cuts the connection before the server deals with the question, so no answer to this first one
  // can come.
  robot.server.next<CPacket_OTHER_USER_INFO_LIST_REQ>().dropBefore();
  kv_UIMgr::INST->ckey_active<Friend_Skill_UI>(PICKER, kv_UIMgr::INST, [&](Friend_Skill_UI& picker) {
    picker.InitFriendSkill(MissionCID::names().value("forest_01"), [&] { ++starts; });
  });
  // Waits for the restoring to begin. Without this, the next wait could pass at once, before the
  // loss was even noticed.
  robot.until(Step_RestoreDisconnecting::DoingRestoreDisconnecting);
  robot.until([] { return !Step_RestoreDisconnecting::DoingRestoreDisconnecting(); }, 20000);
  robot.until([&] { return robot.sees("Osric"); });
  robot.picture("after the loss");
  EXPECT_FALSE(qd_LoadingBarHelper::NowSemiLoading());
  robot.tap(PICKER, "btn_confirm");
  robot.until([&] { return !robot.isOpen(PICKER); });
  EXPECT_EQ(starts, 1);
}

}  // namespace
