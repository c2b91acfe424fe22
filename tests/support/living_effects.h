#pragma once

#include <vector>

#include "effect/effect_mgr.h"

// The ids of all effects that play. One that has begun anew has another.
inline std::vector<int> livingEffects() {
  std::vector<int> effects;
  for (int id = 0; id < 10000; ++id)
    if (kv_EffectMgr::INST->IsExist(id)) effects.push_back(id);
  return effects;
}
