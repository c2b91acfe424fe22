#pragma once

#include <vector>

#include "world/states/fsm_interfaces.h"

// The state machine of one entity. A request never changes the state at once: the states judge it, and it is carried
// out by a late call, before the next update, or when the current state finishes. States may ask for changes and
// dispose of their entity at any moment. It needs only the game clock and the late calls.
//
// The default state is current from the start, without having been entered.
class fsm_CoreFsmMgr : public kv_IBase {
 public:
  static constexpr int E_CANCEL = -2;      // a newer request has taken its place
  static constexpr int E_ENTER_FAIL = -4;  // its Enter() answered false

  // The global state runs before the current one, and is asked first. Machines may share it.
  fsm_CoreFsmMgr(fsm_IEntity& owner, kv_Ref<fsm_IState> defaultState, kv_Ref<fsm_IState> global = nullptr);
  virtual bool Init() = 0;  // registers the states
  void dispose() override;  // also the registered states; none is left

  // Null where there is none, and after dispose().
  fsm_IState* Get(int stateType) const;
  fsm_IState* Global() const { return m_global.get(); }
  fsm_IState* Default() const { return m_default; }
  fsm_IState* Prev() const { return m_previous; }
  fsm_IState* Current() const { return m_current; }
  fsm_IState* Pending() const { return m_pending.state; }
  bool IsIn(int stateType) const { return m_current && m_current->GetStateType() == stateType; }
  bool IsInPending(int stateType) const { return Pending() && Pending()->GetStateType() == stateType; }
  bool IsInBoth(int stateType) const { return IsIn(stateType) || IsInPending(stateType); }

  // A state that is not registered is ignored. With `catchUp`, a state that a late call enters runs once with the time
  // since the request.
  void TryChangeState(int stateType, kv_Ref<kv_IBase> data = nullptr, bool catchUp = true);
  void TryChangeForce(int stateType, kv_Ref<kv_IBase> data = nullptr, bool catchUp = true);  // asks no state
  void ChangeDefaultState();
  int TestInterrupt(int stateType);  // the fsm_Interrupt that a request would get

  void Update(double elapsed);
  bool HandleMessage(const fsm_Message& message);  // for the current state, else the global one

  // On the game clock: when the current state was entered, and when it last ran (0: not yet).
  std::int64_t EnteringTick() const { return m_enteringTick; }
  std::int64_t BeforeRunningTick() const { return m_beforeRunningTick; }

 protected:
  bool _RegisterState(kv_Ref<fsm_IState> state);  // false for none, and for a type that has one

 private:
  struct Change {
    fsm_IState* state = nullptr;
    kv_Ref<kv_IBase> data;
    int when = fsm_Interrupt::NO_OPINION;
    std::int64_t requestTick = 0;
  };
  class Turn;

  void pend(Change change, bool catchUp);
  void cancel(const Change& change);
  void flush(bool catchUp);
  bool enter(fsm_IState& state, kv_IBase* data);

  fsm_IEntity& m_owner;
  kv_Weak<kv_IBase> m_ownerLife;
  std::vector<kv_Ref<fsm_IState>> m_states;  // stay until the machine is deleted: one of them may be running
  kv_Ref<fsm_IState> m_global;
  fsm_IState* m_default;
  fsm_IState* m_current;
  fsm_IState* m_previous = nullptr;
  Change m_pending;
  std::uint32_t m_dueFlush = 0;  // only the late call with this number still has something to do
  std::int64_t m_enteringTick = 0, m_beforeRunningTick = 0;
};

// A machine with its states, for an entity's CreateFsmManager(). None when Init() fails.
template <class Machine, class Owner>
kv_Ref<fsm_CoreFsmMgr> fsm_MakeMachine(Owner& owner) {
  const kv_Ref<fsm_CoreFsmMgr> machine = kv_Make<Machine>(owner);
  if (machine->Init()) return machine;
  machine->dispose();
  return nullptr;
}
