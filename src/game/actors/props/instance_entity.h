#pragma once

#include "base/maths/geometry.h"
#include "objects/ref.h"

class kv_CoreEntity;

struct kv_InstantEntityType {
  enum : int {
    E_INSTANTITEM,  // hit points or limit points: thrown in an arc, it flies to whoever collects it
    E_REWARDBOX,    // stands where it falls, opens and goes
  };
};

// The groups of items that give limit points are 6 to 8; all others heal.
inline constexpr int FIRST_LIMIT_POINT_GROUP = 6, LAST_LIMIT_POINT_GROUP = 8;
constexpr bool isLimitPointGroup(int itemGroup) {
  return itemGroup >= FIRST_LIMIT_POINT_GROUP && itemGroup <= LAST_LIMIT_POINT_GROUP;
}

// What lies on the ground for a while.
class IInstanceEntity {
 public:
  virtual bool DoCollide(kv_CoreEntity& collector) = 0;  // false when somebody has claimed it already
  virtual int InstanceEntityType() const = 0;
  virtual void SetTrackingTarget(kv_CoreEntity* target, const kv_Vector3D& offset) = 0;  // where it flies to
  virtual kv_Ref<kv_CoreEntity> GetTrackingTarget() const = 0;
  virtual void Reset() = 0;  // as new, for another drop

 protected:
  ~IInstanceEntity() = default;
};
