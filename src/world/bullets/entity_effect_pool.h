#pragma once

#include <cstdint>

#include "base/geometry.h"
#include "objects/object.h"

class kv_ColorMatrix;
class kv_CoreEntity;
class kv_Matrix3D;

// One launch of a missile. Places are in pixels of the map, speed and force in metres.
struct kv_MissileLaunch {
  double z_scaling = 0;
  double ld_offsetX = 0;                   // of its start, for a host that faces left
  kv_Vector3D sourceOffset, targetOffset;  // these are not mirrored
  double init_veloc = 0, force = 0, dampping = 0;
  int eff_ing = 0, eff_shadow = 0, eff_end = 0;  // keys of effects: while it flies, below it, where it ends
  double ing_hue = 0, shadow_hue = 0, end_hue = 0;
  int actionKey = 0;  // whose reserved share it releases when it ends
  bool bUseHitSnd = false;
  std::uint32_t hostUid = 0;  // in place of the host's id
};

// Launches the effects that are entities of the running scene: bullets, and effects on the ground. A launch answers
// false when nothing has started; it then releases no share. Nothing starts yet.
class kv_EntityEffectPool final : public kv_IBase {
 public:
  static inline kv_EntityEffectPool* INST = nullptr;
  kv_EntityEffectPool() { INST = this; }

  bool Fire_Missile(kv_CoreEntity& /*host*/, const kv_Vector3D& /*target*/, const kv_MissileLaunch&) { return false; }
  bool Fire_GuidedMissile(kv_CoreEntity& /*host*/, kv_CoreEntity& /*target*/, const kv_MissileLaunch&) { return false; }
  bool Play_OnGround(double /*delaySec*/, int /*key*/, const kv_Vector3D& /*target*/, int /*depthPriority*/,
                     const kv_Matrix3D* = nullptr, const kv_ColorMatrix* = nullptr, std::uint32_t /*hostUid*/ = 0) {
    return false;
  }

 private:
  ~kv_EntityEffectPool() override { INST = nullptr; }
};
