#pragma once

#include <cstdint>

#include "base/maths/geometry.h"

// One launch of a bullet; each kind reads what concerns it. Places are in pixels of the map, speed and force in metres.
struct kv_MissileLaunch {
  double z_scaling = 0;                    // how much its height enlarges it
  double ld_offsetX = 0;                   // of its start, for a host that faces left
  kv_Vector3D sourceOffset, targetOffset;  // these are not mirrored
  double init_veloc = 0, force = 0;
  double dampping = 0;                           // the share of its force that it loses in a second
  int eff_ing = 0, eff_shadow = 0, eff_end = 0;  // keys of effects: while it flies, below it, where it ends
  double ing_hue = 0, shadow_hue = 0, end_hue = 0;
  int actionKey = 0;  // whose reserved share it releases when it ends
  bool bUseHitSnd = false;
  std::uint32_t hostUid = 0;  // for Fire_Missile, in place of the host's id
};

// Where the missiles of a blizzard come from, and when.
struct kv_BlizzardLaunch {
  kv_Vector3D targetOrigin;
  int targetAreaRadius = 0;      // they land on this circle, never within it
  double airToTargetAngleH = 0;  // radians above the ground, seen from the origin towards the host's side
  int howFarFromTarget = 0;
  int howManySource = 0;
  int nextStepDelayMs = 0;  // before each
};
