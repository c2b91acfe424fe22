/*
 * Sends mission requests while the virtual server is the current one and checks which of them
 * still reach the game server, what the closing request reports, and how a mission's goal is put
 * into words. Whether a mission is for one player or for several decides where some requests go
 * and which totals they carry, so the tests change that field of its table row for a while. The
 * game server's log is emptied by each reading.
 */
#include "game/places/mission_requests.h"

#include <fmt/format.h>

#include "base/time/time_helper.h"
#include "data/data_factory.h"
#include "data/tables/world/mission_tables.h"
#include "player/progress/mission_model.h"
#include "player/user_db.h"
#include "protocol/client_packets.h"
#include "protocol/messages/mission_messages.h"
#include "protocol/messages/room_messages.h"
#include "protocol/network_util.h"
#include "rules/missions/mission_texts.h"
#include "support/changed_row.h"
#include "support/journeys/online_robot.h"

namespace {

using namespace kv_MissionHelper;

const kv_MissionExInfoType& missionNamed(const char* name) {
  return *kv_DataFactory::MissionEx().Get(MissionCID::names().value(name));
}

struct MissionRequests : testing::Test {
  // The robot member is built before this body and destroyed after the destructor's, so the client
  // exists during both switches.
  MissionRequests() { kv_NetworkUtil::SwitchVirtualServer(); }
  ~MissionRequests() override { kv_NetworkUtil::SwitchRealServer(); }
  // What reaches the game server while the virtual one is the current one.
  std::string heard() {
    // Lets messages still on their way arrive; otherwise an empty log would prove nothing.
    robot.server.settle();
    return robot.server.log();
  }
  OnlineRobot robot;
};

TEST_F(MissionRequests, WhatTheGameServerMustKnowReachesItDuringASingleMission) {
  const int forest = missionNamed("forest_01").m_cidKey;
  // Discards the messages of the login.
  heard();
  Send_CheckRequireMissionReq(std::uint32_t(forest), -1);
  EXPECT_EQ(heard(), "CHECK_REQUIRE_MISSION_EX_REQ CHECK_REQUIRE_MISSION_EX_RES ");
  Send_CreateMissionSingleReq(missionNamed("forest_01"));
  Send_StartMission(std::uint32_t(forest));
  // Looks for the one response within the log instead of comparing all of it, so other messages
  // around it do not matter.
  EXPECT_NE(heard().find("MISSION_START_RES"), std::string::npos);

  // The tuple only carries the list of types, and the fold tells the server to ignore the next
  // request of each. Ignored requests get no answer, so the log below holds requests alone and the
  // mission goes on undisturbed.
  const auto passes = [&]<class... Requests>(std::tuple<Requests...>) {
    (robot.server.next<Requests>().ignore(), ...);
  };
  passes(std::tuple<CPacket_GOTO_HOMETOWN_REQ, CPacket_GOTO_METROPOLIS_REQ, CPacket_MISSION_WAITINGROOM_EXIT_REQ,
                    CPacket_CREATE_MISSION_V3_REQ, CPacket_MISSION_PORTAL_V3_REQ, CPacket_MISSION_READY_CHECK_REQ,
                    CPacket_MISSION_RETIRE_REQ>());
  Send_GotoHometown();
  Send_GotoMetropolis();
  SendWaitingExit();
  Send_CreateMissionV3Req(missionNamed("forest_01"));
  Send_Mission_Portal_Req(1, 2, true);
  SendReadyCheck();
  {
    // The row counts as a multiplayer mission only within this block, and so its retirement goes
    // to the game server. After the block it is single again, and the same call further down is
    // not heard there.
    const ChangedRow mission(&missionNamed("forest_01"));
    mission->m_eMultiPlay = MissionPlayType::Multi;
    EXPECT_TRUE(Send_MISSION_RETIRE_REQ(forest, MissionEndReasonType::PCGiveUp));
  }
  EXPECT_EQ(heard(),
            "GOTO_HOMETOWN_REQ GOTO_METROPOLIS_REQ MISSION_WAITINGROOM_EXIT_REQ CREATE_MISSION_V3_REQ "
            "MISSION_PORTAL_V3_REQ MISSION_READY_CHECK_REQ MISSION_RETIRE_REQ ");

  Send_Portal_Prepare(true, 1, 2);  // the virtual server's
  // With false as its last argument this request stays with the virtual server, while the one with
  // true above reached the game server.
  Send_Mission_Portal_Req(1, 2, false);
  Send_MISSION_RETIRE_REQ(forest, MissionEndReasonType::PCGiveUp);
  // No mission has the number 9999, so nothing is sent and the call returns false.
  EXPECT_FALSE(Send_MISSION_RETIRE_REQ(9999, MissionEndReasonType::PCGiveUp));
  EXPECT_EQ(heard(), "");
}

TEST_F(MissionRequests, TheEndOfAMissionTellsItsKillsTransformationsAndLostTime) {
  kv_MissionModel& model = kv_UserDB::MissionModel();
  // The clock is advanced by 2000 ms of loading and then by a pause of 500 ms, the two kinds of
  // lost time that the requests count differently.
  model.BeginMissionLoading(true), robot.wait(2000), model.EndMissionLoading(true);
  qd_TimeHelper::PauseTick(1), robot.wait(500), qd_TimeHelper::ResumeTick(1);
  const int wolf = MonsterCID::names().value("wolf");
  // Kills of one monster and grade are added up: three normal wolves become a single entry of 3,
  // and the boss wolf has its own entry, 1!.
  for (std::uint32_t uid = 1; uid <= 3; ++uid) model.MissionMobClear(uid, wolf, MonsterSpawnGradeType::Normal);
  model.MissionMobClear(4, wolf, MonsterSpawnGradeType::Boss);
  model.AddDragonTransformCount(false), model.AddDragonTransformCount(true);

  std::string sent;
  const auto note = [&](const auto& request) {
    // The two request types name their time field differently, so the field that exists is chosen
    // at compile time. Each request overwrites the text of the one before.
    if constexpr (requires { request.m_nCorrectTimeSec; }) sent = fmt::format("{} ms ", request.m_nCorrectTimeSec);
    else sent = fmt::format("{} ms ", request.m_sCorrectTimeSec);
    sent += std::to_string(request.m_sTransDragonCount);
    for (const CMissionMonsterData& kills : request.m_MonsterListVec)
      sent += fmt::format(" {}{}", kills.m_sKillCount, kills.m_bBoss ? "!" : "");
    return false;  // it goes no further
  };
  kv_DefClientPacket& packets = kv_DefClientPacket::INST();
  packets.onSend<CPacket_FINISH_MISSION_SINGLE_REQ>(note);
  packets.onSend<CPacket_FINISH_MISSION_V3_REQ>(note);
  const ChangedRow mission(&missionNamed("forest_01"));
  Send_RewardReq(std::uint32_t(mission->m_cidKey));
  // The single mission reports 2000 + 500 = 2500 ms and both transformations.
  EXPECT_EQ(sent, "2500 ms 2 3 1!");
  mission->m_eMultiPlay = MissionPlayType::Multi;
  Send_RewardReq(std::uint32_t(mission->m_cidKey));
  EXPECT_EQ(sent, "2000 ms 1 3 1!");  // without the pause; only at full fever
}

TEST_F(MissionRequests, TheGoalIsToldInTheWordsOfItsKind) {
  const auto& bog = missionNamed("bog_01");
  const auto& mill = missionNamed("mill_01");
  EXPECT_EQ(GetMission_Format_PreText(bog, true), "Bog sprites to defeat: 10");
  EXPECT_EQ(GetMission_Format_PreText(bog, false), "You have 300 s.");
  EXPECT_EQ(GetMission_Format_InClearText(bog, 7), "Bog sprites (7/10)");
  // Twelve kills are shown as 10/10, since the count is capped at the goal.
  EXPECT_EQ(GetMission_Format_InClearText(bog, 12), "Bog sprites (10/10)");
  EXPECT_EQ(GetMission_Format_PreText(mill, true), "Hold out for 120 s.");
  // A mission without a text for this case gives an empty string.
  EXPECT_EQ(GetMission_Format_InFailText(mill), "");
  const ChangedRow changed(&bog);
  // Clears the kind of text in the row, after which the same seven kills give no text at all.
  changed->m_Desc.m_eInClear_TextType = {};
  EXPECT_EQ(GetMission_Format_InClearText(bog, 7), "");
}

}  // namespace
