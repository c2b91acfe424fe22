#pragma once

#include "vserver/states/state_base.h"

// The path travels with the request: the state before may stop the actor, which drops the one that it has.
struct vs_MoveSetInfo final : vs_StateSetInfo {
  vs_MoveSetInfo(const kv_Vector3D& from, const kv_Vector3D& to, const kv_DijkPath& way)
      : origin(from), target(to), path(way.begin(), way.end()) {}

  const kv_Vector3D origin, target;
  const std::vector<kv_DijkPathEdge, kv_Blocks::Allocator<kv_DijkPathEdge>> path;  // none for a straight walk
};

// Walks to a point, until it arrives or may no longer move. Without a vs_MoveSetInfo it is not entered. A user whose
// move does not begin is answered, since its client waits for one or the other.
class vs_State_Move final : public vs_State_Base {
 public:
  vs_State_Move() : vs_State_Base(StateType::MOVE) {}

  bool Enter(fsm_IEntity& entity, kv_IBase* data) override;
  bool Execute(fsm_IEntity& entity, double elapsed, kv_rNumber* remainder) override;
  void Leave(fsm_IEntity& entity) override;
  void PendingLeave(fsm_IEntity& entity, int code, kv_IBase* data) override;
  bool IsValidState(vs_ActorEntity& actor) override;
};
