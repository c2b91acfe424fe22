#pragma once

#include <cstdint>

#include "base/events/pending_request.h"

struct kv_MissionExInfoType;

// The requests of a mission's run and of the ways into and out of it. A send that is refused, since the connection is
// closed or the same request still waits for its answer, is lost; only the retirement tells.
namespace kv_MissionHelper {

// The request for another place, or for the run of a mission. Its answer clears it. The player can do nothing before:
// without one within half a minute they are led home.
kv_PendingRequest& wayOut();

// --- To the game server, also while the virtual one plays the battle ---

void Send_CheckRequireMissionReq(std::uint32_t missionCid, int playType);  // may the player enter? A MissionPlayType
void Send_CreateMissionSingleReq(const kv_MissionExInfoType& mission);
void Send_CreateMissionV3Req(const kv_MissionExInfoType& mission, bool platformMatching = true);
void Send_StartMission(std::uint32_t missionCid);
void SendReadyCheck();
void Send_RewardReq(std::uint32_t missionCid);  // the mission is won
void SendWaitingExit();
void Send_GotoHometown();
void Send_GotoMetropolis();

// --- To the server that plays the battle ---

void Send_Portal_Prepare(bool onStay, int sectorIndex, int destination);
void Send_Mission_Portal_Req(int sectorIndex, int destination, bool multi);  // in multi mode to the game server
// The reason is a MissionEndReasonType.
bool Send_MISSION_RETIRE_REQ(int missionCid, int reason);

}  // namespace kv_MissionHelper
