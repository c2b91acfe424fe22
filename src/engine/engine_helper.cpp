/*
 * Scales matrices from design units to window pixels, and computes a scale from depth. The two
 * matrix functions read the engine root without a check, so it must exist before they are called.
 */
#include "engine/engine_helper.h"

#include "base/maths/matrix3d.h"
#include "engine/core_engine.h"

namespace qd_EngineHelper {

void ApplyScreenScaling(kv_Matrix3D& dest) {
  const kv_Point scale = kv_EngineINST->GetViewportScale();
  dest.prependScale(scale.x, scale.y, 1);
}

void ApplyScalingAll(kv_Matrix3D& dest) {
  const kv_IRunningScene* running = kv_EngineINST->Running();
  // Without a running scene the zoom is 1, which gives the same result as ApplyScreenScaling().
  const double zoom = running ? running->GetSceneScaling() : 1;
  const kv_Point scale = kv_EngineINST->GetViewportScale();
  dest.prependScale(scale.x * zoom, scale.y * zoom, 1);
}

kv_Point CalculatePerspectiveScaling(const kv_Vector3D& screenPos, double eye_z) {
  // With eye_z 1000, depth 1000 gives 1, depth 500 gives 1.5 and depth 0 gives 2. eye_z is the
  // divisor and must not be 0.
  const double scale = 1 + std::abs(eye_z - screenPos.z) / eye_z;
  return {scale, scale};
}

}  // namespace qd_EngineHelper
