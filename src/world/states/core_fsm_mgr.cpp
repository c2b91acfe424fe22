/*
 * Runs the states of one entity. TestInterrupt() judges a request, pend() parks it in the single
 * slot m_pending, and flush() leaves the current state and enters the waiting one, or the default
 * if none waits or its Enter() fails. flush() is reached from a late call, or from Update() before
 * and after the current state runs. A state may dispose of the machine from inside a call, so the
 * methods hold a Turn and test it again before they go on.
 */
#include "world/states/core_fsm_mgr.h"

#include "base/events/event_helper.h"
#include "base/time/time_helper.h"

// Keeps the machine and its entity in memory while states run, and says whether both are still at work.
class fsm_CoreFsmMgr::Turn {
 public:
  explicit Turn(fsm_CoreFsmMgr& machine) : m_machine(&machine), m_owner(machine.m_ownerLife.lock()) {}
  explicit operator bool() const { return m_owner && !m_machine.get()->IsGone(); }

 private:
  const kv_Ref<kv_IBase> m_machine, m_owner;
};

// The raw pointer is taken here before the body moves the reference into m_states, which then owns
// the state. It is dereferenced, so a default state is required. m_current copies m_default and
// must stay declared after it.
fsm_CoreFsmMgr::fsm_CoreFsmMgr(fsm_IEntity& owner, kv_Ref<fsm_IState> defaultState, kv_Ref<fsm_IState> global)
    : m_owner(owner),
      m_ownerLife(kv_BaseOf(&owner)),
      m_global(std::move(global)),
      m_default(&*defaultState),
      m_current(m_default) {
  _RegisterState(std::move(defaultState));
}

void fsm_CoreFsmMgr::dispose() {
  if (IsGone()) return;
  // The base goes first, so that IsGone() already holds while the states are disposed of below: if
  // one of them calls back, Get() gives null and a new Turn fails.
  kv_IBase::dispose();
  m_default = m_current = m_previous = nullptr;
  m_global = nullptr;
  // No PendingLeave() is sent from here, the waiting data is merely released.
  m_pending = {};
  for (const auto& state : m_states) kv_BaseOf(state.get())->dispose();
}

bool fsm_CoreFsmMgr::_RegisterState(kv_Ref<fsm_IState> state) {
  if (!state || Get(state->GetStateType())) return false;
  m_states.push_back(std::move(state));
  return true;
}

fsm_IState* fsm_CoreFsmMgr::Get(int stateType) const {
  if (IsGone()) return nullptr;
  for (const auto& state : m_states)
    if (state->GetStateType() == stateType) return state.get();
  return nullptr;
}

// --- Requests ---

int fsm_CoreFsmMgr::TestInterrupt(int stateType) {
  const Turn turn(*this);
  if (!turn || !Get(stateType)) return fsm_Interrupt::NO_OPINION;
  // A copy, because Interrupt() may dispose of the machine, which clears m_global while that state
  // is still running.
  const kv_Ref<fsm_IState> global = m_global;
  int answer = global ? global->Interrupt(m_owner, stateType) : fsm_Interrupt::NO_OPINION;
  if (answer == fsm_Interrupt::NO_OPINION && m_current) answer = m_current->Interrupt(m_owner, stateType);
  if (answer == fsm_Interrupt::REFUSED || !m_pending.state) return answer;
  const Change waiting = m_pending;
  // The waiting state can only turn the answer into REFUSED. If the current state says
  // WHEN_FINISHED and the waiting one AT_ONCE, the result stays WHEN_FINISHED.
  const int veto = waiting.state->PendinggInterrupt(m_owner, stateType, waiting.data.get());
  return veto == fsm_Interrupt::REFUSED ? veto : answer;
}

void fsm_CoreFsmMgr::TryChangeState(int stateType, kv_Ref<kv_IBase> data, bool catchUp) {
  const Turn turn(*this);
  const int when = TestInterrupt(stateType);
  if (when == fsm_Interrupt::AT_ONCE || when == fsm_Interrupt::WHEN_FINISHED)
    pend({Get(stateType), std::move(data), when}, catchUp);
}

void fsm_CoreFsmMgr::TryChangeForce(int stateType, kv_Ref<kv_IBase> data, bool catchUp) {
  pend({Get(stateType), std::move(data), fsm_Interrupt::AT_ONCE}, catchUp);
}

void fsm_CoreFsmMgr::ChangeDefaultState() {
  if (m_default && !IsIn(m_default->GetStateType())) TryChangeState(m_default->GetStateType());
}

void fsm_CoreFsmMgr::pend(Change change, bool catchUp) {
  const Turn turn(*this);
  if (!turn || !change.state) return;
  // The slot is emptied before the old state is told, so a request made from its PendingLeave()
  // finds a free slot and the same change is not cancelled twice.
  cancel(std::exchange(m_pending, {}));
  if (!turn) return;
  change.requestTick = qd_TimeHelper::GetTickCount();
  // Each late call takes a new number. With two such requests numbered 1 and 2, the first call
  // finds m_dueFlush at 2 and does nothing.
  if (change.when == fsm_Interrupt::AT_ONCE)
    qd_EventHelper::DispatchEvent(0, {this, [this, number = ++m_dueFlush, catchUp] {
                                        if (number == m_dueFlush && m_pending.state) flush(catchUp);
                                      }});
  cancel(std::exchange(m_pending, std::move(change)));  // what the cancelled state has asked for meanwhile
}

void fsm_CoreFsmMgr::cancel(const Change& change) {
  if (change.state) change.state->PendingLeave(m_owner, E_CANCEL, change.data.get());
}

// --- Changes ---

// The change is taken out between Leave() and Enter(): what the one asks for is entered now, what the other asks for is
// the next change.
void fsm_CoreFsmMgr::flush(bool catchUp) {
  const Turn turn(*this);
  if (!turn) return;
  m_current->Leave(m_owner);
  if (!turn) return;
  m_previous = m_current;
  m_beforeRunningTick = 0;
  // This voids a late call posted so far, even one from Leave(), whose change is taken just below.
  // A request made in Enter() gets a later number and stays valid.
  ++m_dueFlush;
  const Change change = std::exchange(m_pending, {});

  if (change.state && enter(*change.state, change.data.get())) {
    // Ticks become seconds: requested at 5000 and entered at 5250 gives 0.25.
    const double lost = double(m_enteringTick - change.requestTick) / 1000;
    kv_rNumber ignored;
    if (turn && catchUp && lost > 0) m_current->Execute(m_owner, lost, &ignored);
    return;
  }
  if (turn && change.state) change.state->PendingLeave(m_owner, E_ENTER_FAIL, change.data.get());
  // m_previous is still the state that was left, not the one that failed to enter. The default's
  // own answer is ignored, so there is no further fallback.
  if (turn) enter(*m_default, nullptr);
}

bool fsm_CoreFsmMgr::enter(fsm_IState& state, kv_IBase* data) {
  // Set before Enter(), so that a state that asks the machine while it is being entered finds
  // itself current.
  m_current = &state;
  const bool isEntered = state.Enter(m_owner, data);
  m_enteringTick = qd_TimeHelper::GetTickCount();
  return isEntered;
}

void fsm_CoreFsmMgr::Update(double elapsed) {
  const Turn turn(*this);
  // Without catching up, since the state entered here gets the whole elapsed time below.
  if (m_pending.when == fsm_Interrupt::AT_ONCE) flush(false);
  if (const kv_Ref<fsm_IState> global = m_global; turn && global) global->Execute(m_owner, elapsed, nullptr);
  if (!turn) return;

  kv_rNumber remainder;
  const bool goesOn = m_current->Execute(m_owner, elapsed, &remainder);
  m_beforeRunningTick = qd_TimeHelper::GetTickCount();
  if (goesOn) return;
  flush(false);
  // If 0.04 of 0.1 seconds was left over, the next state runs for 0.04 at once. This happens once
  // per update, and what that run leaves over is dropped.
  if (turn && remainder.value > 0) m_current->Execute(m_owner, remainder.value, &remainder);
}

bool fsm_CoreFsmMgr::HandleMessage(const fsm_Message& message) {
  const Turn turn(*this);
  if (!turn) return false;
  if (m_current->OnMessage(m_owner, message)) return true;
  const kv_Ref<fsm_IState> global = m_global;
  return global && global->OnMessage(m_owner, message);
}
