#pragma once

#include "base/maths/geometry.h"
#include "game/actors/states/actor_state.h"

// Walks straight to a point, through whatever stands there: the server has allowed it.
class State_Move final : public State_Actor {
 public:
  static constexpr int TYPE = kv_FsmType::MOVE;
  State_Move() : State_Actor(TYPE) {}

  // The order for the next Enter. It keeps its own target: the state that is left resets the actor's.
  void InitData(const kv_Vector3D& target, int speed, std::uint32_t lockOnTargetId);

  bool Enter(fsm_IEntity& entity, kv_IBase* data) override;
  bool Execute(fsm_IEntity& entity, double elapsed, kv_rNumber* remainder) override;
  void Leave(fsm_IEntity& entity) override { standStill(actorOf(entity)); }

 private:
  kv_Vector3D m_target;
  int m_speed = 1;
  std::uint32_t m_lockOnTargetId = 0;
};
