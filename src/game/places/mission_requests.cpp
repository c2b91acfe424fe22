/*
 * Builds the messages of a mission's run and picks the socket and the kind of sending for them.
 * `ask` is for requests that lead to another place or run: it also starts the shared wait of
 * wayOut. `tell` uses the same physical socket without that wait, and `tellBattle` uses whichever
 * socket is current. Several requests first read the mission's row, since its play type decides
 * between messages or ways of sending.
 */
#include "game/places/mission_requests.h"

#include "base/time/time_helper.h"
#include "data/data_factory.h"
#include "data/tables/world/mission_tables.h"
#include "game/scenes/city_arrival.h"
#include "game/scenes/place_hooks.h"
#include "player/progress/mission_model.h"
#include "player/social/friend_model.h"
#include "player/user_db.h"
#include "protocol/messages/mission_messages.h"
#include "protocol/messages/room_messages.h"
#include "protocol/network_util.h"
#include "vserver/network/notices.h"

namespace {

void tell(kv_MessageRef request) { kv_NetworkUtil::PhysicalSocket().Send(request); }

// Asking again does not prolong the wait.
void ask(kv_MessageRef request) {
  kv_PendingRequest& way = kv_MissionHelper::wayOut();
  // The send comes first in the condition, so it happens even while a wait is under way. A refused
  // send begins no wait, as no answer would end it.
  if (kv_NetworkUtil::PhysicalSocket().Send(request) && !way.isUnderWay()) way.begin();
}

void tellBattle(kv_MessageRef request) { kv_NetworkUtil::CurrentSocket().Send(request); }

}  // namespace

namespace kv_MissionHelper {

kv_PendingRequest& wayOut() {
  // Made at the first call and never destroyed, so it stays usable while other static objects are
  // torn down at exit.
  static auto& request = *new kv_PendingRequest([] { PlaceHooks::INST().onNoWayOut(); });
  return request;
}

void Send_CheckRequireMissionReq(std::uint32_t missionCid, int playType) {
  ask(CPacket_CHECK_REQUIRE_MISSION_EX_REQ{int(missionCid), playType == MissionPlayType::Multi});
}

void Send_CreateMissionSingleReq(const kv_MissionExInfoType& mission) {
  // The friend's skill is optional; without an active one the user name goes out empty.
  const FriendSkillUserData* const friendSkill = kv_UserDB::FriendModel().GetActiveFriendSkillData();
  ask(CPacket_CREATE_MISSION_SINGLE_REQ{mission.m_cidKey, friendSkill ? friendSkill->username : ""});
}

void Send_CreateMissionV3Req(const kv_MissionExInfoType& mission, bool platformMatching) {
  tell(CPacket_CREATE_MISSION_V3_REQ{.m_Mission = mission.m_cidKey, .m_bPlatformMatching = platformMatching});
}

// A server of several players may wait for the slowest of them before it answers.
void Send_StartMission(std::uint32_t missionCid) {
  const kv_MissionExInfoType* const mission = kv_DataFactory::MissionEx().Get(int(missionCid));
  // A mission whose row is missing counts as one for a single player, so it is sent with `ask` and
  // the wait begins.
  const bool isForSeveral = mission && mission->m_eMultiPlay != MissionPlayType::Single;
  (isForSeveral ? tell : ask)(CPacket_MISSION_START_REQ{int(missionCid)});
}
void SendReadyCheck() { tell(CPacket_MISSION_READY_CHECK_REQ{}); }
void SendWaitingExit() { tell(CPacket_MISSION_WAITINGROOM_EXIT_REQ{}); }
void Send_GotoHometown() { ask(CPacket_GOTO_HOMETOWN_REQ{}); }
void Send_GotoMetropolis() {
  // The arrival begins before the request is sent, and so also when the send is then refused.
  CityArrival::begin();
  ask(CPacket_GOTO_METROPOLIS_REQ{});
}

void Send_RewardReq(std::uint32_t missionCid) {
  const kv_MissionExInfoType* const mission = kv_DataFactory::MissionEx().Get(int(missionCid));
  // Without the row the play type is unknown: nothing is sent and no wait begins.
  if (!mission) return;
  const kv_MissionModel& model = kv_UserDB::MissionModel();
  // The two messages differ in content. The single one adds the paused time to the elapsed time,
  // reports both transformation counts and the skill record; the other takes the elapsed time
  // alone and just the count asked for with `true`.
  if (mission->m_eMultiPlay == MissionPlayType::Single)
    ask(CPacket_FINISH_MISSION_SINGLE_REQ{
        .m_Mission = mission->m_cidKey,
        .m_nCorrectTimeSec = int(model.ElapsedLoading() + qd_TimeHelper::GetPauseTatalTick()),
        .m_sTransDragonCount = model.GetDragonTransformCount(false),
        .m_sTransDragonFever3Count = model.GetDragonTransformCount(true),
        .m_nSkillConnectCount = model.GetSkillConnectRecord(),
        .m_MonsterListVec = model.killList()});
  else
    ask(CPacket_FINISH_MISSION_V3_REQ{.m_Mission = mission->m_cidKey,
                                      .m_sCorrectTimeSec = model.ElapsedLoading(),
                                      .m_sTransDragonCount = model.GetDragonTransformCount(true),
                                      .m_MonsterListVec = model.killList()});
}

void Send_Portal_Prepare(bool onStay, int sectorIndex, int destination) {
  tellBattle(CPacket_MISSION_PORTAL_PREPARE_REQ{onStay, sectorIndex, destination});
}

// The flag comes from the caller and is not checked against the mission's own play type.
void Send_Mission_Portal_Req(int sectorIndex, int destination, bool multi) {
  if (multi) tell(CPacket_MISSION_PORTAL_V3_REQ{sectorIndex, destination});
  else tellBattle(CPacket_MISSION_PORTAL_EX_REQ{sectorIndex, destination});
}

// False means that nothing was sent: the row is missing, the send was refused, or the play type is
// neither Single nor Multi. In the last case the && stops before the second helper is called.
bool Send_MISSION_RETIRE_REQ(int missionCid, int reason) {
  const kv_MissionExInfoType* const mission = kv_DataFactory::MissionEx().Get(missionCid);
  if (!mission) return false;
  if (mission->m_eMultiPlay == MissionPlayType::Single)
    return kv_NetworkUtil::CurrentSocket().Send(CPacket_VS_MISSION_RETIRE_REQ{std::uint32_t(reason)});
  return mission->m_eMultiPlay == MissionPlayType::Multi && qdvs_NetworkHelper::Send_PS_RetireReq(reason, missionCid);
}

}  // namespace kv_MissionHelper
