#pragma once

#include "world/action_events/action_blackboard.h"
#include "world/action_events/action_event.h"

class kv_CoreEntity;

// The server tells the outcome of an action at once; the client shows it as the blows land. A notice parks its amount
// on a blackboard and adds events under the action's key. The attacker's animation reports its blows as shares, a
// missile carries its share to the target, and the attacker's state ends the action, which delivers the rest.
//
// Notices may come before, between or after the blows. Whatever happens, every event from kv_ActionPriority::DISPLAY on
// gets shares that add up to 1, each once; a play-once event gets the first.
//   const auto hurt = [=, this](const kv_ActionEvent& event) { lose(amount * event.fDamageRatio); };
//   kv_BattleEventHelper::AddEvent(nullptr, attackerId, key, ID(), kv_ActionPriority::RESULT, false, {this, hurt});
//
// `owner` is who acts. Where there is an id as well, a null owner is looked up in the running scene. The actions of one
// that is unknown, disposed or no actor have always ended: their events run at once, and their reports do nothing.
namespace kv_BattleEventHelper {

// --- For notices ---

// The event gets at once what the action has already reached.
void AddEvent(kv_CoreEntity* owner, std::uint32_t ownerId, int actionKey, std::uint32_t receiverId, int priority,
              bool playOnce, kv_ActionHandler handler);
// A board is for use at once: it goes with its action.
kv_ActionBlackboard& WriteBlackboard(kv_CoreEntity* owner, std::uint32_t ownerId, int actionKey,
                                     std::uint32_t targetId);
kv_ActionBlackboard* GetBlackboard(kv_CoreEntity* owner, std::uint32_t ownerId, int actionKey, std::uint32_t targetId);
// Offers the progress so far again to the events that lag, as those do that stayed for want of an amount.
void RefreshInvokeProgress(kv_CoreEntity* owner, int actionKey, int priority);

// --- For signals, missiles and states ---

// A blow. With a filter only that receiver's events get it now. For a missile it is only reserved,
void DoInvoke(kv_CoreEntity* owner, int actionKey, double ratio, int priority = kv_ActionPriority::DISPLAY,
              std::uint32_t filterId = 0, bool forMissile = false);
// until this releases the oldest share of that key: once a missile, also for one that could not start.
void DoInvokeForMissile(kv_CoreEntity* owner, int actionKey);
// Ends all keys of the action; those with missiles in flight, when the last has landed.
void EndAction(kv_CoreEntity* owner, int actionKey);
bool IsEndAction(kv_CoreEntity* owner, int actionKey);

int GenCommonActionKey();  // for the client's own requests; it meets no key of an actor

void reset();  // as at the start of the program

}  // namespace kv_BattleEventHelper
