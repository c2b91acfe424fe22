#pragma once

#include "base/maths/geometry.h"

// The glide of something that has been dragged and let go: it keeps the drag's last movement, and loses a part of it at
// each update until nothing is left. A finger that rests before it lifts leaves no glide.
class kv_LinearReducer {
 public:
  kv_LinearReducer(double limit, double friction) : m_limit(limit), m_kept(1 - friction / 100) {}  // points; per cent

  void start(kv_Point point);
  void SetMovingPos(double x, double y);
  void end(kv_Point point);
  void Update();
  // Against the finger, as a camera moves; nothing while it is down.
  kv_Point MovingDistPerTime() const { return m_isHeld ? kv_Point() : m_speed; }

 private:
  void takeMovement();

  double m_limit, m_kept;
  bool m_isHeld = false;
  kv_Point m_point, m_pointBefore;  // now, and at the last update
  kv_Point m_speed;
};
