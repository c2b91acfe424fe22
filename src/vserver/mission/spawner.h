#pragma once

#include "vserver/entities/core_entity.h"
#include "world/entities/stats.h"

// A place of a sector where monsters come. Make it with qdvs_EntityHelper::CreateSpawner.
class vs_Spawner final : public vs_CoreEntity {
 public:
  vs_Spawner(std::uint32_t uid, int spawnCid, int /*radius*/, int alliance, bool /*isFlipped*/)
      : vs_CoreEntity(uid, spawnCid, EntityType::SPAWN, alliance) {}

  using vs_CoreEntity::Stats;
  kv_Parameter& Stats() override { return m_stats; }

 private:
  kv_Parameter m_stats{kv_EStatsSpawner::MAX};
};
