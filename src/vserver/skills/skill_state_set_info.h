#pragma once

#include <cstdint>
#include <optional>
#include <vector>

#include "base/maths/geometry.h"
#include "objects/ref.h"
#include "protocol/records/battle_records.h"
#include "vserver/skills/skill_owner.h"

// The parameters of one use of a skill. Take it from the pool and initialise it; the skill state gives back what it has
// been asked for with, whether or not it came to cast.
class vs_SkillStateSetInfo final : public kv_IBase {
 public:
  static kv_Ref<vs_SkillStateSetInfo> fromPool();
  static void toPool(kv_Ref<vs_SkillStateSetInfo> use);

  vs_SkillStateSetInfo();

  // The guide position becomes the target's, or without one the caster's.
  void Initialize(int actionKey, std::uint32_t uidLockOnTarget, int skillCid, const kv_Vector3D& casterCurrent,
                  const kv_Vector3D& casterFinal, std::optional<kv_Vector3D> lockOnTargetPos, bool isAISkill,
                  bool changesLockOn);
  void Clear();  // the lists keep their memory
  void dispose() override;

  int m_nActionKey = 0;  // the main key, and a new sub key after each launch
  int m_nCidSkill = 0;
  bool m_bIsAISkill = false;
  std::uint32_t m_uidLockOnTarget = 0;
  bool m_bChangeLockOn = false;  // else the caster gets its former target back
  kv_Vector3D m_vCasterCurrent, m_vCasterFinal;
  kv_Vector3D m_vAffectGuidePos;                            // where it aims
  std::optional<kv_Vector3D> m_vLockOnTargetPos;            // when the use was asked for
  std::vector<CNotifySkillAffectTarget> m_vecAffectTarget;  // of the current launch
  std::vector<int> m_vecActionTimeline;                     // the launches, in ms from the begin
  int m_eOwnerType = vs_ESkillOwnerType::Self;
};
