/*
 * Builds a scene from its table rows and finishes it in stages as resources arrive.
 * CreateFromMission goes through CreateFromZoneEx, which has CreateWorldEx deserialize the
 * sector's map, then creates the player and registers the screen anchor. CreateWorldEx reserves
 * FUNC_Loaded with the resource factory, and FUNC_Loaded reserves OnLoadingComplete in the same
 * way, both tied to the world. A teleport joins at CreateWorldEx with its flag set and so runs
 * through the same two callbacks.
 */
#include <fmt/format.h>

#include "base/debugger.h"
#include "data/data_factory.h"
#include "data/enums/screen_ids.h"
#include "data/tables/world/mission_tables.h"
#include "data/tables/world/zone_tables.h"
#include "files/pack_factory.h"
#include "game/actors/entities/actor_cash_manager.h"
#include "game/actors/entities/actor_create_helper.h"
#include "game/actors/entities/portal_manager.h"
#include "game/actors/entities/screen_coord_entity.h"
#include "game/actors/players/moving_indicator.h"
#include "game/actors/players/remote_pos_sync.h"
#include "game/chat/chat_manager.h"
#include "game/places/minimap/minimap_helper.h"
#include "game/places/step_core_running.h"
#include "game/scenes/loading/loading_bar_helper.h"
#include "game/scenes/popup_helper.h"
#include "resource/resource_factory.h"
#include "ui/ui_mgr.h"
#include "world/entities/actor_bit_mask.h"
#include "world/entities/entity_factory.h"
#include "world/maps/world.h"
#include "world/maps/world_env.h"

// How a running scene gets its world, and what follows as that arrives.

namespace {

using Layers = kv_MapEntityLayerPack;

constexpr std::uint32_t FIRST_EVENT_LAYER = 6;  // from here on: what a mission may bring in later

// Registers in advance what placeMapEntities does not put on the map: the spawn actors of the
// common layer, and every kind of actor on the layers from 6 to LAYER_COUNT - 1.
void precacheMission(ActorCashManager& cache) {
  cache.RegistFromLayer(Layers::COMMON, kv_ActorBitMask::Bit_SPAWN);
  for (std::uint32_t layer = FIRST_EVENT_LAYER; layer < Layers::LAYER_COUNT; ++layer)
    cache.RegistFromLayer(layer, kv_ActorBitMask::All);
}

}  // namespace

// The world has to come before the player, because the start position is looked up in it.
// m_zoneCid is set only on success; InitializePortal and LoadByTeleporting later find the zone
// through it.
bool Step_CoreRunning::CreateFromZoneEx(int zoneCid, int sectorIndex, kv_Point position) {
  const kv_ZoneExInfoType* const zone = kv_DataFactory::ZoneEx().Get(zoneCid);
  if (!zone) return false;
  // A single 0 is enough to count as no position: {0, 300} starts at the zone's own sector and
  // destination, just as {0, 0} does.
  const bool isPlaced = position.x != 0 && position.y != 0;
  if (!CreateWorldEx(isPlaced ? sectorIndex : zone->m_nStart_SectorIndex, *zone, false)) return false;

  // A destination that is not found gives the origin. A given position replaces x and y only, so z
  // still comes from the zone's destination.
  kv_Vector3D start =
      m_world->FindDestinationPosition(std::uint32_t(zone->m_nStart_DestinationIndex), false).value_or(kv_Vector3D{});
  if (isPlaced) start.x = position.x, start.y = position.y;
  if (!CreatePlayer(start)) return false;
  m_entities->Register(m_screenTarget, true);
  m_zoneCid = zoneCid;
  return true;
}

bool Step_CoreRunning::CreateFromMission(int missionCid, int sectorIndex, kv_Point position, bool isOnTester) {
  const kv_MissionExInfoType* const mission = kv_DataFactory::MissionEx().Get(missionCid);
  // Both rows are checked before anything is built, so an unknown mission or zone leaves the scene
  // without a world.
  const kv_ZoneExInfoType* const zone = mission ? kv_DataFactory::ZoneEx().Get(mission->m_cidZone) : nullptr;
  if (!zone || !CreateFromZoneEx(mission->m_cidZone, sectorIndex, position)) return false;
  m_missionCid = missionCid;
  m_isOnTester = isOnTester;
  m_missionInfo = mission;
  m_zoneInfo = zone;
  return true;
}

void Step_CoreRunning::giveUp() {
  dispose();
  endForLostContent();
}

bool Step_CoreRunning::CreateWorldEx(int sectorIndex, const kv_ZoneExInfoType& zone, bool teleport) {
  // There is one world at a time, so a teleport must have dropped the old one first. The cast
  // turns a negative index into a huge number, and the one comparison therefore refuses -1 as well
  // as an index past the end.
  if (m_world || IsGone() || std::size_t(sectorIndex) >= zone.m_vecZoneSector.size()) return false;
  const std::string& path = zone.m_vecZoneSector[std::size_t(sectorIndex)].m_Resource;
  m_world = kv_Make<kv_World>();
  if (!m_world->Deserialize(kv_PackFactory::INST().OpenFile(path), path)) {
    kv_Debugger::FatalAssert(
        false, fmt::format("failed to deserialize resource {}[ {},{} ]", path, int(zone.m_cidKey), sectorIndex));
    // m_world was set before reading the file. If it stayed, the check at the top would refuse
    // every later attempt.
    dropWorld();
    return false;
  }
  // For a teleport ResetByTeleporting has already fitted the registry to the next map.
  if (!teleport) m_entities->Reset(int(m_world->Width()), int(m_world->Height()));
  m_sectorIndex = sectorIndex;
  PortalManager::Reset();
  // It belongs to the world, which a teleport may replace meanwhile.
  kv_ResourceFactory::ReserveEvent({m_world.get(), [this, teleport] { kv_Ref(this)->FUNC_Loaded(teleport); }});
  return true;
}

// Shared by Step_CoreOnline::CreatePlayer and LoadByTeleporting, so that a player carried into a
// new sector is entered in the registry just like a new one.
void Step_CoreRunning::registerPlayer(kv_CoreEntity& player) {
  m_entities->Register(&player, true);
  m_entities->SetOverlap(&player);
}

void Step_CoreRunning::FUNC_Loaded(bool teleport) {
  if (!m_world) return;
  if (teleport) {
    EntityHelper::StopAllRemotePosSync();
    OnPortal_CompleteLoaded();
    // OnPortal_CompleteLoaded is virtual, and an override may end the place, so the world is
    // tested once more.
    if (!m_world) return;
  }
  placeMapEntities();
  if (const kv_WorldEnv* environment = m_world->Environment()) environment->CopyToAmbientColor();
  MovingIndicatorHelper::preload();
  // Has to follow placeMapEntities: reserved earlier, the event could come before the entities
  // have asked for their resources.
  kv_ResourceFactory::ReserveEvent({m_world.get(), [this, teleport] { kv_Ref(this)->OnLoadingComplete(teleport); }});

  qd_MiniMapHelper::InitMiniMapData();
  Chatting_Mgr::INST().DeActiveCurrentChattingUI();
  for (const UIFileCID screen : {UIFileCID::MissionBrief, UIFileCID::OptionSetting})
    if (kv_UIMgr::INST) kv_UIMgr::INST->ckey_deActive(screen);
}

void Step_CoreRunning::placeMapEntities() {
  using ActorCreateHelper::CreateAndRegistLocalActorsOnLayer;
  CreateAndRegistLocalActorsOnLayer(m_world.get(), *m_entities, Layers::COMMON, kv_ActorBitMask::All_Except_SPAWN);
  if (m_missionInfo) {
    // The easiest difficulty has the number of the common layer, whose portals stand already.
    const auto layer = std::uint32_t(int(m_missionInfo->m_eDifficulty));
    if (layer != Layers::COMMON)
      CreateAndRegistLocalActorsOnLayer(m_world.get(), *m_entities, layer, kv_ActorBitMask::Bit_PORTAL);
    if (ActorCashManager::INST) precacheMission(*ActorCashManager::INST);
  }
  // Without m_zoneInfo, which CreateFromMission sets, the portals stay as they were created.
  if (!m_zoneInfo || std::size_t(m_sectorIndex) >= m_zoneInfo->m_vecZoneSector.size()) return;
  const kv_ZoneSectorExType& sector = m_zoneInfo->m_vecZoneSector[std::size_t(m_sectorIndex)];
  if (sector.m_ePortalOpenCondition != SectorPortalOpenConditionType::Always) PortalManager::SetEnableAll(false);
}

void Step_CoreRunning::OnLoadingComplete(bool) {
  if (IsGone()) return;
  qd_LoadingBarHelper::EndLoading();
  // The counterpart of Leave(this) in ResetByTeleporting and OnLeaving. After a teleport the scene
  // enters again here, now with the new sector's world.
  kv_BGMSceneMgr::INST().EnterBelow(this);
  if (kv_WorldEnv* const environment = m_world ? m_world->Environment() : nullptr) {
    // The map's own rate replaces the default that the constructor set.
    SetSceneScaling(environment->CameraWork_DefaultRate());
    environment->FindTargetEntity();
  }
}
