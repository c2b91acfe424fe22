/*
 * Routes each call to the factory of the acting actor. Notices for an owner without a usable one
 * go to a shared spare factory, where actions are born ended, so their events run at once; blows,
 * missiles and ends for such an owner are dropped. The spare and the generator of common keys sit
 * in one state that reset() replaces.
 */
#include "world/action_events/battle_event_helper.h"

#include "world/action_events/action_key_gen.h"
#include "world/action_events/battle_event_factory.h"
#include "world/actors/actor_entity.h"
#include "world/entities/entity_factory.h"

namespace kv_BattleEventHelper {

namespace {

struct State {
  kv_Ref<kv_BattleEventFactory> spare;  // for owners without one; made when it is needed, since it reads the clock
  kv_ActionKey keys;
};
// Never deleted, so no destructor runs at the end of the program, when other statics may be gone.
State& state = *new State;

kv_BattleEventFactory* ownFactory(kv_CoreEntity* owner) {
  auto* actor = dynamic_cast<kv_ActorEntity*>(owner);
  return actor && !actor->BattleEventProc().IsGone() ? &actor->BattleEventProc() : nullptr;
}

// Nobody updates the spare one, so it tidies up whenever it is used.
kv_BattleEventFactory& factory(kv_CoreEntity* owner) {
  if (kv_BattleEventFactory* own = ownFactory(owner)) return *own;
  if (!state.spare) state.spare = kv_Make<kv_BattleEventFactory>(nullptr);
  state.spare->GarbageInvokeCollect();
  return *state.spare;
}

kv_BattleEventFactory& factory(kv_CoreEntity* owner, std::uint32_t ownerId) {
  return factory(owner ? owner : kv_EntityFactory::GetInRunning(ownerId));
}

}  // namespace

void AddEvent(kv_CoreEntity* owner, std::uint32_t ownerId, int actionKey, std::uint32_t receiverId, int priority,
              bool playOnce, kv_ActionHandler handler) {
  factory(owner, ownerId).AddEvent(actionKey, {receiverId, priority, playOnce, std::move(handler)});
}

kv_ActionBlackboard& WriteBlackboard(kv_CoreEntity* owner, std::uint32_t ownerId, int actionKey,
                                     std::uint32_t targetId) {
  // The board is filed under the actor's id in both cases, so one written with an owner pointer is
  // found again with the id alone.
  return factory(owner, ownerId).WriteBlackboard(actionKey, {owner ? owner->ID() : ownerId, targetId});
}

kv_ActionBlackboard* GetBlackboard(kv_CoreEntity* owner, std::uint32_t ownerId, int actionKey, std::uint32_t targetId) {
  return factory(owner, ownerId).GetBlackboard(actionKey, {owner ? owner->ID() : ownerId, targetId});
}

void RefreshInvokeProgress(kv_CoreEntity* owner, int actionKey, int priority) {
  factory(owner).RefreshInvokeProgress(actionKey, priority);
}

void DoInvoke(kv_CoreEntity* owner, int actionKey, double ratio, int priority, std::uint32_t filterId,
              bool forMissile) {
  if (kv_BattleEventFactory* own = ownFactory(owner)) own->DoInvoke(actionKey, ratio, priority, filterId, forMissile);
}

void DoInvokeForMissile(kv_CoreEntity* owner, int actionKey) {
  if (kv_BattleEventFactory* own = ownFactory(owner)) own->DoInvokeForMissile(actionKey);
}

void EndAction(kv_CoreEntity* owner, int actionKey) {
  if (kv_BattleEventFactory* own = ownFactory(owner)) own->EndAction(actionKey);
}

bool IsEndAction(kv_CoreEntity* owner, int actionKey) {
  const kv_BattleEventFactory* own = ownFactory(owner);
  return !own || own->IsEndAction(actionKey);
}

// The COMMON bit keeps these apart from keys made without it: the first is 1 << 30 | 1 << 8, or
// 1073742080.
int GenCommonActionKey() { return state.keys.MainGen(true); }

void reset() {
  // The old state is destroyed only after the new one is in place; the key counter starts over
  // too.
  std::exchange(state, {});
  kv_BattleEventFactory::rescuedEvents = 0;
}

}  // namespace kv_BattleEventHelper
