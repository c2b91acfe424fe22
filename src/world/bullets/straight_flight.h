#pragma once

#include "base/maths/geometry.h"

class kv_Matrix3D;
struct kv_MissileLaunch;

// A body of mass 1 that a fading force pushes straight at a point. Places and the radius are given in pixels.
class kv_StraightFlight {
 public:
  kv_StraightFlight() = default;
  kv_StraightFlight(const kv_Vector3D& start, const kv_Vector3D& aim, double radius, const kv_MissileLaunch& launch);

  void step(double elapsed);
  void turnTo(const kv_Vector3D& aim);  // at once, as fast as before

  kv_Vector3D place() const;
  bool goesRight() const { return m_velocity.x > 0; }
  // Within the radius of the point, or past it as seen from above, or lost to numbers that are none.
  bool isOver() const;
  kv_Matrix3D heading() const;  // turns what it shows along its way on the screen, never upside down

 private:
  void aimAt(const kv_Vector3D& aim, double speed, double force);

  kv_Vector3D m_position, m_aim, m_velocity, m_force;  // in metres
  kv_Vector3D m_groundWay;                             // to the point, when it last aimed
  double m_radius = 0, m_damping = 0;
};
