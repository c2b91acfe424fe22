#pragma once

#include "world/entities/core_entity.h"

// An entity that walks straight towards a target, a step whenever its state asks for one.
class kv_MovingEntity : public kv_CoreEntity {
 public:
  using kv_CoreEntity::kv_CoreEntity;

  virtual const kv_Vector3D& TargetPos() const { return m_target; }
  virtual void setTargetPos(const kv_Vector3D& target);
  virtual int Speed() const { return m_speed; }  // units a second
  virtual void setSpeed(int speed) { m_speed = speed; }
  virtual bool IsMoving() const { return CurPos() != m_target; }
  virtual void StopMoving() { m_target = CurPos(); }
  void ResetPos(const kv_Vector3D& position) override;

  // The target is rounded to whole units on the ground. When it is the present one, the speed stays too.
  virtual void Update_NextMoveData(const kv_Vector3D& target, int speed);
  // One step. Gives the seconds that it took: less than all when it arrives, 0 when it stands or when the world, if one
  // is given, blocks the step.
  virtual double Update_Moving(double elapsed, const kv_IGeometryWorld* world = nullptr);

 private:
  kv_Vector3D m_target;
  int m_speed = 0;
};
