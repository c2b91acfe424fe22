/*
 * Leads from a lost mission to what follows it. begin enters the layer, OnEntering clears away the
 * battle's screens and the chat, shows the banner with its two effects and starts a timer, and
 * goOn leaves when that timer fires. The mission's id and mode are copied in the constructor, so
 * goOn does not need the mission scene.
 */
#include "game/results/step_mission_result_fail.h"

#include "base/events/event_schedule.h"
#include "data/constants/const_vars.h"
#include "data/enums/character_types.h"
#include "data/enums/screen_ids.h"
#include "effect/effect_mgr.h"
#include "engine/core_engine.h"
#include "game/actors/step_battle_effect.h"
#include "game/battle/step_mission_play.h"
#include "game/chat/chat_manager.h"
#include "game/places/mission_requests.h"
#include "game/results/step_mission_retry.h"
#include "game/town/place_change.h"
#include "player/social/friend_model.h"
#include "player/user_db.h"
#include "ui/core/ui_helper.h"
#include "ui/ui_mgr.h"
#include "vserver/virtual_server.h"

namespace {

constexpr UIFileCID BANNER = UIFileCID::MissionResult_Lose;

void play(kv_CoreLayerUI& banner, const char* on, int effect, DepthType depth) {
  kv_CoreControl& control = banner.FindCustomId_Safety(on);
  const kv_Matrix3D middle = qd_UIHelper::middleOf(control);
  kv_EffectMgr::INST->PlayFromKey(&control, effect, depth, {.matrix = &middle});
}

}  // namespace

void Step_MissionResult_Fail::begin(const Step_MissionPlay& mission) {
  // Both a lost state and a granted retreat can lead here, so a second call finds the layer on the
  // stack and does nothing. A mission that is already being left gets no banner.
  if (isOnStack() || mission.GetSceneState() == Step_MissionPlay::STATE_LEAVING) return;
  kv_EngineINST->Enter(kv_Make<Step_MissionResult_Fail>(mission));
}

Step_MissionResult_Fail::Step_MissionResult_Fail(const Step_MissionPlay& mission)
    : m_missionCID(mission.DoingMissionCID()), m_isMulti(mission.GetMultiMode()) {}

void Step_MissionResult_Fail::RegistCaching() {
  for (const int effect : {kv_ConstVars::MISSIONRESULT_FAIL_EFFECT01, kv_ConstVars::MISSIONRESULT_FAIL_EFFECT02})
    kv_EffectMgr::INST->RegistFromKey(effect);
}

bool Step_MissionResult_Fail::OnEntering() {
  if (!MissionEndLayer::OnEntering()) return false;
  if (Step_MissionPlay* const mission = Step_MissionPlay::running()) mission->closeBattleScreens();
  Step_BattleEffect::LeaveAll();
  Chatting_Mgr::INST().DeActiveCurrentChattingUI();
  if (!m_isMulti) vs_VirtualServer::INST().DestoryMission();
  // Without a banner only the effects are missing; the timer below still leads on.
  if (kv_CoreLayerUI* const banner = kv_UIMgr::INST->ckey_active(BANNER)) {
    play(*banner, "image_lose", kv_ConstVars::MISSIONRESULT_FAIL_EFFECT01, DepthType::front);
    play(*banner, "group_lose", kv_ConstVars::MISSIONRESULT_FAIL_EFFECT02, DepthType::back);
  }
  // The wait is divided by 1000.0 to keep fractions of a second: 2500 would give 2.5.
  kv_EventScheduleMgr::INST
      ->RegistDuration(kv_ConstVars::MISSIONRESULT_FAIL_TIME_WAIT / 1000.0, {this, [this] { goOn(); }})
      ->SetUseRealTick(true);
  return true;
}

void Step_MissionResult_Fail::OnLeaving() {
  kv_UIMgr::INST->ckey_force_sleep(BANNER);
  kv_UserDB::FriendModel().RemoveActivateFriendSkillData();
  MissionEndLayer::OnLeaving();
}

void Step_MissionResult_Fail::goOn() {
  // leave() may drop the last other reference to this layer, and its members are still read below.
  const kv_Ref held(this);
  leave();
  if (m_isMulti) changePlace(kv_MissionHelper::Send_GotoMetropolis);
  else kv_EngineINST->Enter(kv_Make<Step_MissionRetry>(m_missionCID));
}
