#pragma once

#include "base/maths/geometry.h"

class kv_Matrix3D;

// From the design screen to the window, and depth.
namespace qd_EngineHelper {

void ApplyScreenScaling(kv_Matrix3D& dest);
void ApplyScalingAll(kv_Matrix3D& dest);  // with the running scene's zoom

// How much larger something looks at this depth, for a camera at eye_z.
kv_Point CalculatePerspectiveScaling(const kv_Vector3D& screenPos, double eye_z);

}  // namespace qd_EngineHelper
