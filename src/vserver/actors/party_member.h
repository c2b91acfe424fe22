#pragma once

#include "vserver/actors/actor_entity.h"
#include "world/actors/equip_item_status.h"

struct kv_ClassInfoType;
struct vs_Party;

// What users and fellows have in common: a class with its model, immunity and regeneration, the buffs of the account,
// and a place around the target that they chase.
class vs_PartyMember : public vs_ActorEntity {
 public:
  const kv_ClassInfoType* ClassInfo() const { return m_classInfo; }
  const kv_EquipItemStatus* EquipItemStatus() const final { return &m_equipment; }

  bool CheckEnemy(const kv_ICoreActor& other) const final;
  void SetLockOnTarget(std::uint32_t uid) final;
  bool Recovery() final;

 protected:
  vs_PartyMember(std::uint32_t uid, int cid, int entityType, int alliance, int parentAI, int selfAI, int classCid);

  void AddBuffStatus(const vs_Party& party);
  std::string_view modelPath(int gender) const;  // empty when the class has none for it

  kv_EquipItemStatus m_equipment;

 private:
  const kv_ImmuneType* immunity() const final;

  const kv_ClassInfoType* const m_classInfo;
};
