#pragma once

#include <vector>

#include "base/maths/geometry.h"

struct kv_DijkPathEdge {
  kv_Vector3D m_vSource, m_vDestination;
  bool operator==(const kv_DijkPathEdge&) const = default;
};

// The legs of a walk, the last one first: walkers take them from the end.
using kv_DijkPath = std::vector<kv_DijkPathEdge>;
