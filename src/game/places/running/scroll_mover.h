#pragma once

#include "base/maths/geometry.h"
#include "objects/call.h"

class kv_CoreEntity;
class kv_IMap;
class kv_Tween;

// Aims the camera of a running scene: at the player, or from a scroll's beginning until StopScroll() at a point of its
// own.
class kv_ScrollMover final : public kv_IBase {
 public:
  kv_ScrollMover();
  void dispose() override;

  void BeginScroll(double x, double y);  // at once
  // At `rate` times the constants' speed. A scroll that is stopped or replaced does not complete.
  void BeginScrollAni(double startX, double startY, double targetX, double targetY, kv_Call<> onComplete,
                      double rate = 1);
  void StopScroll();
  bool IsScrollLock() const { return m_isLocked; }

  double distance() const { return m_distance; }  // from the start
  void setDistance(double distance);

  void Update(const kv_CoreEntity* player, kv_IMap* world) const;

 private:
  ~kv_ScrollMover() override;

  kv_Vector3D m_start, m_direction, m_position;
  double m_distance = 0;
  kv_Ref<kv_Tween> m_tween;
  bool m_isLocked = false;
};
