#pragma once

#include "world/states/fsm_interfaces.h"

// The base of all states: it shows its animation, never ends by itself, and gives way to any other at once.
class fsm_Core_State : public kv_IBase, public fsm_IState {
 public:
  static constexpr bool STATE_COMPLETE = false, STATE_CONTINUE = true;  // what Execute() answers

  fsm_Core_State(int stateType, std::uint32_t animationType) : m_stateType(stateType), m_animationType(animationType) {}

  int GetStateType() const override { return m_stateType; }
  std::uint32_t GetAnimationType() const override { return m_animationType; }
  int GetActionKey() const override { return m_actionKey; }  // of the battle's action that it works for
  void ResetActionKey(int actionKey) { m_actionKey = actionKey; }
  virtual kv_IBase* GetDataForState() const { return nullptr; }  // what it carries for others

  bool Enter(fsm_IEntity& entity, kv_IBase*) override {
    entity.SetCurStateType(m_stateType, m_animationType);
    return true;
  }
  bool Execute(fsm_IEntity&, double, kv_rNumber* remainder) override {
    if (remainder) remainder->value = 0;
    return STATE_CONTINUE;
  }
  void Leave(fsm_IEntity&) override {}

  int Interrupt(fsm_IEntity&, int) override { return fsm_Interrupt::AT_ONCE; }
  int PendinggInterrupt(fsm_IEntity&, int, kv_IBase*) override { return fsm_Interrupt::AT_ONCE; }
  void PendingLeave(fsm_IEntity&, int, kv_IBase*) override {}
  bool OnMessage(fsm_IEntity&, const fsm_Message&) override { return false; }

 protected:
  int m_stateType;
  std::uint32_t m_animationType;

 private:
  int m_actionKey = 0;
};
