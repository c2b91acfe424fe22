#pragma once

#include "game/actors/net_core_entity.h"

struct kv_TotemInfoType;

// What a skill has set up to cast a skill of its own. Its row says whether it is seen and can be aimed at; nobody picks
// it.
class TotemEntity final : public Net_CoreEntity {
 public:
  using Net_CoreEntity::Net_CoreEntity;

  void SetTotemData(int totemCid);  // after Create()
  const kv_TotemInfoType* Info() const { return m_info; }
  std::string_view GetResPath() const;  // of its model; empty without a row

  bool isTargetable() const override;
  bool CheckEnemy(const kv_ICoreActor& other) const override { return isEnemyOfParty(other); }
  bool CanPicking(kv_Point, const kv_IGeometryWorld&) override { return false; }

 private:
  const kv_TotemInfoType* m_info = nullptr;
};
