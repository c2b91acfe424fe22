/*
 * Checks how a blow is worked out, rolled and carried through: the damage sum, the chance to hit,
 * the loss of hit points, death, reflection, drain and revival. The fixture puts a player and a
 * wolf into an arena with round stats, so that the expected numbers can be done by hand. Tests
 * strike, step the stage where an effect needs a turn of the loop, then read the recorded notices.
 * Since changes() wipes that record, other notices must be counted before it is called.
 */
#include "data/tables/combat/relation_tables.h"
#include "sparring.h"

namespace {

class DamageTest : public Sparring {
 protected:
  DamageTest() {
    stage.beginArena();
    // Held by reference because tests go on reading the wolf after it has died.
    wolf = kv_Ref(&addWolf(600, 500));
    set(*wolf, {{Stat::MAXHP, 1000}, {Stat::HP, 1000}});
    set(player(), {{Stat::MAXHP, 1000}, {Stat::HP, 1000}, {Stat::CRITICAL_VALUE, 15000}});
    // Counts on the reduction slots lying side by side from the first to the last one named here.
    for (int slot = Stat::DMGREDUCE_A_CONSTANT; slot <= Stat::DMGREDUCE_B_RATE; ++slot) player().Stats().Set(slot, 0);
  }

  // "who:change " for each notice of hit points; P is the player.
  std::string changes() {
    std::string text;
    // A loss is positive and a gain negative, so a healing of 20 reads "P:-20".
    for (const auto& update : updates(UpdateStatusType::HP))
      text += (update.m_UserUID == PLAYER ? "P:" : "W:") + std::to_string(update.m_nParam3) + " ";
    stage.forget();
    return text;
  }

  kv_Ref<vs_Monster> wolf;
};

}  // namespace

TEST_F(DamageTest, TheFormula) {
  struct Case {
    double attack, defence;
    int damage;
    double rate = 0, constant = 0, ignoreRate = 0, weight = 1;
    bool isCritical = false;
    // NIL leaves the slot out. Otherwise value is written over what the fixture set, even when it
    // is 0: the critical row with a CRITICAL_VALUE of 0 does no damage.
    int ownSlot = Stat::NIL, enemySlot = Stat::NIL;
    double value = 0;
  };
  // The plain rows fit, to within one point, attack² / (attack + k × defence), where k is 2/3 if
  // attack is above 1.3 times defence, 2 if it is below 0.7 times, else 1. So 1300 against 1000
  // gives 1690000 / 2300 = 734, while 1301 falls into the next band and gives 860. Rate and
  // constant raise the attack without changing the band: (1000 × 2 + 100) × 0.75 = 1575. A flat
  // reduction comes before the weight: (750 - 100) × 0.5 = 325.
  const Case cases[] = {
      {1000, 500, 750},
      {1000, 1000, 500},
      {1300, 1000, 734},
      {1301, 1000, 860},
      {700, 1000, 288},
      {699, 1000, 181},
      {500, 1000, 99},
      {1000, 0, 1000},
      {0, 0, 0},
      {.attack = 0, .defence = 0, .damage = 50, .constant = 50},
      {.attack = 1000, .defence = 500, .damage = 1575, .rate = 20000, .constant = 100},
      {.attack = 1000, .defence = 500, .damage = 1125, .isCritical = true},
      {.attack = 1000, .defence = 500, .damage = 0, .isCritical = true, .ownSlot = Stat::CRITICAL_VALUE},
      {.attack = 1000, .defence = 1000, .damage = 750, .ownSlot = Stat::DEFIGNORE_A_RATE, .value = 5000},
      {.attack = 1000, .defence = 1000, .damage = 1000, .ownSlot = Stat::DEFIGNORE_B_CONSTANT, .value = 5000},
      {.attack = 1000, .defence = 1000, .damage = 750, .ignoreRate = 5000},
      {.attack = 1000,
       .defence = 500,
       .damage = 325,
       .weight = 0.5,
       .enemySlot = Stat::DMGREDUCE_B_CONSTANT,
       .value = 100},
      {.attack = 1000, .defence = 500, .damage = 0, .enemySlot = Stat::DMGREDUCE_A_RATE, .value = 20000},
      {.attack = 2e9, .defence = 0, .damage = INT_MAX, .weight = 2},
  };
  const kv_Parameter own = player().Stats(), enemy = wolf->Stats();
  for (const Case& c : cases) {
    // Each case starts from the saved stats, or a slot set by one would spill into the next.
    player().Stats() = own, wolf->Stats() = enemy;
    set(player(), {{Stat::ATTACK, c.attack}});
    set(*wolf, {{Stat::DEFENCE, c.defence}});
    if (c.ownSlot != Stat::NIL) set(player(), {{c.ownSlot, c.value}});
    if (c.enemySlot != Stat::NIL) set(*wolf, {{c.enemySlot, c.value}});
    EXPECT_EQ(player().blows().CalcAttackDamage(
                  wolf.get(), 0, 0, true, c.isCritical,
                  {.damageConstant = c.constant, .damageRate = c.rate, .ignoreRate = c.ignoreRate, .weight = c.weight}),
              c.damage)
        << "case " << &c - cases;
  }
}

TEST_F(DamageTest, ElementsCountAndAllTakesNothing) {
  set(player(), {{Stat::ATTACK, 1000}});
  set(*wolf, {{Stat::DEFENCE, 0}});
  const auto damage = [&](int element) {
    return player().blows().CalcAttackDamage(wolf.get(), 0, element, true, false);
  };
  // With 1000 attack and no defence, a table entry of 100 means 1000 damage, hence the factor of
  // ten. The leeway of 1 takes up a cut fraction.
  for (int element = ElementalType::Fire; element < ElementalType::All; ++element)
    EXPECT_NEAR(damage(element), 10 * kv_ElementalTable::INST().Find(element, wolf->GetElemental()), 1);
  set(*wolf, {{Stat::BASIC_ELEMENTAL, ElementalType::All}});
  EXPECT_EQ(damage(ElementalType::Fire), 0);
  EXPECT_EQ(damage(ElementalType::None), 1000);
}

TEST_F(DamageTest, ARollHitsUpToTheChance) {
  set(player(), {{Stat::HIT_RATE, 9000}, {Stat::CRITICAL_RATE, 7999}});
  set(*wolf, {{Stat::EVADE_RATE, 1000}});
  // A hit rate of 9000 less 1000 evasion leaves 8000 of 10000. The roll 0.80004 counts as 8000,
  // which still hits but is over the critical chance of 7999; 0.80006 counts as 8001 and misses.
  loadDice(0.80004);
  EXPECT_TRUE(player().blows().DecideHit(*wolf, true));
  EXPECT_FALSE(player().blows().DecideCritical());
  loadDice(0.80006);
  EXPECT_FALSE(player().blows().DecideHit(*wolf, true));
  EXPECT_TRUE(player().blows().DecideHit(*wolf, false));
}

TEST_F(DamageTest, TheLastBlowIsToldWholeAndKillsOnce) {
  set(*wolf, {{Stat::HP, 30}});
  strike(player(), *wolf, 100);
  // This blow meets a wolf already at 0. It is told with its full 100, but it is not counted as an
  // attack and brings no second death.
  strike(player(), *wolf, 100);
  stage.step();
  EXPECT_EQ(count<CPacket_DIE_NOTIFY>(), 1u);
  EXPECT_EQ(changes(), "W:100 W:100 ");
  EXPECT_EQ(hpOf(*wolf), 0);
  EXPECT_EQ(wolf->blows().GetAttackedCount(PLAYER), 1);
}

TEST_F(DamageTest, TheUndyingLoseNothing) {
  wolf->SetUndying(true);
  strike(player(), *wolf, 5000);
  EXPECT_EQ(changes(), "W:5000 ");
  EXPECT_EQ(hpOf(*wolf), 1000);
  EXPECT_EQ(wolf->blows().GetAttackedCount(PLAYER), 0);
}

TEST_F(DamageTest, ReflectionComesOnceAndBeforeTheDrain) {
  set(*wolf, {{Stat::DMGREFLECT_A_RATE, 1000}, {Stat::DMGREFLECT_B_RATE, 1000}});
  set(player(), {{Stat::DMGREFLECT_A_CONSTANT, 5}, {Stat::DMGDRAIN_A_RATE, 2000}, {Stat::HP, 900}});
  // The two rates of 10% compound: 10, then a tenth of 110, make 21. The player's own constant of
  // 5 brings the wolf no further loss, so what is reflected is not reflected back. The drain then
  // returns 20% of 100.
  strike(player(), *wolf, 100);
  EXPECT_EQ(changes(), "W:100 P:21 P:-20 ");
  EXPECT_EQ(player().blows().GetAttackedCount(PLAYER), 1);

  set(*wolf, {{Stat::DMGREFLECT_A_RATE, 0}, {Stat::DMGREFLECT_B_RATE, 0}});
  set(player(), {{Stat::HP, 990}});
  // The drain is worth 20 again, but from 990 only 10 fit under the maximum, and the notice tells
  // what was really gained.
  strike(player(), *wolf, 100);
  EXPECT_EQ(changes(), "W:100 P:-10 ");
  // The wolf stands at 800 here, so adding INT_MAX must stop at the maximum instead of
  // overflowing.
  wolf->Heal(INT_MAX, vs_Reason::SKILL, 0, 0);
  EXPECT_EQ(hpOf(*wolf), 1000);
}

TEST_F(DamageTest, TheFallenStayUntilTheyAreRevived) {
  strike(*wolf, player(), 5000);
  stage.run(1000);
  EXPECT_EQ(player().OnMove({700, 700}), vs_Result::NOT_ALIVE);
  ASSERT_TRUE(player().Resurrection(false, 0.25));
  EXPECT_EQ(hpOf(player()), player().Stats().GetInt(Stat::MAXHP) / 4);
  stage.rules.isOn = false;  // no notice says that it lives again
  stage.step();
  EXPECT_EQ(player().OnMove({700, 700}), 0);
  stage.run(2000);
  EXPECT_EQ(player().CurPos(), (kv_Vector3D{700, 700}));

  strike(*wolf, player(), 5000);
  stage.step();
  player().Resurrection(false);
  strike(*wolf, player(), 5000);  // before it has stood up
  stage.step();
  EXPECT_TRUE(player().IsInState(StateType::DIE));
  // Nothing in this test clears the record, so the count covers all three deaths, the last one
  // struck between the revival and the next step.
  EXPECT_EQ(count<CPacket_DIE_NOTIFY>(), 3u);
}
