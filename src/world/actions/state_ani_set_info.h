#pragma once

#include "base/geometry.h"

// What a state says of the animation that it starts.
struct kv_StateAniSetInfo {
  kv_Vector3D AffectGuidePos;  // where it aims
};
