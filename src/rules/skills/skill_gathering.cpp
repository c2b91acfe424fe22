/*
 * Finds the actors that a skill takes in and writes a record for each. GatherAffectTarget_B
 * chooses the shape from the skill's row, collects ids and then looks them up in the registry for
 * their positions. Each shape hands gather() a function for the distance to its edge, and gather()
 * does the filtering that they share. Beam and cone first turn positions into the caster's view
 * with Aim, so that their geometry can start at 0 and run along x. The buffer of ids is shared
 * between calls, which therefore must not overlap.
 */
#include "rules/skills/skill_gathering.h"

#include <algorithm>
#include <numbers>

#include "data/tables/combat/skill_tables.h"
#include "protocol/records/battle_records.h"
#include "rules/attack_range.h"
#include "rules/relations.h"
#include "world/actors/core_actor.h"

namespace qd_SkillGatherHelper {
namespace {

// `distanceTo` says how far a position lies outside the shape.
void gather(kv_IEntityFactory& registry, const kv_ICoreActor& caster, int filter, Ids& ids, auto distanceTo) {
  // It has a name because std::cref takes no temporaries.
  const auto visit = [&](kv_IEntity& entity) {
    const kv_ICoreActor* actor = entity.asActor();
    // Distances may be negative inside a shape. For a circle of radius 500, an actor 530 away with
    // a collision radius of 40 is 30 outside and still counts.
    if (actor && actor->IsAlive() && actor->isTargetable() && admits(filter, caster, *actor) &&
        distanceTo(actor->CurPos()) <= actor->CollisionRadius())
      ids.push_back(actor->ID());
    return true;
  };
  registry.ForEach_All(std::cref(visit));
}

// The map as the caster sees it: x ahead, y to either side, since beams and cones are symmetric.
class Aim {
 public:
  Aim(const kv_Vector3D& from, const kv_Vector3D& to)
      : m_from(from), m_ahead(kv_Vector3D{to.x - from.x, to.y - from.y}.normalized()) {
    // With no direction, see() would put every position at 0, 0, and the shape would take in
    // everybody the filter admits.
    if (m_ahead == kv_Vector3D{}) m_ahead = qd_Vector3DHelper::X_AXIS;
  }

  // The dot product gives the way ahead, the cross product the way aside. Looking along (0, 1), a
  // position 3 to the right and 5 up becomes {5, 3}.
  kv_Point see(const kv_Vector3D& position) const {
    const kv_Vector3D apart = position - m_from;
    return {apart.x * m_ahead.x + apart.y * m_ahead.y, std::abs(apart.y * m_ahead.x - apart.x * m_ahead.y)};
  }

 private:
  kv_Vector3D m_from, m_ahead;
};

// From a strip that runs along x from 0.
double distanceToStrip(kv_Point point, double length, double halfWidth) {
  // Takes the overshoot past either end and past the side, each 0 within the strip. With length 10
  // and half width 2, the point {13, 6} is 3 and 4 over, so 5 away from the corner.
  return std::hypot(std::max({-point.x, point.x - length, 0.0}), std::max(std::abs(point.y) - halfWidth, 0.0));
}

// Inside the opening only the arc matters. Outside it, the point is turned until the cone's edge
// lies on x, and the edge is then a strip without width. With a half angle of 45 degrees and
// length 10, {0, 5} turns to about {3.54, 3.54} and is 3.54 away. One edge is enough, as y is not
// negative here.
double distanceToSector(kv_Point point, double length, double halfAngle) {
  const double distance = std::hypot(point.x, point.y), beyondEdge = std::atan2(point.y, point.x) - halfAngle;
  if (beyondEdge <= 0) return distance - length;
  return distanceToStrip({distance * std::cos(beyondEdge), distance * std::sin(beyondEdge)}, length, 0);
}

}  // namespace

// The caster counts as its own friend without IsFriend being asked. A filter other than these
// three admits nobody.
bool admits(int filter, const kv_ICoreActor& caster, const kv_ICoreActor& actor) {
  const bool wantsFriends = filter == SkillAffectFilterType::Friend || filter == SkillAffectFilterType::All;
  const bool wantsEnemies = filter == SkillAffectFilterType::Enemy || filter == SkillAffectFilterType::All;
  return (wantsFriends && (&actor == &caster || qd_IEntityHelper::IsFriend(&caster, &actor))) ||
         (wantsEnemies && qd_IEntityHelper::CanTargeting(caster, actor, AllyRelationType::Hostile));
}

void GatherAffect_Entire(kv_IEntityFactory& registry, const kv_ICoreActor& caster, int filter, Ids& ids) {
  // A distance of 0 lies within any collision radius, so the shape excludes no one.
  gather(registry, caster, filter, ids, [](const kv_Vector3D&) { return 0.0; });
}

void GatherAffect_Circle(kv_IEntityFactory& registry, const kv_ICoreActor& caster, const kv_Vector3D& centre,
                         int filter, double radius, Ids& ids) {
  gather(registry, caster, filter, ids,
         [&](const kv_Vector3D& position) { return qd_Vector3DHelper::Dist2D(centre, position) - radius; });
}

void GatherAffect_Beam(kv_IEntityFactory& registry, const kv_ICoreActor& caster, const kv_Vector3D& from,
                       const kv_Vector3D& targetPos, int filter, double length, double height, Ids& ids) {
  const Aim aim(from, targetPos);
  gather(registry, caster, filter, ids,
         [&](const kv_Vector3D& position) { return distanceToStrip(aim.see(position), length, height / 2); });
}

void GatherAffect_Cone(kv_IEntityFactory& registry, const kv_ICoreActor& caster, const kv_Vector3D& from,
                       const kv_Vector3D& targetPos, int filter, double length, double angle, Ids& ids) {
  const Aim aim(from, targetPos);
  // Halving and turning into radians in one step: 90 degrees give pi / 4, which is 45 to either
  // side.
  const double halfAngle = angle / 360 * std::numbers::pi;
  gather(registry, caster, filter, ids,
         [&](const kv_Vector3D& position) { return distanceToSector(aim.see(position), length, halfAngle); });
}

}  // namespace qd_SkillGatherHelper

bool qd_SkillHelper::GatherAffectTarget_B(kv_IEntityFactory& registry, const kv_ICoreActor& caster,
                                          const kv_Vector3D& casterPos, const kv_SkillInfoType& skill,
                                          std::uint32_t targetId, const kv_Vector3D& targetPos,
                                          std::vector<CNotifySkillAffectTarget>& out) {
  using namespace qd_SkillGatherHelper;
  const bool isOnCaster = skill.m_eAffect_Center == SkillAffectCenterType::Caster;
  const int filter = skill.m_eAffect_Filter, distance = skill.m_nAffect_Distance;
  // A function, so that the target is looked up only for a skill that needs it. The range is
  // measured from the position passed in, which may differ from where the caster stands now.
  const auto reachesTarget = [&] {
    const kv_IEntity* target = registry.Get(targetId);
    return target && target->asActor() &&
           qd_StateHelper::IsIn_LogicalRange(caster, *target->asActor(), casterPos, targetPos, caster.CollisionRadius(),
                                             0, distance);
  };

  static Ids& ids = *new Ids;  // keeps its memory; nothing here calls back
  ids.reserve(out.capacity());
  ids.clear();
  // A range type that isn't listed gathers nobody and leaves an empty list.
  switch (skill.m_eAffect_Range) {
    case SkillAffectRangeType::None:
    case SkillAffectRangeType::Single:
      // A skill centred on the caster ignores the target and its range. The filter is not asked
      // for a single target, unlike in the shapes.
      if (isOnCaster || reachesTarget()) ids.push_back(isOnCaster ? caster.ID() : targetId);
      break;
    case SkillAffectRangeType::Entire:
      GatherAffect_Entire(registry, caster, filter, ids);
      break;
    case SkillAffectRangeType::Circle:
      // Only the circle looks at the centre type. Beam and cone start at the caster's position
      // whatever it says.
      GatherAffect_Circle(registry, caster, isOnCaster ? casterPos : targetPos, filter, distance, ids);
      break;
    case SkillAffectRangeType::Beam:
      GatherAffect_Beam(registry, caster, casterPos, targetPos, filter, distance, skill.m_nAffect_Beam_Height, ids);
      break;
    case SkillAffectRangeType::Cone:
      GatherAffect_Cone(registry, caster, casterPos, targetPos, filter, distance, skill.m_nAffect_Cone_Angle, ids);
      break;
  }

  out.clear();
  // An id that the registry can't find gets no record, so the list may be shorter than the ids.
  for (const std::uint32_t id : ids)
    if (const kv_IEntity* entity = registry.Get(id)) {
      CNotifySkillAffectTarget& record = out.emplace_back();
      record.m_TargetUID = id;
      record.m_vTargetPos = {entity->CurPos().x, entity->CurPos().y};
    }
  // Taking in nobody is no failure: callers have to look at the list.
  return true;
}
