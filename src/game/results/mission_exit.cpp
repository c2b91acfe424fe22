/*
 * Leads the player out of a won mission once OnExitMission() is called. A single mission fades
 * first, dispatches the story event and then goes on to the prologue's next step, the retry offer
 * or the hometown. One for several players drops the results at once and goes to the metropolis
 * after the story event. The steps are chained as callbacks that carry only the mission's id.
 */
#include "data/data_factory.h"
#include "data/tables/world/mission_tables.h"
#include "engine/core_engine.h"
#include "game/actors/players/multiplayer/partner_stat_storage.h"
#include "game/battle/prologue/step_prologue.h"
#include "game/battle/step_mission_play.h"
#include "game/places/mission_requests.h"
#include "game/results/step_mission_result_success.h"
#include "game/results/step_mission_retry.h"
#include "game/scenes/loading/loading_bar_helper.h"
#include "game/story/portrait_manager.h"
#include "player/progress/mission_model.h"
#include "player/user_db.h"
#include "resource/resource_factory.h"
#include "rules/missions/mission_helper.h"

// The ways out of a won mission. What runs at their end may outlive the overlay and the scene, so it holds neither.

namespace {

using Results = Step_MissionResult_Success;

// Weak, so remembering the scene does not keep it alive.
kv_Weak<Step_MissionPlay>& left = *new kv_Weak<Step_MissionPlay>;  // for which somebody has asked already

void afterStory(int missionCid, kv_Call<> way) {
  kv_UserDB::MissionModel().DispatchEventWith(kv_EventType_Mission::COMPLETE_MISSION, missionCid, std::move(way));
}

void leaveResults() {
  if (Results* const results = Results::onStack()) results->leave();
}

void leaveScene() {
  qd_LoadingBarHelper::StartLoading();
  kv_EngineINST->LeaveRunning();
}

// Over the scene, which stays. A story has lifted the black that lay on it.
void offerRetry(int missionCid) {
  const auto offer = [missionCid] {
    // The retry layer is entered in a reserved event, by which time the mission's scene may be
    // gone, hence the check inside.
    kv_ResourceFactory::ReserveEvent([missionCid] {
      if (Step_MissionPlay::running()) kv_EngineINST->Enter(kv_Make<Step_MissionRetry>(missionCid));
    });
    qd_LoadingBarHelper::FadeOut();
  };
  // With a story still on, the screen fades first and the offer follows from that fade; otherwise
  // it is made at once.
  if (PortraitMgr::INST && PortraitMgr::INST->IsPlay()) qd_LoadingBarHelper::StartFadeIn(offer);
  else offer();
}

void goOnAfterSingle(int missionCid) {
  leaveResults();
  if (Step_Prologue::IsOnPrologue()) {
    leaveScene();
    Step_Prologue::INST->EndCurrentPrologue();
    Step_Prologue::INST->CheckPrologueNextStep();
  } else if (kv_MissionHelper::CheckPrevClearMission()) {
    offerRetry(missionCid);
  } else {
    leaveScene();
    kv_MissionHelper::Send_GotoHometown();
  }
}

void exitSingle(int missionCid) {
  kv_SwitchingFellowStatStorage::INST().RemoveAllEntityStat();
  qd_LoadingBarHelper::StartFadeIn(
      [missionCid] { afterStory(missionCid, [missionCid] { goOnAfterSingle(missionCid); }); });
}

void exitMulti(int missionCid) {
  leaveResults();
  qd_LoadingBarHelper::StartLoading();
  afterStory(missionCid, [] { kv_MissionHelper::Send_GotoMetropolis(); });
}

}  // namespace

void Step_MissionResult_Success::OnExitMission(std::uint32_t missionCid, bool testDrive) {
  Step_MissionPlay* const scene = Step_MissionPlay::running();
  // A second request for the same scene is dropped, so the story event and the way out do not run
  // twice. With no scene running there is nothing to compare, and the request goes on.
  if (testDrive || (scene && left.refersTo(scene))) return;
  left = scene;
  const kv_MissionExInfoType* const mission = kv_DataFactory::MissionEx().Get(int(missionCid));
  if (!mission) return kv_MissionHelper::Send_GotoHometown();
  if (mission->m_eMultiPlay == MissionPlayType::Multi) exitMulti(mission->m_cidKey);
  else exitSingle(mission->m_cidKey);
}
