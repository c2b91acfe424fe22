#pragma once

#include "world/states/core_state.h"

// ATTACK, for a kv_ActorEntity: plays one animation once at the lock-on target. However that ends, also when the
// request comes to nothing, it ends the action's key.
//   fsm.TryChangeState(kv_FsmType::ATTACK, kv_Make<State_ShownAction::Order>(animationType, key));
class State_ShownAction final : public fsm_Core_State {
 public:
  struct Order final : kv_IBase {
    Order(std::uint32_t animationType, int actionKey) : animationType(animationType), actionKey(actionKey) {}
    const std::uint32_t animationType;
    const int actionKey;
  };

  State_ShownAction();
  bool Enter(fsm_IEntity& entity, kv_IBase* order) override;  // fails while the model loads
  bool Execute(fsm_IEntity& entity, double elapsed, kv_rNumber* remainder) override;
  void Leave(fsm_IEntity& entity) override;
  void PendingLeave(fsm_IEntity& entity, int reason, kv_IBase* order) override;
};
