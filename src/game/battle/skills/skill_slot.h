#pragma once

#include <vector>

#include "game/battle/actors/skill_records.h"

class Actor_CoreEntity;

// The skills that an actor can cast, with their cool-downs. Each Activate adds to those that it has.
class kv_SkillSlot {
 public:
  explicit kv_SkillSlot(const Actor_CoreEntity& owner) : m_owner(owner) {}

  void ActivateSkill(int level);  // those of its class up to that level; of a monster, all
  void ActivateFellowSwitchingSkill();
  void ActivateDragonSkill(int dragonCid);  // a DragonFormCID's

  kv_SkillData* GetSkill(int skillCid) const;  // null for one that it does not have
  bool IsPreemptiveDash(int skillCid) const;

 private:
  void add(int skillCid, bool isAICanUse);

  const Actor_CoreEntity& m_owner;
  std::vector<kv_Ref<kv_SkillData>> m_skills;
};
