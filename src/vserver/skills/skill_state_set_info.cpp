/*
 * Pools the parameter sets of skill uses, so that a new use can take over lists whose memory is
 * already there. A set is taken with fromPool(), filled by Initialize() and handed back through
 * toPool().
 */
#include "vserver/skills/skill_state_set_info.h"

#include "base/lists/object_pool.h"
#include "vserver/headroom.h"

namespace {

// Only a reserve, not a limit: a longer timeline makes the vector grow.
constexpr int USUAL_MOST_LAUNCHES = 32;

using Pool = kv_ObjectPool<vs_SkillStateSetInfo, vs_FULL_MAP>;

}  // namespace

// Any of the pool may serve the largest skill, however late in a fight.
vs_SkillStateSetInfo::vs_SkillStateSetInfo() {
  m_vecAffectTarget.reserve(vs_FULL_MAP);
  m_vecActionTimeline.reserve(USUAL_MOST_LAUNCHES);
}

kv_Ref<vs_SkillStateSetInfo> vs_SkillStateSetInfo::fromPool() { return Pool::INST().fromPool(); }
void vs_SkillStateSetInfo::toPool(kv_Ref<vs_SkillStateSetInfo> use) { Pool::INST().toPool(std::move(use)); }

// Leaves the timeline and the owner type as they are; only Clear() resets those two.
void vs_SkillStateSetInfo::Initialize(int actionKey, std::uint32_t uidLockOnTarget, int skillCid,
                                      const kv_Vector3D& casterCurrent, const kv_Vector3D& casterFinal,
                                      std::optional<kv_Vector3D> lockOnTargetPos, bool isAISkill, bool changesLockOn) {
  m_nActionKey = actionKey;
  m_nCidSkill = skillCid;
  m_bIsAISkill = isAISkill;
  m_uidLockOnTarget = uidLockOnTarget;
  m_bChangeLockOn = changesLockOn;
  m_vCasterCurrent = casterCurrent;
  m_vCasterFinal = casterFinal;
  m_vAffectGuidePos = lockOnTargetPos.value_or(casterCurrent);
  m_vLockOnTargetPos = lockOnTargetPos;
  // Targets of a former use must not be taken for those of this one.
  m_vecAffectTarget.clear();
}

void vs_SkillStateSetInfo::Clear() {
  Initialize(0, 0, 0, {}, {}, std::nullopt, false, false);
  m_vecActionTimeline.clear();
  m_eOwnerType = vs_ESkillOwnerType::Self;
}

void vs_SkillStateSetInfo::dispose() {
  Clear();
  kv_IBase::dispose();
}
