/*
 * Plays the prologue from the login through the character making, the friend's code and the
 * missions to the town, and breaks it at various points. The quest rows of a server account decide
 * where a login leads. What becomes of a coming request (lost, refused, delayed or ignored) is
 * laid down with next<...>() and must be set before the tap that sends it. The plain fixture quits
 * when the connection is lost, while the phone fixture restores it and goes on.
 */
#include "data/constants/const_vars.h"
#include "data/data_factory.h"
#include "data/enums/screen_ids.h"
#include "data/enums/world_types.h"
#include "data/tables/characters/player_tables.h"
#include "data/tables/world/quest_tables.h"
#include "engine/core_engine.h"
#include "game/battle/prologue/character_making_screen.h"
#include "game/battle/prologue/step_character_making.h"
#include "game/battle/prologue/step_prologue.h"
#include "game/friends/friend_code_helper.h"
#include "game/login/steps/step_restore_disconnecting.h"
#include "game/places/mission_requests.h"
#include "game/scenes/loading/loading_bar_helper.h"
#include "game/story/portrait_manager.h"
#include "game/town/step_hometown.h"
#include "player/fellows/fellow_model.h"
#include "player/status_model.h"
#include "player/user_db.h"
#include "protocol/messages/friend_messages.h"
#include "protocol/messages/login_messages.h"
#include "protocol/messages/mission_messages.h"
#include "support/changed_row.h"
#include "support/journeys/answer_dialog.h"
#include "support/journeys/mission_robot.h"
#include "ui/ui_mgr.h"

namespace {

// Their states choose the start: without either the login leads to bridge_at_dusk, with the first
// complete and the second ongoing to first_flames, and with both complete to the town.
constexpr const char *FIRST = "Shadow_System_T00_M01", *SECOND = "Shadow_System_T00_M02";

int questNamed(std::string_view name) { return QuestCID::names().value(name); }

struct Prologue : testing::Test {
  explicit Prologue(const RigOptions& options = {.width = 568, .height = 320}) : robot(options) {}

  // Starts a client only if there is none. So a test can log in again after robot.end(), and one
  // that called startAtLogin itself, to prepare something first, keeps that client.
  void logIn(const std::string& account) {
    if (!robot.rig().client()) robot.startAtLogin();
    robot.submit(account, SampleServer::PASSWORD);
  }
  static std::string missionName() {
    return std::string(MissionCID::names().name(MissionRobot::scene().DoingMissionCID()));
  }
  // Waits in two stages: the back key goes in once PortraitMgr exists, and only then is the making
  // looked for. The step can be running before its screen is there, so both are asked for, the
  // step first.
  void awaitMaking() {
    robot.until([] { return kv_EngineINST->IsExist(PortraitMgr::INST); });
    robot.back();
    robot.until([] { return Step_CharacterMaking::running() && Step_CharacterMaking::running()->CharacterMakingUI(); });
    robot.wait(500);
  }
  // Call awaitMaking first: the step and its screen are used here without a check.
  void makeCharacter(const std::string& name) {
    auto& screen = *Step_CharacterMaking::running()->CharacterMakingUI();
    robot.tap({screen, "input_name"});
    robot.type(name);
    robot.tap({screen, "btn_ok"});
  }
  // Stops right after the tap, because what follows depends on the fixture: a plain client tells
  // the player and quits, a phone goes on to the mission.
  void loseConnectionAfterCode() {
    logIn("new");
    awaitMaking();
    makeCharacter("Wilma");
    robot.until([&] { return robot.isOpen(UIFileCID::FriendCodePopup); });
    robot.wait(500);
    robot.server.next<CPacket_REGISTER_FRIEND_CODE_REQ>().dropBefore();
    robot.tap(UIFileCID::FriendCodePopup, "btn_confirm");
  }

  MissionRobot robot;
};

TEST_F(Prologue, WhoeverQuitsGoesOnWhereTheyWere) {
  // A reference into the server's account, so each assignment below changes what the next login
  // finds.
  auto& quests = robot.server.account("beginner").m_vecQuest;
  using Status = QuestStatusType;
  logIn("beginner");
  robot.awaitBrief();
  EXPECT_EQ(missionName(), "bridge_at_dusk");
  EXPECT_TRUE(Step_Prologue::IsOnPrologue());
  robot.end();

  quests = {{questNamed(FIRST), Status::Complete}, {questNamed(SECOND), Status::Ongoing}};
  logIn("beginner");
  robot.awaitBrief();
  EXPECT_EQ(missionName(), "first_flames");
  robot.end();

  quests = {{questNamed(FIRST), Status::Complete}, {questNamed(SECOND), Status::Complete}};
  logIn("beginner");
  robot.until(Step_Hometown::running);
  EXPECT_FALSE(Step_Prologue::INST);

  robot.until([] { return !qd_LoadingBarHelper::NowLoading(); });
  kv_Vars::BUILD_Dec_01 = true;  // leaves out the movie
  // The quests are already complete here, so the prologue is put at its movie step by hand. It
  // must then end by itself and ask the server for the town.
  Step_Prologue::StartUpPrologue(Step_Prologue::STEP_PLAY_PV);
  kv_EngineINST->Enter(Step_Prologue::INST);
  // Reading the log empties it, so the later look finds only what was sent from here on.
  robot.server.log();
  robot.until([] { return !Step_Prologue::INST; }, 1000);
  robot.server.settle();
  EXPECT_NE(robot.server.log().find("GOTO_HOMETOWN_REQ"), std::string::npos);
  // The flag is static and would otherwise stay set for the tests that follow in this process.
  kv_Vars::BUILD_Dec_01 = false;
}

TEST_F(Prologue, ALostMissionIsPlayedAgainAndAMissingMovieHoldsNobodyUp) {
  auto& quests = robot.server.account("beginner").m_vecQuest;
  quests = {{questNamed(FIRST), QuestStatusType::Complete}, {questNamed(SECOND), QuestStatusType::Ongoing}};
  logIn("beginner");
  robot.awaitBrief();
  robot.confirmBrief();
  // Three fight in this mission; at the end of the test, when the prologue is over, the formation
  // is down to one.
  EXPECT_EQ(kv_UserDB::FellowModel().CurrentFormationInfo()->size(), 3u);
  EXPECT_FALSE(kv_UIMgr::INST->isAnswerWanted()) << "Enter would send no line of the chat";
  robot.back();
  robot.until([&] { return robot.isOpen(UIFileCID::MissionBrief); }, 1000);
  robot.back();

  // Loses the mission by a request sent directly, without going through the menus.
  kv_MissionHelper::Send_MISSION_RETIRE_REQ(MissionRobot::idOf("first_flames"), MissionEndReasonType::PCGiveUp);
  robot.until([&] { return robot.sees("Once more?"); }, 30000);
  robot.wait(500);
  EXPECT_FALSE(robot.sees("Home"));
  robot.picture("once more");
  // "Home" is not offered here, and its place must not react either. With "Again" at x 300, y 200
  // and a height of 30, the tap would go to 260, 215, left of the button.
  const kv_Rectangle again = robot.box("Again");
  robot.tapAt({again.x - 40, again.y + again.height / 2});  // where "Home" is otherwise
  robot.wait(500);
  EXPECT_TRUE(robot.sees("Once more?"));
  // The step has not moved on, which is why the answer leads to the same mission once more.
  EXPECT_EQ(Step_Prologue::INST->GetCurrentStep(), Step_Prologue::STEP_START_Q2);
  robot.back();  // its only answer
  robot.awaitBrief();
  EXPECT_EQ(missionName(), "first_flames");
  robot.confirmBrief();

  // std::exchange puts in a path without a movie and hands back the old one, which is restored
  // below because the variable is static.
  const std::string movie = std::exchange(kv_ConstVars::PROLOGUE_PV_URL, "media/movie/none.flv");
  // The message has to be announced before the win, since the movie is looked for after it.
  robot.expect(Trouble::FATAL, "no movie in");
  robot.win();
  robot.leaveResults();
  kv_ConstVars::PROLOGUE_PV_URL = movie;
  EXPECT_FALSE(Step_Prologue::INST || Step_Prologue::isBeginprologue);
  const kv_FellowModel& fellows = kv_UserDB::FellowModel();
  EXPECT_EQ(fellows.GetFellowNum(), 1);
  EXPECT_EQ(fellows.CurrentFormationInfo()->at(0).m_FellowUID, 0x10000001u);
}

TEST_F(Prologue, WithoutItsMissionThePlayerIsToldAndQuits) {
  robot.startAtLogin();
  // The row is fetched after startAtLogin, and logIn then finds a client and starts no other.
  // Without a purpose the quest names no mission to begin.
  const ChangedRow quest(kv_DataFactory::Quest().Get(questNamed(FIRST)));
  quest->m_vecPurpose.clear();
  logIn("beginner");
  robot.until([&] { return robot.sees("Error Code : #-1"); });
  robot.tap("OK");
  EXPECT_EQ(robot.rig().exitCode(), 0);
}

TEST_F(Prologue, AFriendsCodeAndTheBackKeyBothEndTheMaking) {
  for (const std::string account : {"hedda", "jorun", "ivo"}) robot.server.add(account, "new");
  // Four ways through the popup: the first code is judged wrong and brings a dialog, the second is
  // answered with 0, the third gets no answer at all, and the last account leaves by the back key.
  // Each must reach the first mission.
  for (const std::string account : {"new", "hedda", "jorun", "ivo"}) {
    const bool isWrong = account == "new", isGiven = account != "ivo";
    logIn(account);
    awaitMaking();
    makeCharacter("W" + account);
    robot.until([&] { return robot.isOpen(UIFileCID::FriendCodePopup); });
    robot.wait(500);
    robot.server.log();
    if (account == "jorun") robot.server.next<CPacket_REGISTER_FRIEND_CODE_REQ>().ignore();
    else if (!isWrong)
      robot.server.next<CPacket_REGISTER_FRIEND_CODE_REQ>().refuse<CPacket_REGISTER_FRIEND_CODE_RES>(0);
    if (isGiven) robot.picture("a friend's code"), robot.tap(UIFileCID::FriendCodePopup, "btn_confirm");
    else robot.back();
    robot.until([&] { return !robot.isOpen(UIFileCID::FriendCodePopup); });
    robot.server.settle();
    // Holds for the ignored request too: it reached the server and is in the log, though no answer
    // came. Only the back key sends nothing.
    EXPECT_EQ(robot.server.log().find("REGISTER_FRIEND_CODE_REQ") != std::string::npos, isGiven);
    if (isWrong) {
      robot.wait(6000);
      robot.picture("a wrong code");
      answerDialog(robot, "Nobody has this code.");
    }
    robot.until([] { return Step_MissionPlay::running() != nullptr; }, 30000);
    // This is static, so a value left behind would still be there for the next account in the
    // loop.
    EXPECT_FALSE(FriendCodeHelper::friendCodeInput);
    robot.end();
  }
}

TEST_F(Prologue, WhereNothingIsOfferedNothingNeedsToBeChosen) {
  robot.startAtLogin();
  const ChangedRow deep(kv_DataFactory::CharacterMaingInfo().Get(31)),
      clear(kv_DataFactory::CharacterMaingInfo().Get(33));
  // Both rows get the same gender before the making opens. A name and btn_ok must then be enough
  // to reach the popup.
  deep->m_eGender = clear->m_eGender = GenderType::Female;
  logIn("new");
  awaitMaking();
  makeCharacter("Wilma");
  robot.until([&] { return robot.isOpen(UIFileCID::FriendCodePopup); });
}

TEST_F(Prologue, ALateWordOnAFriendsCodeIsHeardInTheFirstMission) {
  logIn("new");
  awaitMaking();
  makeCharacter("Wilma");
  robot.until([&] { return robot.isOpen(UIFileCID::FriendCodePopup); });
  robot.wait(500);
  // Longer than the 1000 waited below, so the loading sign is still up at the first check and the
  // answer comes when the mission is already running.
  robot.server.next<CPacket_REGISTER_FRIEND_CODE_REQ>().delay(5400);
  robot.tap(UIFileCID::FriendCodePopup, "btn_confirm");
  robot.wait(1000);
  EXPECT_TRUE(qd_LoadingBarHelper::NowSemiLoading());
  robot.picture("a code is judged");
  robot.until([&] { return robot.sees("Nobody has this code."); }, 30000);
  EXPECT_TRUE(Step_MissionPlay::running());
  robot.wait(500);
  robot.picture("over the brief");
  robot.tap("OK");
}

TEST_F(Prologue, WhoeverLosesTheConnectionAfterAFriendsCodeIsToldAndQuits) {
  loseConnectionAfterCode();
  robot.until([&] { return robot.sees("The server is being looked after. Please come back later."); });
  // The dialog has to stay until it is tapped, however long that takes.
  robot.wait(8000);
  robot.picture("the connection was lost");
  robot.tap("OK");
  EXPECT_EQ(robot.rig().exitCode(), 0);
}

// --- A phone, whose connection comes back ---

struct PrologueOnAPhone : Prologue {
  PrologueOnAPhone() : Prologue({.width = 1136, .height = 640, .phone = true}) {}
};

TEST_F(PrologueOnAPhone, TheMakingGoesOnAndACharacterWhoseAnswerWasLostIsMade) {
  logIn("new");
  awaitMaking();
  // The request for the name is lost. The making must still be running after the connection is
  // restored, with the name in place, since btn_ok is tapped below without typing it again.
  robot.server.next<CPacket_CHECK_CHARACTER_NAME_REQ>().dropBefore();
  makeCharacter("Wil ma");  // the blank does not go in
  robot.until(Step_RestoreDisconnecting::DoingRestoreDisconnecting);
  robot.until([] { return !Step_RestoreDisconnecting::DoingRestoreDisconnecting(); }, 30000);
  EXPECT_TRUE(Step_CharacterMaking::running());

  // Here the request arrives and only the answer is lost, so the character exists on the server.
  // The client has to find that out and go on to the mission under the name.
  robot.server.next<CPacket_CHARACTER_MAKING_REQ>().dropAfter();
  robot.tap({*Step_CharacterMaking::running()->CharacterMakingUI(), "btn_ok"});
  robot.until(Step_RestoreDisconnecting::DoingRestoreDisconnecting);
  robot.until([] { return Step_MissionPlay::running() != nullptr; }, 30000);
  EXPECT_EQ(missionName(), "bridge_at_dusk");
  EXPECT_EQ(kv_UserDB::UserStatusModel().UserName(), "Wilma");
}

TEST_F(PrologueOnAPhone, AFriendsCodeWhoseAnswerWasLostHoldsNobodyUp) {
  loseConnectionAfterCode();
  robot.until(Step_RestoreDisconnecting::DoingRestoreDisconnecting);
  robot.until([] { return Step_MissionPlay::running() != nullptr; }, 30000);
}

TEST_F(PrologueOnAPhone, AMissionWhoseRequestsWereLostBegins) {
  robot.server.next<CPacket_CHECK_REQUIRE_MISSION_EX_REQ>().dropBefore();
  // Two rules for the same request: one loses the request itself, the other only its answer.
  // Creating the mission has to survive both.
  robot.server.next<CPacket_CREATE_MISSION_SINGLE_REQ>().dropBefore();
  robot.server.next<CPacket_CREATE_MISSION_SINGLE_REQ>().dropAfter();
  logIn("beginner");
  robot.until(Step_RestoreDisconnecting::DoingRestoreDisconnecting);
  robot.awaitBrief();
  robot.confirmBrief();
}

TEST_F(PrologueOnAPhone, ALoginThatBreaksLeadsThereAllTheSame) {
  // Each account is led to its own place after the break, the new one to the making and the other
  // to its mission. robot.end() closes the client so that the next round starts afresh.
  for (const std::string account : {"new", "beginner"}) {
    robot.startAtLogin();
    robot.server.next<CPacket_USER_INFO_REQ>().dropBefore();
    logIn(account);
    robot.until(Step_RestoreDisconnecting::DoingRestoreDisconnecting);
    if (account == "new") awaitMaking();
    else robot.awaitBrief();
    robot.end();
  }
}

}  // namespace
