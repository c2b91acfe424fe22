#pragma once

#include <cstdint>
#include <optional>

#include "base/geometry.h"
#include "objects/ref.h"

// The parameters of one use of a skill, with which the skill state is asked for.
class vs_SkillStateSetInfo final : public kv_IBase {
 public:
  static kv_Ref<vs_SkillStateSetInfo> fromPool() { return kv_Make<vs_SkillStateSetInfo>(); }

  void Initialize(int /*actionKey*/, std::uint32_t /*uidLockOnTarget*/, int /*skillCid*/,
                  const kv_Vector3D& /*casterCurrent*/, const kv_Vector3D& /*casterFinal*/,
                  std::optional<kv_Vector3D> /*lockOnTargetPos*/, bool /*isAISkill*/, bool /*changesLockOn*/) {}
};
