/*
 * Tells how two entities stand to each other and which of them a search or a skill may pick.
 * FindAllyRelationType and IsEnemy rest on qd_EntityHelper, while CanTargeting looks up the
 * alliance table itself. The Is_ tests share one signature so that a search can take any of them
 * as a Filter; the combined ones ask the simple questions before measuring distance.
 */
#include "rules/relations.h"

#include "data/data_factory.h"
#include "data/tables/characters/monster_tables.h"
#include "data/tables/combat/relation_tables.h"
#include "objects/object.h"
#include "world/actors/core_actor.h"
#include "world/entities/entity_helper.h"

namespace qd_IEntityHelper {
namespace {

// An entity marked DELETE can still be reached by pointer but counts as gone.
bool isThere(const kv_IEntity* entity) { return entity && entity->VitalTag() != kv_VitalType::DELETE; }

}  // namespace

int FindAllyRelationType(const kv_IEntity& host, const kv_IEntity& target) {
  return qd_EntityHelper::FindAllyRelationType(host, target);
}

bool IsEnemy(const kv_IEntity* host, const kv_IEntity* target) {
  return host && target && qd_EntityHelper::IsEnemy(*host, *target);
}

bool IsFriend(const kv_IEntity* host, const kv_IEntity* target) {
  return host && target && FindAllyRelationType(*host, *target) == AllyRelationType::Friendly;
}

bool CanTargeting(const kv_IEntity& host, const kv_IEntity& target, int relation) {
  if (target.EType() == EntityType::MONSTER) {
    const auto* monster = kv_DataFactory::Monster().Get(target.CID());
    if (!monster || !monster->m_Targeting) return false;
  }
  // Only Hostile rules out oneself. With another relation the host may be its own target if the
  // table has a cell for its alliance with itself.
  if (relation == AllyRelationType::Hostile && &host == &target) return false;
  const auto* cell = kv_AllianceTable::INST().Find(host.Alliance(), target.Alliance());
  // Without a cell the answer is no, even for None, which otherwise accepts whatever relation the
  // cell holds.
  return cell && (relation == AllyRelationType::None || relation == cell->m_eRelationType);
}

kv_ICoreActor* GetLockonTargetByRelation(const kv_ICoreActor& host, kv_ICoreActor& target, int relation) {
  if (target.EType() != EntityType::MONSTER) return nullptr;
  kv_ICoreActor* candidate = nullptr;
  if (relation == AllyRelationType::Friendly) candidate = target.GetLockOnTargetObject();
  if (relation == AllyRelationType::Hostile) candidate = &target;
  // For other relations, or a monster that has locked on to nobody, candidate is still null here;
  // IsEnemy accepts that and answers false.
  return IsEnemy(&host, candidate) ? candidate : nullptr;
}

// Compares squares, which saves the root, and ignores height. The edge counts as inside: with
// radius 5, a distance of 5 gives 25 >= 25. Radius 0 is refused by itself, since two entities on
// the same point would otherwise pass.
bool Is_InRadius(const kv_IEntity* host, const kv_IEntity* checker, double radius) {
  return isThere(host) && isThere(checker) && radius != 0 &&
         radius * radius >= qd_Vector3DHelper::DistSQ2D(host->CurPos(), checker->CurPos());
}

bool Is_InRadius_Actor(const kv_IEntity* host, const kv_IEntity* checker, double radius) {
  return Is_Actor(host, checker) && Is_InRadius(host, checker, radius);
}

bool Is_InRadius_Alive_Actor(const kv_IEntity* host, const kv_IEntity* checker, double radius) {
  return Is_Actor(host, checker) && Is_Alive(host, checker) && Is_InRadius(host, checker, radius);
}

bool Is_Alive(const kv_IEntity*, const kv_IEntity* checker, double) { return checker->IsAlive(); }
bool Is_NotHost(const kv_IEntity* host, const kv_IEntity* checker, double) { return checker != host; }
bool Is_Actor(const kv_IEntity*, const kv_IEntity* checker, double) { return checker->isServerActor(); }

// The type arrives as a double because all filters share that parameter, and is turned back into
// an integer to compare.
bool Is_EntityType(const kv_IEntity*, const kv_IEntity* checker, double entityType) {
  return checker->EType() == kv_ToInt(entityType);
}

bool Is_AllyRelationType(const kv_IEntity* host, const kv_IEntity* checker, double relation) {
  return FindAllyRelationType(*host, *checker) == kv_ToInt(relation);
}

}  // namespace qd_IEntityHelper
