#pragma once

#include "base/maths/geometry.h"
#include "game/actors/states/actor_state.h"

struct CPacket_ATTACK_BEGIN_NOTIFY;

// One swing of an Actor_CoreEntity at its target, as long as its run-time stat says. The damage signals of the
// animation share the action among them.
class State_Attack final : public State_Action {
 public:
  static constexpr int TYPE = kv_FsmType::ATTACK;
  State_Attack() : State_Action(TYPE) {}

  void InitData(const CPacket_ATTACK_BEGIN_NOTIFY& notice);

  bool Enter(fsm_IEntity& entity, kv_IBase* data) override;
  bool Execute(fsm_IEntity& entity, double elapsed, kv_rNumber* remainder) override {
    return advance(actorOf(entity), elapsed, remainder);
  }
  bool OnMessage(fsm_IEntity& entity, const fsm_Message& message) override;

 private:
  std::uint32_t m_targetId = 0;
  kv_Point m_serverPos;
  bool m_isCritical = false;
};
