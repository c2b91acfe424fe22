#pragma once

#include <vector>

#include "base/maths/geometry.h"
#include "objects/ref.h"

class kv_CoreEntity;
class kv_EntityFactory;
class kv_IGeometryWorld;

// The entities under the pointer, the largest y + z first. It only observes them, and allocates nothing once warm.
class PickingBuffer {
 public:
  void clear();
  bool isBuilt() const { return m_isBuilt; }
  // Those of the excluded type are asked too, since an entity may choose the pointer's shape as it answers.
  void build(kv_EntityFactory& entities, const kv_IGeometryWorld& world, kv_Point point, int exceptType);

  std::size_t size() const { return m_hits.size(); }
  kv_CoreEntity* at(std::size_t index) const;  // null for one that has gone since
  kv_CoreEntity* front() const;                // the first that is still there, or null

 private:
  struct Hit {
    int key;
    kv_Weak<kv_CoreEntity> entity;
  };
  void insert(kv_CoreEntity& entity);

  std::vector<Hit> m_hits;
  bool m_isBuilt = false;
};
