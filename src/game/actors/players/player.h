#pragma once

#include "objects/call.h"
#include "world/entities/entity.h"

class PlayerCmd_Core;

// The actor of the person at the device, as the running scene commands it. Orders answer kv_S_OK or kv_E_FAIL.
// `forLeader` makes it an order to the whole party; `manual` says that it came from the finger, not from auto-battle.
class IPlayer : public virtual kv_IEntity {
 public:
  virtual void SetLockOnTarget(std::uint32_t targetId) = 0;
  virtual PlayerCmd_Core* ReservedTop() = 0;  // null when none waits or runs

  virtual int Reserve_Move(kv_Vector3D& target, bool forLeader, bool manual) = 0;  // rounds the target in place
  virtual void StopMove() = 0;
  virtual int Reserve_Attack(std::uint32_t targetId, bool forLeader, bool manual) = 0;
  // Walks to within that distance of the target's body, then runs the action once.
  virtual int Reserve_ChaseAction(std::uint32_t targetId, kv_Call<> action, double distance = 1) = 0;
  virtual void Reserve_Clear() = 0;
  virtual void Reserve_Flush() = 0;  // once a frame

 protected:
  ~IPlayer() = default;
};
