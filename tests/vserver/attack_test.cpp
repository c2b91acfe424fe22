/*
 * Follows a player's normal attack from the request to the kill and the loot picked up afterwards.
 * The tests send orders as packets, let the stage's time run and then judge by the packets heard
 * and by the player's state. The fixture sets up an arena with a party; a test that changes rows,
 * party or collision grid for it sets up another one afterwards. Packets pile up until
 * stage.forget(), so a count covers the time since then, and damage or loot can be foretold only
 * after loadDice().
 */
#include "base/time/time_helper.h"
#include "data/tables/items/instance_item_tables.h"
#include "sparring.h"
#include "support/changed_row.h"

namespace {

class AttackTest : public Sparring {
 protected:
  AttackTest() { stage.beginArena(stage.party(3)); }

  void attack(const vs_ActorEntity& target) { stage.send(CPacket_ATTACK_BEGIN_REQ{PLAYER, target.ID()}); }
  // Read from the stats on each call, so it follows a change of them.
  int swingMs() { return player().Stats().GetInt(Stat::NORMAL_ATTACK_RUNTIME); }
  int limitPoints() { return player().Stats().GetInt(kv_EStatsUser::LIMIT_POINT); }

  // "6x2 8x1 " of the last drop.
  std::string dropped() {
    std::string text;
    for (const auto& items : last<CPacket_INSTANCEITEMEX_NOTIFY>().m_InstanceItemListVec)
      text += std::to_string(items.m_ItemGroupCID) + "x" + std::to_string(items.m_nCount) + " ";
    return text;
  }
  // Gives the error code of the answer, where 0 means that the items were handed over.
  int collect(int group, int number, int actionKey = 0) {
    stage.send(CPacket_INSTANCE_ITEM_REQ{actionKey, {{group, 1, number}}});
    stage.step();
    return last<CPacket_INSTANCE_ITEM_RES>().m_sErrorCode;
  }
};

}  // namespace

TEST_F(AttackTest, ThePlayerKillsOneWolf) {
  // The reference keeps the wolf usable after the server has removed it, so that IsGone() can
  // still be asked.
  const kv_Ref wolf(&addWolf(1000, 600));
  const std::uint32_t uid = wolf->ID();
  attack(*wolf);
  ASSERT_TRUE(stage.runUntil([&] { return wolf->IsGone(); }));

  // The wolf is about 510 away. The request is answered as out of range, but the player still
  // walks there and attacks without a second order.
  EXPECT_EQ(last<CPacket_ATTACK_BEGIN_RES>().m_sErrorCode, vs_Result::OUT_OF_ATTACK_RANGE);
  ASSERT_EQ(count<CPacket_DIE_NOTIFY>(), 1u);
  EXPECT_EQ(last<CPacket_DIE_NOTIFY>().m_UserUID, uid);
  EXPECT_EQ(last<CPacket_DIE_NOTIFY>().m_Attacker, PLAYER);
  // The death carries the key of the last swing, which ties the two packets together.
  EXPECT_EQ(last<CPacket_DIE_NOTIFY>().m_nActionKey, last<CPacket_ATTACK_BEGIN_NOTIFY>().m_nActionKey);
  EXPECT_EQ(count<CPacket_ATTACK_CANCEL_NOTIFY>(), 0u);
  EXPECT_EQ(count<CPacket_DELETE_OBJECT_NOTIFY>(), 1u);
  EXPECT_TRUE(player().IsInState(StateType::IDLE));
}

TEST_F(AttackTest, NoOrderBringsTheNextSwingSooner) {
  // Both stand 80 away, on opposite sides, so either can be hit without a walk. Level 90 lets them
  // outlast the test.
  vs_Monster &one = addWolf(580, 500, 90), &other = addWolf(420, 500, 90);
  loadDice(0.5);
  attack(one);
  stage.step();
  // The same order again must not cancel the swing that is under way.
  attack(one);
  stage.step();
  EXPECT_EQ(count<CPacket_ATTACK_CANCEL_NOTIFY>(), 0u);
  attack(other);
  stage.step();
  move(501, 500);
  stage.step();
  attack(other);
  // A new target, a step aside and another order lie behind, and still the next swing has to wait
  // for the full time of the first. It comes in the last 100 ms and goes to the target ordered
  // last.
  stage.run(swingMs() - 100);
  EXPECT_EQ(count<CPacket_ATTACK_BEGIN_NOTIFY>(), 1u);
  EXPECT_EQ(count<CPacket_ATTACK_CANCEL_NOTIFY>(), 1u);
  stage.run(100);
  EXPECT_EQ(last<CPacket_ATTACK_BEGIN_NOTIFY>().m_TargetUID, other.ID());
}

TEST_F(AttackTest, HitsInARowGrowStrongerAndTheInvincibleAreMissed) {
  // The wolf has to survive ten swings and more at the raised attack.
  wolfRow.m_Immortal = true;
  vs_Monster& wolf = addWolf(580, 500);
  set(player(), {{Stat::ATK_A_CONSTANT, 10000}});
  // Brings the changed constant into the player's final stats before the first swing.
  player().status().recompute();
  loadDice(0.5);
  attack(wolf);
  stage.runUntil([&] { return count<CPacket_ATTACK_BEGIN_NOTIFY>() == 10; });
  const auto swings = stage.heard<CPacket_ATTACK_BEGIN_NOTIFY>();
  // The first nine swings do the same damage, and the tenth does 5 percent more: 1000 would become
  // 1050. The tolerance of 2 leaves room for rounding.
  EXPECT_EQ(swings[8].m_nDamage, swings[0].m_nDamage);
  EXPECT_NEAR(swings[9].m_nDamage, swings[0].m_nDamage * 1.05, 2);

  stage.forget();
  // A matching DecrementInvicible() must follow, or the wolf would stay out of reach of the later
  // swings.
  wolf.IncrementInvicible();
  stage.run(3000);
  EXPECT_FALSE(last<CPacket_ATTACK_BEGIN_NOTIFY>().m_bIsHit);
  EXPECT_TRUE(updates(UpdateStatusType::HP).empty());
  wolf.DecrementInvicible();
  stage.run(swingMs() + 20);
  // The misses have broken the row, so the damage is back at that of the first swing.
  EXPECT_EQ(last<CPacket_ATTACK_BEGIN_NOTIFY>().m_nDamage, swings[0].m_nDamage);
}

TEST_F(AttackTest, ARestrictionBreaksItOffAndRefusesANewOne) {
  vs_Monster& wolf = addWolf(580, 500, 90);
  attack(wolf);
  stage.step();
  player().SkillManager().Restriction().AddOfSkill(SkillRestrictionType::Attack);
  stage.step();
  EXPECT_EQ(count<CPacket_ATTACK_CANCEL_NOTIFY>(), 1u);
  attack(wolf);
  stage.run(2000);
  EXPECT_EQ(last<CPacket_ATTACK_BEGIN_RES>().m_sErrorCode, vs_Result::CANNOT_MOVE);
  // Still only the swing from before the restriction: the refused order must not lead to one
  // later.
  EXPECT_EQ(count<CPacket_ATTACK_BEGIN_NOTIFY>(), 1u);

  stage.send(CPacket_ATTACK_BEGIN_REQ{wolf.ID(), PLAYER});  // not the sender's to order
  stage.step();
  EXPECT_EQ(last<CPacket_ATTACK_BEGIN_RES>().m_sErrorCode, vs_Result::NO_ATTACK_TARGET);
}

TEST_F(AttackTest, TheOrderOutlastsAStunAThrowAndBeingHeld) {
  vs_Monster& wolf = addWolf(580, 500, 90);
  kv_Restriction& restriction = player().SkillManager().Restriction();
  // Forgets first, so only swings within the given time count. Packets from before are lost to any
  // later check.
  const auto swingsWithin = [&](int ms) {
    stage.forget();
    stage.run(ms);
    return count<CPacket_ATTACK_BEGIN_NOTIFY>() > 0;
  };
  attack(wolf);
  ASSERT_TRUE(swingsWithin(100));

  restriction.AddOfSkill(SkillRestrictionType::Action);
  EXPECT_FALSE(swingsWithin(2000));
  restriction.ReleaseOfSkill(SkillRestrictionType::Action);
  EXPECT_TRUE(swingsWithin(100));

  // 300 is 280 away from the wolf and out of reach, so the player has to walk back before it can
  // swing again.
  ASSERT_EQ(player().movement().DoMove({300, 500}), 0);
  // Lasts 500 ms from the present tick and then ends by itself, unlike the restrictions that need
  // a release.
  player().SkillManager().PhysicalRestriction().UpdateRestriction(qd_TimeHelper::GetTickCount(), 500);
  EXPECT_FALSE(swingsWithin(500));
  EXPECT_TRUE(swingsWithin(3000));

  ASSERT_EQ(player().movement().DoMove({300, 500}), 0);
  // The player is out of reach again and may not walk, so no swing can come until the release.
  restriction.AddOfSkill(SkillRestrictionType::Move);
  EXPECT_FALSE(swingsWithin(2000));
  restriction.ReleaseOfSkill(SkillRestrictionType::Move);
  EXPECT_TRUE(swingsWithin(3000));

  // The target dies while the player is stunned. The order then has nothing left to do and must
  // end in IDLE instead of waiting for the release.
  restriction.AddOfSkill(SkillRestrictionType::Action);
  wolf.OnDie(0, 0, true, true);
  stage.runUntil([&] { return !player().IsTarget(); });
  stage.step();
  EXPECT_TRUE(player().IsInState(StateType::IDLE));
}

TEST_F(AttackTest, TheOrderOutlastsAThrowOnTheWayButNoWalk) {
  vs_Monster& wolf = addWolf(1200, 500, 90);
  // An ASSERT in here leaves only the lambda, so the test itself goes on after a failure.
  const auto throwBack = [&] {
    attack(wolf);
    // The wolf is 700 away, so after 200 ms the player is still on its way to it.
    stage.run(200);
    ASSERT_TRUE(player().IsInState(StateType::CHASE));
    player().SkillManager().PhysicalRestriction().UpdateRestriction(qd_TimeHelper::GetTickCount(), 500);
    stage.run(100);
    ASSERT_TRUE(player().IsInState(StateType::IDLE));
  };
  throwBack();
  EXPECT_TRUE(stage.runUntil([&] { return count<CPacket_ATTACK_BEGIN_NOTIFY>() > 0; }, 10'000));

  // The same throw twice more, followed once by a walk and once by a stop. Either is a new order
  // and must end the attack for good.
  for (const bool walks : {true, false}) {
    ASSERT_EQ(player().movement().DoMove({500, 500}), 0);
    throwBack();
    // With the 100 ms inside throwBack() this outlasts the throw of 500 ms, so the player is free
    // again when the new order comes.
    stage.run(600);
    walks ? move(400, 500) : stop();
    stage.forget();
    stage.run(5000);
    EXPECT_EQ(count<CPacket_ATTACK_BEGIN_NOTIFY>(), 0u);
  }
}

TEST_F(AttackTest, ASkillIsFollowedByTheAttackThatItInterrupted) {
  vs_Monster& wolf = addWolf(580, 500, 90);
  attack(wolf);
  stage.run(100);
  stage.send(CPacket_SKILL_BEGIN_REQ{PLAYER, wolf.ID(), idOf<SkillCID>("cleave")});
  ASSERT_TRUE(stage.runUntil([&] { return count<CPacket_SKILL_END_NOTIFY>() > 0; }));
  // Forgets the swings from before the skill, so the one awaited must come after it, and no new
  // attack was ordered.
  stage.forget();
  EXPECT_TRUE(stage.runUntil([&] { return count<CPacket_ATTACK_BEGIN_NOTIFY>() > 0; }, 3000));
}

TEST_F(AttackTest, SoIsAWalkToAFriendInNeed) {
  const int help = idOf<SkillCID>("helping_hand");
  // The skill must be allowed during a fight, or it would not be accepted here.
  stage.edit(kv_DataFactory::Skill().Get(help)).m_eCombatState_Type = SkillCombatStateType::Any;
  stage.beginArena(stage.party(3, {"bram"}));
  vs_Monster& wolf = addWolf(580, 500, 90);
  vs_Fellow& bram = *player().fellows()[0];
  // 400 away from the player, who has to leave the wolf to help.
  bram.ResetPos(500, 900);
  attack(wolf);
  stage.run(100);
  stage.send(CPacket_SKILL_BEGIN_REQ{PLAYER, bram.ID(), help});
  ASSERT_TRUE(stage.runUntil([&] { return count<CPacket_SKILL_END_NOTIFY>() > 0; }));
  stage.forget();
  EXPECT_TRUE(stage.runUntil([] { return player().IsInState(StateType::ATTACK); }, 5000));
  // The skill was aimed at bram, so the lock has to return to the wolf.
  EXPECT_EQ(player().GetLockOnTarget(), wolf.ID());
}

TEST_F(AttackTest, WhoFindsNoWayWaitsForOneQuietly) {
  kv_CollisionGrid grid({2048, 1024});
  // Blocks one column over all rows, which leaves no way around between the player at 500 and the
  // wolf at 1300.
  for (int row = 0; row < grid.rows(); ++row) grid.setCell(30, row, true);
  stage.beginArena(stage.party(3), grid);
  vs_Monster& wolf = addWolf(1300, 500, 90);
  attack(wolf);
  stage.step();
  stage.forget();
  stage.run(5000);
  // Five seconds without a single packet: the search for a way must not be announced over and
  // over.
  EXPECT_EQ(stage.ids(), "");
  // Puts the wolf on the player's side of the wall. The old order must take effect now without
  // being repeated.
  wolf.ResetPos(700, 500);
  EXPECT_TRUE(stage.runUntil([&] { return count<CPacket_ATTACK_BEGIN_NOTIFY>() > 0; }, 3000));
}

TEST_F(AttackTest, OnlyWhatWasDroppedCanBeCollected) {
  vs_Monster& wolf = addWolf(580, 500);
  const int herb = idOf<InstanceItemGroupCID>("healing_herb");
  loadDice(0.1);
  // The wolf survives the first blow, which drops less than the deadly one after it.
  strike(player(), wolf, 1);
  EXPECT_EQ(dropped(), "8x1 ");
  strike(player(), wolf, 5000);
  EXPECT_EQ(dropped(), "6x2 8x1 " + std::to_string(herb) + "x1 ");

  // Group 7 was not among the drops, and a negative number must not be taken either. Group 8 fell
  // once with each blow, so 2 of it are granted. INT_MAX of group 6 is refused, and after that
  // even a single one is.
  EXPECT_NE(collect(7, 1), 0);
  EXPECT_NE(collect(6, -5), 0);
  EXPECT_EQ(collect(8, 2), 0);
  EXPECT_NE(collect(6, INT_MAX), 0);
  // Two values in one number: 10 in the upper 16 bits and 2 in the lower, together 655362.
  EXPECT_EQ(updates(UpdateStatusType::LimitPoint).back().m_nParam4, 10 << 16 | 2);
  EXPECT_NE(collect(6, 1), 0);
  EXPECT_EQ(limitPoints(), 22);

  set(player(), {{Stat::HP, 1}});
  EXPECT_EQ(collect(herb, 1, 4242), 0);
  // The herb heals a tenth of MAXHP, added to the 1 that was left.
  EXPECT_EQ(hpOf(player()), 1 + player().Stats().GetInt(Stat::MAXHP) / 10);
  EXPECT_EQ(updates(UpdateStatusType::HP).back().m_usReason, vs_Reason::PICK_UP);
  // The action key of the request comes back with the healing, so the two can be matched.
  EXPECT_EQ(updates(UpdateStatusType::HP).back().m_nParam4, 4242);

  // A fresh herb has to lie there, so that the refusal is due to the death and not to an empty
  // floor.
  strike(player(), addWolf(580, 500), 5000);
  player().OnDie(0, 1, true, true);
  EXPECT_NE(collect(herb, 1), 0) << "no herb helps the dead";
  EXPECT_EQ(hpOf(player()), 0);
}

TEST_F(AttackTest, WhatHealsIsSaidByItsRow) {
  const auto rowOf = [](std::string_view key) {
    return kv_DataFactory::InstanceItemGroupInfo().Get(idOf<InstanceItemGroupCID>(key));
  };
  // Herb and box swap roles: the herb no longer heals and the box gives 50 percent. Healing that
  // hung on the herb's key instead of the row would fail here.
  const ChangedRow herb(rowOf("healing_herb")), box(rowOf("reward_box"));
  herb->m_nHealing_Percent = 0;
  box->m_nHealing_Percent = 50;
  stage.beginArena(stage.party(3));
  loadDice(0.1);
  strike(player(), addWolf(580, 500), 5000);
  set(player(), {{Stat::HP, 1}});
  EXPECT_EQ(collect(box->m_cidKey, 1), 0);
  EXPECT_EQ(hpOf(player()), 1 + player().Stats().GetInt(Stat::MAXHP) / 2);
}

TEST_F(AttackTest, KillsLeaveMoreByOverKillAndBoxesWhileTheyLast) {
  loadDice(0.5);
  vs_Monster &first = addWolf(580, 500), &second = addWolf(580, 520), &third = addWolf(580, 540);
  const kv_SkillEffectParam cleave(256, kv_DataFactory::Skill().Get(idOf<SkillCID>("cleave")));
  // One point more than the wolf has kills it but is no over-kill, while twice its HP is: with 100
  // HP, 101 would not count and 200 would.
  strike(player(), first, hpOf(first) + 1, cleave);
  EXPECT_EQ(count<CPacket_SKILL_OVER_KILL_NOTIFY>(), 0u);
  strike(player(), second, 2 * hpOf(second), cleave);
  EXPECT_EQ(count<CPacket_SKILL_OVER_KILL_NOTIFY>(), 1u);
  EXPECT_EQ(dropped(), "6x2 7x1 8x1 ");

  set(player(), {{Stat::LPDROP_A_RATE, 5000}});
  // The player must have struck the wolf before, because the deadly damage names the wolf itself
  // as its source.
  strike(player(), third, 1);
  third.blows().OnDamageFrom(5000, &third, vs_Reason::STATE_EFFECT, 0, cleave, true);  // it burns to death
  // The raised rate turns the two of group 6 into three. Group 7 is missing now, and the number of
  // reward notices stays at NORMAL_REWARDS.
  EXPECT_EQ(dropped(), "6x3 ");
  EXPECT_EQ(count<CPacket_REWARDBOX_NOTIFY>(), std::size_t(BattleStage::NORMAL_REWARDS));
}
