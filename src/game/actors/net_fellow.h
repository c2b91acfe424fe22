#pragma once

#include "game/actors/net_core_entity.h"

struct kv_FellowNPCInfoType;

// A player's companion in a mission. It cannot be picked. Create() fails unless both of its rows exist.
class Net_Fellow : public Net_CoreEntity {
 public:
  Net_Fellow(std::uint32_t fellowUid, std::uint32_t id, int cid, int classCid, int entityType, int level, int classLv,
             int alliance);
  bool Create() override;

  std::uint32_t FellowUID() const { return m_FellowUID; }  // in the player's storage
  const kv_FellowNPCInfoType* Info() const { return m_info; }
  const kv_ClassInfoType* ClassInfo() const { return m_classInfo; }

  int GetElemental(int element = 0) const override { return elementOfPartyMember(element); }
  bool CheckEnemy(const kv_ICoreActor& other) const override { return isEnemyOfParty(other); }
  bool CanPicking(kv_Point, const kv_IGeometryWorld&) override { return false; }

 protected:
  kv_Parameter CreateStats() override;

 private:
  const std::uint32_t m_FellowUID;
  const kv_FellowNPCInfoType* const m_info;
  const kv_ClassInfoType* const m_classInfo;
  const int m_nLevel, m_nClassLv;
};
