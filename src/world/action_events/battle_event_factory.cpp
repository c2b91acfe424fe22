/*
 * Keeps a list of actions by main key, enters one at its first notice, blow or end, and passes the
 * calls on to it. BeginAction() stamps the entry with the clock; the garbage pass reads these
 * stamps to end what was left over and to drop what has ended. Delivering runs handlers that can
 * come back in here and add or dispose, so loops go by index and actions are held by reference
 * while they run.
 */
#include "world/action_events/battle_event_factory.h"

#include "base/time/time_helper.h"
#include "world/action_events/action_key_gen.h"
#include "world/action_events/battle_main_key_info.h"
#include "world/entities/fsm_entity.h"

using Action = kv_BattleMainKeyInfo;

kv_BattleEventFactory::kv_BattleEventFactory(kv_FsmEntity* owner)
    : m_owner(owner), m_endsAtBirth(!owner), m_checkTime(qd_TimeHelper::GetTickCount()) {}

kv_BattleEventFactory::~kv_BattleEventFactory() = default;

// It is not gone until the last handler has run: they still read their blackboards.
void kv_BattleEventFactory::dispose() {
  const kv_Ref held(this);
  // Set before the loop, so that an action which a handler starts meanwhile is born ended; being
  // appended, it is reached by the loop as well.
  m_endsAtBirth = true;
  for (std::size_t i = 0; i < m_actions.size(); ++i) kv_Ref(m_actions[i].action)->EndAction(true);
  kv_IBase::dispose();
  std::exchange(m_actions, {});
}

kv_Ref<Action> kv_BattleEventFactory::find(int actionKey) const {
  const auto entry =
      std::ranges::find(m_actions.rbegin(), m_actions.rend(), kv_ActionKey::PICK_MAIN(actionKey), &Entry::mainKey);
  return entry == m_actions.rend() ? nullptr : entry->action;
}

kv_Ref<Action> kv_BattleEventFactory::BeginAction(int actionKey) {
  kv_Ref<Action> action = find(actionKey);
  if (!action) {
    action = kv_Make<Action>();
    m_actions.push_back({kv_ActionKey::PICK_MAIN(actionKey), action});
    // Nobody will report an end for it, so it starts in STATE_DEACTIVATE, with no key yet to
    // finish.
    if (m_endsAtBirth) action->EndAction(true);
  }
  action->touchedAt = qd_TimeHelper::GetTickCount();
  return action;
}

// --- Notices ---

void kv_BattleEventFactory::AddEvent(int actionKey, kv_ActionEvent event) {
  const kv_Ref<Action> action = BeginAction(actionKey);
  if (m_endsAtBirth) action->invoker(actionKey).finish();  // so that events of every priority run
  action->AddEvent(actionKey, std::move(event));
}

kv_ActionBlackboard& kv_BattleEventFactory::WriteBlackboard(int actionKey, kv_BoardKey whose) {
  return BeginAction(actionKey)->invoker(actionKey).WriteBlackboard(whose);
}

kv_ActionBlackboard* kv_BattleEventFactory::GetBlackboard(int actionKey, kv_BoardKey whose) const {
  const kv_Ref<Action> action = find(actionKey);
  kv_ActionInvoker* invoker = action ? action->findInvoker(actionKey) : nullptr;
  return invoker ? invoker->GetBlackboard(whose) : nullptr;
}

void kv_BattleEventFactory::RefreshInvokeProgress(int actionKey, int priority) {
  if (const kv_Ref<Action> action = find(actionKey)) action->RefreshProgress(actionKey, priority);
}

// --- Blows ---

void kv_BattleEventFactory::DoInvoke(int actionKey, double ratio, int priority, std::uint32_t filterId,
                                     bool forMissile) {
  // Without this a late blow would enter a new action into a factory that has been disposed of.
  if (IsGone()) return;
  const kv_Ref<Action> action = BeginAction(actionKey);
  if (forMissile) action->launchedAt = action->touchedAt;
  action->DoInvoke(actionKey, ratio, priority, filterId, forMissile);
}

void kv_BattleEventFactory::DoInvokeForMissile(int actionKey) {
  // Looks first, since BeginAction() alone would enter an action that is already forgotten; here
  // it only touches the one found.
  if (find(actionKey)) BeginAction(actionKey)->DoInvokeForMissile(actionKey);
}

// An action that was cut short before anything was heard of it is entered too: its notices may still come.
void kv_BattleEventFactory::EndAction(int actionKey) {
  if (!IsGone()) BeginAction(actionKey)->EndAction(false);
}

bool kv_BattleEventFactory::IsEndAction(int actionKey) const {
  const kv_Ref<Action> action = find(actionKey);
  // An action that is not in the list counts as not ended, while one that waits for missiles
  // counts as ended.
  return action && !action->IsInMainkeyState(Action::STATE_ACTIVATE);
}

// --- The garbage pass ---

void kv_BattleEventFactory::GarbageInvokeCollect() {
  if (m_actions.empty()) return;
  const std::int64_t now = qd_TimeHelper::GetTickCount();
  if (now - m_checkTime <= GARBAGE_CALL_TIME) return;
  m_checkTime = now;

  const kv_Ref held(this);
  const auto isIdle = [now](const Entry& entry) { return now - entry.action->touchedAt > GARBAGE_CALL_TIME; };
  // The entry is copied because a handler may append to the vector and so move its elements.
  for (std::size_t i = 0; i < m_actions.size(); ++i)
    if (isIdle(m_actions[i])) rescue(Entry(m_actions[i]), now);
  // Idleness is tested again, as a handler may have touched an entry. One touched at 10000 stays
  // at 13000 and can go from 13001 on, if no missile is awaited.
  std::erase_if(m_actions, [&](const Entry& entry) {
    return isIdle(entry) && entry.action->IsInMainkeyState(Action::STATE_DEACTIVATE);
  });
}

void kv_BattleEventFactory::rescue(const Entry& entry, std::int64_t now) {
  Action& action = *entry.action;
  if (action.IsInMainkeyState(Action::STATE_ACTIVATE) && !isPlaying(entry.mainKey))
    rescuedEvents += action.EndAction(false);
  // The end above may just have led to STATE_LEAVING, so both steps can happen in one pass. A
  // launch at 5000 is given up once the clock passes 15000.
  if (action.IsInMainkeyState(Action::STATE_LEAVING) && now - action.launchedAt > LONGEST_FLIGHT)
    rescuedEvents += action.EndAction(true);
}

bool kv_BattleEventFactory::isPlaying(int mainKey) const {
  const kv_Ref<kv_FsmEntity> owner = m_owner.lock();
  if (!owner || kv_ActionKey::PICK_MAIN(owner->CharTimeLine().GetActionKey()) != mainKey) return false;
  switch (owner->GetCurStateType()) {
    case kv_FsmType::ATTACK:
    case kv_FsmType::SKILL_CASTING:
    case kv_FsmType::SKILL_LAUNCH:
    case kv_FsmType::PHYSICAL_LAUNCH:
      return true;
    default:
      return false;
  }
}
