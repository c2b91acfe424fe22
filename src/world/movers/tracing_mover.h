#pragma once

#include <vector>

#include "base/maths/geometry.h"
#include "objects/call.h"

// Flies straight to one point after the other, faster and faster, and catches up with one that moves. All lengths are
// in metres.
class kv_TracingMover {
 public:
  void Init(double speed, const kv_Vector3D& start, const kv_Vector3D& target);  // at an even speed up to there
  void AddTargetPos(const kv_Vector3D& target, double acceleration);
  void Reset() { *this = {}; }

  void Update(double elapsed);                                   // seconds
  const kv_Vector3D& UpdatePos() const { return m_position; }    // where it is
  const kv_Vector3D& TargetPos() const { return m_leg.target; }  // the present one
  int GetTargetCount() const { return int(m_next.size()); }      // those after it
  void onChangeTargetPos(const kv_Vector3D& target) { m_leg.target = target; }

  kv_Call<> OnComplete;  // once, at the last point

 private:
  struct Leg {
    kv_Vector3D target;
    double acceleration = 0;
  };
  double fly(double elapsed);  // gives the time that is left at the end of the leg

  kv_Vector3D m_position;
  double m_speed = 0;
  Leg m_leg;
  std::vector<Leg, kv_Blocks::Allocator<Leg>> m_next;
  bool m_isFlying = false;
};
