/*
 * Decides whether one actor is in range of another, and finds a whole-numbered place from which it
 * would be. Range is the gap between two rectangular territories, not between centres: Reach adds
 * up the half sizes and Band holds the allowed gaps, both ends included. To find a place, a wanted
 * gap is turned back into a distance between centres, and the rounded point is tested with the
 * same gap() as the checks, so that rounding cannot put it out of range.
 */
#include "rules/attack_range.h"

#include <algorithm>

#include "data/data_factory.h"
#include "data/tables/combat/skill_tables.h"
#include "rules/battle_refusal.h"
#include "rules/relations.h"
#include "world/actors/core_actor.h"

namespace qd_StateHelper {
namespace {

// How far inside its maximum an actor stands at most. A chase ignores a target's moves of up to 50.
constexpr double MARGIN = 56;

struct Band {
  double min, max;
  bool holds(double gap) const { return min <= gap && gap <= max; }
};

// Two territories touch when their centres are no farther apart than this.
struct Reach {
  double x, y;

  // An axis on which the territories overlap counts as 0. With x 30 and y 20, centres 70 apart
  // across and 10 down leave a gap of 40.
  double gap(const kv_Vector3D& apart) const {
    const double across = std::max(std::abs(apart.x) - x, 0.0), down = std::max(std::abs(apart.y) - y, 0.0);
    return std::sqrt(across * across + down * down);
  }

  // How far apart the centres are at that gap, along a direction of length 1.
  double distanceAt(double gap, const kv_Vector3D& direction) const {
    const double a = std::abs(direction.x), b = std::abs(direction.y);
    // Holds when, at this distance, the territories still overlap vertically, so that only the
    // horizontal part makes the gap. The test of a keeps a vertical direction from dividing by
    // zero.
    if (a > 0 && b * (x + gap) <= a * y) return (x + gap) / a;  // side to side
    if (b > 0 && a * (y + gap) <= b * x) return (y + gap) / b;  // one above the other
    // Meets a circle of radius gap around the corner (x, y), which the direction passes at the
    // distance beside. For direction (0.6, 0.8), reach 30 by 20 and gap 40 this gives 34 +
    // sqrt(1600 - 144), about 72.2.
    const double beside = a * y - b * x;                        // corner to corner
    return a * x + b * y + std::sqrt(std::max(gap * gap - beside * beside, 0.0));
  }
};

Reach visualReach(const kv_ICoreActor& a, const kv_ICoreActor& b) {
  return {double(a.GetVisualTerritoryHalfWidth()) + b.GetVisualTerritoryHalfWidth(),
          double(a.GetVisualTerritoryHalfHeight()) + b.GetVisualTerritoryHalfHeight()};
}

Reach logicalReach(const kv_ICoreActor& a, const kv_ICoreActor& b) {
  return {double(a.GetLogicalTerritoryHalfWidth()) + b.GetLogicalTerritoryHalfWidth(),
          double(a.GetLogicalTerritoryHalfHeight()) + b.GetLogicalTerritoryHalfHeight()};
}

Band attackBand(const kv_ICoreActor& actor) {
  return {actor.Stats().GetFloat(kv_EStatsBasic::NORMAL_ATTACK_RANGE_MIN),
          actor.Stats().GetFloat(kv_EStatsBasic::NORMAL_ATTACK_RANGE_MAX)};
}

std::optional<kv_Vector3D> wholePointInBand(const kv_Vector3D& target, const kv_Vector3D& direction, Reach reach,
                                            Band band) {
  // Aims 56 inside the maximum, or at the middle of a band too narrow for that: 0 to 200 gives
  // 144, 20 to 60 gives 40. A negative minimum counts as 0, since no gap is smaller.
  const double gap = band.max - std::min((band.max - std::max(band.min, 0.0)) / 2, MARGIN);
  const kv_Vector3D exact = target + direction * reach.distanceAt(gap, direction);
  // The nearest may fall out of a narrow band.
  for (const double x : {kv_Round(exact.x), std::floor(exact.x), std::ceil(exact.x)})
    for (const double y : {kv_Round(exact.y), std::floor(exact.y), std::ceil(exact.y)})
      if (band.holds(reach.gap(kv_Vector3D{x, y} - target))) return kv_Vector3D{x, y};
  return std::nullopt;
}

std::optional<kv_Vector3D> placeInBand(const kv_ICoreActor& actor, const kv_ICoreActor& target, Band band,
                                       int offsetY) {
  const kv_Vector3D centre = target.CurPos();
  const kv_Vector3D away = kv_Vector3D{actor.CurPos().x - centre.x, actor.CurPos().y - centre.y}.normalized();
  // An actor straight above or below the target, or on the same point, gets the left side.
  const kv_Vector3D side{away.x > 0 ? 1.0 : -1.0, 0};
  const Reach reach = visualReach(actor, target);

  auto place = wholePointInBand(centre, away == kv_Vector3D{} ? side : away, reach, band);
  if (!place) place = wholePointInBand(centre, side, reach, band);  // a band of no width has whole points only there
  if (!place) return std::nullopt;
  // The offset is a wish: if it would leave the band, the place is given without it.
  const kv_Vector3D shifted{place->x, place->y + offsetY};
  return band.holds(reach.gap(shifted - centre)) ? shifted : *place;
}

}  // namespace

bool IsIn_VisualRange(const kv_ICoreActor& caster, const kv_ICoreActor& target, const kv_Vector3D& casterPos,
                      const kv_Vector3D& targetPos, double min, double max) {
  return Band{min, max}.holds(visualReach(caster, target).gap(casterPos - targetPos));
}

bool IsIn_LogicalRange(const kv_ICoreActor& caster, const kv_ICoreActor& target, const kv_Vector3D& casterPos,
                       const kv_Vector3D& targetPos, double radius, double min, double max) {
  // The radius extends only the far end: a maximum of 100 with radius 30 accepts gaps up to 130,
  // while the minimum stays.
  return Band{min, max + radius}.holds(logicalReach(caster, target).gap(casterPos - targetPos));
}

int CheckAttackable(const kv_ICoreActor& attacker, const kv_ICoreActor& target) {
  if (!attacker.IsAlive() || !target.IsAlive() ||
      !qd_IEntityHelper::CanTargeting(attacker, target, AllyRelationType::Hostile))
    return kv_BattleRefusal::ATTACK_INVALID_TARGET;
  // Range comes last, so a dead or wrong target is refused as invalid however far away it is.
  const Band band = attackBand(attacker);
  return IsIn_VisualRange(attacker, target, attacker.CurPos(), target.CurPos(), band.min, band.max)
             ? kv_BattleRefusal::NONE
             : kv_BattleRefusal::ATTACK_OUT_OF_RANGE;
}

std::optional<kv_Vector3D> Calc_AttackableNormal(const kv_ICoreActor& actor, const kv_ICoreActor& target, int offsetY) {
  return placeInBand(actor, target, attackBand(actor), offsetY);
}

// An unknown skill gives no place. The skill's distances are measured between visual territories,
// as for a normal attack.
std::optional<kv_Vector3D> Calc_AttackableSkill(const kv_ICoreActor& actor, const kv_ICoreActor& target, int skillCid,
                                                int offsetY) {
  const auto* skill = kv_DataFactory::Skill().Get(skillCid);
  if (!skill) return std::nullopt;
  return placeInBand(actor, target, {double(skill->m_nCast_Min_Distance), double(skill->m_nCast_Max_Distance)},
                     offsetY);
}

}  // namespace qd_StateHelper
