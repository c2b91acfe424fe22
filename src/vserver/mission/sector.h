#pragma once

#include "data/tables/world/zone_tables.h"
#include "vserver/mission/world.h"

// One map of the mission's zone, and whether it is clear.
class vs_Sector {
 public:
  vs_Sector(std::uint32_t id, const kv_ZoneSectorExType& row) : m_id(id), m_row(row) {}
  bool Create() { return m_map.Load(m_row.m_Resource); }

  std::uint32_t GetID() const { return m_id; }
  vs_World& GetMap() { return m_map; }
  bool SpawnLayer(int /*layer*/, bool /*again*/) { return true; }
  int GetSectorCount() const { return m_count; }
  void SetSectorCount(int count) { m_count = count; }

 private:
  const std::uint32_t m_id;
  const kv_ZoneSectorExType& m_row;
  vs_World m_map;
  int m_count = 0;
};
