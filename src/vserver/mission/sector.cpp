/*
 * Reads a sector's map and brings its entity layers to life. SpawnLayer needs the map that Create
 * has loaded; it remembers the layers of this visit and has a spawner made for each spawn entry.
 */
#include "vserver/mission/sector.h"

#include "files/pack_factory.h"
#include "vserver/entities/entity_helper.h"
#include "vserver/mission/mission_stage.h"
#include "vserver/mission/spawner.h"
#include "vserver/virtual_server.h"

namespace {

void setUp(const kv_MapSpawnInfo& entry) {
  const auto spawner =
      qdvs_EntityHelper::CreateSpawner(entry.m_CId, entry.m_PosX, entry.m_PosY, entry.m_nRadius, entry);
  if (!spawner) return;
  spawner->fill();
  // Only a spawner with a cycle has work left after the first filling, so the others are not kept.
  if (spawner->refills()) vs_VirtualServer::INST().EntityFactory()->Register(spawner, false);
  else spawner->dispose();
}

}  // namespace

bool vs_Sector::isUsed() const { return kv_PackFactory::IsValidResource(m_row.m_Resource); }

bool vs_Sector::Create() {
  // After a failed load m_hasMap stays false, and the next call tries again.
  if (!m_hasMap) m_hasMap = m_map.Load(m_row.m_Resource);
  return m_hasMap;
}

bool vs_Sector::SpawnLayer(int layer, bool again) {
  const kv_MapEntityLayer* const entities = m_map.EntityLayers().Get(std::uint32_t(layer));
  if (!entities) return false;
  // Still true, since the result tells whether the layer exists, not whether anything was set up
  // now.
  if (m_spawnedLayers[std::size_t(layer)] && !again) return true;
  m_spawnedLayers.set(std::size_t(layer));
  for (const auto& entry : entities->m_list)
    if (const auto* const spawn = dynamic_cast<const kv_MapSpawnInfo*>(entry.get())) setUp(*spawn);
  return true;
}

bool vs_Sector::hasRule() const {
  const int rule = m_row.m_eSectorClearCondition_Type;
  return rule > SectorClearType::None && rule < SectorClearType::MAX;
}

void vs_Sector::SetSectorCount(int count) {
  vs_MissionStage* const stage = vs_VirtualServer::INST().MissionStage();
  // Setting the same value again posts nothing.
  if (std::exchange(m_count, count) != count && stage)
    stage->PostNotifyEventImmedietly(MissionNotifyType::SectorCount, m_id);
}
