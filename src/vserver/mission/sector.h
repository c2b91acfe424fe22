#pragma once

#include <bitset>

#include "data/tables/world/zone_tables.h"
#include "vserver/mission/world.h"

// One map of the mission's zone. Whether it is clear, and its counter, outlast a visit; its monsters don't.
class vs_Sector {
 public:
  vs_Sector(std::uint32_t id, const kv_ZoneSectorExType& row) : m_id(id), m_row(row) {}
  bool Create();  // reads the map, unless it has it
  void beginVisit() { m_spawnedLayers.reset(); }

  std::uint32_t GetID() const { return m_id; }
  const kv_ZoneSectorExType& row() const { return m_row; }
  bool isUsed() const;  // a zone's row has more places than maps
  vs_World& GetMap() { return m_map; }

  // Sets up the spawners of that entity layer: once a visit, unless asked again. False where there is no such layer.
  bool SpawnLayer(int layer, bool again);

  bool hasRule() const;  // by which it becomes clear
  bool isAlwaysOpen() const { return m_row.m_ePortalOpenCondition == SectorPortalOpenConditionType::Always; }
  bool IsSubMissionClear() const { return m_isClear; }
  void SetSubMissionClear() { m_isClear = true; }
  int GetSectorCount() const { return m_count; }
  void SetSectorCount(int count);

 private:
  const std::uint32_t m_id;
  const kv_ZoneSectorExType& m_row;
  vs_World m_map;
  std::bitset<kv_MapEntityLayerPack::LAYER_COUNT> m_spawnedLayers;
  int m_count = 0;
  bool m_hasMap = false, m_isClear = false;
};
