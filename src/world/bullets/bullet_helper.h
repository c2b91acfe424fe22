#pragma once

#include "base/maths/geometry.h"

class kv_IGeometryWorld;

// What flies counts in metres, along all three axes.
namespace qd_BulletHelper {

inline constexpr double PIXELS_PER_METER = 130;

constexpr double ToMeter(double pixels) { return pixels / PIXELS_PER_METER; }
inline kv_Vector3D ToMeterFromVector3D(const kv_Vector3D& pixels) { return pixels * ToMeter(1); }
inline kv_Vector3D ToPixelFromVector3D(const kv_Vector3D& meters) { return meters * PIXELS_PER_METER; }

// How much larger a thing looks at that height: maps have no perspective.
inline double CalculateScaling(const kv_IGeometryWorld*, const kv_Vector3D&) { return 1; }

}  // namespace qd_BulletHelper
