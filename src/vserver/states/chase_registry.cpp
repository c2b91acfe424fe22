/*
 * Keeps, for each target, four slots that its chasers hold, and turns a slot into a vertical
 * offset from the target. Regist frees the chaser's old slot, finds one near its present height,
 * sorts the holders by size and has those who were moved plan their way again. Release empties the
 * slot and drops the target's entry once no valid holder is left.
 */
#include "vserver/states/chase_registry.h"

#include <algorithm>

#include "base/stage_helper.h"
#include "vserver/states/chase_state.h"

namespace {

bool isOfAParty(const vs_ActorEntity& actor) {
  return actor.EType() == EntityType::USER || actor.EType() == EntityType::FELLOW;
}

bool takesPlaceAt(const vs_ActorEntity* actor, const vs_ActorEntity* target) {
  return qd_Helper::validateObject(actor) && qd_Helper::validateObject(target) && isOfAParty(*actor);
}

int diameterOf(const vs_ActorEntity& actor) { return kv_ToInt(2.0 * actor.CollisionRadius()); }
double viewAreaOf(const vs_ActorEntity& actor) { return actor.ViewAABB().width * actor.ViewAABB().height; }

int verticalDistance(const vs_ActorEntity& actor, const vs_ActorEntity& target) {
  return kv_ToInt(actor.CurPos().y - target.CurPos().y);
}

// With slots 50 high, a dy of 100 gives 2 + 1 = 3, -100 gives -2 + 2 = 0, and 0 gives 1. The
// limits keep those farther off in the outer slots.
int preferredSlot(int dy, double slotHeight) {
  const int slots = kv_ToInt(dy / slotHeight);
  return dy < 0 ? std::max(slots + 2, 0) : std::min(slots + 1, 3);
}

}  // namespace

vs_ChaseRegistry::vs_ChaseRegistry() = default;
vs_ChaseRegistry::~vs_ChaseRegistry() = default;

void vs_ChaseRegistry::Regist(vs_ActorEntity* actor, int chaseType, vs_ActorEntity* target, int skillCid) {
  if (!takesPlaceAt(actor, target)) return;
  FellowChaseTargetInfo& places = m_targets[target->ID()];
  const int range = std::max(places.maxRange, diameterOf(*actor));
  // Freed before the search, so nobody holds two slots at one target and one who had a place is
  // sure to find one again.
  if (const int old = places.slotOf(*actor); old >= 0) places.slots[std::size_t(old)] = {};
  const int slot = places.emptySlotNear(preferredSlot(verticalDistance(*actor, *target), range / double(SLOTS)));
  if (slot < 0) return;
  places.slots[std::size_t(slot)] = {kv_Ref(actor), chaseType, skillCid};
  places.sortBySize();

  // The range only grows while the entry lives, and it is updated before anyone plans anew because
  // offsetY is reckoned from it.
  for (const FellowChaseInfo& place : places.slots)
    if (place.isValid()) places.maxRange = std::max(places.maxRange, diameterOf(*place.holder));
  // The exchange clears the mark on every slot, even one whose holder is not chasing. The cast
  // below relies on the check for the chase state.
  for (FellowChaseInfo& place : places.slots)
    if (std::exchange(place.isMoved, false) && place.isValid() && place.holder->IsInState(StateType::CHASE))
      static_cast<vs_State_Chase*>(place.holder->FSM()->Current())->TryChasing(*place.holder, target);
}

void vs_ChaseRegistry::Release(vs_ActorEntity* actor, vs_ActorEntity* target) {
  if (!takesPlaceAt(actor, target)) return;
  const auto found = m_targets.find(target->ID());
  if (found == m_targets.end()) return;
  FellowChaseTargetInfo& places = found->second;
  if (const int slot = places.slotOf(*actor); slot >= 0) places.slots[std::size_t(slot)] = {};
  // Disposed holders do not keep an entry alive; maxRange goes with it, and the next chaser starts
  // afresh.
  if (std::ranges::none_of(places.slots, &FellowChaseInfo::isValid)) m_targets.erase(found);
}

int vs_ChaseRegistry::offsetY(const vs_ActorEntity& actor, const vs_ActorEntity& target) const {
  // A monster holds no slot and keeps to its own height.
  if (actor.EType() == EntityType::MONSTER) return verticalDistance(actor, target);
  const auto found = m_targets.find(target.ID());
  if (!isOfAParty(actor) || found == m_targets.end()) return 0;
  const int slot = found->second.slotOf(actor);
  if (slot < 0) return -1;
  const double range = found->second.maxRange, height = range / SLOTS;
  // The middle of the slot, measured from the target: with a range of 200 each slot is 50 high, so
  // slot 0 gives 25 - 100 = -75 and slot 3 gives 175 - 100 = 75.
  return kv_ToInt(kv_ToInt(slot * height + height / 2) - range / 2);
}

// --- The places at one target ---

bool vs_ChaseRegistry::FellowChaseInfo::isValid() const { return qd_Helper::validateObject(holder.get()); }

int vs_ChaseRegistry::FellowChaseTargetInfo::slotOf(const vs_ActorEntity& actor) const {
  for (std::size_t i = 0; i < slots.size(); ++i)
    if (slots[i].holder.get() == &actor && slots[i].isValid()) return int(i);
  return -1;
}

int vs_ChaseRegistry::FellowChaseTargetInfo::emptySlotNear(int preferred) const {
  // Searches outwards, the lower index first: a preference of 1 tries 1, 0, 2 and then 3. Four
  // distances reach every slot from any preference between 0 and 3.
  for (int distance = 0; distance < SLOTS; ++distance)
    for (const int slot : {preferred - distance, preferred + distance})
      if (slot >= 0 && slot < SLOTS && !slots[std::size_t(slot)].holder) return slot;
  return -1;
}

void vs_ChaseRegistry::FellowChaseTargetInfo::sortBySize() {
  for (auto a = slots.begin(); a != slots.end(); ++a)
    for (auto b = a + 1; b != slots.end(); ++b)
      if (a->isValid() && b->isValid() && viewAreaOf(*a->holder) > viewAreaOf(*b->holder)) {
        // Only valid holders trade places, so gaps stay where they are: areas 900, empty, 400
        // become 400, empty, 900. Equal sizes are not swapped, which spares them a new plan.
        std::swap(*a, *b);
        a->isMoved = b->isMoved = true;
      }
}
