/*
 * Holds an actor's skills, each with its cool-down and whether it is the actor's own. The Activate
 * functions add own skills from the tables, while use() also takes in a skill that the actor was
 * not given. A cool-down runs from startCoolDown() until takeCooled() reports it once, and age()
 * later drops borrowed skills whose use has ended.
 */
#include "game/actors/skills/skill_slot.h"

#include <algorithm>

#include "base/time/time_helper.h"
#include "data/constants/const_vars.h"
#include "data/data_factory.h"
#include "data/tables/characters/class_tables.h"
#include "data/tables/characters/dragon_tables.h"
#include "data/tables/characters/monster_tables.h"
#include "data/tables/combat/skill_tables.h"
#include "world/actors/actor_entity.h"

namespace {

const kv_ClassInfoType* classOf(const kv_ActorEntity& actor) {
  return kv_DataFactory::Class().Get(actor.Stats().GetInt(kv_EStatsBasic::CLASS_TYPE));
}

}  // namespace

void kv_SkillSlot::dispose() {
  // Disposed before they are let go, so that whoever still holds a record finds it without its
  // table row.
  for (const Slot& slot : m_slots) slot.data->dispose();
  m_slots.clear();
}

kv_SkillSlot::Slot* kv_SkillSlot::slotOf(int skillCid) {
  const auto found = std::ranges::find(m_slots, skillCid, [](const Slot& slot) { return slot.data->skillCID(); });
  return found == m_slots.end() ? nullptr : &*found;
}

kv_SkillSlot::Slot* kv_SkillSlot::add(int skillCid, bool isAICanUse, bool isOwn) {
  Slot* const known = slotOf(skillCid);
  // A borrowed skill can become an own one, but never the reverse. A known record is otherwise
  // left as it is, with the AI flag it was made with.
  if (known && isOwn) known->isOwn = true;
  // Null comes back only for an unknown skill whose id is not positive or has no row.
  const kv_SkillInfoType* skill = !known && skillCid > 0 ? kv_DataFactory::Skill().Get(skillCid) : nullptr;
  return skill ? &m_slots.emplace_back(Slot{kv_Make<kv_SkillData>(*skill, isAICanUse), isOwn}) : known;
}

void kv_SkillSlot::ActivateSkill(int level) {
  if (m_owner.EType() == EntityType::MONSTER) {
    if (const auto* monster = kv_DataFactory::Monster().Get(m_owner.CID()))
      for (const auto& slot : monster->m_vecSkill_Info) add(slot.m_cidActive_SkillID, true);
  } else if (const kv_ClassInfoType* row = classOf(m_owner)) {
    // A skill of level 10 is added at level 10 already. Calling this again at a higher level adds
    // just the new ones, and a lower level takes none away.
    for (const auto& slot : row->m_vecClass_Active_Skill_Info)
      if (slot.m_nActivation_Class_Level <= level) add(slot.m_cidSkill_ID, slot.m_AI_CanUse);
  }
}

void kv_SkillSlot::ActivateFellowSwitchingSkill() {
  add(kv_ConstVars::FELLOW_SWITCH_SKILL_SHOW_CID, false);
  add(kv_ConstVars::FELLOW_SWITCH_SKILL_HIDE_CID, false);
}

void kv_SkillSlot::ActivateDragonSkill(int dragonCid) {
  if (const auto* form = kv_DataFactory::DragonFormInfo().Get(dragonCid))
    for (const auto& slot : form->m_vecDragonActiveSkillListInfo) add(slot.m_cidActive_Skill_ID, false);
}

kv_SkillData* kv_SkillSlot::GetSkill(int skillCid) const {
  // The cast is harmless to a const object, as slotOf() only searches.
  const Slot* const slot = const_cast<kv_SkillSlot*>(this)->slotOf(skillCid);
  return slot ? slot->data.get() : nullptr;
}

bool kv_SkillSlot::IsPreemptiveDash(int skillCid) const {
  // Asks the class row and not the slots, so the answer does not depend on whether the skill is
  // activated yet.
  const kv_ClassInfoType* row = classOf(m_owner);
  return row && std::ranges::any_of(row->m_vecClass_Active_Skill_Info, [&](const auto& slot) {
           return slot.m_PreemptiveDash && slot.m_cidSkill_ID == skillCid;
         });
}

// --- Their uses ---

kv_SkillData* kv_SkillSlot::use(int skillCid) {
  const Slot* const slot = add(skillCid, false, false);
  return slot ? slot->data.get() : nullptr;
}

void kv_SkillSlot::startCoolDown(int skillCid, int ms) {
  Slot* const slot = slotOf(skillCid);
  if (!slot) return;
  // Set for 0 ms or less too, so that takeCooled() still reports the skill once.
  slot->isCooling = true;
  slot->readyTick = qd_TimeHelper::GetTickCount() + std::max(ms, 0);
  slot->data->mRemainCoolTime = std::max(ms, 0);
}

int kv_SkillSlot::takeCooled() {
  const std::int64_t now = qd_TimeHelper::GetTickCount();
  for (Slot& slot : m_slots) {
    if (!slot.isCooling) continue;
    // Ready at tick 5000, a skill has 200 ms left at 4800 and is returned at 5000. The slots
    // behind it are refreshed by the following calls, so the caller should go on until it gets 0.
    slot.data->mRemainCoolTime = int(std::max<std::int64_t>(slot.readyTick - now, 0));
    if (slot.data->mRemainCoolTime > 0) continue;
    slot.isCooling = false;
    return slot.data->skillCID();
  }
  return 0;
}

void kv_SkillSlot::age(int elapsedMs) {
  // Update() stands first in the condition because it must run for every slot to count its time. A
  // cooling slot stays, or its end would never be reported.
  std::erase_if(m_slots,
                [=](const Slot& slot) { return slot.data->Update(elapsedMs) < 0 && !slot.isOwn && !slot.isCooling; });
}
