#include "data/enums/world_types.h"
#include "protocol/messages/entity_messages.h"
#include "protocol/messages/mission_messages.h"
#include "server/game/refusals.h"
#include "support/peer.h"

namespace {

MissionCID missionNamed(std::string_view name) { return MissionCID::names().value(name); }

struct ServedMissions : testing::Test {
  Account& account() { return *server->world().find("bob"); }
  int check(MissionCID mission) {
    return bob.ask<CPacket_CHECK_REQUIRE_MISSION_EX_RES>(CPacket_CHECK_REQUIRE_MISSION_EX_REQ{mission}).m_sErrorCode;
  }
  int open(MissionCID mission) {
    return bob.ask<CPacket_CREATE_MISSION_SINGLE_RES>(CPacket_CREATE_MISSION_SINGLE_REQ{mission, ""}).m_sErrorCode;
  }
  int start(MissionCID mission) {
    return bob.ask<CPacket_MISSION_START_RES>(CPacket_MISSION_START_REQ{mission}).m_sErrorCode;
  }

  SampleServer server;
  Peer bob{server, "bob", "veteran"};
  const MissionCID forest = missionNamed("forest_01"), bog = missionNamed("bog_01");
};

TEST_F(ServedMissions, WhatThePlayerMayNotEnterIsRefusedAndCostsNothing) {
  account().m_User.m_StatusInfo.m_sEnergy = 3;
  for (const auto& [mission, code] : {std::pair{MissionCID(9999), NO_SUCH_MISSION},
                                      {missionNamed("mill_01"), MISSION_CLOSED},
                                      {missionNamed("wolf_moon"), MISSION_CLOSED},
                                      {bog, TOO_LITTLE_ENERGY}}) {
    EXPECT_EQ(check(mission), code) << int(mission);
    EXPECT_EQ(open(mission), code) << int(mission);
    EXPECT_EQ(start(mission), NO_OPEN_RUN) << int(mission);
  }
  EXPECT_EQ(check(forest), 0);
  server->world().m_vecGameEvent.push_back({.m_sEventType = GameEventType::SINGLE_MISSION,
                                            .m_EventCID = missionNamed("wolf_moon"),
                                            .m_nExpiredDate = INT_MAX});
  EXPECT_EQ(check(missionNamed("wolf_moon")), 0);
}

TEST_F(ServedMissions, ARunCostsItsEnergyAndDropsTheOneBefore) {
  server.log();
  EXPECT_EQ(open(forest), 0);
  EXPECT_EQ(server.log(), "CREATE_MISSION_SINGLE_REQ UPDATE_STATUS CHANGE_ENERGY_RES CREATE_MISSION_SINGLE_RES ");
  EXPECT_EQ(bob.await<CPacket_UPDATE_STATUS>().m_nParam1, 24 - 3);
  EXPECT_EQ(start(forest), 0);
  EXPECT_NE(account().m_Run.m_nStartDate, 0);

  EXPECT_EQ(open(bog), 0);
  EXPECT_EQ(account().m_Run.m_nStartDate, 0);
  EXPECT_EQ(start(forest), NO_OPEN_RUN);
  EXPECT_EQ(server->sessionOf("bob")->place, Place::Mission);
  EXPECT_EQ(bob.ask<CPacket_GOTO_HOMETOWN_RES>(CPacket_GOTO_HOMETOWN_REQ{}).m_sErrorCode, 0);
  EXPECT_EQ(server->sessionOf("bob")->place, Place::HomeTown);
}

}  // namespace
