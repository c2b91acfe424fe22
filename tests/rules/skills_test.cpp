/*
 * Checks skills from the cast to the hit: which kinds need a lock-on target, what refuses a cast,
 * whom a shape takes in and when a condition holds. The fixtures build on Arena: Gathering adds a
 * caster and its dash, Conditions a hero and a planted random draw. Table rows are changed in
 * place where a case needs it. Refusals come back as negative numbers, and 0 lets the cast go on.
 */
#include "data/tables/characters/monster_tables.h"
#include "platform/clock.h"
#include "player/progress/mission_model.h"
#include "player/social/friend_model.h"
#include "protocol/messages/friend_messages.h"
#include "protocol/records/battle_records.h"
#include "rules/arena.h"
#include "rules/skills/skill_checks.h"
#include "rules/skills/skill_conditions.h"
#include "rules/skills/skill_gathering.h"
#include "rules/skills/skill_kinds.h"
#include "rules/skills/skill_signals.h"
#include "support/changed_row.h"
#include "support/stages/plain_actor.h"

namespace {

using namespace qd_SkillHelper;
using Range = SkillAffectRangeType;
using Filter = SkillAffectFilterType;
using Ids = std::vector<std::uint32_t>;

// The option reaches up to the sign bit, so the whole is negative, yet it must come back as 0xFFFF
// and not as -1. Of the signal 0x10001 the low 16 bits are kept, which leaves 1.
static_assert(MAKE_SIGNAL(0xFFFF, 0x10001) < 0 && PICK_SIGNAL_OPT(MAKE_SIGNAL(0xFFFF, 0x10001)) == 0xFFFF &&
              PICK_SIGNAL_SIG(MAKE_SIGNAL(0xFFFF, 0x10001)) == 1);

TEST(SkillKinds, WhichNeedALockOnTarget) {
  // A letter for each centre from -1 to 3. e: only a skill against enemies.
  const std::pair<int, std::string_view> cases[] = {
      {-1, "nnnnn"},
      {Range::None, "nnnyn"},
      {Range::Single, "nnnyn"},
      {Range::Entire, "nnnnn"},
      {Range::Circle, "yeeyy"},
      {Range::Beam, "yyyyy"},
      {Range::Cone, "yyyyy"},
      {6, "nnnnn"},
  };
  kv_SkillInfoType skill;
  for (const auto& [range, expected] : cases) {
    std::string found;
    for (int centre = -1; centre <= 3; ++centre) {
      skill.m_eAffect_Range = range, skill.m_eAffect_Center = centre, skill.m_eAffect_Filter = Filter::Friend;
      const bool forFriends = IsLockOnTargetSkill(skill);
      skill.m_eAffect_Filter = Filter::Enemy;
      // A question mark would mean that the skill needs a target for friends but not for enemies.
      // No expected word contains one, so that outcome fails.
      found += !IsLockOnTargetSkill(skill) ? (forFriends ? '?' : 'n') : forFriends ? 'y' : 'e';
    }
    EXPECT_EQ(found, expected) << range;
  }
}

// The caster as the client sees it, with being alive and being ready as plain switches, so that
// one step can put the same thing right here and on the server's fighter.
struct ClientHero : PlainActor {
  ClientHero() : PlainActor(50, EntityType::USER) {}
  bool IsAlive() const override { return isAlive; }
  bool IsEnableUseSkill(int) const override { return isReady; }
  bool isAlive = true, isReady = true;
};

using CastCheck = Arena;

// Everything is wrong at first, and one thing after the other is put right.
TEST_F(CastCheck, RefusesInTheSameOrderOnClientAndServer) {
  // 401 is one beyond the reach of ram. It goes unnoticed until checkRange is set, which lets an
  // earlier step succeed at this distance.
  Fighter &server = addHero(), &wolf = addWolf({401, 0});
  const auto client = kv_Make<ClientHero>();
  skill("ram").m_eCombatState_Type = SkillCombatStateType::Peace;
  server.vitalTag = wolf.vitalTag = kv_VitalType::DEAD, client->isAlive = false;
  server.inCombat = true, client->BeginBattle();
  server.isReady = client->isReady = false;
  int cid = 9999;
  std::uint32_t target = 99;
  bool checkRange = false;

  // A step keeps what the earlier ones changed, so its number is the first refusal still standing.
  // An absent target and a dead one give the same -30197. With checkRange set, 401 is too far, 99
  // too near, and 400 will do. The shield_wall step passes without a target.
  const std::pair<std::function<void()>, int> steps[] = {
      {[] {}, -30191},
      {[&] { server.vitalTag = kv_VitalType::CREATE, client->isAlive = true; }, -30196},
      {[&] { cid = id<SkillCID>("ram"); }, -30177},
      {[&] { server.inCombat = false, client->EndBattle(); }, -30185},
      {[&] { server.isReady = client->isReady = true; }, -30197},
      {[&] { target = wolf.id; }, -30197},
      {[&] { wolf.vitalTag = kv_VitalType::CREATE; }, 0},
      {[&] { checkRange = true; }, -30195},
      {[&] { wolf.position.x = 99; }, -30195},
      {[&] { wolf.position.x = 400; }, 0},
      {[&] { cid = id<SkillCID>("shield_wall"), target = 0; }, 0},
  };
  // A missing caster is reported ahead of the rest, even of the unknown skill 9999.
  EXPECT_EQ(CheckSkill(*this, nullptr, cid, target), -30198);
  for (const auto& step : steps) {
    step.first();
    EXPECT_EQ(CheckSkill(*this, &server, cid, target, checkRange), step.second) << &step - steps;
    EXPECT_EQ(CheckSkill(*this, client.get(), cid, target, checkRange), step.second) << &step - steps;
  }
  server.casting = true;
  EXPECT_EQ(CheckSkillState(server), -30192);
  // The server's fighter has a flag for casting, the client's actor shows it by its state, and
  // there launching counts as casting too.
  for (const int state : {kv_FsmType::IDLE, kv_FsmType::SKILL_CASTING, kv_FsmType::SKILL_LAUNCH}) {
    client->SetCurStateType(state, 0);
    EXPECT_EQ(CheckSkillState(*client), state == kv_FsmType::IDLE ? 0 : -30192) << state;
  }
}

TEST_F(CastCheck, TheSkillOfAFriendNeedNotBeReady) {
  Fighter &hero = addHero(), &wolf = addWolf();
  hero.isReady = false;
  const int lent = id<SkillCID>("friend_skl_mage01");
  EXPECT_EQ(CheckSkill(*this, &hero, lent, wolf.id), -30185);
  EXPECT_FALSE(CanUseFriendSkill());

  // The friend model is reached through the player store, so the player has to be made first.
  changePlayer();
  CPacket_FRIEND_INFO_RES friends;
  CFriendData& witch = friends.m_FreindListVec.emplace_back();
  witch.m_wstrUserName = "Edda", witch.m_nClass = id<ClassCID>("witch");
  kv_FriendModel& model = kv_UserDB::FriendModel();
  // The list brings Edda, her name chooses her, and activating opens her skill. The hero stays
  // unready throughout, so the pass covers the lent skill and not fireball, which is still
  // refused.
  model.InitFriendList(friends);
  model.SetFriendSkillUser("Edda");
  model.SetActivateFriendSkillData();
  EXPECT_TRUE(CanUseFriendSkill());
  EXPECT_EQ(CheckSkill(*this, &hero, lent, wolf.id), 0);
  EXPECT_EQ(CheckSkill(*this, &hero, id<SkillCID>("fireball"), wolf.id), -30185);
}

TEST_F(CastCheck, RevivingTakesOneNearerThanTheSkillSays) {
  Fighter &hero = addHero(), &fallen = addHero({151, 0});
  fallen.vitalTag = kv_VitalType::DEAD;
  const int hand = id<SkillCID>("helping_hand");
  EXPECT_EQ(CheckSkillRevive(&hero, fallen, hand), -30195);
  fallen.position.x = 150;
  EXPECT_EQ(CheckSkillRevive(&hero, fallen, hand), 0);
  EXPECT_EQ(CheckSkillRevive(&fallen, hero, hand), -30191);
  // 30 and 40 make 50, which is still inside, and the height of 99 is ignored; 30 and 41 make
  // about 50.8. This check has a refusal number of its own, not the -30195 of the skill range.
  EXPECT_EQ(CheckPhysicalRange({}, {30, 40, 99}, 50), 0);
  EXPECT_EQ(CheckPhysicalRange({}, {30, 41}, 50), -30183);
}

struct Gathering : Arena {
  Ids gather(const kv_SkillInfoType& row, kv_Vector3D targetPos = {}, std::uint32_t target = 0) {
    // One blank record goes in, so a case that expects no ids also proves that leftovers do not
    // survive the call.
    std::vector<CNotifySkillAffectTarget> records(1);
    GatherAffectTarget_B(*this, hero, hero.position + dash, row, target, targetPos, records);
    Ids ids;
    for (const auto& record : records) {
      ids.push_back(record.m_TargetUID);
      EXPECT_EQ(record.m_vTargetPos, (kv_Point{Get(ids.back())->CurPos().x, Get(ids.back())->CurPos().y}));
    }
    return ids;
  }

  Fighter& hero = addHero({1000, 1000}, 40);
  kv_Vector3D dash;  // how far the skill has carried its caster
};

TEST_F(Gathering, AShapeTakesInWhomItTouches) {
  // From the caster; the actors have a radius of 10.
  const struct {
    const char* skill;
    // The actor's radius of 10 widens each shape. Fireball: 500 + 300 + 10 = 810 just touches, 500
    // - 300 - 11 = 189 just misses. The beam reaches 40 + 10 = 50 to the side and 700 + 10 = 710
    // ahead. Aimed along -3, -4, the point -420, -560 lies 700 ahead, and 9, 12 lies 15 behind the
    // start.
    kv_Vector3D target, inside, outside;
  } cases[] = {
      {"fireball", {500, 0}, {810, 0}, {189, 0}},          // a circle of 300 around the target
      {"frost_ring", {500, 0}, {0, -230}, {231, 0}},       // one of 220 around the caster
      {"thunder_lance", {0, 9}, {50, 300}, {-51, 300}},    // a beam of 700 by 80: its sides,
      {"thunder_lance", {0, 9}, {0, 710}, {0, 711}},       // its end,
      {"thunder_lance", {-3, -4}, {-420, -560}, {9, 12}},  // its beginning
      {"thunder_lance", {}, {700, 0}, {-700, 0}},          // aimed at the caster's own spot
      {"cleave", {-9, 0}, {-170, 0}, {-171, 0}},           // a cone of 160 and 90 degrees: its arc,
      {"cleave", {9, 0}, {80, 94}, {80, -95}},             // its edges,
      {"cleave", {9, 0}, {-9, 0}, {-11, 0}},               // its tip
      {"cleave", {}, {100, 0}, {0, 100}},
  };
  Fighter &inside = addWolf({}, 10), &outside = addWolf({}, 10), &dead = addWolf({}, 10), &hidden = addWolf({}, 10);
  Fighter& fellow = addHero({}, 10);
  dead.vitalTag = kv_VitalType::DEAD, hidden.targetable = false;
  // The edges of the cone lie at 45 degrees: 80, 94 is 14 / √2 = 9.9 away from one and touches,
  // 80, -95 is 15 / √2 = 10.6 away and misses. With no direction to aim in, beam and cone turn to
  // positive x.
  for (const auto& c : cases) {
    // The dead, the hidden and the fellow share the spot that is hit, so a result of one id shows
    // that each of them is left out for a reason other than the shape.
    inside.position = dead.position = hidden.position = fellow.position = hero.position + c.inside;
    outside.position = hero.position + c.outside;
    EXPECT_EQ(gather(skill(c.skill), hero.position + c.target), Ids{inside.id}) << &c - cases;
  }
}

TEST_F(Gathering, ADashCarriesTheShapeAlong) {
  // The hero itself stays where it was; the carried position goes in as an argument. The wolf 60
  // from the start is then 440 behind and must be missed.
  dash = {500, 0};
  addWolf(hero.position + kv_Vector3D{60, 0});
  const Ids ahead{addWolf(hero.position + dash + kv_Vector3D{60, 0}).id};
  for (const char* key : {"frost_ring", "thunder_lance", "cleave"})
    EXPECT_EQ(gather(skill(key), hero.position + kv_Vector3D{900, 0}), ahead) << key;
}

TEST_F(Gathering, TheFilterSaysWhoCounts) {
  Fighter &wolf = addWolf(), &fellow = addHero();
  addHero().alliance = AllianceType::None;
  addWolf().cid = id<MonsterCID>("sluice_gate");
  const ChangedRow scenery(kv_DataFactory::Monster().Get(id<MonsterCID>("sluice_gate")));
  scenery->m_Targeting = false;
  // The lists are compared in order, and the order is that in which the actors joined the arena,
  // with the fixture's hero first. The actor without alliance and the gate appear in no list, not
  // even under All.
  const std::pair<int, Ids> cases[] = {{Filter::Enemy, {wolf.id}},
                                       {Filter::Friend, {hero.id, fellow.id}},
                                       {Filter::All, {hero.id, wolf.id, fellow.id}},
                                       {Filter::None, {}},
                                       {-1, {}}};
  for (const auto& [filter, expected] : cases) {
    skill("mending_light").m_eAffect_Filter = filter;
    EXPECT_EQ(gather(skill("mending_light")), expected) << filter;
  }
}

TEST_F(Gathering, ASingleTargetMustBeThereAndInReach) {
  Fighter& fallen = addHero();
  fallen.vitalTag = kv_VitalType::DEAD;
  const kv_SkillInfoType& hand =
      skill("helping_hand");  // 180, and the caster's radius of 40 beyond its half side of 28
  // 180 + 40 + 28 = 248 is the last distance that counts. It is measured to the position passed
  // in, since fallen never moves between the two calls. Being dead does not exclude a target here.
  EXPECT_EQ(gather(hand, {1248, 1000}, fallen.id), Ids{fallen.id});
  EXPECT_EQ(gather(hand, {1249, 1000}, fallen.id), Ids{});
  EXPECT_EQ(gather(hand, hero.position, 99), Ids{});
  EXPECT_EQ(gather(skill("shield_wall"), {}, 99), Ids{hero.id});
}

struct Conditions : Arena {
  // Static, so that a lambda without captures can reach them; the constructor has to set them anew
  // because they outlive a test.
  static inline double nextDraw = 0;
  static inline int draws = 0;

  Conditions() {
    nextDraw = 0.99999, draws = 0;
    platform::setRandom([] { return ++draws, nextDraw; });
  }
  ~Conditions() override { platform::setRandom(nullptr); }

  // The defaults make the chance hold even at the highest draw used here, so the verdict rests on
  // the comparison alone.
  bool holds(int kind, int comparison = 0, const char* value = "", int chance = 10000) {
    kv_SkillInfoType row;
    kv_ConditionEffectType& condition = row.m_ConditionEffect;
    condition.m_eCondition = kind, condition.m_eComparison = comparison;
    condition.m_Value = value, condition.m_nProbability = chance;
    return CompareCondition(row, hero);
  }
  // A letter for each comparison from None on: = != < > <= >=, and one that there is not.
  std::string verdicts(int kind, const char* value) {
    std::string found;
    for (int comparison = 0; comparison <= 7; ++comparison) found += holds(kind, comparison, value) ? 'y' : '.';
    return found;
  }

  // The places stand for no comparison, =, !=, <, >, <=, >= and an unknown one. Equal values thus
  // satisfy the places 1, 5 and 6.
  static constexpr auto EQUAL = ".y...yy.", LESS = "..yy.y..", GREATER = "..y.y.y.";
  // Things that are there or not answer to = and != alone, as an order among them has no meaning.
  // NEVER also fails !=, which sets a question without an answer apart from a plain no.
  static constexpr auto HAS = ".y......", LACKS = "..y.....", NEVER = "........";
  Fighter& hero = addHero();
};

using Kind = SkillConditionType;

TEST_F(Conditions, CompareWhatTheActorHas) {
  // No maximum is set yet, so there is no percentage to compare.
  EXPECT_EQ(verdicts(Kind::HP, "50"), NEVER);
  // Hit points and fever are compared in percent: 29 of 100 is 29, 150 of 300 is 50. A value is
  // read as far as it is a number, so "30 percent" is 30, "half" is 0 and "3.9" counts as 3 for
  // the chain. Names and numbers both serve for an element.
  hero.stats.Set(kv_EStatsBasic::HP, 29), hero.stats.Set(kv_EStatsBasic::MAXHP, 100);
  hero.stats.Set(kv_EStatsUser::LIMIT_POINT, 150), hero.stats.Set(kv_EStatsUser::MAX_LIMIT_POINT, 300);
  hero.stats.Set(kv_EStatsBasic::BASIC_ELEMENTAL, ElementalType::Water);
  hero.stats.Set(kv_EStatsBasic::BASIC_DEFENCE_TYPE, DefenceType::Plate);
  hero.state = &row(kv_DataFactory::StateEffect(), "burn_2");
  hero.chain = {true, 3};
  const struct {
    int kind;
    const char *value, *expected;
  } cases[] = {
      {Kind::HP, "29", EQUAL},
      {Kind::HP, "30 percent", LESS},
      {Kind::HP, "half", GREATER},
      {Kind::Fever, "50", EQUAL},
      {Kind::StateEffect, "burn_2", HAS},
      {Kind::StateEffect, "burn_1", LACKS},
      {Kind::StateEffect, "itch", NEVER},
      {Kind::StateEffectGroup, "burn", HAS},
      {Kind::StateEffectGroup, "6", LACKS},
      {Kind::Element, "Water", HAS},
      {Kind::Element, "2", HAS},
      {Kind::Defence, "Stone", LACKS},
      {Kind::Defence, "Plate", HAS},
      {Kind::SkillChain, "3.9", EQUAL},
      {Kind::SkillChain, "4", LESS},
      {Kind::None, "0", NEVER},
      {9, "0", NEVER},
  };
  for (const auto& c : cases) EXPECT_EQ(verdicts(c.kind, c.value), c.expected) << &c - cases;
  hero.type = EntityType::FELLOW;
  EXPECT_EQ(verdicts(Kind::Fever, "50"), NEVER);
}

TEST_F(Conditions, TheChainIsTheActorsOwnOrElseTheMissions) {
  EXPECT_EQ(verdicts(Kind::SkillChain, "3"), NEVER);
  changePlayer();
  kv_UserDB::MissionModel().SetSkillConnectCount(4);
  EXPECT_EQ(verdicts(Kind::SkillChain, "3"), NEVER);
  kv_UserDB::MissionModel().SetIsSkillConnected(true);
  EXPECT_EQ(verdicts(Kind::SkillChain, "3"), GREATER);
  // The actor's own chain goes first even when it is not connected, so the mission's connected 4
  // no longer counts.
  hero.chain = {false, 4};
  EXPECT_EQ(verdicts(Kind::SkillChain, "3"), NEVER);
}

// The chance is in ten-thousandths. At the top draw 10000 holds and 9999 does not; at a draw near
// zero even a chance of 0 holds, and -1 does not. The five calls make five draws, including the
// one for None, which could not hold anyway.
TEST_F(Conditions, EveryTestDrawsOnce) {
  EXPECT_TRUE(holds(Kind::Chance));
  EXPECT_FALSE(holds(Kind::Chance, 0, "", 9999));
  EXPECT_FALSE(holds(Kind::None));
  nextDraw = 0.00004;
  EXPECT_TRUE(holds(Kind::Chance, 0, "", 0));
  EXPECT_FALSE(holds(Kind::Chance, 0, "", -1));
  EXPECT_EQ(draws, 5);
}

}  // namespace
