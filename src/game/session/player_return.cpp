/*
 * Brings the player back after a broken connection. reconnectPlayer notes the place with
 * E_WHERE_AM_I::Find, hands putBack to the reconnecting step as the call to make later, and then
 * halts what must not run on meanwhile. putBack chooses by the noted place and the running scene:
 * repeat the town's requests, resume a single mission, stay, or go home.
 */
#include "game/session/player_return.h"

#include "engine/core_engine.h"
#include "game/battle/prologue/step_character_making.h"
#include "game/battle/prologue/step_prologue.h"
#include "game/battle/step_mission_play.h"
#include "game/login/login_helper.h"
#include "game/login/steps/step_login.h"
#include "game/login/steps/step_restore_disconnecting.h"
#include "game/places/mission_requests.h"
#include "game/scenes/city_arrival.h"
#include "game/story/information_manager.h"
#include "game/town/step_hometown.h"
#include "game/town/town_arrival.h"
#include "platform/trace.h"
#include "protocol/network_util.h"
#include "vserver/mission/mission_stage.h"
#include "vserver/virtual_server.h"

namespace {

// It may have been decided while nobody could be told. If there is none yet, the request for it was lost.
void resumeMission(const Step_MissionPlay& scene) {
  const vs_MissionStage* const mission = vs_VirtualServer::INST().MissionStage();
  // A mission is asked for again only while the scene's run is not open.
  if (!mission && !scene.isRunOpen()) kv_MissionHelper::Send_CreateMissionSingleReq(*scene.DoingMissionInfo());
  if (!mission) return;
  if (mission->GetState() == MissionStateType::Success) {
    platform::trace("[reconnect] Send_RewardReq");
    kv_MissionHelper::Send_RewardReq(mission->MissionCId());
  } else if (mission->GetState() == MissionStateType::Fail) {
    platform::trace("[reconnect] Send_MISSION_RETIRE_REQ");
    kv_MissionHelper::Send_MISSION_RETIRE_REQ(mission->MissionCId(), MissionEndReasonType::Annihilation);
  } else {
    platform::trace("[reconnect] virtualServer Start");
    // Takes up again what reconnectPlayer stopped; without it an undecided mission would stand
    // still.
    vs_VirtualServer::INST().Start();
  }
}

void putBack(int place) {
  CityArrival::end(false);  // whom the city had let in, the server knows at home again
  if (Step_Prologue::INST) Step_Prologue::INST->RepeatLostMission();
  // Checked after the prologue's lost mission is repeated, which is thus done whatever scene runs.
  if (dynamic_cast<Step_Login*>(kv_RunningScene())) return;  // whose login leads on, or to nowhere
  if (place == E_WHERE_AM_I::IN_HOMETOWN) return TownArrival::repeatRequests();
  if (place == E_WHERE_AM_I::IN_CHAR_MAKING) return;
  const Step_MissionPlay* const mission = Step_MissionPlay::running();
  // A mission already being left counts as none, so the player goes home. The shared places, city
  // and multi mission, end there as well.
  const bool goesOn = mission && mission->GetSceneState() != Step_MissionPlay::STATE_LEAVING;
  if (place == E_WHERE_AM_I::IN_SINGLE_MISSION && goesOn) resumeMission(*mission);
  else if (kv_RunningScene() || !Step_Prologue::INST) Step_Hometown::SwitchStepToHometown();
}

}  // namespace

int E_WHERE_AM_I::Find() {
  // Asked before the place, since the prologue may have no scene running.
  if (kv_EngineINST->FindFromClass<Step_Prologue>() && (!kv_RunningScene() || Step_CharacterMaking::running()))
    return IN_CHAR_MAKING;
  switch (GamePlace::here()) {
    case GamePlace::HOME_TOWN:
      return IN_HOMETOWN;
    case GamePlace::METROPOLIS:
      return IN_METROTOWN;
    case GamePlace::MISSION:
      // Single and multi missions share one place and differ by socket: when the current one is
      // the physical one, the real server runs the mission.
      return &kv_NetworkUtil::CurrentSocket() == &kv_NetworkUtil::PhysicalSocket() ? IN_MULTI_MISSION
                                                                                   : IN_SINGLE_MISSION;
    default:
      return IN_NIL;
  }
}

bool reconnectPlayer() {
  // On the way from one place to the next no scene runs either.
  if (!kv_RunningScene() && !kv_EngineINST->FindFromClass<Step_Prologue>() &&
      !qd_LoginHelper::isLoginUserInfoRecvSucess())
    return false;
  // Found before the reconnection begins and copied into the call, because the running scene may
  // be another by the time putBack runs.
  const int place = E_WHERE_AM_I::Find();
  if (!Step_RestoreDisconnecting::TryRestoreDisconnect([place] { putBack(place); })) return false;
  // From here on the reconnection has taken over. After a false above, neither the information nor
  // the virtual server has been stopped.
  kv_InformationManager::ForceStopRunning();
  if (place == E_WHERE_AM_I::IN_SINGLE_MISSION) vs_VirtualServer::INST().Stop();
  return true;
}
