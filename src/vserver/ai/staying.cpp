#include "vserver/ai/staying.h"

#include "base/maths/math_helper.h"
#include "vserver/actors/monster.h"
#include "vserver/ai/aggro.h"
#include "vserver/ai/core_ai_helper.h"
#include "vserver/mission/map_helper.h"

using namespace qdvs_CoreAIHelper;

namespace {

bool isIdle(const vs_ActorEntity& actor) { return actor.IsInState(StateType::IDLE) && !actor.FSM()->Pending(); }

// The AI also gives up one that it cannot attack, a friend that it has healed or an enemy that has changed sides: its
// combat triggers would never find it another.
void dropLostTarget(vs_ActorEntity& actor) {
  if (actor.GetLockOnTarget() == 0) return;
  const vs_ActorEntity* const target = actor.GetLockOnTargetObject();
  const bool isUseless = actor.EType() != EntityType::USER && isIdle(actor) && !mayAttack(actor, target);
  if (!target || !target->IsAlive() || isUseless) actor.SetLockOnTarget(0);
}

// The nearest free place around that point, whose own comes first, and which stays when there is none.
kv_Vector3D waitingPlace(const vs_Monster& monster, const kv_Vector3D& point) {
  if (isApartFromOthers(monster, point)) return point;
  constexpr int RINGS = 4, PLACES = 6;  // of the first ring
  constexpr double ROUNDING = 2;
  const double gap = 2 * monster.AvoidRadius() + ROUNDING;
  for (int ring = 1; ring <= RINGS; ++ring)
    for (int i = 0; i < ring * PLACES; ++i) {
      const double angle = 2 * qd_MathHelper::PI * i / (ring * PLACES);
      const kv_Vector3D place = point + kv_Vector3D{std::cos(angle), std::sin(angle)} * (gap * ring);
      if (qdvs_Helper::isFree(place) && qdvs_Helper::Can_WalkBetween(point, place) && isApartFromOthers(monster, place))
        return place;
    }
  return point;
}

// At its rally point, or where it is; but not inside another.
void wait(vs_Monster& monster) {
  if (!isFreeToWalk(monster)) return;
  const bool rallies = monster.rallyPoint().has_value();
  const kv_Vector3D place = waitingPlace(monster, rallies ? *monster.rallyPoint() : monster.CurPos());
  if (rallies) monster.setRallyPoint(place);
  if (!isSamePlace(monster.CurPos(), place) && monster.OnMove(place) != 0)
    monster.setRallyPoint(std::nullopt);  // there is no way: don't search at every think
}

}  // namespace

void vs_Staying::Process(vs_ActorEntity& owner) const {
  dropLostTarget(owner);
  if (!owner.IsAlive() || owner.GetLockOnTarget() != 0 || owner.EType() == EntityType::USER) return;

  auto* const monster = dynamic_cast<vs_Monster*>(&owner);
  const bool rallies = monster && monster->rallyPoint();
  if (!isIdle(owner) && !(rallies && isWalkingTo(owner, *monster->rallyPoint()))) return;

  if (const vs_ActorEntity* const attacker = m_aggro.mostHated(owner)) owner.SetLockOnTarget(attacker->ID());
  else if (monster && isIdle(owner)) wait(*monster);
}
