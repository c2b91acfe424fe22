/*
 * Leads the portal state of a mission through the server's answers and rebuilds the scene around
 * the same player. PortalState() decides what an answer still does, so that one which comes late
 * or twice starts nothing anew. OnPortal_SendActivate() needs its order: it tears down with
 * ResetByTeleporting(), sends the request and then builds with LoadByTeleporting(). Outside a
 * multi mission the living fellows are carried across by hand, whereas rows and partner records
 * are dropped in either case.
 */
#include "data/enums/screen_ids.h"
#include "engine/core_engine.h"
#include "game/actors/hud_receivers.h"
#include "game/actors/marks/cursor_effect.h"
#include "game/actors/net_fellow.h"
#include "game/actors/players/net_player.h"
#include "game/battle/hud/player_indicator_helper.h"
#include "game/battle/step_mission_play.h"
#include "game/places/mission_requests.h"
#include "game/town/way_home.h"
#include "objects/result.h"
#include "player/fellows/fellow_model.h"
#include "player/user_db.h"
#include "sound/ducking.h"
#include "ui/ui_mgr.h"
#include "world/entities/entity_factory.h"

// How a mission's party goes from one sector to the next: the player steps onto a portal, the server notes it and then
// orders the way, the old sector is torn down behind the loading screen, and the next one loads.

namespace {

constexpr int INPUT_LOCK_MS = 3000;

}  // namespace

void Step_MissionPlay::OnPortal_StepOn(kv_Portal& portal) {
  if (hasEnded()) return;
  Step_CoreOnline::OnPortal_StepOn(portal);
  kv_MissionHelper::Send_Portal_Prepare(true, PortalSectorIndex(), PortalDestIndex());
}

// With a report the portal data stays until OnPortal_RecvStepOff() brings the answer. Without one
// no answer is awaited, so data and countdown go at once.
void Step_MissionPlay::OnPortal_StepOff(bool report) {
  if (report) {
    kv_MissionHelper::Send_Portal_Prepare(false, PortalSectorIndex(), PortalDestIndex());
  } else {
    ClearPortalData();
    m_portals.stopCountdown();
  }
  Step_CoreOnline::OnPortal_StepOff(report);
}

// Whoever has stepped off before this answer has not told the server, and would be taken along.
void Step_MissionPlay::OnPortal_RecvStepOn() {
  if (PortalState() == PORTAL_NONE || PortalState() == PORTAL_STEP_OFF)
    return kv_MissionHelper::Send_Portal_Prepare(false, PortalSectorIndex(), PortalDestIndex());
  // Only a step that is still waiting for its answer goes on. In a later state this would set the
  // portal back.
  if (PortalState() != PORTAL_STEP_ON) return;
  Step_CoreOnline::OnPortal_RecvStepOn();
  if (GetMultiMode()) m_portals.startCountdown();
}

void Step_MissionPlay::OnPortal_RecvStepOff() {
  // Whoever has stepped on again in the meantime is no longer in PORTAL_STEP_OFF and keeps the
  // data of the new step.
  if (PortalState() == PORTAL_STEP_OFF) ClearPortalData();
  if (GetMultiMode()) m_portals.stopCountdown();
}

void Step_MissionPlay::OnPortal_RecvPrepare(int sectorIndex, int destination) {
  // Once the way has begun, a second order must not start the teleport animation again.
  if (hasEnded() || PortalState() == PORTAL_RECV_PREPARE || PortalState() == PORTAL_SEND_ACTIVATE) return;
  Step_CoreOnline::OnPortal_RecvPrepare(sectorIndex, destination);
  PlayTeleportWithAnimation(PortalActivated(), sectorIndex, destination);
}

void Step_MissionPlay::OnPortal_SendActivate() {
  if (IsGone() || !DoingZoneInfo()) return;
  Step_CoreOnline::OnPortal_SendActivate();
  IsLoadedByPortal = true;
  // Copied before the teardown, so that the request and the load do not depend on what it leaves
  // of the portal data.
  const int sectorIndex = PortalSectorIndex(), destination = PortalDestIndex();
  m_portals.isServerBehind = !IsInMulti();
  ResetByTeleporting(sectorIndex, *DoingZoneInfo());
  kv_MissionHelper::Send_Mission_Portal_Req(sectorIndex, destination, IsInMulti());
  kv_EngineINST->OnLock_Input(INPUT_LOCK_MS);
  if (kv_SoundDuckingManager::INST) kv_SoundDuckingManager::INST->Reset();
  const bool isBuilt = LoadByTeleporting(sectorIndex, destination);
  // Unlocked before the result is looked at, so that a failed load does not leave the input locked
  // on the way home.
  kv_EngineINST->OnUnLock_Input();
  if (!isBuilt) return leadHome(kv_E_FAIL, true);
  if (!GetMultiMode()) m_player->ActivateBattleController(false);
}

void Step_MissionPlay::OnPortal_CompleteLoaded() {
  Step_CoreOnline::OnPortal_CompleteLoaded();
  // Withdraws the step that led here. The message takes its indexes from the portal data, which
  // may therefore be cleared only afterwards.
  kv_MissionHelper::Send_Portal_Prepare(false, PortalSectorIndex(), PortalDestIndex());
  ClearPortalData();
}

// --- From sector to sector ---

void Step_MissionPlay::ResetByTeleporting(int sectorIndex, const kv_ZoneExInfoType& zone) {
  // These references keep the fellows alive while they are in no factory. They are collected first
  // and removed in a loop of their own, ahead of the base reset, so that it does not meet them.
  std::vector<kv_Ref<Net_CoreEntity>> fellows;
  if (!IsInMulti())
    for (const auto& [fellowUid, uid] : kv_UserDB::FellowModel().PlayingUIDByFellowID())
      if (auto* const fellow = dynamic_cast<Net_Fellow*>(EntityFactory()->Find(uid))) fellows.emplace_back(fellow);
  for (const auto& fellow : fellows) EntityFactory()->Remove(fellow->ID());

  Step_CoreOnline::ResetByTeleporting(sectorIndex, zone);
  for (auto fellow = fellows.rbegin(); fellow != fellows.rend(); ++fellow) {
    (*fellow)->OnPortalStart();
    // A fellow that is dead or refused by the factory belongs to nobody once this list ends, so it
    // is disposed of here.
    if (!(*fellow)->IsAlive() || !EntityFactory()->Register(*fellow, true)) (*fellow)->dispose();
  }
}

bool Step_MissionPlay::LoadByTeleporting(int sectorIndex, int destination) {
  m_pTargetIndicator->Hide();
  m_pTargetIndicator->setTeleport(true);
  // The rows of the old sector go before the load, which may already bring new users with rows of
  // their own.
  m_party.leaveSector();
  if (m_player) {
    m_player->OnPortalStart();
    forgetPartnerSelection();  // a new partner comes
  }
  SetSceneState(STATE_TELEPORTING);
  const bool isBuilt = Step_CoreOnline::LoadByTeleporting(sectorIndex, destination);
  if (isBuilt && PlayerIndicatorHelper::inst) PlayerIndicatorHelper::inst->Telport_PopAllUserEntity();
  if (auto* const gauge = kv_AwakeScreen<FeverGaugeReceiver>(UIFileCID::MissionLPBar))
    gauge->InitInstantMgr(InstantEntityMgr(), World());
  // Stopped whether or not the sector was built, as the countdown belonged to the portal left
  // behind.
  m_portals.stopCountdown();
  return isBuilt;
}
