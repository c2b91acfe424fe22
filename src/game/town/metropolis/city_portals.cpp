#include "data/enums/world_types.h"
#include "data/tables/world/zone_tables.h"
#include "engine/core_engine.h"
#include "game/actors/players/metropolis/metro_player.h"
#include "game/places/mission_requests.h"
#include "game/town/metropolis/step_metropolis.h"
#include "game/town/way_home.h"
#include "objects/result.h"
#include "sound/ducking.h"
#include "world/entities/portal.h"

// The ways from the city's sectors to one another, and home. Nobody is asked before: the player is told afterwards.

namespace {

constexpr int INPUT_LOCK_MS = 3000;

}  // namespace

// One that leads nowhere does nothing. There is no way back from any other, even if a late answer of the server moves
// the player off it.
void Step_MetroPolis::OnPortal_StepOn(kv_Portal& portal) {
  if (PortalActivated()) return;
  const int type = portal.Info() ? int(portal.Info()->m_ePortal_Type) : int(PortalType::None);
  if (type != PortalType::ToSector && type != PortalType::ToHomeTown) return;
  Step_CoreOnline::OnPortal_StepOn(portal);
  const bool hasSector = DoingZoneInfo() && std::size_t(PortalSectorIndex()) < DoingZoneInfo()->m_vecZoneSector.size();
  if (type == PortalType::ToSector && !hasSector) return ClearPortalData();
  PlayTeleportWithAnimation(&portal, PortalSectorIndex(), PortalDestIndex());
}

void Step_MetroPolis::OnPortal_SendActivate() {
  if (IsGone() || !DoingZoneInfo() || !PortalActivated()) return;
  Step_CoreOnline::OnPortal_SendActivate();
  const int sectorIndex = PortalSectorIndex(), destination = PortalDestIndex();
  const bool leadsHome = sectorIndex < 0;
  ResetByTeleporting(sectorIndex, *DoingZoneInfo());
  bool isOnTheWay;
  if (leadsHome) {
    isOnTheWay = kv_MissionHelper::Send_MISSION_RETIRE_REQ(DoingMissionCID(), MissionEndReasonType::PCGiveUp);
    if (isOnTheWay) kv_MissionHelper::wayOut().begin();
  } else {
    if (kv_SoundDuckingManager::INST) kv_SoundDuckingManager::INST->Reset();
    kv_MissionHelper::Send_Mission_Portal_Req(sectorIndex, destination, false);
    kv_EngineINST->OnLock_Input(INPUT_LOCK_MS);
    isOnTheWay = LoadByTeleporting(sectorIndex, destination);
  }
  kv_EngineINST->OnUnLock_Input();
  if (!isOnTheWay) leadHome(kv_E_FAIL, true);
}

bool Step_MetroPolis::LoadByTeleporting(int sectorIndex, int destination) {
  SetSceneState(STATE_TELEPORTING);
  const bool isBuilt = Step_CoreOnline::LoadByTeleporting(sectorIndex, destination);
  if (!isBuilt) ClearPortalData();
  return isBuilt;
}

void Step_MetroPolis::OnPortal_CompleteLoaded() {
  Step_CoreOnline::OnPortal_CompleteLoaded();
  ClearPortalData();
}
