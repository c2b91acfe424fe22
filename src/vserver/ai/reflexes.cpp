/*
 * Turns the orders handed to a brain into moves, attacks and skills of its actor. DoReflex calls
 * the act of the concrete reflex, expires one that has finished, and leaves an unfinished one to
 * be tried again until its end tick. Both attack reflexes go through attack() and differ only in
 * the uid that they bring; the moving one keeps answering WAITING until its actor has arrived.
 */
#include "vserver/ai/reflexes.h"

#include "base/time/time_helper.h"
#include "data/tables/characters/fellow_formation.h"
#include "data/tables/combat/ai_tables.h"
#include "rules/battle_refusal.h"
#include "vserver/actors/user.h"
#include "vserver/ai/ai_return_code.h"
#include "vserver/ai/core_ai.h"
#include "vserver/entities/entity_helper.h"
#include "vserver/mission/map_helper.h"
#include "vserver/results.h"

using namespace vs_AIReturnCode;
using namespace qdvs_CoreAIHelper;

namespace {

bool isFighting(const vs_ActorEntity& actor) { return mayAttack(actor, actor.GetLockOnTargetObject()); }

// The formation faces the way that its leader goes. A place behind a wall comes to lie before it.
kv_Vector3D placeInFormation(const vs_ActorEntity& follower, const vs_ActorEntity& leader, const kv_Vector3D& centre) {
  const auto* const fellow = dynamic_cast<const vs_Fellow*>(&follower);
  if (!fellow || !fellow->leader()) return centre;
  const double ahead = centre.x - leader.CurPos().x;
  // Only x counts: with the leader at 100, a centre at 160 gives RD and one at 40 gives LD;
  // straight above or below, the leader's own direction is used.
  const std::uint32_t dir = ahead == 0 ? leader.DIR() : ahead > 0 ? kv_eDIR::RD : kv_eDIR::LD;
  const auto place =
      kv_FellowFormationTable::INST().Find(centre, int(dir), fellow->leader()->formationType(), fellow->iFormation());
  if (!place) return centre;
  if (qdvs_Helper::IsCan_MovePosition(place->x, place->y) && qdvs_Helper::Can_WalkBetween(centre, *place))
    return *place;
  return qdvs_Helper::Get_WalkablePositionBetween(centre, *place);
}

bool searches(const kv_CombatProcExType* record) {
  return record && (record->m_eSubValue_TargetSearch != TargetSearchType::None ||
                    record->m_eSubValue_Relation != AllyRelationType::None);
}

std::uint32_t searchedUid(const vs_ActorEntity& owner, vs_CoreAI& brain, const kv_CombatProcExType& record) {
  const vs_ActorEntity* const found = Find_ByCombatProcEx(owner, brain.Get_VisibleBuffer(), record);
  return found ? found->ID() : 0;
}

// Asking again would plan a running chase anew, or take the place of a skill that is about to begin.
bool isAfter(const vs_ActorEntity& actor, std::uint32_t targetUid) {
  return actor.GetLockOnTarget() == targetUid &&
         (actor.FSM()->IsInBoth(StateType::CHASE) || actor.FSM()->IsInPending(StateType::SKILL));
}

int attack(vs_ActorEntity& owner, vs_CoreAI& brain, std::uint32_t targetUid, const kv_CombatProcExType* search) {
  // The search serves only an order without a uid; a given target that is gone is not replaced by
  // another.
  if (targetUid == 0 && searches(search)) targetUid = searchedUid(owner, brain, *search);
  if (!owner.IsAlive() || !mayAttack(owner, vs_FindActor(targetUid))) return NOT_DONE;
  if (isAfter(owner, targetUid)) return DONE;
  const int code = owner.OnAttack(targetUid);
  // A target out of range counts as done too, so the order ends here and is not given again at
  // each try.
  return code == 0 || code == vs_Result::OUT_OF_ATTACK_RANGE ? DONE : NOT_DONE;
}

}  // namespace

// The wait runs from construction, not from the first try: made at tick 10000 with 500, it ends at
// 10500, and a clone copies that tick.
vs_IReflex::vs_IReflex(int type, int waitMs, int condition)
    : m_type(type), m_condition(condition), m_endTick(qd_TimeHelper::GetTickCount() + waitMs) {}

// Time alone expires nothing, so an order with a wait of 0 still gets its one try.
bool vs_IReflex::IsExpired() const { return m_isExpired || (m_wasTried && qd_TimeHelper::GetTickCount() >= m_endTick); }

int vs_IReflex::DoReflex(vs_ActorEntity& owner, vs_CoreAI& brain) {
  const int result = act(owner, brain);
  m_wasTried = true;
  // m_wasTried is set before this, so WAITING at the only try of an order with a wait of 0 comes
  // back as NOT_DONE.
  if (!isFinished(result)) return IsExpired() ? NOT_DONE : result;
  ForceExpired();
  return result;
}

int vs_Reflex_ReaderMove::act(vs_ActorEntity& owner, vs_CoreAI&) {
  const vs_ActorEntity* const leader = vs_FindActor(m_leaderUid);
  if (!leader || (!m_isPartyOrder && isFighting(owner))) return NOT_DONE;
  if (owner.OnMove(placeInFormation(owner, *leader, m_position)) != 0 && owner.OnMove(m_position) != 0) return NOT_DONE;
  owner.SetLockOnTarget(0);  // else its combat triggers would turn it round again
  return DONE;
}

int vs_Reflex_RequestAttack::act(vs_ActorEntity& owner, vs_CoreAI& brain) {
  return attack(owner, brain, isFighting(owner) ? owner.GetLockOnTarget() : m_targetUid, m_search);
}

int vs_Reflex_ReaderToAttack::act(vs_ActorEntity& owner, vs_CoreAI& brain) {
  return attack(owner, brain, m_targetUid, m_search);
}

int vs_Reflex_RequestSkill::act(vs_ActorEntity& owner, vs_CoreAI& brain) {
  if (owner.FSM()->IsInBoth(StateType::SKILL)) return WAITING;
  // Unlike in attack(), a record that searches overrides the given uid, even when it finds nobody
  // and the skill is asked for with 0.
  const std::uint32_t targetUid = searches(m_search) ? searchedUid(owner, brain, *m_search) : m_targetUid;
  const int code = owner.OnActiveSkill(targetUid, m_skillCid, {.isByAI = m_isByAI, .changesLockOn = m_changesLockOn});
  return code == 0 || code == kv_BattleRefusal::OUT_OF_RANGE ? DONE : NOT_DONE;
}

int vs_Reflex_RequestMoving::act(vs_ActorEntity& owner, vs_CoreAI&) {
  if (!owner.IsAlive()) return NOT_DONE;
  if (isSamePlace(owner.CurPos(), m_destination)) return DONE;
  // Being on the way, casting or held up is no failure; a later try calls OnMove again if the walk
  // was broken off.
  if (isWalkingTo(owner, m_destination) || owner.isCasting() || !isFreeToWalk(owner)) return WAITING;
  return owner.OnMove(m_destination) == 0 ? WAITING : NOT_DONE;
}

int vs_Memory_Died::act(vs_ActorEntity& owner, vs_CoreAI& brain) {
  owner.SetLockOnTarget(0);
  brain.Aggro().clear();
  brain.OnClearReflex();
  return DONE;
}
