/*
 * Checks who may target, lock on to, find and strike whom, with fighters set down in an Arena. The
 * tests change alliance, vital tag, position or stats in place and ask again, so later
 * expectations rest on the changes before them. The range tests ask both whether a strike reaches
 * and where to strike from, and the last one feeds the second answer back into the first question.
 */
#include "rules/relations.h"

#include <random>

#include "data/tables/characters/monster_tables.h"
#include "rules/arena.h"
#include "rules/attack_range.h"
#include "rules/battle_refusal.h"
#include "support/changed_row.h"
#include "support/stages/plain_actor.h"

namespace {

using namespace qd_IEntityHelper;
using namespace qd_StateHelper;
using Relation = AllyRelationType;
using Relations = Arena;
using AttackRange = Arena;

TEST_F(Relations, WhoMayBeTargeted) {
  Fighter &hero = addHero(), &other = addHero(), &wolf = addWolf(), &gate = addWolf(), &nobody = addWolf();
  Fighter &outsider = addHero(), &bystander = addHero();
  gate.cid = id<MonsterCID>("sluice_gate"), nobody.cid = 9999;
  const ChangedRow scenery(kv_DataFactory::Monster().Get(id<MonsterCID>("sluice_gate")));
  scenery->m_Targeting = false;
  outsider.alliance = -1, bystander.alliance = AllianceType::None;

  const struct {
    Fighter &host, &target;
    bool any, friendly, hostile;
  } cases[] = {
      {hero, wolf, true, false, true},       {hero, other, true, true, false},
      {hero, hero, true, true, false},       {hero, gate, false, false, false},
      {hero, nobody, false, false, false},   {hero, outsider, false, false, false},
      {outsider, hero, false, false, false}, {bystander, wolf, true, false, false},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(&c - cases);
    EXPECT_EQ(CanTargeting(c.host, c.target, Relation::None), c.any);
    EXPECT_EQ(CanTargeting(c.host, c.target, Relation::Friendly), c.friendly);
    EXPECT_EQ(CanTargeting(c.host, c.target, Relation::Hostile), c.hostile);
  }
  // The gate cannot be targeted and is an enemy all the same, so relation and targeting are
  // separate answers. With a null actor both questions are answered false.
  EXPECT_TRUE(IsEnemy(&hero, &gate) && !IsEnemy(&hero, nullptr) && !IsFriend(nullptr, &hero));
  EXPECT_EQ(FindAllyRelationType(bystander, hero), Relation::Neutral);
  EXPECT_EQ(FindAllyRelationType(hero, bystander), Relation::None);
}

TEST_F(Relations, ChoosingATameMonsterLocksOnToItsEnemy) {
  Fighter &hero = addHero(), &wolf = addWolf(), &tame = addWolf();
  tame.alliance = AllianceType::PC;
  EXPECT_EQ(GetLockonTargetByRelation(hero, wolf, Relation::Hostile), &wolf);
  EXPECT_EQ(GetLockonTargetByRelation(hero, wolf, Relation::Neutral), nullptr);
  EXPECT_EQ(GetLockonTargetByRelation(wolf, hero, Relation::Hostile), nullptr);
  EXPECT_EQ(GetLockonTargetByRelation(hero, tame, Relation::Hostile), nullptr);
  EXPECT_EQ(GetLockonTargetByRelation(hero, tame, Relation::Friendly), nullptr);
  // Choosing a friend passes on to whatever that friend has locked on to, and without such a lock
  // gives nothing. The lock of wolf shows that an enemy asked for as Friendly is not passed on.
  tame.lockOn = &wolf, wolf.lockOn = &hero;
  EXPECT_EQ(GetLockonTargetByRelation(hero, tame, Relation::Friendly), &wolf);
  EXPECT_EQ(GetLockonTargetByRelation(hero, wolf, Relation::Friendly), nullptr);
}

TEST_F(Relations, SearchesFindLivingActorsOfTheServerWithinARadius) {
  // 30 and 40 make exactly 50 on the ground, and the height of 500 does not count. The limit
  // itself is inside, and a radius of -50 serves like 50.
  Fighter &hero = addHero(), &wolf = addWolf({30, 40, 500});
  const auto client = kv_Make<PlainActor>(9);
  EXPECT_TRUE(Is_InRadius_Alive_Actor(&hero, &wolf, 50) && Is_InRadius(&hero, &wolf, -50));
  EXPECT_FALSE(Is_InRadius(&hero, &wolf, 49.9) || Is_InRadius(&hero, &hero, 0) || Is_InRadius(&hero, nullptr, 50));
  EXPECT_TRUE(Is_InRadius(&hero, client.get(), 50) && !Is_InRadius_Actor(&hero, client.get(), 50));
  wolf.vitalTag = kv_VitalType::DEAD;
  EXPECT_TRUE(Is_InRadius_Actor(&hero, &wolf, 50) && !Is_InRadius_Alive_Actor(&hero, &wolf, 50));
  hero.vitalTag = kv_VitalType::DELETE;
  EXPECT_FALSE(Is_InRadius(&hero, &wolf, 50));
}

void setBand(Fighter& fighter, double min, double max) {
  fighter.stats.Set(kv_EStatsBasic::NORMAL_ATTACK_RANGE_MIN, min);
  fighter.stats.Set(kv_EStatsBasic::NORMAL_ATTACK_RANGE_MAX, max);
}

// A radius of 40 gives half sides of 28, and 14 upwards on the screen.
TEST_F(AttackRange, IsMeasuredBetweenTheTerritories) {
  Fighter &hero = addHero({}, 40), &wolf = addWolf({}, 40);
  setBand(hero, 10, 50);
  // Gaps run from edge to edge: 106 - 28 - 28 = 50 is the far limit, 66 - 56 = 10 the near one.
  // Upwards 78 - 14 - 14 = 50. On a slant 86 and 68 leave 30 and 40, again 50, while 87 leaves 31
  // and 40, just over.
  const std::pair<kv_Vector3D, bool> cases[] = {
      {{106, 0}, true}, {{107, 0}, false}, {{66, 28}, true},   {{65, 0}, false}, {{0, -78}, true},
      {{0, 79}, false}, {{-86, 68}, true}, {{-87, 68}, false}, {{}, false},
  };
  for (const auto& [position, reaches] : cases) {
    wolf.position = position;
    EXPECT_EQ(CheckAttackable(hero, wolf), reaches ? 0 : -30595) << position.x << ',' << position.y;
  }
  EXPECT_TRUE(IsIn_LogicalRange(hero, wolf, {}, {0, 146}, 40, 0, 50));
  EXPECT_FALSE(IsIn_LogicalRange(hero, wolf, {}, {0, 147}, 40, 0, 50));

  EXPECT_EQ(CheckAttackable(hero, addHero({80, 0})), -30598);
  // The loop left wolf on top of hero, which is outside the band, yet the answer is -30598 and not
  // -30595: who is fighting is settled before the distance.
  wolf.vitalTag = kv_VitalType::DEAD;
  EXPECT_EQ(CheckAttackable(hero, wolf), -30598);
  EXPECT_EQ(CheckAttackable(wolf, hero), -30598);
}

TEST_F(AttackRange, AChaseEndsWellInsideTheBand) {
  Fighter &hero = addHero({1000, 0}, 40), &wolf = addWolf({}, 40);
  // The place at 500 leaves a gap of 500 - 56 = 444, and so does 472 - 28 along the other axis. An
  // offset of 400 would add a gap of 372 upwards, about 579 together and beyond the band, so it is
  // dropped.
  setBand(hero, 100, 500);
  EXPECT_EQ(Calc_AttackableNormal(hero, wolf), (kv_Vector3D{500, 0}));
  EXPECT_EQ(Calc_AttackableNormal(hero, wolf, -40), (kv_Vector3D{500, -40}));
  EXPECT_EQ(Calc_AttackableNormal(hero, wolf, 400), (kv_Vector3D{500, 0}));
  hero.position = {0, 5};
  EXPECT_EQ(Calc_AttackableNormal(hero, wolf), (kv_Vector3D{0, 472}));
  hero.position = {};
  // With both on one spot the way leads to negative x, and 101 - 56 = 45 is the middle of the
  // band.
  setBand(hero, 0, 90);
  EXPECT_EQ(Calc_AttackableNormal(hero, wolf), (kv_Vector3D{-101, 0}));
  EXPECT_EQ(Calc_AttackableSkill(hero, wolf, id<SkillCID>("ram")), (kv_Vector3D{-400, 0}));
  EXPECT_FALSE(Calc_AttackableSkill(hero, wolf, 9999));
  // A minimum above the maximum leaves no place to go, so the result is empty.
  setBand(hero, 90, 10);
  EXPECT_FALSE(Calc_AttackableNormal(hero, wolf));
}

TEST_F(AttackRange, WhoeverArrivesCanStrike) {
  std::mt19937 dice(21);
  const auto upTo = [&](int most) { return int(dice() % unsigned(most + 1)); };
  Fighter &hero = addHero(), &wolf = addWolf();
  for (int round = 0; round < 20000; ++round) {
    // About half the rounds each drop the minimum to 0, narrow the band to 3 or less, or crowd
    // both fighters into a corner of 2 by 2.
    const int min = upTo(1) * upTo(200), width = upTo(1) ? upTo(600) : upTo(3), spread = upTo(1) ? 2000 : 2;
    const double fraction = width < 2 ? 0 : upTo(9) / 10.0;  // a band of no width has no whole points then
    hero.position = {double(upTo(spread)), double(upTo(spread))}, hero.radius = std::uint32_t(upTo(200));
    wolf.position = {upTo(spread) + fraction, upTo(spread) + fraction}, wolf.radius = std::uint32_t(upTo(200));
    setBand(hero, min, min + width);

    const auto place = Calc_AttackableNormal(hero, wolf, upTo(1) * (upTo(200) - 100));
    ASSERT_TRUE(place) << round;
    ASSERT_TRUE(place->x == std::floor(place->x) && place->y == std::floor(place->y)) << round;
    hero.position = *place;
    ASSERT_EQ(CheckAttackable(hero, wolf), kv_BattleRefusal::NONE) << round;
  }
}

}  // namespace
