#pragma once

#include <span>

#include "objects/ref.h"
#include "world/paths/dijk_path.h"

class vs_ActorEntity;
struct vs_MoveSetInfo;

// Where an actor is walking, and how it gets there. No step ends in a wall.
class vs_Movement {
 public:
  explicit vs_Movement(vs_ActorEntity& owner);

  const kv_Vector3D& TargetPos() const { return m_target; }
  bool IsMoving() const;
  bool IsMovingDijk() const { return !m_path.empty(); }

  int DoMove(const kv_Vector3D& target);  // at once and without notice, if the straight line is free
  void OnStop(int errorCode = 0);

  // --- For its orders and states ---

  kv_Ref<vs_MoveSetInfo> planWalk(const kv_Vector3D& target) const;  // null without a way there
  bool headFor(const kv_Vector3D& target);                           // without a way there nothing changes
  void headFor(const kv_Vector3D& target, std::span<const kv_DijkPathEdge> path);
  double Update_Moving(double elapsed, int& errorCode);  // up to the next bend; gives the seconds that it took

 private:
  vs_ActorEntity& m_owner;
  kv_Vector3D m_target;
  kv_DijkPath m_path;
};
