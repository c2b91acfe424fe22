#pragma once

#include <cstdint>

#include "base/maths/geometry.h"

// One use of a skill, as its begin notice tells it.
struct SkillUse {
  int skillCid = 0, actionKey = 0;
  std::uint32_t targetId = 0;
  kv_Point casterPos, guidePos;  // where it aims
  double castingSeconds = 0;
};
