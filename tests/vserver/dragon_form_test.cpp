/*
 * Follows a player through the change into a dragon: a cast of five seconds, the form itself and
 * the return to the old stats. The tests grant limit points, start the cast and run the stage to
 * just before or after each turning point to see what the player may do there. Others cover the
 * refusals, a teleport in the middle of the cast, and a mission that ends while the change is
 * still under way.
 */
#include "data/tables/characters/dragon_tables.h"
#include "protocol/messages/dragon_messages.h"
#include "protocol/messages/mission_messages.h"
#include "sparring.h"

namespace {

class DragonFormTest : public Sparring {
 protected:
  DragonFormTest() { begin(); }

  // Tests call this again to replace the running mission with a fresh one.
  void begin() {
    vs_Party party = stage.party(3);
    BattleGround::arm(party, "notched_sword");
    stage.beginArena(party);
  }
  // Returns 0 when the cast begins, otherwise the code of the refusal.
  int startWith(int points) {
    player().SetLp(points, vs_Reason::NONE, 0, 0);
    return player().ChangeClassDragonStart();
  }
};

}  // namespace

TEST_F(DragonFormTest, ItIsCastLastsByThePointsAndEnds) {
  vs_Monster& wolf = addWolf(580, 500, 90);
  const kv_Parameter before = player().Stats();
  set(player(), {{Stat::HP, std::floor(before.Get(Stat::MAXHP) / 2)}});
  player().OnAttack(wolf.ID());
  stage.step();
  ASSERT_EQ(startWith(150), 0);
  EXPECT_EQ(last<CPacket_DRAGON_FORM_NOTIFY>().m_sLimitSecTime, 10000);

  // The cast takes 5000 ms. At 4900 the player is invincible and its orders are refused; at 5100
  // it is a dragon.
  stage.run(4900);
  EXPECT_TRUE(player().IsInvicible());
  EXPECT_EQ(player().ChangeClassDragonStart(), vs_Result::DRAGON_ALREADY);
  EXPECT_EQ(player().OnMove({700, 700}), vs_Result::CANNOT_MOVE);
  EXPECT_EQ(player().OnAttack(wolf.ID()), vs_Result::CANNOT_MOVE);
  EXPECT_EQ(player().OnActiveSkill(wolf.ID(), idOf<SkillCID>("cleave")), -30185);
  // This is the attack begun before the cast; the refused order added none.
  EXPECT_EQ(count<CPacket_ATTACK_BEGIN_NOTIFY>(), 1u);

  stage.run(200);
  ASSERT_TRUE(player().isDragon());
  EXPECT_FALSE(player().IsInvicible());
  EXPECT_EQ(player().GetLockOnTarget(), wolf.ID());
  EXPECT_GE(player().Stats().Get(Stat::MAXHP), before.Get(Stat::MAXHP) + player().DragonInfo()->m_nBasic_HP);
  // The share of hit points is carried over, not their number: half of the old maximum becomes
  // about half of the larger one.
  EXPECT_NEAR(hpOf(player()) / player().Stats().Get(Stat::MAXHP), 0.5, 0.05);
  EXPECT_EQ(player().GetElemental(ElementalType::Fire), ElementalType::Zero);
  EXPECT_EQ(stage.view.find(PLAYER)->maxHp, player().Stats().GetInt(Stat::MAXHP));
  player().RestoreLP(0, 30, vs_Reason::PICK_UP, 0, 6, 10, 3);
  EXPECT_EQ(updates(UpdateStatusType::LimitPoint).back().m_nParam1, 0);
  EXPECT_EQ(updates(UpdateStatusType::LimitPoint).back().m_nParam4, 3);

  // 5100 + 9700 = 14800 ms, just short of the cast's 5000 plus the announced 10000.
  stage.run(9700);
  EXPECT_TRUE(player().isDragon());
  stage.run(5000);  // its aura fades too
  EXPECT_FALSE(player().isDragon());
  for (const int slot : {Stat::MAXHP, Stat::ATTACK, Stat::DEFENCE, Stat::NORMAL_MOVE_SPEED, Stat::NORMAL_ATTACK_RUNTIME,
                         Stat::NORMAL_ATTACK_RANGE_MAX})
    EXPECT_EQ(player().Stats().Get(slot), before.Get(slot)) << slot;
}

TEST_F(DragonFormTest, Refusals) {
  EXPECT_EQ(startWith(99), vs_Result::DRAGON_TOO_FEW_POINTS);
  set(player(), {{kv_EStatsUser::MAX_LIMIT_POINT, 0}});
  // With a maximum of 0 the points are full and empty at once, and that must not pass as enough.
  EXPECT_EQ(startWith(0), vs_Result::DRAGON_TOO_FEW_POINTS);
  set(player(), {{kv_EStatsUser::MAX_LIMIT_POINT, 300}, {kv_EStatsUser::DRAGON_TIER, 9}});
  EXPECT_EQ(startWith(100), vs_Result::DRAGON_NO_FORM);
  player().OnActiveSkill(PLAYER, idOf<SkillCID>("shield_wall"));
  stage.step();
  // The tier is not put back, so this reply and the next show that casting and death are reported
  // ahead of the missing form.
  EXPECT_EQ(startWith(100), vs_Result::DRAGON_CASTING_SKILL);
  player().OnDie(0, 0, true, true);
  EXPECT_EQ(startWith(100), vs_Result::DRAGON_NOT_ALIVE);
}

// While the party travels nobody can launch what belongs to the form.
TEST_F(DragonFormTest, ACastThatATeleportInterruptsEndsBehindIt) {
  std::vector<int> effects[2];
  for (const bool travels : {false, true}) {
    begin();
    ASSERT_EQ(startWith(300), 0);
    // The cast has 40 ms left. Without travel the 100 ms below complete it. With travel its end
    // falls within the 300 ms after the portal request, yet the change waits until the second
    // request is in.
    stage.run(4960);
    if (travels) {
      stage.send(CPacket_MISSION_PORTAL_EX_REQ{0, 0});
      stage.run(300);
      EXPECT_FALSE(player().isDragon());
      stage.send(CPacket_MISSION_PORTAL_PREPARE_REQ{.m_bbOnStayed = false});
    }
    stage.run(100);
    EXPECT_TRUE(player().isDragon());
    std::vector<CStateEffectInfo> lying;
    player().SkillManager().GetStateEffect_Sending(lying);
    for (const auto& effect : lying) effects[travels].push_back(effect.m_StateEffectCID);
  }
  // Two empty lists would be equal as well and prove nothing.
  EXPECT_FALSE(effects[false].empty());
  EXPECT_EQ(effects[true], effects[false]);
}

TEST_F(DragonFormTest, ItsTimersEndWithTheMission) {
  for (const int ms : {1000, 6000}) {  // in the cast, in the form
    ASSERT_EQ(startWith(100), 0);
    stage.run(ms);
    stage.server().DestoryMission();
    begin();
    // Leaves time for a timer of the old mission to go off in the new one, where it would show up
    // as a notice.
    stage.run(15000);
    EXPECT_EQ(stage.ids(), "");
  }
}
