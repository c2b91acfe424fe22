#pragma once

#include <optional>
#include <vector>

#include "vserver/entities/core_entity.h"
#include "world/entities/stats.h"

class vs_Monster;

// A place of a sector where monsters come, on free ground within its radius. While it is registered it replaces its
// dead, until the sector's rule is met or the mission is decided. Make it with qdvs_EntityHelper::CreateSpawner.
class vs_Spawner final : public vs_CoreEntity {
 public:
  vs_Spawner(std::uint32_t uid, int spawnCid, int radius, int alliance, bool isFlipped);

  using vs_CoreEntity::Stats;
  kv_Parameter& Stats() override { return m_stats; }

  void fill();  // up to its limit, as far as the mission has room
  bool refills() const { return m_stats.GetInt(kv_EStatsSpawner::SPAWN_CYCLE_MS) > 0; }
  void Loop(double elapsed) override;

 private:
  bool hasRoom();
  bool spawn();
  std::optional<kv_Vector3D> findGround(const vs_Monster& monster) const;

  kv_Parameter m_stats{kv_EStatsSpawner::MAX};
  const int m_radius;
  std::vector<std::uint32_t> m_monsters;
  double m_cycleMs = 0;  // of the running cycle, so far
};
