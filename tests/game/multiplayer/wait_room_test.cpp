/*
 * Plays the multiplayer waiting room from the player's side and checks what it shows, how it
 * counts down, how it closes and what the server hears of it. In the fixture tests the server's
 * own answer to the create request is mostly held back and the test pushes the notices itself, so
 * that their order and timing can be chosen; the result is read back as one line of text or as a
 * count of exit requests. The later tests let a second client lead a room through the server. What
 * the server shall ignore or refuse has to be arranged before the call that sends it. Reading the
 * server's log also empties it, so a test reads it once just before the step that it wants to
 * judge.
 */
#include "data/data_factory.h"
#include "data/enums/screen_ids.h"
#include "data/tables/world/mission_tables.h"
#include "data/tables/world/zone_tables.h"
#include "game/battle/step_mission_play.h"
#include "game/login/invitation.h"
#include "game/multiplayer/multi_mission.h"
#include "game/multiplayer/wait_room_screen.h"
#include "game/party/partner_screen.h"
#include "game/scenes/loading/loading_bar_helper.h"
#include "game/town/metropolis/step_metropolis.h"
#include "game/town/place_change.h"
#include "protocol/messages/fellow_messages.h"
#include "protocol/messages/mission_messages.h"
#include "protocol/messages/room_messages.h"
#include "protocol/network_util.h"
#include "support/changed_row.h"
#include "support/journeys/city_robot.h"
#include "support/journeys/online_robot.h"
#include "support/journeys/town_robot.h"
#include "support/peer.h"
#include "ui/ui_mgr.h"

namespace {

using Room = Multi_WaitRoom_UI;
constexpr UIFileCID ROOM = UIFileCID::MultiReady;

// Who is on the panels and which buttons there are, as "ann bob ? ? | leave partner start": + invites, ? awaits
// somebody, and what is in brackets cannot be pressed.
std::string view(Robot& robot) {
  // The wait gives notices that were just pushed the frames they need to reach the panels. It also
  // means that calling this between two notices puts them into different frames.
  robot.wait(100);
  std::string view = robot.text(ROOM, "ID_UserName");
  // The leader stands in ID_UserName, outside this loop, so the slots _0 to _2 are the other three
  // seats. A seat adds one mark for each of its controls that is seen; if two were seen at once,
  // both marks would show and the comparison would fail.
  for (const std::string slot : {"_0", "_1", "_2"}) {
    view += ' ';
    if (robot.sees(ROOM, "ID_PlayerState" + slot)) view += robot.text(ROOM, "ID_PlayerName" + slot);
    if (robot.sees(ROOM, "ID_PlayerMatch" + slot)) view += '?';
    if (robot.sees(ROOM, "ID_PlayerInvite" + slot))
      view += robot.control({ROOM, "ID_btnFriend" + slot}).IsEnable() ? "+" : "(+)";
  }
  view += " |";
  constexpr std::pair<const char*, const char*> buttons[] = {{"ID_EXIT", "leave"},
                                                             {"ID_SelectPartner", "partner"},
                                                             {"ID_ChangeAuto", "match"},
                                                             {"ID_ActionPlay", "start"},
                                                             {"ID_ActionPlay_NonActive", "start"}};
  // Two controls share the name "start", one of them for the state in which it cannot be pressed.
  // Hidden buttons are left out altogether, so "(start)" and no start at all are different
  // results: a leader who may not start yet gets the first, a guest the second.
  for (const auto& [id, name] : buttons) {
    if (!robot.sees(ROOM, id)) continue;
    const kv_CoreControl& button = robot.control({ROOM, id});
    // A button counts as pressable when it is both enabled and open to input; either flag alone is
    // enough to put it in brackets.
    view += button.IsEnable() && button.inputenable ? std::string(" ") + name : std::string(" (") + name + ')';
  }
  return view;
}

const kv_MissionExInfoType& mission() {
  return *kv_DataFactory::MissionEx().Get(MissionCID::names().value("night_watch"));
}

// The veteran "ann" in a room of which the test tells, in place of the server.
struct WaitRoom : testing::Test {
  // The four have to exist on the server before a test names them, because uid() and hear() look
  // their accounts up. Their names have three letters, which hear() relies on.
  WaitRoom() {
    for (const std::string name : {"bob", "cid", "dan", "eve"}) robot.server.add(name, "neighbour");
  }

  std::uint32_t uid(const std::string& name) { return robot.server.account(name).uid(); }
  Room& room() { return *kv_UIMgr::INST->ckey_find<Room>(ROOM); }

  // In automatic mode the screen asks for a room as soon as it opens, so that request is swallowed
  // beforehand and "created" comes when the test says so. In friend mode nothing is asked for
  // until somebody is invited, and invite() swallows the request there.
  void open(int waitMode) {
    if (waitMode == Room::WAIT_MODE_AUTO) robot.server.next<CPacket_CREATE_MISSION_V3_REQ>().ignore();
    openForReal(waitMode);
  }
  void openForReal(int waitMode) {
    // The mission and the mode are set in the callback that activation takes, as part of opening
    // the screen.
    kv_UIMgr::INST->ckey_active<Room>(ROOM, kv_UIMgr::INST,
                                      [&](Room& screen) { screen.SetMissionInfo(mission(), waitMode); });
    robot.server.settle();
    // Empties the log, so that exits() counts from this opening on.
    robot.server.log();
  }
  void invite(const std::vector<std::string>& names) {
    // Has to come before InviteWaiting(), which sends the request; otherwise the server would
    // answer it and the test's own "created" would be a second answer.
    robot.server.next<CPacket_CREATE_MISSION_V3_REQ>().ignore();
    room().InviteWaiting(names);
    robot.server.settle();
  }

  // "created", "bob comes, ann leads", "bob goes, ann leads", "all replied", "matching", "countdown"
  void hear(const std::string& notice) {
    // Takes three letters from a position. In "bob comes, ann leads" position 0 gives "bob", the
    // comma stands at 9, and 9 + 2 = 11 gives "ann".
    const auto name = [&](std::size_t from) { return notice.substr(from, 3); };
    // The fixed notices are compared first, since they hold no names and would fail in the lookup
    // below. The 3 is the user number that the mission scene is later expected to have for the
    // player.
    if (notice == "created") return robot.push(CPacket_CREATE_MISSION_V3_RES{0, 3});
    if (notice == "all replied") return robot.push(CPacket_HOST_RCV_INVITE_RESULT_RES{0, "cid"});
    if (notice == "countdown") return robot.push(CPacket_MISSION_READY_CHECK_NOTIFY{});
    if (notice == "matching") return robot.push(CPacket_MISSION_CHANGE_MATCHING_NOTIFY{true});
    const std::uint32_t user = uid(name(0)), leader = uid(name(notice.find(", ") + 2));
    // The verb begins at position 4, after the name and a space. Whatever is not "goes" is taken
    // for an arrival, so a misspelt verb lets somebody in instead of failing.
    if (notice.substr(4, 4) == "goes") return robot.push(CPacket_WAITINGROOM_USER_EXIT_NOTIFY{user, leader});
    robot.push(CPacket_WAITINGROOM_USER_ENTER_NOTIFY{
        .m_HostUID = leader, .m_sUserNumber = 2, .m_UserData = robot.server.account(name(0)).m_User.m_UserBasicInfo});
  }

  int exits() {  // that the server has heard of since the last opening
    // Requests may still be on their way when a screen has just closed, so the server catches up
    // before its log is read. A second call counts only what came after the first.
    robot.server.settle();
    const std::string log = robot.server.log(), exit = "MISSION_WAITINGROOM_EXIT_REQ ";
    int count = 0;
    for (auto at = log.find(exit); at != std::string::npos; at = log.find(exit, at + 1)) ++count;
    return count;
  }

  // Lets the time pass in frames of one second, not in one long frame, so that countdowns go
  // through their steps. The last ordinary step lets the screen react to the final second.
  void wait(int seconds) {
    while (seconds-- > 0) robot.rig().step(1000);
    robot.step();
  }

  OnlineRobot robot;
};

// One line of a scenario: what is heard, and what view() has to return afterwards. An empty notice
// sends nothing and checks the room as it opened.
struct Step {
  std::string notice, view;
};

TEST_F(WaitRoom, ShowsWhoIsThereAndWhatThePlayerMayDo) {
  // The tables hold the seating rules. A second arrival of the same person changes nothing, a
  // vacant seat is filled before a later one, as when dan takes bob's place before cid, and a
  // fifth person is not shown. When bob leaves and cid leads, cid moves to the leader's panel and
  // frees the old seat: "bob ann cid ?" becomes "cid ann ? ?". Start is offered when ann leads. In
  // friend mode it stays in brackets until she has arrived herself, and "matching" takes the match
  // button away and turns "+" into "?". The countdown blocks the buttons and the invitations.
  const std::pair<int, std::vector<Step>> cases[] = {
      {Room::WAIT_MODE_AUTO,
       {{"created", "ann ? ? ? | leave partner"},
        {"ann comes, ann leads", "ann ? ? ? | leave partner start"},
        {"bob comes, ann leads", "ann bob ? ? | leave partner start"},
        {"bob comes, ann leads", "ann bob ? ? | leave partner start"},
        {"cid comes, ann leads", "ann bob cid ? | leave partner start"},
        {"bob goes, ann leads", "ann ? cid ? | leave partner start"},
        {"dan comes, ann leads", "ann dan cid ? | leave partner start"},
        {"bob comes, ann leads", "ann dan cid bob | leave partner start"},
        {"eve comes, ann leads", "ann dan cid bob | leave partner start"},
        {"eve goes, ann leads", "ann dan cid bob | leave partner start"}}},
      {Room::WAIT_MODE_AUTO,
       {{"created", "ann ? ? ? | leave partner"},
        {"bob comes, bob leads", "bob ? ? ? | leave partner"},
        {"ann comes, bob leads", "bob ann ? ? | leave partner"},
        {"cid comes, bob leads", "bob ann cid ? | leave partner"},
        {"bob goes, cid leads", "cid ann ? ? | leave partner"},
        {"dan comes, cid leads", "cid ann dan ? | leave partner"},
        {"cid goes, ann leads", "ann ? dan ? | leave partner start"}}},
      {Room::WAIT_MODE_AUTO,
       {{"created", "ann ? ? ? | leave partner"},
        {"bob comes, bob leads", "bob ? ? ? | leave partner"},
        {"ann comes, bob leads", "bob ann ? ? | leave partner"},
        {"countdown", "bob ann ? ? | (leave) (partner)"},
        {"bob goes, ann leads", "ann ? ? ? | (leave) (partner) (start)"}}},
      {Room::WAIT_MODE_FRIEND,
       {{"", "ann + + + | leave partner (match) (start)"},
        {"invites", "ann ? ? ? | leave partner (match) (start)"},
        {"created", "ann ? ? ? | leave partner (match) (start)"},
        {"ann comes, ann leads", "ann ? ? ? | leave partner match start"},
        {"bob comes, ann leads", "ann bob ? ? | leave partner match start"},
        {"all replied", "ann bob + + | leave partner match start"},
        {"matching", "ann bob ? ? | leave partner start"}}},
      {Room::WAIT_MODE_FRIEND,
       {{"invites", "ann ? ? ? | leave partner (match) (start)"},
        {"created", "ann ? ? ? | leave partner (match) (start)"},
        {"ann comes, ann leads", "ann ? ? ? | leave partner match start"},
        {"bob comes, ann leads", "ann bob ? ? | leave partner match start"},
        {"bob goes, ann leads", "ann ? ? ? | leave partner match start"},
        {"bob comes, ann leads", "ann bob ? ? | leave partner match start"},
        {"cid comes, ann leads", "ann bob cid ? | leave partner match start"},
        {"dan comes, ann leads", "ann bob cid dan | leave partner match start"},
        {"all replied", "ann bob cid dan | leave partner match start"},
        {"cid goes, ann leads", "ann bob + dan | leave partner match start"}}},
      {Room::WAIT_MODE_FRIEND,
       {{"bob comes, bob leads", "bob + + + | leave partner (match) (start)"},
        {"ann comes, bob leads", "bob ann + + | leave partner"},
        {"invites", "bob ann ? ? | leave partner"},
        {"created", "bob ann ? ? | leave partner"},
        {"matching", "bob ann ? ? | leave partner"}}},
      {Room::WAIT_MODE_FRIEND,
       {{"created", "ann + + + | leave partner (match) (start)"},
        {"bob comes, bob leads", "bob + + + | leave partner (match) (start)"},
        {"ann comes, bob leads", "bob ann + + | leave partner"},
        {"countdown", "bob ann (+) (+) | (leave) (partner)"}}}};
  for (const auto& [waitMode, steps] : cases) {
    // The second run of a scenario sends its notices without waiting or looking in between, so the
    // room must reach the same end when it has had no frame to draw the states on the way.
    for (const bool atOnce : {false, true}) {  // all in one frame
      SCOPED_TRACE(atOnce);
      open(waitMode);
      if (!atOnce) robot.wait(200);
      for (const auto& [notice, shown] : steps) {
        if (notice == "invites") invite({"bob", "cid"});
        else if (!notice.empty()) hear(notice);
        // The addresses are compared, not the texts, because a scenario may repeat a notice and
        // only the last entry counts here. In the run at once, looking earlier would let frames
        // pass.
        if (!atOnce || &notice == &steps.back().notice) EXPECT_EQ(view(robot), shown) << notice;
      }
      if (!atOnce) robot.picture("room");
      kv_UIMgr::INST->ckey_deActive(ROOM);
      // Closing the screen from outside counts as leaving too, and the server hears of it exactly
      // once, even for a room that was counting down.
      EXPECT_EQ(exits(), 1);
    }
  }
}

TEST_F(WaitRoom, InvitesNobodyOnceItCountsDownOrTurnsAutomatic) {
  // The two events after which no more guests may be asked in. Both must also close the friend
  // list if it is open at that moment.
  const std::function<void()> ends[] = {[&] { robot.push(CPacket_MISSION_READY_CHECK_NOTIFY{}); },
                                        [&] { hear("matching"); }};
  for (const auto& end : ends) {
    open(Room::WAIT_MODE_FRIEND);
    // The player is a guest here: bob leads and ann takes slot _0, so the invite button pressed
    // below is that of the next slot, _1.
    for (const char* notice : {"created", "bob comes, bob leads", "ann comes, bob leads"}) hear(notice);
    robot.wait(200);
    robot.tap(ROOM, "ID_btnFriend_1");
    robot.until([&] { return robot.isOpen(UIFileCID::MultiFriend); });
    end();
    robot.until([&] { return !robot.isOpen(UIFileCID::MultiFriend); });
    // Forgets what opening the list and the room has sent, so that the log below can hold nothing
    // but an invitation.
    robot.server.log();
    // Calls the room directly, as a choice from the list would if it arrived late. The room itself
    // has to drop it, since the closed list can no longer hold it back.
    room().InviteWaiting({"cid"});
    robot.server.settle();
    EXPECT_EQ(robot.server.log(), "");
    kv_UIMgr::INST->ckey_deActive(ROOM);
    robot.step();
  }
}

TEST_F(WaitRoom, StaysWhenTheServerRefusesToInviteMore) {
  const auto inviteInVain = [&] {
    // The refusal is set up before the invitation that triggers it. The message with its OK is the
    // sign that the answer has arrived.
    robot.server.next<CPacket_CREATE_MISSION_V3_REQ>().refuse<CPacket_CREATE_MISSION_V3_RES>(-32065);
    room().InviteWaiting({"cid"});
    robot.until([&] { return robot.sees("OK"); });
    robot.tap("OK");
  };
  open(Room::WAIT_MODE_FRIEND);
  robot.wait(200);
  for (const char* notice : {"created", "ann comes, ann leads", "bob comes, ann leads"}) hear(notice);
  robot.server.log();
  // Somebody who already has a seat is not invited again, so with bob as the only name no request
  // goes out at all.
  room().InviteWaiting({"bob"});  // who has come while the list was open
  robot.server.settle();
  EXPECT_EQ(robot.server.log(), "");
  inviteInVain();
  // The refusal costs only the invitation: the seats that were waiting for cid can invite again,
  // and bob, the match button and the start button stay as they were.
  EXPECT_EQ(view(robot), "ann bob + + | leave partner match start");
  kv_UIMgr::INST->ckey_deActive(ROOM);
  robot.step();

  // This time neither "created" nor an arrival has been heard, so the refused request was the one
  // that should have made the room.
  open(Room::WAIT_MODE_FRIEND);
  inviteInVain();
  EXPECT_FALSE(robot.isOpen(ROOM)) << "there was none yet";
}

// The server has left the one for the other by the time that its late answer comes.
TEST_F(WaitRoom, IsTheOneThatThePlayerHasAskedForLast) {
  // Accepts a friend's invitation while the server keeps silent about both messages that this
  // sends. The answer is thus still open when the player asks for something else.
  const auto joinFriend = [&] {
    robot.server.next<CPacket_INVITE_GUEST_CONFIRM_RES>().ignore();
    robot.server.next<CPacket_MISSION_JOIN_V3_REQ>().ignore();
    EtcHelper::InviteMultiMission();
    robot.server.settle();
  };
  joinFriend();
  open(Room::WAIT_MODE_AUTO);
  // The answer to the earlier request arrives after the newer room has been opened, followed by
  // that room's arrivals. They come before "created" and must not seat bob here; ann's second
  // arrival belongs to the new room.
  robot.push(CPacket_MISSION_JOIN_V3_RES{0, mission().m_cidKey});
  for (const char* notice : {"bob comes, bob leads", "ann comes, bob leads", "created", "ann comes, ann leads"})
    hear(notice);
  robot.wait(200);
  EXPECT_FALSE(room().isHere("bob")) << "he is in the other room";
  // No exit may be sent for the overtaken room: the request carries the risk of ending the newer
  // one, which is where the player is now.
  EXPECT_EQ(exits(), 0);

  kv_UIMgr::INST->ckey_deActive(ROOM);
  robot.wait(500);
  // Now the other way round: an automatic room is closed before its answer, and then a friend is
  // joined. The late "created" must not bring out an exit, unlike in the "too early" case below,
  // where nothing newer was asked for.
  open(Room::WAIT_MODE_AUTO);
  robot.wait(200);
  kv_UIMgr::INST->ckey_deActive(ROOM);
  robot.wait(500);
  joinFriend();
  robot.server.log();
  hear("created");
  EXPECT_EQ(exits(), 0);
}

// Whoever leads, and whether the server's answer comes before that or after.
TEST_F(WaitRoom, EveryWayOutIsToldOnce) {
  // The inner lambda copies the button's name, because the parameter is gone by the time that
  // leave() runs.
  const auto press = [&](const char* button) { return [&, button] { robot.tap(ROOM, button); }; };
  const auto confirm = [&](const std::string& text) {
    // Waits for the message to come and, after OK, to go, so that a text left on the screen is not
    // taken for the next one.
    robot.until([&] { return robot.sees(text); });
    robot.tap("OK");
    robot.until([&] { return !robot.sees(text); });
  };
  // A case is what is heard before, the way out, and what is heard after the room has closed. With
  // "created" as the last, the player leaves before the server has confirmed the room, and still
  // one exit is due in total.
  const struct {
    const char* name;
    int waitMode;
    std::vector<std::string> before;
    std::function<void()> leave;
    std::string after;
  } cases[] = {
      {"button", Room::WAIT_MODE_AUTO, {"created"}, press("ID_EXIT"), ""},
      {"back key", Room::WAIT_MODE_FRIEND, {"invites", "created", "ann comes, ann leads"}, [&] { robot.back(); }, ""},
      {"too early", Room::WAIT_MODE_AUTO, {}, press("ID_EXIT"), "created"},
      {"early, but known", Room::WAIT_MODE_FRIEND, {"invites"}, press("ID_EXIT"), "created"},
      {"the list closes",
       Room::WAIT_MODE_AUTO,
       {"created"},
       [] {
         // Opens the list of missions over the room and closes it again, which is expected to take
         // the room with it.
         kv_UIMgr::INST->ckey_active(UIFileCID::MultiMatch);
         kv_UIMgr::INST->ckey_deActive(UIFileCID::MultiMatch);
       },
       ""},
      {"the leader goes",
       Room::WAIT_MODE_FRIEND,
       {"invites", "created", "bob comes, bob leads", "ann comes, bob leads"},
       [&] { hear("bob goes, bob leads"), confirm("The leader has left, and the room with them."); },
       ""},
      {"time",
       Room::WAIT_MODE_AUTO,
       {"created", "ann comes, ann leads"},
       [&] {
         // The room is still open after 299 seconds and closes within the next two, so the limit
         // lies at about 300.
         wait(299);
         EXPECT_TRUE(robot.isOpen(ROOM));
         wait(2);
         confirm("The room has closed: it waited for too long.");
       },
       ""},
  };
  for (const auto& [name, waitMode, before, leave, after] : cases) {
    SCOPED_TRACE(name);
    open(waitMode);
    robot.wait(200);
    for (const std::string& notice : before) notice == "invites" ? invite({"bob"}) : hear(notice);
    leave();
    robot.until([&] { return !robot.isOpen(ROOM); });
    // Comes after the screen has closed, so whatever still has to be told is told without it.
    if (!after.empty()) hear(after);
    EXPECT_EQ(exits(), 1);
  }
}

TEST_F(WaitRoom, ShowsPartnersWheneverTheyAreToldOfAndNoneOfAnEarlierRoom) {
  // A choice of partner to be shown; the test looks only at whether there is one, not at which.
  const CPartnerData bram{.m_PartnerUID = 41,
                          .m_PartnerData = {.m_FellowUID = 7, .m_FellowCID = FellowCID::names().value("bram")}};
  const auto meetBob = [&] {
    open(Room::WAIT_MODE_AUTO);
    for (const char* notice : {"created", "ann comes, ann leads", "bob comes, ann leads"}) hear(notice);
  };
  // The panel has a label for having no partner, so a partner is read from its absence. Seat 0 is
  // the first beside the leader: bob, and then cid at 1.
  const auto hasPartner = [&](int seat = 0) {
    robot.wait(100);
    return !robot.sees(ROOM, "ID_PlayerLabel_NoPartner_" + std::to_string(seat));
  };
  meetBob();
  EXPECT_FALSE(hasPartner());
  // The choice of cid is told before cid has come, and bob's before he is announced a second time.
  // The first must be kept until the arrival, and the second must not be wiped by the repetition.
  for (const char* user : {"bob", "cid"}) robot.push(CPacket_SELECT_PARTNER_NOTIFY{uid(user), 2, bram});
  for (const char* notice : {"bob comes, ann leads", "cid comes, ann leads"}) hear(notice);
  EXPECT_TRUE(hasPartner() && hasPartner(1));
  robot.tap(ROOM, "ID_EXIT");
  robot.until([&] { return !robot.isOpen(ROOM); });
  // The same people meet in a new room, and what was remembered of bob's partner must be gone with
  // the old one.
  meetBob();
  EXPECT_FALSE(hasPartner());
}

TEST_F(WaitRoom, HearsNothingOfWhoIsUnknownNorAfterItsEnd) {
  open(Room::WAIT_MODE_AUTO);
  for (const char* notice : {"created", "ann comes, ann leads"}) hear(notice);
  // Departures of people who are not there, a leader who is not there, and partner news and a
  // reply about absent people. None of it may change a seat, the leader or the buttons.
  const auto hearAll = [&] {
    for (const char* notice : {"bob goes, ann leads", "cid goes, dan leads", "matching"}) hear(notice);
    for (const int command : {1, 2, 3}) robot.push(CPacket_SELECT_PARTNER_NOTIFY{uid("eve"), command});
    robot.push(CPacket_HOST_RCV_INVITE_RESULT_RES{0, "bob"});
  };
  hearAll();
  EXPECT_EQ(view(robot), "ann ? ? ? | leave partner start");
  robot.tap(ROOM, "ID_EXIT");
  robot.until([&] { return !robot.isOpen(ROOM); });
  hearAll();
  hear("bob comes, ann leads");
  robot.push(CPacket_MISSION_READY_CHECK_NOTIFY{});
  // Longer than the longest countdown of 15 seconds, so a countdown that had started after the end
  // would have led to the mission by now.
  wait(20);
  EXPECT_FALSE(robot.isOpen(ROOM) || Step_MissionPlay::running());
  // The count goes back to the opening, so it shows that the second round of notices brought no
  // further exit.
  EXPECT_EQ(exits(), 1);
}

TEST_F(WaitRoom, CountsDownLongerWhileSomebodyPicksAndThenBringsEverybodyToTheMission) {
  // Takes one frame to refresh the title before comparing it, so the number is the one that the
  // player would see.
  const auto counts = [&](int seconds) {
    robot.step();
    return robot.text(ROOM, "ID_AlarmTitle") == "The mission starts in " + std::to_string(seconds) + " s.";
  };
  open(Room::WAIT_MODE_AUTO);
  for (const char* notice : {"created", "ann comes, ann leads", "bob comes, ann leads"}) hear(notice);
  // Command 1 marks bob as picking, 3 further down ends that, and 2 in the partner test brings the
  // choice itself. It is sent before the countdown, which therefore begins at 15 and not at 5.
  robot.push(CPacket_SELECT_PARTNER_NOTIFY{uid("bob"), 1});
  robot.wait(200);
  EXPECT_TRUE(robot.sees(ROOM, "ID_PlayerPartnerSelectingGroup_0"));
  robot.picture("picks");
  robot.push(CPacket_MISSION_READY_CHECK_NOTIFY{});
  EXPECT_TRUE(counts(15));
  wait(3);
  EXPECT_TRUE(counts(12));
  // A repeated notice must not start the countdown anew: 12 stays 12 and does not return to 15.
  robot.push(CPacket_MISSION_READY_CHECK_NOTIFY{});
  EXPECT_TRUE(counts(12)) << "a second word changes nothing";
  // With nobody picking any more the rest is cut to the short countdown, from 12 to 5.
  robot.push(CPacket_SELECT_PARTNER_NOTIFY{uid("bob"), 3});
  EXPECT_TRUE(counts(5));
  EXPECT_FALSE(robot.sees(ROOM, "ID_PlayerPartnerSelectingGroup_0"));
  robot.picture("soon");

  // The start request is ignored by the server, so the room has to go on to the mission without
  // waiting for an answer.
  robot.server.next<CPacket_MISSION_START_REQ>().ignore();
  wait(4);
  EXPECT_TRUE(counts(1));
  robot.until([] { return Step_MissionPlay::running() != nullptr; });
  const Step_MissionPlay& scene = *Step_MissionPlay::running();
  EXPECT_TRUE(scene.GetMultiMode());
  EXPECT_EQ(scene.party().GetPlayerUserNumber(), 3);
  // The others are counted without the player. This one is an assertion that stops the test, since
  // the next line reads the entry at index 0.
  ASSERT_EQ(scene.party().GetOtherUserInfoCount(), 1);
  EXPECT_EQ(scene.party().GetOtherID(0), uid("bob"));
  // Going on to the mission is no way out of the room, so no exit is told.
  EXPECT_EQ(exits(), 0);
}

TEST_F(WaitRoom, AMissionThatCannotBeBuiltIsLeftForTheCity) {
  const ChangedRow zone(kv_DataFactory::ZoneEx().Get(mission().m_cidZone));
  // With this start sector the mission is expected to fail in its building, after the room has
  // already given way to it.
  zone->m_nStart_SectorIndex = 9;
  open(Room::WAIT_MODE_AUTO);
  hear("created");
  robot.push(CPacket_MISSION_READY_CHECK_NOTIFY{});
  // Waits for the city and for the end of the loading bar, because the city can be running while
  // the bar still covers it.
  robot.until([] { return Step_MetroPolis::running() && !qd_LoadingBarHelper::NowLoading(); }, 30000);
  // Unlike after a mission that starts, the server must hear that the player has left.
  EXPECT_EQ(exits(), 1);
  robot.picture("city");
  robot.tap("OK");
}

TEST_F(WaitRoom, AConnectionLostWhileTheMissionLoadsIsTold) {
  robot.server.dropAll();
  // The notice of the lost connection has to stand before the change of place begins, as the test
  // is about whether loading removes it.
  robot.until(kv_UIMgr::_existApplicationExit);
  changePlace([cid = int(mission().m_cidKey)] { enterMultiMission(cid, [](MissionParty&) {}); });
  robot.wait(2000);
  // The notice is still there two seconds later and no mission has begun behind it.
  EXPECT_TRUE(kv_UIMgr::_existApplicationExit());
  EXPECT_FALSE(Step_MissionPlay::running());
}

// The player's own list of fellows tells how long it stays, and goes without a word.
TEST_F(WaitRoom, ClosesThePartnerPickerBeforeTheStart) {
  // Makes the first fellow of the account the partner, which needs an account with at least one.
  // The request after it lets the client learn of the change.
  robot.account().m_unPartnerUID = robot.account().m_vecFellow.front().m_FellowUID;
  kv_NetworkUtil::PhysicalSocket().Send(CPacket_SWITCH_PARTNER_INFO_REQ{});
  // Here the server does answer, so the room is a real one to it while the picker is open.
  openForReal(Room::WAIT_MODE_AUTO);
  robot.wait(200);
  robot.tap(ROOM, "ID_SelectPartner");
  robot.wait(300);
  robot.server.settle();
  robot.push(CPacket_MISSION_READY_CHECK_NOTIFY{});
  auto& partners = *kv_UIMgr::INST->ckey_find<FellowSwitch_Main_UI>(UIFileCID::FellowSwitching);
  EXPECT_TRUE(partners.IsActivatedChangeFellowUI());
  // Seven seconds are more than the short countdown of 5, so the room must be on the long one of
  // 15 while the player picks. The picker is still open and now shows the time that is left.
  wait(7);
  EXPECT_TRUE(partners.IsActivatedMissionStartRemainTimeUI());
  robot.picture("notice");
  robot.server.log();
  // Eleven of the 15 seconds are over now. The picker and its notice have to be gone before the
  // start, and the empty log shows that closing them sends nothing.
  wait(4);
  robot.until([&] { return !partners.IsActivatedChangeFellowUI() && !partners.IsActivatedMissionStartRemainTimeUI(); },
              500);
  EXPECT_EQ(robot.server.log(), "");
}

TEST_F(WaitRoom, WhoeverIsInNoTownDeclinesInvitations) {
  Peer host(robot.server, "bob");
  // The robot has not been brought to a town, so the invitation reaches a client that cannot show
  // it. The host must still get an answer, with neither flag set, and not wait in vain.
  host.send(CPacket_CREATE_MISSION_V3_REQ{mission().m_cidKey, {{"ann"}}});
  const auto reply = host.await<CPacket_HOST_RCV_INVITE_RESULT_RES>();
  EXPECT_EQ(reply.m_wstrUserName, "ann");
  EXPECT_FALSE(reply.m_bAccept || reply.m_bOpen);
}

// Brings the robot into the room of the host by a real invitation. The robot has to be signed in
// as "veteran" already. The room counts as joined when the guest's name stands in slot _0, since
// the host holds the leader's panel.
void joinRoomOf(Peer& host, TownRobot& veteran) {
  host.send(CPacket_CREATE_MISSION_V3_REQ{mission().m_cidKey, {{"veteran"}}});
  veteran.server.settle();
  veteran.until([&] { return veteran.isOpen(UIFileCID::MultiInvite); });
  EtcHelper::InviteMultiMission();
  veteran.until([&] { return veteran.text(ROOM, "ID_PlayerName_0") == "veteran"; });
}

// All that the server tells a guest comes in the frame of its answer, and once more while the first room is open.
TEST(WaitRoomOfAFriend, OpensForTheGuestAndEndsWithItsLeader) {
  TownRobot robot({.phone = true});  // which comes back after a lost connection
  robot.signIn();
  Peer host(robot.server, "neighbour");
  const auto join = [&] { joinRoomOf(host, robot); };
  join();
  // A guest sees no match or start button, not even in brackets, but may invite to the seats that
  // are left.
  EXPECT_EQ(view(robot), "neighbour veteran + + | leave partner");
  robot.wait(1000);
  robot.picture("guest");
  // Asking waits for the server's reply, so the host is known to be out before the robot looks for
  // the message.
  host.ask<CPacket_MISSION_WAITINGROOM_EXIT_RES>(CPacket_MISSION_WAITINGROOM_EXIT_REQ{});
  robot.until([&] { return robot.sees("OK"); });
  robot.tap("OK");
  EXPECT_FALSE(robot.isOpen(ROOM));
  EXPECT_EQ(robot.hudSet(), HUDCID::HomeTown_Stage);

  join();
  // The leader goes while the guest has the friend list open over the room, and both have to
  // close.
  robot.tap(ROOM, "ID_btnFriend_1");
  robot.until([&] { return robot.isOpen(UIFileCID::MultiFriend); });
  host.ask<CPacket_MISSION_WAITINGROOM_EXIT_RES>(CPacket_MISSION_WAITINGROOM_EXIT_REQ{});
  robot.until([&] { return robot.sees("OK"); });
  robot.tap("OK");
  EXPECT_FALSE(robot.isOpen(ROOM) || robot.isOpen(UIFileCID::MultiFriend));

  join();
  // The countdown has begun in the first room when a second invitation comes. Its host leaves
  // before it is accepted, and the wait for that reply keeps the order certain.
  robot.server.push("veteran", CPacket_MISSION_READY_CHECK_NOTIFY{});
  Peer other(robot.server, "other", "neighbour");
  other.send(CPacket_CREATE_MISSION_V3_REQ{mission().m_cidKey, {{"veteran"}}});
  robot.server.settle();
  other.ask<CPacket_MISSION_WAITINGROOM_EXIT_RES>(CPacket_MISSION_WAITINGROOM_EXIT_REQ{});
  EtcHelper::InviteMultiMission();  // too late, and the former room is left
  // The message must be the one about the second room. The first is left by the player's own
  // decision, so the message about its leader would be wrong here.
  robot.until([&] {
    return robot.sees("They have left without you.") && !robot.sees("The leader has left, and the room with them.");
  });
  EXPECT_FALSE(robot.isOpen(ROOM));
  robot.tap("OK");

  join();
  // Losing the connection closes the room, and the client then connects again by itself.
  robot.server.dropAll();
  robot.until([&] { return !robot.isOpen(ROOM); });
  robot.until([] { return kv_NetworkUtil::PhysicalSocket().Connected(); });
}

TEST(WaitRoomOfAFriend, LeadsBackToTheCityAlsoWhenItHasTurnedAutomatic) {
  CityRobot robot;
  robot.signIn();
  robot.goToCity();
  Peer host(robot.server, "neighbour");
  joinRoomOf(host, robot);
  // The host turns the friends' room into an automatic one. Leaving it must still lead back to
  // where the player came from, the city and not the home town.
  host.send(CPacket_MISSION_CHANGE_MATCHING_REQ{true});
  robot.server.settle();
  robot.tap(ROOM, "ID_EXIT");
  robot.until([&] { return !robot.isOpen(ROOM); });
  EXPECT_EQ(robot.hudSet(), HUDCID::Metropolis_Stage);
}

}  // namespace
