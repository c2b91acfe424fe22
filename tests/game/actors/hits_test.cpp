// Hits land with the blow, whenever their notices come.

#include <fmt/format.h>

#include "game/actors/display/damage_mask.h"
#include "model/model.h"
#include "player/progress/mission_model.h"
#include "player/user_db.h"
#include "protocol/status_reason.h"
#include "support/stages/actor_stage.h"

namespace {

constexpr std::uint32_t ATTACK = kv_FsmType::MakeAnimationType(kv_FsmType::ATTACK, 0);
// Swings of one attacker take multiples of KEY, so that a notice finds the swing it belongs to.
constexpr int KEY = 0x100, BITE_MS = 270;

struct Hits : testing::Test {
  Hits() { stage.open(); }

  // From now on wolves bite at 100, 270 and 500 ms.
  static void biteThrice(Net_Monster& wolf) {
    // The wolves share this core model. Altering the target's is therefore enough to make its
    // attackers bite three times.
    kv_Resource_CoreModel& model = *wolf.Model()->Core();
    // The signals already there are moved before the new ones are added; the other way round, all
    // three bites would fall at 100 ms.
    for (const auto& signal : *model.SignalsOf(ATTACK, kv_eDIR::ALL)) signal->OffsetMs = 100;
    for (const int ms : {BITE_MS, 500})
      model.AddSignal(ATTACK, kv_eDIR::ALL, {.OffsetMs = ms, .body = kv_Signal_DamageEvent{}});
  }

  ActorStage stage;
};

// Damage is split over the blows by a rounded running total. Of 100, three bites bring it to 33,
// 67 and 100, so they take 33, 34 and 33. Shares whose bite is past when the notice comes land at
// once: at 300 ms that is 67, and 33 remain for the last bite. Whatever ends the swing early
// releases the rest in one piece.
TEST_F(Hits, LandWithTheBlowWheneverTheirNoticeComes) {
  enum Twist { NONE, CANCELLED, REPLACED, REMOVED };
  struct Case {
    const char* name;
    double distance;
    Twist twist;  // 200 ms into the swing
    int noticeMs;
    const char* losses;  // each with its time, in frames of 20 ms
  };
  // Bites at 100, 270 and 500 ms show in the frames of 120, 280 and 520. After a cancel at 200 the
  // rest falls in the next frame, 220; a removal lets it fall in the same one, 200.
  const Case cases[] = {
      {"before", 90, NONE, 0, "120:33 280:34 520:33"},
      {"between", 90, NONE, 300, "300:67 520:33"},
      {"after the last", 90, NONE, 560, "560:100"},
      {"after the end", 90, NONE, 680, "680:100"},
      {"out of view", 1500, NONE, 0, "120:33 280:34 520:33"},
      {"out of view, between", 1500, NONE, 140, "140:33 280:34 520:33"},
      {"cancelled", 90, CANCELLED, 0, "120:33 220:67"},
      {"cancelled, between", 90, CANCELLED, 140, "140:33 220:67"},
      {"cancelled, after", 90, CANCELLED, 400, "400:100"},
      {"replaced by a move", 90, REPLACED, 0, "120:33 220:67"},
      {"removed", 90, REMOVED, 0, "120:33 200:67"},
      {"removed, between", 90, REMOVED, 140, "140:33 200:67"},
      {"removed, after", 90, REMOVED, 400, "400:100"},
  };
  Net_Monster& target = stage.addMonster("wolf", {60, 0});
  biteThrice(target);
  for (const Case& one : cases) {
    SCOPED_TRACE(one.name);
    // The kv_Ref keeps the attacker usable after it has vanished in the middle of a case.
    const kv_Ref<Net_Monster> attacker = &stage.addMonster("wolf", {60 + one.distance, 0}, 1);
    const std::uint32_t attackerId = attacker->ID();
    // The target serves all cases, so its HP and the numbers shown start afresh; otherwise the 900
    // below would hold for the first case alone.
    target.ResetHP(ActorStage::FULL_HP, 0, false);
    stage.numbers.clear();
    stage.tell(stage.attack(*attacker, target, KEY));

    const std::string losses = stage.lossesOf(target, 700, [&](int ms) {
      if (ms == one.noticeMs) stage.tell(stage.damage(target, attackerId, KEY, 100));
      if (ms == 200 && one.twist == CANCELLED) stage.tell(CPacket_ATTACK_CANCEL_NOTIFY{attackerId, KEY});
      if (ms == 200 && one.twist == REPLACED)
        stage.tell(
            CPacket_MOVE_NOTIFY{.m_UserUID = attackerId, .m_vDestPos = stage.at({100, 30}), .m_nMoveSpeed = 200});
      // The end notice reaches an attacker that is already gone, and must not land its hits a
      // second time.
      if (ms == 200 && one.twist == REMOVED) attacker->vanish(), stage.tell(CPacket_ATTACK_END_NOTIFY{attackerId, KEY});
    });
    EXPECT_EQ(losses, one.losses);
    // However the 100 were split, they are taken exactly once and no record stays behind.
    EXPECT_EQ(stage.hpOf(target), 900);
    EXPECT_TRUE(target.pendingHits().isEmpty());
    attacker->vanish();
  }
}

TEST_F(Hits, OfAMissileLandWithIt) {
  Net_Monster& target = stage.addMonster("wolf", {60, 0});
  Net_Monster& sprite = stage.addMonster("bog_sprite", {500, 0});
  // Each throw gets a new key, so a late notice cannot be taken for one of an earlier throw.
  // flightEnd is measured in the first round, whose notice is there from the start, and serves the
  // others as their yardstick; 0 therefore has to lead the list.
  int key = 0, flightEnd = 0;
  for (const int noticeMs : {0, 400, 3000}) {  // before the throw, in flight, after the impact
    SCOPED_TRACE(noticeMs);
    target.ResetHP(ActorStage::FULL_HP, 0, false);
    stage.numbers.clear();
    stage.tell(stage.attack(sprite, target, key += KEY));
    int landed = -1;
    // The bound includes 3000, or the latest notice would never be sent.
    for (int ms = 0; ms <= 3000 && landed < 0; ms += stage.frameMs, stage.frame()) {
      if (ms == noticeMs) stage.tell(stage.damage(target, sprite.ID(), key, 100));
      // HP and numbers have to agree in every frame, also while the missile is still flying.
      EXPECT_EQ(ActorStage::FULL_HP - stage.hpOf(target), stage.sumOfNumbers(target.ID()));
      if (!stage.numbers.empty()) landed = ms;
    }
    if (noticeMs == 0) flightEnd = landed;
    EXPECT_GT(flightEnd, 600);  // the swing is over by then
    // The later of impact and notice decides: a notice at 400 still waits for the impact, one at
    // 3000 lands as it comes.
    EXPECT_NEAR(landed, std::max(flightEnd, noticeMs), stage.frameMs);
    EXPECT_EQ(stage.hpOf(target), 900);
  }
}

TEST_F(Hits, AMissShowsOnceAndATickAtOnce) {
  Net_Monster& wolf = stage.addMonster("wolf", {90, 0});
  biteThrice(wolf);
  auto miss = stage.attack(wolf, stage.player(), KEY);
  // A miss needs no damage notice: the attack itself says so, and the first bite at 100 ms shows
  // it. At 80 ms there is nothing yet.
  miss.m_bIsHit = false;
  stage.tell(miss);
  stage.run(80);
  EXPECT_TRUE(stage.numbers.empty());

  // While its causer plays another action, and of a causer that nobody knows.
  const int before = stage.hpOf(stage.player());
  // Both reasons are periodic, so neither waits for a blow, whatever the key or causer. 7 lost and
  // 2 healed make the 5 below.
  stage.tell(stage.damage(stage.player(), wolf.ID(), 5 * KEY, 7, StatusReason::STATE_EFFECT));
  stage.tell(stage.damage(stage.player(), 999, 0, -2, StatusReason::STATE_CONDITION));
  EXPECT_EQ(stage.hpOf(stage.player()), before - 5);
  stage.run(700);

  using Bit = kv_EDamageMask;
  // The two ticks come first and the miss last, and just once, although the wolf bites three
  // times.
  ASSERT_EQ(stage.numbers.size(), 3u);
  EXPECT_EQ(stage.numbers[0].mask, damageMask(Bit::BM_DAMAGE, Bit::BM_DAMAGE_TO_PC, Bit::BM_PERIODIC));
  EXPECT_EQ(stage.numbers[1].mask, damageMask(Bit::BM_POSITIVE, Bit::BM_CONDITION, Bit::BM_PERIODIC));
  EXPECT_EQ(stage.numbers[2].mask, damageMask(Bit::BM_MISS));
  EXPECT_EQ(stage.numbers[2].targetId, stage.player().ID());
}

TEST_F(Hits, OfTwoAttackersWithOneKeyMoveTheirOwnRecords) {
  Net_Monster& target = stage.addMonster("wolf", {60, 0});
  Net_Monster &slow = stage.addMonster("wolf", {150, 0}), &quick = stage.addMonster("wolf", {150, 30});
  // Slows one wolf's swing, so that its blow falls after the other's.
  stage.tell(CPacket_UPDATE_STATUS{slow.ID(), 0, UpdateStatusType::AttackRunTime, 0, 1200, 1200});
  const auto strike = [&](Net_Monster& attacker, int amount, int key) {
    stage.tell(stage.attack(attacker, target, key));
    stage.tell(stage.damage(target, attacker.ID(), key, amount));
  };
  // The keys are equal on purpose: a record is found by attacker and key together. By key alone,
  // the quick blow would release the slow wolf's 300.
  strike(slow, 300, KEY), strike(quick, 10, KEY);
  stage.run(BITE_MS + 60);
  EXPECT_EQ(stage.hpOf(target), 990);
  stage.run(BITE_MS);
  EXPECT_EQ(stage.hpOf(target), 690);

  stage.run(1000);
  // The server counts 690 - 100 + 410 = 1000, but the heal lands first here and is cut off at the
  // maximum of 1000. The later blow must not pull the HP down to 900, away from the server's
  // value.
  strike(slow, 100, 2 * KEY), strike(quick, -410, 2 * KEY);
  stage.run(BITE_MS + 60);
  EXPECT_EQ(stage.hpOf(target), 1000) << "the heal lands before the blow that made room for it";
  stage.run(BITE_MS);
  EXPECT_EQ(stage.hpOf(target), 1000);
}

TEST_F(Hits, OfASwingThatIsNeverPlayedAreNotHeldBack) {
  Net_Monster &target = stage.addMonster("wolf", {60, 0}), &wolf = stage.addMonster("wolf", {150, 0});
  const auto swing = [&](int key) {
    stage.tell(stage.attack(wolf, target, key));
    stage.tell(stage.damage(target, wolf.ID(), key, 10));
  };
  swing(KEY);
  // No frame has run, so the first swing was never begun. Its 10 land as soon as the second
  // replaces it.
  swing(2 * KEY);  // takes its place
  EXPECT_EQ(stage.hpOf(target), 990);
  stage.tell(CPacket_ATTACK_CANCEL_NOTIFY{wolf.ID(), 2 * KEY});  // before it has begun
  EXPECT_EQ(stage.hpOf(target), 980);
  stage.frame();
  EXPECT_TRUE(wolf.isIdle());

  // Without a model there are no bites to wait for, so the hit lands within a frame.
  wolf.Load("none");
  swing(3 * KEY);
  stage.frame();
  EXPECT_EQ(stage.hpOf(target), 970);

  // A dead attacker begins no swing, and its notice takes effect without even a frame.
  stage.tell(CPacket_DIE_NOTIFY{.m_UserUID = wolf.ID(), .m_Attacker = wolf.ID()});
  swing(4 * KEY);
  EXPECT_EQ(stage.hpOf(target), 960);
  EXPECT_EQ(stage.sumOfNumbers(target.ID()), 40);
}

TEST_F(Hits, ADeathWaitsForTheFirstBlowAndTheRemovalForTheFall) {
  // 90 HP over three bites make 30 a bite, so the victim still has 60 when the first one fells it.
  const kv_Ref<Net_Monster> victim = &stage.addMonster("wolf", {60, 0}, 90);
  Net_Monster& killer = stage.addMonster("wolf", {150, 0});
  biteThrice(killer);
  stage.tell(stage.attack(killer, *victim, KEY));
  stage.tell(stage.damage(*victim, killer.ID(), KEY, 90));
  // The key ties the death to the swing, and the removal told next has to wait behind both.
  stage.tell(CPacket_DIE_NOTIFY{.m_UserUID = victim->ID(), .m_Attacker = killer.ID(), .m_nActionKey = KEY});
  stage.tell(CPacket_DELETE_OBJECT_NOTIFY{victim->ID()});

  // The mission counts the kill with the notice, before the fall can be seen.
  std::map<int, int> kills;
  kv_UserDB::MissionModel().UpdatedMobClear(kills, MonsterSpawnGradeType::Normal);
  EXPECT_EQ(kills[victim->CID()], 1);
  stage.run(80);
  EXPECT_TRUE(victim->IsAlive());
  stage.run(60);
  EXPECT_FALSE(victim->IsAlive());
  EXPECT_EQ(stage.hpOf(*victim), 60);

  // The first bite fells it at about 120 ms, so the fall lasts until about 1020; 940 ms have
  // passed after this run.
  stage.run(800);  // it falls for 900 ms
  EXPECT_EQ(victim->GetCurStateType(), int(kv_FsmType::DIE));
  EXPECT_EQ(victim->VitalTag(), kv_VitalType::DEAD);
  // The bites that follow still show their numbers on the fallen wolf: all 90, not just the first
  // 30.
  EXPECT_EQ(stage.sumOfNumbers(victim->ID()), 90);
  EXPECT_TRUE(stage.runUntil([&] { return victim->IsGone(); }, 1000));
  EXPECT_EQ(stage.actor(victim->ID()), nullptr);
  EXPECT_EQ(killer.GetLockOnTarget(), 0u);
}

TEST_F(Hits, AFullStatusAPortalAndAHealLeaveTheServersValue) {
  Net_Monster &target = stage.addMonster("wolf", {60, 0}), &wolf = stage.addMonster("wolf", {150, 0});
  stage.tell(stage.attack(wolf, target, KEY));
  stage.tell(stage.damage(target, wolf.ID(), KEY, 100));
  // The server's 950 already contains the waiting 100. The blow still comes, but must not take
  // them off again to leave 850.
  stage.tell(CPacket_UPDATE_STATUS_EX{.m_ActorUID = target.ID(), .m_nMAXHP = 1200, .m_nHP = 950});
  stage.run(700);
  EXPECT_EQ(stage.hpOf(target), 950);

  stage.tell(stage.attack(wolf, target, 2 * KEY));
  stage.tell(stage.damage(target, wolf.ID(), 2 * KEY, 100));
  target.SetLockOnTarget(wolf.ID());
  // A portal does not wait for blows: the pending 100 are settled at once, 950 to 850, and the
  // bite that follows takes nothing more.
  target.OnPortalStart();
  EXPECT_EQ(stage.hpOf(target), 850);
  EXPECT_EQ(target.GetLockOnTarget(), 0u);
  stage.run(700);
  EXPECT_EQ(stage.hpOf(target), 850);

  target.ResetAddHP(5000, StatusReason::PICK_UP, true);
  EXPECT_EQ(stage.hpOf(target), 1200);

  // A new maximum comes with the blow too.
  stage.tell(stage.attack(wolf, target, 3 * KEY));
  // Carrying the key of the swing, the new maximum waits for the bite as damage does. It then cuts
  // the HP from 1200 to 700 as well.
  stage.tell(CPacket_UPDATE_STATUS{target.ID(), wolf.ID(), UpdateStatusType::MAXHP, StatusReason::SKILL, 700, 700, 0,
                                   3 * KEY});
  EXPECT_EQ(target.Stats().GetInt(kv_EStatsBasic::MAXHP), 1200);
  stage.run(BITE_MS + 60);
  EXPECT_EQ(target.Stats().GetInt(kv_EStatsBasic::MAXHP), 700);
  EXPECT_EQ(stage.hpOf(target), 700);
}

}  // namespace
