#pragma once

#include <cstdint>

#include "base/maths/geometry.h"
#include "objects/ref.h"

class kv_CoreEntity;

// Watches whether the host of a mover touches one target: it does once it has reached or passed that on its way. Both
// are only observed; when either is gone, the state stays as it is.
class kv_PhysCollider {
 public:
  enum State { E_COLLIDE_NONE, E_COLLIDE_INIT, E_COLLIDE_BEGIN, E_COLLIDE_DOING, E_COLLIDE_END };

  // False, and it stays empty, unless both are actors of the running scene. With `checkRadius` they touch only while
  // their bodies overlap.
  bool InitCollider(std::uint32_t hostId, std::uint32_t targetId, int actionKey, const kv_Vector3D& direction,
                    bool checkRadius);
  State Update();
  void Clear() { *this = {}; }

  State collideStateType() const { return m_state; }
  std::uint32_t hostActor() const { return m_hostId; }
  std::uint32_t targetActor() const { return m_targetId; }
  int actionKey() const { return m_actionKey; }

 private:
  bool touch(const kv_CoreEntity& host, const kv_CoreEntity& target) const;

  State m_state = E_COLLIDE_NONE;
  bool m_checksRadius = false;
  kv_Vector3D m_direction;
  std::uint32_t m_hostId = 0, m_targetId = 0;
  int m_actionKey = 0;
  kv_Weak<kv_CoreEntity> m_host, m_target;
};
