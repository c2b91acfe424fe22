#pragma once

#include <vector>

#include "game/actors/skills/skill_records.h"

class kv_ActorEntity;

// The skills that an actor can cast, with their cool-downs. Each Activate adds to those that it has. Another that the
// server has it cast is kept for as long as its record lasts.
class kv_SkillSlot {
 public:
  explicit kv_SkillSlot(const kv_ActorEntity& owner) : m_owner(owner) {}
  void dispose();

  void ActivateSkill(int level);  // those of its class up to that level; of a monster, all
  void ActivateFellowSwitchingSkill();
  void ActivateDragonSkill(int dragonCid);  // a DragonFormCID's

  kv_SkillData* GetSkill(int skillCid) const;  // null for one that it does not have
  bool IsPreemptiveDash(int skillCid) const;

  kv_SkillData* use(int skillCid);  // null only for an unknown one
  void startCoolDown(int skillCid, int ms);
  template <class F>
  void forEachCooling(F visit) const {  // of a skillCid
    for (const Slot& slot : m_slots)
      if (slot.isCooling) visit(slot.data->skillCID());
  }
  // Brings the cool-downs up to now, and gives the skill of one that is over, or 0.
  int takeCooled();
  void age(int elapsedMs);

 private:
  struct Slot {
    kv_Ref<kv_SkillData> data;
    bool isOwn = true, isCooling = false;
    std::int64_t readyTick = 0;
  };
  Slot* slotOf(int skillCid);
  Slot* add(int skillCid, bool isAICanUse, bool isOwn = true);

  const kv_ActorEntity& m_owner;
  std::vector<Slot> m_slots;
};
