/*
 * Moves one action from active to ended, by way of a waiting state while any of its keys still
 * holds a missile's share, and passes events and shares to the invoker of their key. An unforced
 * end finishes the keys that hold no reservation; each landing then tries the end again until none
 * is left.
 */
#include "world/action_events/battle_main_key_info.h"

#include <algorithm>

kv_ActionInvoker* kv_BattleMainKeyInfo::findInvoker(int actionKey) {
  const auto found = std::ranges::find(m_invokers, actionKey, &kv_ActionInvoker::actionKey);
  return found == m_invokers.end() ? nullptr : &*found;
}

kv_ActionInvoker& kv_BattleMainKeyInfo::invoker(int actionKey) {
  kv_ActionInvoker* found = findInvoker(actionKey);
  return found ? *found : m_invokers.emplace_back(actionKey);
}

void kv_BattleMainKeyInfo::AddEvent(int actionKey, kv_ActionEvent event) {
  kv_ActionInvoker& part = invoker(actionKey);
  const bool isOver = m_state != STATE_ACTIVATE && !part.IsReservedMissile();
  // Raises the progress to 1 first, so the late event gets everything in one go. An event below
  // DISPLAY does not cause this and gets only what has been reached.
  if (isOver && event.nPriority >= kv_ActionPriority::DISPLAY && part.progressRatio() < 1) part.finish();
  part.AddEvent(std::move(event));
}

void kv_BattleMainKeyInfo::DoInvoke(int actionKey, double ratio, int priority, std::uint32_t filterId,
                                    bool forMissile) {
  if (forMissile && m_state == STATE_DEACTIVATE) m_state = STATE_LEAVING;  // so that another end follows
  invoker(actionKey).InvokeEvent(ratio, priority, filterId, forMissile);
}

void kv_BattleMainKeyInfo::DoInvokeForMissile(int actionKey) {
  if (kv_ActionInvoker* part = findInvoker(actionKey)) part->InvokeEventMissile();
  // Ends again after each landing: with two shares reserved the first leaves the state as it is
  // and the second finishes the key.
  if (m_state == STATE_LEAVING) EndAction(false);
}

void kv_BattleMainKeyInfo::RefreshProgress(int actionKey, int priority) {
  if (kv_ActionInvoker* part = findInvoker(actionKey)) part->refresh(priority);
}

// The state changes first: an event that a handler adds, to whichever key, finds the action ended.
int kv_BattleMainKeyInfo::EndAction(bool force) {
  const bool waits = !force && std::ranges::any_of(m_invokers, &kv_ActionInvoker::IsReservedMissile);
  m_state = waits ? STATE_LEAVING : STATE_DEACTIVATE;
  int taken = 0;
  for (kv_ActionInvoker& part : m_invokers)
    if (force || !part.IsReservedMissile()) taken += part.finish();
  return taken;
}
