#pragma once

#include <cstdint>

#include "base/event_dispatcher.h"
#include "base/geometry.h"
#include "objects/call.h"

class kv_AniTimeController;
struct MoverDataBase;

struct kv_EventType_PhysCollider {
  // The ids of host and target, and the action key.
  static inline const kv_EventType<std::uint32_t, std::uint32_t, int> PHYS_COLLIDER_BEGIN{"collidebegin"};
};

// Carries an entity along a scripted way while one time block of its animation plays. There is no kind of it yet.
class kv_PhysMoverBase : public kv_EventDispatcher {
 public:
  virtual void Initialize(kv_AniTimeController* clock, const MoverDataBase& data, const kv_Vector3D& start,
                          const kv_Vector3D& destination) = 0;
  virtual void Reset(const kv_Vector3D& start, const kv_Vector3D& destination, bool resetVelocity) = 0;
  virtual bool AddCollider(std::uint32_t hostId, std::uint32_t targetId, int actionKey) = 0;
  virtual void AddCompleteEvt(kv_Call<> completed) = 0;
  virtual void OnStartMover(const kv_Rectangle& viewBox) = 0;
  // Adds its offset to the displayed position.
  virtual bool Update(kv_AniTimeController* clock, double elapsed, const kv_Rectangle& viewBox,
                      kv_Vector3D& displayed) = 0;
  virtual void ApplyToTween(kv_Matrix3D& matrix) = 0;
};

namespace qd_PhysMoverHelper {

inline kv_Ref<kv_PhysMoverBase> fromPool(int /*modelPhysicsType*/) { return nullptr; }
inline void toPool(kv_Ref<kv_PhysMoverBase>) {}

}  // namespace qd_PhysMoverHelper
