#pragma once

#include "base/maths/geometry.h"

class kv_FsmEntity;
struct kv_MassAnitimeContainer;

// Carries the drawn position of its entity towards a target and back, as the animation's masses say: a lunge. It goes
// by the animation's own clock, so an attack that is stretched lunges alike.
class kv_MassCoordinator {
 public:
  explicit kv_MassCoordinator(kv_FsmEntity& owner) : m_owner(owner) {}

  void ChangeMassDataContainer(const kv_MassAnitimeContainer* container) { m_container = container; }  // the model's
  const kv_MassAnitimeContainer* Container() const { return m_container; }
  const kv_Vector3D& Dir() const { return m_dir; }  // of length 1, or 0
  void SetDir(const kv_Vector3D& dir) { m_dir = dir; }
  double TotalTime() const { return m_totalTime; }  // the animation's length, in the seconds of the masses
  void SetTotalTime(double seconds) { m_totalTime = seconds; }
  double distToTarget = 0;

  double Update(double used, double /*elapsed*/) { return used; }
  kv_Vector3D Location() const;  // what is added to the drawn position

 private:
  kv_FsmEntity& m_owner;
  const kv_MassAnitimeContainer* m_container = nullptr;
  kv_Vector3D m_dir;
  double m_totalTime = 0;
};
