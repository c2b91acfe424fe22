/*
 * Fills an actor's skill list from the data tables and looks skills up in it by CID. Each Activate
 * method picks its rows and passes them through add, which filters them, so the methods can be
 * repeated and combined. Nothing here takes a skill out again.
 */
#include "game/battle/skills/skill_slot.h"

#include <algorithm>

#include "data/constants/const_vars.h"
#include "data/data_factory.h"
#include "data/tables/characters/class_tables.h"
#include "data/tables/characters/dragon_tables.h"
#include "data/tables/characters/monster_tables.h"
#include "data/tables/combat/skill_tables.h"
#include "game/battle/actors/actor_core_entity.h"

namespace {

const kv_ClassInfoType* classOf(const Actor_CoreEntity& actor) {
  return kv_DataFactory::Class().Get(actor.Stats().GetInt(kv_EStatsBasic::CLASS_TYPE));
}

}  // namespace

void kv_SkillSlot::add(int skillCid, bool isAICanUse) {
  const kv_SkillInfoType* skill = skillCid > 0 ? kv_DataFactory::Skill().Get(skillCid) : nullptr;
  // The first entry wins: a skill already in the list keeps its cool-down and its AI flag, even if
  // it is added again with another flag.
  if (skill && !GetSkill(skillCid)) m_skills.push_back(kv_Make<kv_SkillData>(*skill, isAICanUse));
}

void kv_SkillSlot::ActivateSkill(int level) {
  if (m_owner.EType() == EntityType::MONSTER) {
    if (const auto* monster = kv_DataFactory::Monster().Get(m_owner.CID()))
      for (const auto& slot : monster->m_vecSkill_Info) add(slot.m_cidActive_SkillID, true);
  } else if (const kv_ClassInfoType* row = classOf(m_owner)) {
    // Call it again after a rise in level: a slot for level 10 is passed over at 9 and added at
    // 10.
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
  const auto found = std::ranges::find(m_skills, skillCid, [](const auto& skill) { return skill->skillCID(); });
  return found == m_skills.end() ? nullptr : found->get();
}

// Asks the class table and not the list, so the answer can be true for a skill that is not
// activated yet.
bool kv_SkillSlot::IsPreemptiveDash(int skillCid) const {
  const kv_ClassInfoType* row = classOf(m_owner);
  return row && std::ranges::any_of(row->m_vecClass_Active_Skill_Info, [&](const auto& slot) {
           return slot.m_PreemptiveDash && slot.m_cidSkill_ID == skillCid;
         });
}
