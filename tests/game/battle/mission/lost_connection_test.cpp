/*
 * Cuts the line to the game server, or leaves requests unanswered, at chosen moments of a mission,
 * and checks where the player ends up and whether the fight waits. The tests share a pattern: a
 * rule for the next request of a kind is laid down on the robot's server, the robot acts until
 * that request goes out, and the test then waits for a reconnection or for an error told at home.
 * A rule must therefore stand before the step that sends its request. The fight is run by
 * vs_VirtualServer, which is asked directly for its pause and hit points even while the line is
 * down.
 */
#include "base/time/time_helper.h"
#include "data/data_factory.h"
#include "data/enums/character_types.h"
#include "data/enums/screen_ids.h"
#include "data/tables/characters/class_tables.h"
#include "data/tables/combat/state_effect_tables.h"
#include "game/actors/props/instant_entity_manager.h"
#include "game/chat/chat_manager.h"
#include "game/login/steps/step_restore_disconnecting.h"
#include "game/scenes/loading/loading_bar_helper.h"
#include "game/town/metropolis/step_metropolis.h"
#include "game/town/step_hometown.h"
#include "player/status_model.h"
#include "player/user_db.h"
#include "protocol/client_packets.h"
#include "protocol/messages/entity_messages.h"
#include "protocol/messages/mission_messages.h"
#include "protocol/network_util.h"
#include "support/changed_row.h"
#include "support/journeys/mission_robot.h"
#include "vserver/actors/user.h"
#include "vserver/mission/mission_stage.h"
#include "vserver/virtual_server.h"

// Phones, which connect again by themselves, on their way to a mission and in the midst of one.

namespace {

struct LostConnection : testing::Test {
  LostConnection() { robot.signIn(); }

  static bool isReconnecting() { return Step_RestoreDisconnecting::DoingRestoreDisconnecting(); }
  void awaitReturn() {
    // Right after a cut the reconnection has not begun yet, and the second condition alone would
    // hold at once. So its beginning is awaited first, then its end together with that of the
    // loading screen.
    robot.until(isReconnecting);
    robot.until([] { return !isReconnecting() && !qd_LoadingBarHelper::NowLoading(); }, 30000);
  }
  void awaitWordAtHome() {
    robot.until([&] { return robot.sees("Error Code : #-1"); }, 40000);
    EXPECT_TRUE(Step_Hometown::running());
    // Closing the box lets the test go on, and keeps a later wait from being satisfied by the old
    // message.
    robot.tap("OK");
  }
  bool hasSent(std::string_view request) { return robot.server.log().find(request) != std::string::npos; }

  // The last word of the old connection.
  void answerAndDrop(kv_MessageView answer) {
    robot.server.push("veteran", answer);
    // The poll stands between the two so that the answer is on its way before the line is cut;
    // otherwise it could be lost as well.
    robot.server->poll();
    robot.server.dropAll();
  }

  static vs_VirtualServer& fight() { return vs_VirtualServer::INST(); }
  static vs_User& hero() { return *fight().Player(); }
  static std::vector<int> hitPoints() {
    // The hero comes first and then the fellows in their own order, so two lists compare man by
    // man, and a missing fellow shows as a shorter list.
    std::vector<int> all{hero().Stats().GetInt(kv_EStatsBasic::HP)};
    for (const auto& fellow : hero().fellows()) all.push_back(fellow->Stats().GetInt(kv_EStatsBasic::HP));
    return all;
  }

  MissionRobot robot{{.phone = true}};
};

TEST_F(LostConnection, BeforeTheAnswerTheTownGoesOnWithTheGameServer) {
  robot.server.next<CPacket_CHECK_REQUIRE_MISSION_EX_REQ>().dropBefore();
  robot.leaveFor("forest_01");
  awaitReturn();
  EXPECT_TRUE(Step_Hometown::running());
  robot.server.log();
  // A chat message shows whom the town is talking to: its request must turn up in the log of the
  // game server.
  Chatting_Mgr::INST().Say("Is anybody there?", Chatting_Mgr::E_CHAT_TYPE_COMMON);
  robot.wait(300);
  EXPECT_TRUE(hasSent("CHAT_MESSAGE_REQ"));
  // Entering for real at the end shows that the lost request does not block the next one.
  robot.begin("forest_01");
}

TEST_F(LostConnection, WithTheAnswerThePlayerStaysWhereTheServerKnowsThem) {
  // The server is kept from answering by itself, so that the test can send the answer and cut the
  // line right behind it.
  robot.server.next<CPacket_CHECK_REQUIRE_MISSION_EX_REQ>().ignore();
  robot.leaveFor("forest_01");
  robot.until([&] { return hasSent("CHECK_REQUIRE_MISSION_EX_REQ"); });
  answerAndDrop(CPacket_CHECK_REQUIRE_MISSION_EX_RES{.m_Mission = robot.idOf("forest_01")});
  awaitReturn();
  // One more second, because a move to the mission that is carried out late would show only after
  // the return.
  robot.wait(1000);
  EXPECT_TRUE(Step_Hometown::running());

  robot.server.next<CPacket_GOTO_METROPOLIS_REQ>().ignore();
  Step_Hometown::running()->OnGotoMetroPolis(robot.idOf("Metropolis"));
  robot.until([&] { return hasSent("GOTO_METROPOLIS_REQ"); });
  answerAndDrop(CPacket_GOTO_METROPOLIS_RES{});
  awaitReturn();
  robot.wait(1000);
  EXPECT_TRUE(Step_Hometown::running());
  robot.picture("at home");
  robot.open(UIFileCID::Worldmap);
}

// No scene runs there.
TEST_F(LostConnection, OnTheWayHomeFromAVictoryItEndsAtHomeToo) {
  robot.server.next<CPacket_GOTO_HOMETOWN_REQ>().dropBefore();
  robot.begin("forest_01");
  robot.win();
  robot.leaveResults();
  EXPECT_TRUE(kv_NetworkUtil::PhysicalSocket().Connected());

  // This time the request stays unanswered, so the way home has to end by the client's own
  // waiting.
  robot.server.next<CPacket_GOTO_HOMETOWN_REQ>().ignore();
  robot.begin("forest_01");
  robot.win();
  while (Step_MissionPlay::running() && !qd_LoadingBarHelper::NowLoading()) robot.back(), robot.wait(500);
  // The loop before this pressed back every half second until the scene was gone or loading began,
  // so the wait starts on the way home.
  awaitWordAtHome();
  robot.server.next<CPacket_CREATE_MISSION_SINGLE_REQ>().ignore();
  robot.leaveFor("forest_01");
  awaitWordAtHome();
}

TEST_F(LostConnection, AServerThatNeitherStartsNorEndsAMissionHoldsNobodyInIt) {
  robot.server.next<CPacket_MISSION_START_REQ>().ignore();
  robot.enter("forest_01");
  robot.tap(UIFileCID::MissionBrief, "btn_confirm");
  awaitWordAtHome();

  // A rule holds for one request, and the client may ask again for the end of the mission. Ten of
  // them keep a repeated request from being answered after all.
  for (int asked = 0; asked < 10; ++asked) robot.server.next<CPacket_FINISH_MISSION_SINGLE_REQ>().ignore();
  robot.begin("forest_01");
  robot.win();
  awaitWordAtHome();
}

TEST_F(LostConnection, AFightWaitsForAPhoneThatShowsSomethingElse) {
  // Expects the app to be in the background and leaves it in front. Both clocks count, that of the
  // fight and that of the screen: if one ran on alone, the two would drift apart.
  const auto expectWait = [&] {
    robot.wait(500);
    EXPECT_TRUE(fight().IsPause() && qd_TimeHelper::IsPaused());
    platform::setActive(true);
    robot.wait(100);
    EXPECT_FALSE(fight().IsPause() || qd_TimeHelper::IsPaused());
  };
  robot.enter("forest_01");
  // The answer comes half a second late, so the app is already in the background when the fight
  // begins and has to start paused.
  robot.server.next<CPacket_MISSION_START_REQ>().delay(500);
  robot.tap(UIFileCID::MissionBrief, "btn_confirm");
  platform::setActive(false);
  robot.until(MissionRobot::isPlayed);
  expectWait();

  robot.server.dropAll();
  robot.until(isReconnecting);
  // Here the app is left in the midst of a reconnection, whose end must not lift the pause that
  // the background asks for.
  platform::setActive(false);
  robot.until([] { return !isReconnecting(); }, 30000);
  expectWait();
}

TEST_F(LostConnection, WhatIsPickedUpMeanwhileIsAskedOfTheFight) {
  constexpr int SPARKS = 7;
  int asked = 0;
  // The checks run at the moment of sending: the request has to wait until the reconnection is
  // over, and must then go to the fight and not over the line to the game server.
  kv_DefClientPacket::INST().onSend<CPacket_INSTANCE_ITEM_REQ>([&](const CPacket_INSTANCE_ITEM_REQ&) {
    EXPECT_FALSE(isReconnecting());
    EXPECT_NE(&kv_NetworkUtil::CurrentSocket(), &kv_NetworkUtil::PhysicalSocket());
    return ++asked, false;
  });
  robot.begin("forest_01");
  // Listening stops before the cut, or the phone could be back at once and nothing would be picked
  // up meanwhile.
  robot.server.stopListening(), robot.server.dropAll();
  robot.until(isReconnecting);
  robot.scene().InstantEntityMgr()->RegistInstancePropEntity(SPARKS, robot.player().ID(), nullptr, nullptr, {});
  robot.wait(3000);
  robot.server.restart();
  awaitReturn();
  robot.until([&] { return asked == 1; });
}

// An aura that gives hit points lasts three seconds, and is renewed by the fight.
TEST_F(LostConnection, TheClockOfAFightStandsStillWithIt) {
  const ChangedRow singer(kv_DataFactory::Class().Get(kv_UserDB::UserStatusModel().ClassCID()));
  const ChangedRow song(kv_DataFactory::StateEffectGroup().Get(StateEffectGroupCID::names().value("courage")));
  // Both rows are changed before the mission begins, so that the fight starts with the song and
  // the first count of hit points is taken under it.
  singer->m_vecClass_Passive_Skill_Info = {{SkillCID::names().value("marching_song")}};
  song->m_vecParam_Type = {{SkillFunctionType::MAXHP_A_CONSTANT}};
  robot.begin("forest_01");
  const std::vector<int> before = hitPoints();

  // Two ways to stop a fight, each with its way to go on: a lost line, and a portal that waits for
  // the hero. Both are measured alike below.
  const std::pair<std::function<void()>, std::function<void()>> waits[] = {
      {[&] { robot.server.stopListening(), robot.server.dropAll(), robot.until(isReconnecting); },
       [&] { robot.server.restart(), awaitReturn(); }},
      {[&] { fight().MissionStage()->portals().waitFor(hero().ID()), robot.step(); },
       [&] { fight().MissionStage()->portals().forget(hero().ID()); }}};
  for (const auto& [begin, end] : waits) {
    begin();
    const std::int64_t tick = qd_TimeHelper::GetTickCount();
    // Six seconds are twice the life of the aura. Had the clock run on, it would have lapsed and
    // the hit points would have changed; 40 ms are allowed for the frame in which the fight stops.
    robot.wait(6000);
    EXPECT_LE(qd_TimeHelper::GetTickCount() - tick, 40);
    end();
    // A short run after the stop shows whether the missed seconds are made up for in one leap,
    // which would end the aura too.
    robot.wait(200);
    EXPECT_EQ(hitPoints(), before);
    EXPECT_FALSE(qd_TimeHelper::IsPaused());
  }
}

}  // namespace
