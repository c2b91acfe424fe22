#include "vserver/ai/staying.h"

#include "vserver/actors/monster.h"
#include "vserver/ai/aggro.h"
#include "vserver/ai/core_ai_helper.h"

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

void rally(vs_Monster& monster) {
  const kv_Vector3D point = *monster.rallyPoint();
  if (isSamePlace(monster.CurPos(), point) || !isFreeToWalk(monster)) return;
  if (monster.OnMove(point) != 0) monster.setRallyPoint(std::nullopt);  // there is no way: don't search at every think
}

}  // namespace

void vs_Staying::Process(vs_ActorEntity& owner) const {
  dropLostTarget(owner);
  if (!owner.IsAlive() || owner.GetLockOnTarget() != 0 || owner.EType() == EntityType::USER) return;

  auto* const monster = dynamic_cast<vs_Monster*>(&owner);
  const bool rallies = monster && monster->rallyPoint();
  if (!isIdle(owner) && !(rallies && isWalkingTo(owner, *monster->rallyPoint()))) return;

  if (const vs_ActorEntity* const attacker = m_aggro.mostHated(owner)) owner.SetLockOnTarget(attacker->ID());
  else if (rallies && isIdle(owner)) rally(*monster);
}
