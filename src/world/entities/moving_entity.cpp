/*
 * Moves an entity in a straight line by keeping a target beside its position and closing the gap
 * in Update_Moving(). Jumps go through ResetPos(), which brings the target along so that no walk
 * follows.
 */
#include "world/entities/moving_entity.h"

#include <algorithm>

#include "platform/trace.h"
#include "world/entities/entity_helper.h"
#include "world/maps/map.h"

void kv_MovingEntity::setTargetPos(const kv_Vector3D& target) {
  if (!IsGone() && target.isFinite()) m_target = target;
}

void kv_MovingEntity::ResetPos(const kv_Vector3D& position) {
  if (moveTo(position)) m_target = CurPos();
}

void kv_MovingEntity::Update_NextMoveData(const kv_Vector3D& target, int speed) {
  const kv_Vector3D rounded = qd_Vector3DHelper::TrimINT(target);
  if (rounded == TargetPos() || !rounded.isFinite()) return;
  setSpeed(speed);
  setTargetPos(rounded);
}

double kv_MovingEntity::Update_Moving(double elapsed, const kv_IGeometryWorld* world) {
  using qd_Vector3DHelper::Dot;
  if (elapsed == 0 || !IsMoving() || Speed() == 0) return 0;
  const kv_Vector3D remaining = TargetPos() - CurPos();
  // At speed 100 and 0.05 seconds the step is 5 units. With 3 units left, 25 >= 9 holds: the
  // entity lands exactly on the target and reports 0.03 seconds, leaving the caller the other
  // 0.02.
  const kv_Vector3D step = remaining.normalized() * Speed() * elapsed;
  setVeloc(step);

  // In whole squares, so that less than a unit is no way at all.
  if (std::floor(Dot(step, step)) >= std::floor(Dot(remaining, remaining))) {
    setCurPos(TargetPos());
    return std::min(elapsed, remaining.length() / Speed());
  }
  const kv_Vector3D next = CurPos() + step;
  if (world && world->CheckCollision(next) != 0) {
    platform::trace("Move Stop");
    return 0;
  }
  setCurPos(next);
  setDIR(qd_EntityHelper::ConvDirDef_FromDir(step));
  return elapsed;
}
