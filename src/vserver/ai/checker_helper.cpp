/*
 * Decides whether the condition of a trigger holds for an actor. passes picks whom the record is
 * about, and Check_FromEventType then compares a number of that actor or of the mission with the
 * record's value, or looks for an enemy or friend. Questions about who is in sight go through
 * seesAny, which reads the buffer of the actor's brain, so several checks in one think share a
 * single look around.
 */
#include "vserver/ai/checker_helper.h"

#include <algorithm>

#include "data/tables/combat/ai_tables.h"
#include "rules/comparison.h"
#include "rules/relations.h"
#include "vserver/actors/actor_entity.h"
#include "vserver/ai/core_ai.h"
#include "vserver/mission/mission_stage.h"
#include "vserver/mission/sector.h"
#include "vserver/virtual_server.h"

namespace qdvs_CheckerHelper {
namespace {

// The type filter runs before the test, so the owner itself and corpses never reach it. An actor
// without a brain sees nobody.
bool seesAny(const vs_ActorEntity& owner, int entityType, auto&& test) {
  vs_CoreAI* const brain = owner.BrainAI();
  return brain && std::ranges::any_of(brain->Get_VisibleBuffer(), [&](const auto& actor) {
           return qdvs_CoreAIHelper::Is_CheckerTargetType(owner, *actor, entityType) && test(*actor);
         });
}

bool passesInSight(const vs_ActorEntity& owner, const kv_EventCheckerExType& checker) {
  const int entityType = checker.m_eSubValue_EntityType;
  // A detection asks about the owner, so its answer is the same for all that are seen.
  if (checker.m_eCheckTypeInfo == CheckerType::EnemyDetected || checker.m_eCheckTypeInfo == CheckerType::FriendDetected)
    return seesAny(owner, entityType, [](const auto&) { return true; }) && Check_FromEventType(&owner, checker);
  // One match is enough. With CheckerType::None the check holds for whoever is seen, so the record
  // then asks only whether somebody of that type is in sight.
  return seesAny(owner, entityType, [&](const auto& actor) { return Check_FromEventType(&actor, checker); });
}

}  // namespace

bool passes(const vs_ActorEntity& owner, const kv_EventCheckerExType& checker) {
  switch (checker.m_eCheckerTarget) {
    case CheckerTargetType::None:
      // Without a target only an empty condition holds; a check type set beside it is not
      // evaluated.
      return checker.m_eCheckTypeInfo == CheckerType::None;
    case CheckerTargetType::Self:
      return Check_FromEventType(&owner, checker);
    case CheckerTargetType::Target:
      // When there is no target object, the null fails even CheckerType::None.
      return Check_FromEventType(owner.GetLockOnTargetObject(), checker);
    case CheckerTargetType::Visible:
      return passesInSight(owner, checker);
    default:
      return false;
  }
}

bool Check_FromEventType(const vs_ActorEntity* actor, const kv_EventCheckerExType& checker) {
  if (!actor) return false;
  const vs_MissionStage* const stage = vs_VirtualServer::INST().MissionStage();
  // The record's value is scaled, so nothing is divided: 150 of 300 HP against a value of 50
  // compares 15000 with 15000.
  const auto holds = [&](double has, double unit = 1) {
    return kv_Compare(checker.m_eSubValue_Comparison, has, checker.m_nSubValue_Value * unit);
  };
  switch (checker.m_eCheckTypeInfo) {
    case CheckerType::None:
      return true;
    case CheckerType::HP_Rate:  // in percent, multiplied out so that equality is exact
      return holds(actor->Stats().GetFloat(kv_EStatsBasic::HP) * 100, actor->Stats().GetFloat(kv_EStatsBasic::MAXHP));
    case CheckerType::ZoneCounter:
      return stage && holds(stage->GetZoneCount());
    case CheckerType::SectorCounter:
      return stage && stage->CurrentSector() && holds(stage->CurrentSector()->GetSectorCount());
    case CheckerType::ActorCounter:
      return holds(actor->GetActorCounter());
    case CheckerType::EnemyDetected:
      return Check_DetectCompareFunc(*actor, qd_IEntityHelper::IsEnemy);
    case CheckerType::FriendDetected:
      return Check_DetectCompareFunc(*actor, qd_IEntityHelper::IsFriend);
    default:
      return false;
  }
}

bool Check_DetectCompareFunc(const vs_ActorEntity& owner, Relation isRelated) {
  // This is the sight of the actor passed in. For a record about the lock-on target, the target's
  // own brain is asked.
  return seesAny(owner, EntityType::ACTOR, [&](const vs_ActorEntity& other) { return isRelated(&owner, &other); });
}

}  // namespace qdvs_CheckerHelper
