/*
 * Tells which place runs and what kind of mission it was built from, using the running scene and
 * the data tables.
 */
#include "game/scenes/place.h"

#include "data/data_factory.h"
#include "data/tables/world/mission_tables.h"
#include "data/tables/world/zone_tables.h"
#include "engine/core_engine.h"

// Null also for a running scene that is no GamePlace; here() then says OTHER.
GamePlace* GamePlace::running() { return dynamic_cast<GamePlace*>(kv_RunningScene()); }

GamePlace::Kind GamePlace::here() {
  const GamePlace* const place = running();
  return place ? place->kind() : OTHER;
}

bool GamePlace::IsInMission() const {
  // Each lookup needs the one before, so a missing mission or zone ends in false.
  const kv_MissionExInfoType* const mission = m_missionCid ? kv_DataFactory::MissionEx().Get(m_missionCid) : nullptr;
  const kv_ZoneExInfoType* const zone = mission ? kv_DataFactory::ZoneEx().Get(mission->m_cidZone) : nullptr;
  return zone && zone->m_eType == ZoneType::Mission;
}

bool GamePlace::IsInMulti() const { return m_missionInfo && m_missionInfo->m_eMultiPlay == MissionPlayType::Multi; }
