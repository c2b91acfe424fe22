#pragma once

#include "base/maths/geometry.h"
#include "base/maths/numbers.h"

// A place on the map as a notice carries it.
inline kv_Point vs_PointOf(const kv_Vector3D& place) { return {place.x, place.y}; }
inline kv_Point vs_WholePointOf(const kv_Vector3D& place) {
  return {double(kv_ToInt(place.x)), double(kv_ToInt(place.y))};
}
