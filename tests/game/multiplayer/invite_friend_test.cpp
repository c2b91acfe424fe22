/*
 * Tests the window in which the player picks friends to ask into a waiting room. The fixture signs
 * in and opens the room for a mission, and the tests put friend lists straight into the player's
 * model, tap rows and read the chosen names back. One test carries an invitation through to a peer
 * who confirms it and joins. The others deal with double taps, lists that change while the window
 * is open, and the limit of ten.
 */
#include "data/data_factory.h"
#include "data/enums/screen_ids.h"
#include "data/tables/world/mission_tables.h"
#include "game/multiplayer/invite_friend_screen.h"
#include "game/multiplayer/wait_room_screen.h"
#include "player/social/friend_model.h"
#include "player/user_db.h"
#include "protocol/messages/friend_messages.h"
#include "protocol/messages/room_messages.h"
#include "support/journeys/town_robot.h"
#include "support/peer.h"
#include "support/robot/list_hand.h"
#include "support/robot/middle.h"
#include "ui/ui_mgr.h"

namespace {

constexpr auto ROOM = UIFileCID::MultiReady, FRIENDS = UIFileCID::MultiFriend;

struct InviteFriend : testing::Test {
  InviteFriend() {
    robot.signIn();
    const auto& watch = *kv_DataFactory::MissionEx().Get(MissionCID::names().value("night_watch"));  // from level 3 on
    kv_UIMgr::INST->ckey_active<Multi_WaitRoom_UI>(ROOM, kv_UIMgr::INST, [&](Multi_WaitRoom_UI& room) {
      room.SetMissionInfo(watch, Multi_WaitRoom_UI::WAIT_MODE_FRIEND);
    });
  }

  // Stands in for the server's answer, so a test can replace the whole list at a moment of its
  // choosing, even while the window is open.
  static void befriend(std::vector<CFriendData> friends) {
    CPacket_FRIEND_INFO_RES list;
    for (CFriendData& one : friends) list.m_FreindListVec.push_back(std::move(one));
    kv_UserDB::FriendModel().InitFriendList(list);
  }
  // The defaults describe a friend who can be asked: online and above level 3. A test spells out
  // just what should rule one out.
  static CFriendData user(const std::string& name, int status, int level = 8, bool isOnline = true) {
    return {.m_usFriendStatus = std::uint32_t(status),
            .m_wstrUserName = name,
            .m_PCCID = PCCID(ClassCID::names().value("witch")),
            .m_nClass = ClassCID::names().value("witch"),
            .m_sLevel = level,
            .m_bIsOnline = isOnline};
  }
  void open(const char* freePlace = "ID_btnFriend_0") {
    robot.wait(500);
    robot.tap(ROOM, freePlace);
    robot.until([&] { return robot.isOpen(FRIENDS); });
    robot.wait(300);
  }
  ListHand friends() { return {robot, {FRIENDS, "list_friend"}}; }
  // The names come in the order of choosing, each followed by a space. The window must be open, as
  // the choice is read from it.
  static std::string chosen() {
    std::string text;
    for (const std::string& name : kv_AwakeScreen<InviteFriend_UI>(FRIENDS)->m_arrSelectFriendName) text += name + ' ';
    return text;
  }

  TownRobot robot;
};

TEST_F(InviteFriend, ListsWhoIsThereAndReadyAndAsksThemInTheirOrder) {
  using Status = FriendStatusType;
  Peer neighbour(robot.server, "neighbour");
  // Two of the six remain. Away is offline, Low is at level 2 where 3 is needed, and Asked and
  // Asks are not friends yet. The neighbour, at exactly level 3, is still listed.
  befriend({user("Ada", Status::Accept_Request), user("Away", Status::Accept_Request, 8, false),
            user("Asked", Status::Request), user("neighbour", Status::Accept_Request_New, 3),
            user("Low", Status::Accept_Request, 2), user("Asks", Status::Receive_Request)});
  open();
  EXPECT_EQ(kv_AwakeScreen<InviteFriend_UI>(FRIENDS)->FindCustomId_Safety("btn_2").IsEnable(), false);
  // Three taps on the neighbour tick, untick and tick again. The last tick goes to the end, hence
  // "Ada neighbour" although the neighbour was tapped first. The waits keep the taps from counting
  // as a double tap.
  for (const char* name : {"neighbour", "Ada", "neighbour", "neighbour"}) friends().tap(name), robot.wait(100);
  EXPECT_EQ(chosen(), "Ada neighbour ");
  robot.picture("friends");
  EXPECT_EQ(friends().texts().size(), 2u);

  robot.back();  // the choice is forgotten, and the room lets the player ask again
  robot.until([&] { return !robot.isOpen(FRIENDS); });
  open();
  EXPECT_EQ(chosen(), "");
  friends().tap("neighbour");
  robot.wait(100);
  robot.tap(FRIENDS, "btn_2");
  const auto invitation = neighbour.await<CPacket_INVITE_GUEST_CONFIRM_REQ>();
  EXPECT_EQ(invitation.m_wstrHostName, "veteran");
  robot.until([&] { return !robot.isOpen(FRIENDS); });
  EXPECT_TRUE(robot.isOpen(ROOM));

  // The peer confirms and then joins with the room and mission from the invitation itself. Only
  // after the room shows the guest is the next free place opened, where Ada alone is left to ask.
  neighbour.send(CPacket_INVITE_GUEST_CONFIRM_RES{.m_WaitingRoom = invitation.m_WaitingRoom});
  neighbour.ask<CPacket_MISSION_JOIN_V3_RES>(
      CPacket_MISSION_JOIN_V3_REQ{.m_Mission = invitation.m_Mission, .m_WaitingRoom = invitation.m_WaitingRoom});
  robot.until([&] { return robot.sees("Comes along"); });
  open("ID_btnFriend_1");
  EXPECT_EQ(friends().texts().size(), 1u) << "who is in the room needs no invitation";
}

TEST_F(InviteFriend, TheSecondOfADoubleTapTakesNoTickBack) {
  befriend({user("Ada", FriendStatusType::Accept_Request)});
  open();
  const kv_Point ada = middleOf(robot, friends().row(0));
  // No wait lies between these taps. Were the second one taken as a tap of its own, it would
  // remove the tick and leave nobody chosen.
  robot.tapAt(ada), robot.tapAt(ada);
  robot.wait(300);
  EXPECT_EQ(chosen(), "Ada ");
}

TEST_F(InviteFriend, TakesTenAndTellsWhenThereIsNobody) {
  befriend({});
  open();
  robot.picture("nobody");
  EXPECT_TRUE(robot.sees("None of your friends is online and ready for this."));
  befriend({user("Ada", FriendStatusType::Accept_Request)});
  robot.wait(100);
  EXPECT_TRUE(robot.sees("Ada")) << "the list that the brief has asked for comes late";
  friends().tap("Ada"), robot.wait(100);
  // Emptying the list does not empty the choice: Ada stays chosen though her row has gone.
  befriend({});
  robot.wait(100);
  EXPECT_EQ(chosen(), "Ada ");
  robot.tap("Not yet");
  robot.until([&] { return !robot.isOpen(FRIENDS); });

  std::vector<CFriendData> many;
  // Twelve names from "aaa" to "lll", two more than can be chosen.
  for (char name = 'a'; name < 'a' + 12; ++name)
    many.push_back(user(std::string(3, name), FriendStatusType::Accept_Request));
  befriend(many);
  open();
  for (const CFriendData& one : many) friends().tap(one.m_wstrUserName), robot.wait(300);
  EXPECT_EQ(chosen(), "aaa bbb ccc ddd eee fff ggg hhh iii jjj ");
  // The taps on "kkk" and "lll" had no effect at ten. Unticking "ccc" frees one place, which "lll"
  // then takes at the end of the order.
  friends().tap("ccc"), robot.wait(100);
  friends().tap("lll"), robot.wait(100);
  EXPECT_EQ(chosen(), "aaa bbb ddd eee fff ggg hhh iii jjj lll ");
}

}  // namespace
