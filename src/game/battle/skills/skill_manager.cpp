/*
 * Tells whether an owned skill has finished its cool-down.
 */
#include "game/battle/skills/skill_manager.h"

bool kv_SkillManager::IsEnableUseSkill(int skillCid) const {
  const kv_SkillData* skill = m_slot.GetSkill(skillCid);
  return skill && skill->mRemainCoolTime <= 0;
}
