/*
 * Answers what brains, triggers and reflexes ask about other actors: who fits a record, who may be
 * attacked, and where there is room to walk or wait. Find_ByCombatProcEx filters the visible
 * actors by type and relation and keeps the one with the lowest rank. Apart from the broadcast,
 * which hands reflexes to other brains, these functions only read.
 */
#include "vserver/ai/core_ai_helper.h"

#include "data/tables/combat/ai_tables.h"
#include "rules/relations.h"
#include "vserver/actors/monster.h"
#include "vserver/actors/user.h"
#include "vserver/ai/core_ai.h"
#include "vserver/entities/entity_helper.h"

namespace qdvs_CoreAIHelper {
namespace {

// The lowest is the best.
double rank(int search, const vs_ActorEntity& owner, const vs_ActorEntity& candidate) {
  switch (search) {
    case TargetSearchType::Nearest:
      // The squared distance orders the candidates just as the distance would, without a root.
      return qd_Vector3DHelper::DistSQ2D(owner.CurPos(), candidate.CurPos());
    case TargetSearchType::LowestHP:
      return candidate.Stats().GetFloat(kv_EStatsBasic::HP);
    case TargetSearchType::Strongest:
      // Negated because the lowest rank wins: an attack of 300 ranks -300 and beats one of 100.
      return -double(candidate.blows().CalcTotalAttack());
    default:
      // An unknown search ranks all alike, so the first candidate that fits is taken.
      return 0;
  }
}

}  // namespace

void BroadCasting_ReflexMemory(const vs_IReflex& reflex, const vs_User& user) {
  // Each brain needs its own copy, because it may queue, expire and dispose the reflex it is
  // given.
  for (const auto& fellow : user.fellows())
    if (fellow->IsAlive()) fellow->BrainAI()->OnReflex(reflex.clone());
}

bool Is_CheckerTargetType(const vs_ActorEntity& owner, const vs_ActorEntity& actor, int entityType) {
  const bool isAny =
      entityType == EntityType::None || entityType == EntityType::ENTITY || entityType == EntityType::ACTOR;
  return &actor != &owner && (isAny || actor.EType() == entityType) && actor.IsAlive() && actor.isTargetable();
}

vs_ActorEntity* Find_ByCombatProcEx(const vs_ActorEntity& owner, const vs_VisibleBuffer& visible,
                                    const kv_CombatProcExType& record) {
  vs_ActorEntity* best = nullptr;
  double bestRank = 0;
  for (const auto& candidate : visible) {
    if (!Is_CheckerTargetType(owner, *candidate, record.m_eSubValue_EntityType) ||
        !qd_IEntityHelper::CanTargeting(owner, *candidate, record.m_eSubValue_Relation))
      continue;
    // Ranks can be zero or negative, so an empty best, and not a special number, marks that
    // nothing has been found yet.
    if (const double value = rank(record.m_eSubValue_TargetSearch, owner, *candidate); !best || value < bestRank)
      best = candidate.get(), bestRank = value;
  }
  return best;
}

bool mayAttack(const vs_ActorEntity& owner, const vs_ActorEntity* target) {
  return target && target->IsAlive() && target->isTargetable() &&
         qd_IEntityHelper::CanTargeting(owner, *target, AllyRelationType::Hostile);
}

// Offsets of 0.6 and 0.7 give 0.85 and count as the same place; 0.8 and 0.7 give 1.13 and do not.
bool isSamePlace(const kv_Vector3D& a, const kv_Vector3D& b) { return qd_Vector3DHelper::DistSQ2D(a, b) < 1; }

bool isWalkingTo(const vs_ActorEntity& actor, const kv_Vector3D& place) {
  // A goal counts only while the actor is in its MOVE state.
  return actor.IsInState(StateType::MOVE) && isSamePlace(actor.movement().TargetPos(), place);
}

bool isFreeToWalk(const vs_ActorEntity& actor) {
  return actor.GetCurSpeed() > 0 && qdvs_EntityHelper::IsMove(&actor) &&
         !qdvs_EntityHelper::IsPhysicalRestriction(&actor);
}

bool isApartFromOthers(const vs_Monster& monster, const kv_Vector3D& place) {
  // Goals are compared and not positions, so a monster still on its way already claims its place.
  // With radii of 40 and 60 the gap is 100, and goals 90 apart are too near, as 8100 < 10000.
  return qdvs_EntityHelper::IsEmptyInFactory([&](vs_CoreEntity& entity) {
    if (entity.EType() != EntityType::MONSTER || &entity == &monster) return false;
    const auto& other = static_cast<const vs_Monster&>(entity);
    const double gap = monster.AvoidRadius() + other.AvoidRadius();
    return other.IsAlive() && !other.IsTarget() &&
           qd_Vector3DHelper::DistSQ2D(other.movement().TargetPos(), place) < gap * gap;
  });
}

}  // namespace qdvs_CoreAIHelper
