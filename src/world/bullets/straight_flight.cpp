/*
 * Moves a point in metres, step by step, until isOver(). Aiming lays velocity and force on one
 * line to the target and keeps that direction on the ground, against which isOver() later checks
 * the rest of the way. Pixels are converted only on the way in and out.
 */
#include "world/bullets/straight_flight.h"

#include "base/maths/matrix3d.h"
#include "world/bullets/bullet_helper.h"
#include "world/bullets/launches.h"

using namespace qd_BulletHelper;

kv_StraightFlight::kv_StraightFlight(const kv_Vector3D& start, const kv_Vector3D& aim, double radius,
                                     const kv_MissileLaunch& launch)
    : m_position(ToMeterFromVector3D(start)), m_radius(ToMeter(radius)), m_damping(launch.dampping) {
  aimAt(aim, launch.init_veloc, launch.force);
}

void kv_StraightFlight::turnTo(const kv_Vector3D& aim) { aimAt(aim, m_velocity.length(), m_force.length()); }

void kv_StraightFlight::aimAt(const kv_Vector3D& aim, double speed, double force) {
  m_aim = ToMeterFromVector3D(aim);
  const kv_Vector3D way = (m_aim - m_position).normalized();
  m_velocity = way * speed;
  m_force = way * force;
  m_groundWay = {way.x, way.y};
}

void kv_StraightFlight::step(double elapsed) {
  // With a damping of 0.5, a step of 0.1 s takes 5% off the force.
  m_force = m_force - m_force * (m_damping * elapsed);
  m_velocity = m_velocity + m_force * elapsed;
  m_position = m_position + m_velocity * elapsed;
}

kv_Vector3D kv_StraightFlight::place() const { return ToPixelFromVector3D(m_position); }

bool kv_StraightFlight::isOver() const {
  const kv_Vector3D rest = m_aim - m_position;
  // The dot product catches a step across the whole circle: with radius 1 and the aim at x 10,
  // going from 8 to 12 leaves a rest of -2.
  return !rest.isFinite() || rest.length() <= m_radius || qd_Vector3DHelper::Dot(m_groundWay, rest) <= 0;
}

kv_Matrix3D kv_StraightFlight::heading() const {
  const kv_Vector3D way = kv_Vector3D{m_velocity.x, m_velocity.y - m_velocity.z}.normalized();
  if (way == kv_Vector3D()) return {};
  // Flying left flips the second axis: for a way of (-1, 0) it is (0, 1), not (0, -1).
  return {kv_Pair{way.x, way.y}, kv_Pair{-way.y, way.x} * (way.x < 0 ? -1.0 : 1.0), kv_Pair{0, 0}};
}
