/*
 * Follows one pair of actors through the states of a touch. Each Update() compares their present
 * positions with the direction of the way, and a pair that has parted can begin again.
 */
#include "world/movers/phys_collider.h"

#include "world/actors/actor_entity.h"

bool kv_PhysCollider::InitCollider(std::uint32_t hostId, std::uint32_t targetId, int actionKey,
                                   const kv_Vector3D& direction, bool checkRadius) {
  kv_ActorEntity *host = kv_ActorEntity::GetInRunning(hostId), *target = kv_ActorEntity::GetInRunning(targetId);
  // Checked before the first field is written, so a failed call changes nothing.
  if (!host || !target) return false;
  m_host = host, m_hostId = hostId;
  m_target = target, m_targetId = targetId;
  m_actionKey = actionKey;
  m_direction = direction;
  m_checksRadius = checkRadius;
  m_state = E_COLLIDE_INIT;
  return true;
}

kv_PhysCollider::State kv_PhysCollider::Update() {
  const kv_Ref<kv_CoreEntity> host = m_host.lock(), target = m_target.lock();
  if (!host || !target) return m_state;
  const bool didTouch = m_state == E_COLLIDE_BEGIN || m_state == E_COLLIDE_DOING;
  if (touch(*host, *target)) m_state = didTouch ? E_COLLIDE_DOING : E_COLLIDE_BEGIN;
  else if (didTouch) m_state = E_COLLIDE_END;
  return m_state;
}

bool kv_PhysCollider::touch(const kv_CoreEntity& host, const kv_CoreEntity& target) const {
  using qd_Vector3DHelper::Dot;
  const kv_Vector3D between = target.CurPos() - host.CurPos();
  // A positive product means the target still lies ahead. Heading along x, a host at 100 has not
  // reached a target at 130; at 140 it has, and radii of 15 and 20 overlap, as 100 < 1225.
  if (Dot(m_direction, between) > 0) return false;
  const double reach = double(host.CollisionRadius()) + target.CollisionRadius();
  return !m_checksRadius || Dot(between, between) < reach * reach;
}
