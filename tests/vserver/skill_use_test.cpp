/*
 * Follows skills from the request through cast, launch and effects to the end notice, and checks
 * refusals, interruptions and damaged table rows on the way. Most tests change rows before
 * begin(), act through packets or directly on the skill manager, and compare the order of notices
 * with the state of the actors. Two further fixtures build on the first: one for the chain that
 * users' linking skills form, the other for a friend called in to strike once. Times are exact to
 * the tick, so steps often stop one short of an event and then take the last one.
 */
#include "data/constants/constant_table.h"
#include "protocol/messages/dragon_messages.h"
#include "rules/battle_refusal.h"
#include "skill_stage.h"
#include "vserver/ai/core_ai.h"
#include "vserver/mission/map_helper.h"
#include "vserver/mission/mission_stage.h"
#include "vserver/results.h"
#include "vserver/skills/skill_helper.h"

namespace {

using Refusal = kv_BattleRefusal;

struct SkillUse : SkillStage {
  // Only answers to the player's own requests; those for a fellow come in another packet and do
  // not show up here.
  std::vector<int> refusals() {
    std::vector<int> codes;
    for (const auto& answer : stage.heard<CPacket_SKILL_BEGIN_RES>()) codes.push_back(answer.m_sErrorCode);
    return codes;
  }
  // Passes over launches that reached nobody. If there are no others, an empty notice is returned.
  CNotifySkillAffectTarget firstTarget() {
    for (const auto& launch : stage.heard<CPacket_SKILL_LAUNCH_NOTIFY>())
      if (!launch.m_AffectTargetListVec.empty()) return launch.m_AffectTargetListVec[0];
    return {};
  }
  // Blocks the column of cells that holds x over the full height of the arena, so there is no way
  // round it.
  static kv_CollisionGrid wallAt(int x) {
    kv_CollisionGrid grid({2048, 1024});
    for (int row = 0; row < 1024 / kv_CollisionGrid::CELL; ++row) grid.setCell(x / kv_CollisionGrid::CELL, row, true);
    return grid;
  }
};

TEST_F(SkillUse, ItCastsLaunchesOnceAndEnds) {
  begin();
  vs_Monster &wolf = addWolf(900, 500), &neighbour = addWolf(1000, 600), &far = addWolf(1500, 500);
  // Worked out before the cast from the same figures; with critical hits ruled out, the real blow
  // must match it exactly.
  const int damage = player().blows().CalcAttackDamage(&wolf, player().GetAttackType(), ElementalType::Fire, true,
                                                       false, {.damageConstant = 25, .damageRate = 18000});
  cast("fireball", wolf.ID());
  // The cast takes 800, so at 799 only its beginning has been announced.
  stage.step(799);
  EXPECT_EQ(course(), "40");
  stage.step(1);
  // Each of the two wolves in reach brings a 48 for its hit points and a 50 for its burn; the
  // launch itself is told once, after them.
  EXPECT_EQ(course(), "40 48 50 48 50 43");
  EXPECT_EQ(std::tuple(lostHp(wolf), lostHp(neighbour), lostHp(far)), std::tuple(damage, damage, 0));
  EXPECT_TRUE(has(wolf, "burn_1"));
  finishCast();

  const auto begun = stage.heard<CPacket_SKILL_BEGIN_NOTIFY>().at(0);
  EXPECT_EQ(std::tuple(begun.m_nSkillCoolTime, begun.m_vAffectGuidePos.x, begun.m_TimeLineVec.size()),
            std::tuple(12000, 900, 1));
  EXPECT_EQ(begun.m_TimeLineVec[0].m_nTime, 800);
  const auto hit = stage.heard<CPacket_UPDATE_STATUS>().at(0);
  // The action key of the beginning returns in the damage and in the launch, which lets a receiver
  // tie the three together.
  EXPECT_EQ(std::tuple(hit.m_usReason, hit.m_nParam4), std::tuple(vs_Reason::SKILL, begun.m_nActionKey));
  EXPECT_EQ(stage.heard<CPacket_SKILL_LAUNCH_NOTIFY>().at(0).m_nActionKey, begun.m_nActionKey);
  EXPECT_EQ(stage.heard<CPacket_SKILL_END_NOTIFY>().size(), 1u);
  EXPECT_EQ(player().GetLockOnTarget(), wolf.ID());

  // The cool time of 12000 has hardly begun, so the same skill is refused.
  cast("fireball", wolf.ID());
  EXPECT_EQ(refusals(), std::vector<int>{Refusal::SKILL_NOT_READY});
}

TEST_F(SkillUse, TheLaunchLastsAsTheModelSays) {
  kv_SkillInfoType& wall = skill("shield_wall");
  // Without a cool time the second round can cast at once.
  wall.m_nCoolDown_Time = 0;
  begin();
  // Times for the state keys 0 and 7 only. The rounds below ask for 7, which lasts 900, and for 8,
  // which has no entry and falls back to the 300 of key 0.
  for (const auto& [key, duration] : {std::pair{0, 300}, {7, 900}})
    player().ModelTimeContainer().AddTimeData(0, ModelStateType::SkillLaunch, key, {.duration = duration});
  for (const auto& [key, duration] : {std::pair{7, 900}, {8, 300}}) {
    wall.m_nStateKey = key;
    // No actor has this id. The skill begins all the same, and its notice names target 0.
    cast("shield_wall", 12345);
    stage.step(duration - 1);
    EXPECT_TRUE(player().isCasting());
    stage.step(1);
    EXPECT_FALSE(player().isCasting());
  }
  EXPECT_EQ(stage.heard<CPacket_SKILL_BEGIN_NOTIFY>().at(0).m_LockOnTargetUID, 0u) << "it needs no target";
}

TEST_F(SkillUse, ACastIsBrokenOffWithOneEnd) {
  skill("fireball").m_nCoolDown_Time = 0;
  begin();
  vs_Monster& wolf = addWolf();
  // Four ways to stop a cast: by request, by a state, by a restriction and by death. Death stands
  // last because the player does not get up again for another round.
  const std::function<void()> breaks[] = {
      [&] {
        stage.send(CPacket_SKILL_CANCEL_REQ{PLAYER, idOf<SkillCID>("fireball")});
      },
      [&] { put("frozen", player()); },
      [&] { player().SkillManager().PhysicalRestriction().UpdateRestriction(now(), 100); },
      [&] { player().OnDie(wolf.ID(), 1, true, true); },
  };
  for (const auto& breakOff : breaks) {
    stage.forget();
    cast("fireball", wolf.ID());
    ASSERT_TRUE(player().isCasting());
    breakOff();
    // Long past the launch due at 800, so one that was not stopped would show as lost hit points.
    // It also gives the state and the restriction time to pass before the next round casts.
    stage.run(3100);
    EXPECT_EQ(stage.heard<CPacket_SKILL_END_NOTIFY>().size(), 1u);
    EXPECT_EQ(lostHp(wolf), 0);
  }
}

TEST_F(SkillUse, AUseThatNeverBeginsIsRefused) {
  begin(BattleStage::party(1, {}, "witch"));
  vs_Monster& wolf = addWolf();
  const int fireball = idOf<SkillCID>("fireball");
  // A refusal must not cost anything: no beginning is announced, and the skill can still be used
  // because no cool time was started.
  const auto expectRefused = [&](std::string_view why) {
    stage.run(100);
    EXPECT_EQ(refusals(), std::vector<int>{Refusal::SKILL_NOT_READY}) << why;
    EXPECT_TRUE(stage.heard<CPacket_SKILL_BEGIN_NOTIFY>().empty()) << why;
    EXPECT_TRUE(player().IsEnableUseSkill(fireball)) << why;
    stage.forget();
  };
  put("dazed", player());
  cast("fireball", wolf.ID());
  expectRefused("stunned");
  // Waits until the daze has passed, or the next cases would fail for the same reason as this one.
  stage.run(2000);

  // Zero means that the order was accepted, not that the cast has begun; whatever happens before
  // the next step can still prevent it.
  ASSERT_EQ(player().OnActiveSkill(wolf.ID(), fireball), 0);
  player().FSM()->TryChangeForce(StateType::IDLE);
  expectRefused("another order came first");

  ASSERT_EQ(player().OnActiveSkill(wolf.ID(), fireball), 0);
  wolf.OnDie(0, 1, true, true);
  expectRefused("its target died");

  // The change into a dragon needs points, and a full gauge makes sure that it starts.
  player().Stats().Set(kv_EStatsUser::LIMIT_POINT, stat(player(), kv_EStatsUser::MAX_LIMIT_POINT));
  ASSERT_EQ(player().ChangeClassDragonStart(), 0);
  // A skill without a target, since the only wolf is dead by now.
  cast("shield_wall");
  expectRefused("he is turning into a dragon");
}

TEST_F(SkillUse, RequestsNameOnlyTheSendersOwn) {
  begin(BattleStage::party(1, {"tamsin"}));
  vs_Monster& wolf = addWolf(1900, 900);
  const std::uint32_t fellow = player().fellows()[0]->ID();
  stage.send(CPacket_SKILL_BEGIN_REQ{wolf.ID(), PLAYER, idOf<SkillCID>("ram")});
  stage.send(CPacket_SKILL_BEGIN_REQ{PLAYER, 0, 9999});
  stage.send(CPacket_SKILL_BEGIN_REQ{PLAYER, 0, idOf<SkillCID>("cleave")});
  // Sent with the player's packet but for a fellow, so its refusal comes as a fellow's answer and
  // the list below holds three codes, not four.
  stage.send(CPacket_SKILL_BEGIN_REQ{fellow, 0, 9999});
  stage.send(CPacket_SKILL_CANCEL_REQ{wolf.ID(), 1});
  stage.send(CPacket_DRAGON_FORM_REQ{});
  stage.step();
  EXPECT_EQ(refusals(), (std::vector<int>{Refusal::NO_CASTER, Refusal::UNKNOWN_SKILL, Refusal::INVALID_TARGET}));
  EXPECT_EQ(stage.heard<CPacket_FELLOW_SKILL_BEGIN_RES>().at(0).m_UserUID, fellow);
  EXPECT_EQ(stage.heard<CPacket_SKILL_CANCEL_NOTIFY>().at(0).m_sErrorCode, Refusal::NO_CASTER);
  EXPECT_EQ(stage.heard<CPacket_DRAGON_FORM_RES>().at(0).m_sErrorCode, vs_Result::DRAGON_TOO_FEW_POINTS);

  // A fellow is ordered through a request of its own, and this one is carried out.
  stage.send(CPacket_FELLOW_SKILL_BEGIN_REQ{fellow, 0, idOf<SkillCID>("shield_wall")});
  EXPECT_TRUE(stage.runUntil([&] { return has(*player().fellows()[0], "shield_wall"); }, 2000));
}

TEST_F(SkillUse, AChargeHitsOnceAndPushesNoFurtherThanTheWall) {
  // The wall stands 92 behind the wolf, less than the push would need to run its course.
  begin(BattleStage::party(), wallAt(992));
  vs_Monster& wolf = addWolf(900, 500);
  // The last of the five launches falls at 400, so the skill has to last longer than that.
  player().ModelTimeContainer().AddTimeData(0, ModelStateType::SkillLaunch, 0, {.duration = 450});
  cast("ram", wolf.ID());
  // The wolf's blow is launched but finds nobody while the player charges. The same skill at the
  // end of the test does hurt him.
  EXPECT_EQ(wolf.SkillManager().LaunchSkill(idOf<SkillCID>("friend_skl_highguard01")), 0);
  EXPECT_EQ(lostHp(player()), 0) << "nothing finds him on his way";
  finishCast();

  const auto launches = stage.heard<CPacket_SKILL_LAUNCH_NOTIFY>();
  ASSERT_EQ(launches.size(), 5u);
  EXPECT_EQ(stage.heard<CPacket_SKILL_BEGIN_NOTIFY>().at(0).m_TimeLineVec.at(4).m_nTime, 400);
  // Launches of one skill carry different keys, so a receiver can tell them apart.
  EXPECT_NE(launches[1].m_nActionKey, launches[2].m_nActionKey);
  std::size_t hits = 0;
  for (const auto& launch : launches) hits += launch.m_AffectTargetListVec.size();
  // The charge launches five times, yet the wolf is in the target list of only one of them.
  EXPECT_EQ(hits, 1u);
  // He stops where the two bodies touch: the wolf's place less both radii.
  EXPECT_EQ(player().CurPos().x, 900 - wolf.CollisionRadius() - player().CollisionRadius());
  // The first launch already names the place where he will end.
  EXPECT_EQ(launches[0].m_vCasterFinalPos.x, player().CurPos().x);
  EXPECT_TRUE(wolf.CurPos().x > 950 && wolf.CurPos().x < 992) << wolf.CurPos().x;
  EXPECT_EQ(std::tuple(int(firstTarget().m_PhysicsEffectCID), firstTarget().m_vTargetPos.x),
            std::tuple(idOf<StateEffectCID>("shoved"), wolf.CurPos().x));

  // Puts the pushed wolf back, so that only the end of the charge differs from the first try.
  wolf.ResetPos(900, 500);
  wolf.SkillManager().LaunchSkill(idOf<SkillCID>("friend_skl_highguard01"));
  EXPECT_GT(lostHp(player()), 0);
}

TEST_F(SkillUse, ADashStopsAtAWallAndTellsOnlyOfLaunchesThatHit) {
  skill("ram").m_eCasterPhysicsType = SkillCasterPhysicsType::Dash;
  // The wall stands between the player and the wolf, so the dash ends before it can reach anyone.
  begin(BattleStage::party(), wallAt(608));
  vs_Monster& wolf = addWolf(900, 500);
  cast("ram", wolf.ID());
  finishCast();
  // There is no 48, as nobody was struck, and a single 43 where the charge above told of five.
  EXPECT_EQ(course(), "40 43 41");
  EXPECT_TRUE(player().CurPos().x > 560 && player().CurPos().x < 608) << player().CurPos().x;
}

TEST_F(SkillUse, PullsEndAtTheCentre) {
  const kv_StateEffectInfoType pull{.m_cidGroup = 10};
  kv_Vector3D goal;
  // The pull covers 150 at most. From 500 it leads to 350, while from 160 the centre at 100 is
  // only 60 away and the goal stops there.
  for (const auto& [from, to] : {std::pair{500.0, 350.0}, {160, 100}}) {
    ASSERT_TRUE(qdvs_SkillHelper::PhysicalAffectTargetMove(pull, {from, 7}, {100, 7}, goal));
    EXPECT_EQ(goal, (kv_Vector3D{to, 7}));
  }
  // Already at the centre there is no way to go, which is reported as no movement.
  EXPECT_FALSE(qdvs_SkillHelper::PhysicalAffectTargetMove(pull, {100, 7}, {100, 7}, goal));
}

TEST_F(SkillUse, ImmunityInvincibilityAndTheFilterKeepItOff) {
  kv_SkillInfoType& frost = skill("frost_ring");
  frost.m_nCoolDown_Time = 0;
  begin();
  vs_Monster& wolf = addWolf();
  // Forgets first and waits for the end, so each string holds exactly one use of the skill.
  const auto courseOfFrost = [&](std::uint32_t target) {
    stage.forget();
    cast("frost_ring", target);
    finishCast();
    return course();
  };
  wolfRow.m_Immune_Info = {.m_eImmune_Element_Type = ElementalType::Water};
  // Immune to the element, the wolf takes no damage: a 110 stands where the 48 would be.
  EXPECT_EQ(courseOfFrost(wolf.ID()), "40 110 43 41");
  wolfRow.m_Immune_Info = {.m_vecImmune_Effect_Type = {{idOf<StateEffectGroupCID>("freeze")}}};
  // Immune only to the freezing, it is hurt as usual, and the 110 concerns the state alone.
  EXPECT_EQ(courseOfFrost(wolf.ID()), "40 48 110 43 41");
  // Cleared again, so that the next result comes from invincibility and not from immunity.
  wolfRow.m_Immune_Info = {};
  wolf.IncrementInvicible();
  // Neither damage nor a 110: an invincible target is listed as not hit.
  EXPECT_EQ(courseOfFrost(wolf.ID()), "40 43 41");
  EXPECT_FALSE(firstTarget().m_bIsHit);

  frost.m_eAffect_Range = SkillAffectRangeType::Single;
  frost.m_eAffect_Center = SkillAffectCenterType::Target;
  EXPECT_EQ(courseOfFrost(PLAYER), "40 43 41") << "the cast check lets it name a friend";

  player().IncrementInvicible();
  cast("shield_wall");
  EXPECT_TRUE(has(player(), "shield_wall")) << "help reaches the invincible";
}

TEST_F(SkillUse, AConditionAddsItsEffects) {
  kv_SkillInfoType& cleave = skill("cleave");
  cleave.m_nCoolDown_Time = 0;
  // If the target has less than 50 percent of its hit points, the skill also does the damage of
  // ram and dazes.
  cleave.m_ConditionEffect = {SkillConditionType::HP,
                              SkillConditionTargetType::Target,
                              10000,
                              ComparisonType::Less,
                              "50",
                              {{idOf<SkillEffectCID>("ram_damage")}},
                              {{idOf<StateEffectCID>("dazed")}}};
  begin();
  vs_Monster& wolf = addWolf();
  for (const bool isWeak : {false, true}) {
    // A third of 10000 is 3333, well below half; in the first round the wolf starts unhurt and the
    // condition fails.
    if (isWeak) wolf.Stats().Set(Slot::HP, WOLF_HP / 3);
    stage.forget();
    cast("cleave", wolf.ID());
    EXPECT_EQ(firstTarget().m_bIsHitConditionEffect, isWeak);
    EXPECT_EQ(has(wolf, "dazed"), isWeak);
    // The added damage follows the ordinary one, so the last change of hit points shows whether it
    // was dealt.
    EXPECT_EQ(stage.heard<CPacket_UPDATE_STATUS>().back().m_usReason,
              isWeak ? vs_Reason::SKILL_CONDITION : vs_Reason::SKILL);
    finishCast();
  }
}

TEST_F(SkillUse, EachKindOfEffectDoesItsWork) {
  // Puts an effect into another group and so changes its kind, while its own figures stay. This
  // must happen before begin(), when the effects are read.
  const auto regroup = [&](std::string_view effect, std::string_view group) {
    const int cid = idOf<SkillEffectCID>(effect);
    stage.edit(kv_DataFactory::SkillEffect().Get(cid)).m_cidGroup = idOf<SkillEffectGroupCID>(group);
    return cid;
  };
  const int gain = regroup("cleave_damage", "limit_points"), loss = regroup("mending_heal", "limit_point_loss");
  const int fixed = regroup("breath_damage", "fixed_damage"), heal = regroup("ram_damage", "heal");
  kv_SkillInfoType& forAll = skill("mending_light");
  begin();
  // A wolf on the player's side, so a skill meant for friends reaches it as well as him.
  vs_Monster& ally = stage.addMonster("wolf", 600, 500, 1, AllianceType::PC);
  stage.step();
  // Swaps the skill's effects and launches it directly, without a cast or a cool time. The skill's
  // row is read at the launch, so this works after begin().
  const auto launch = [&](int effect) {
    forAll.m_vecSkillEffect = {{effect}};
    forAll.m_vecStateEffect = {};
    ASSERT_EQ(player().SkillManager().LaunchSkill(forAll.m_cidKey), 0);
  };
  const int fullGauge = stat(player(), kv_EStatsUser::MAX_LIMIT_POINT);
  launch(gain);
  launch(loss);
  // The gain fills the gauge, then the loss takes 15 percent of the maximum and 50 more. Of 1000
  // points, 150 and 50 would go and 800 remain.
  EXPECT_EQ(stat(player(), kv_EStatsUser::LIMIT_POINT), fullGauge - (fullGauge * 15 / 100 + 50));

  player().IncrementInvicible();
  launch(fixed);
  // Fixed damage is 220 percent of the attack and 10 more, so an attack of 100 would do 230. The
  // invincible player loses nothing.
  EXPECT_EQ(std::tuple(lostHp(ally), lostHp(player())), std::tuple(stat(player(), Slot::ATTACK) * 22 / 10 + 10, 0));
  launch(heal);
  EXPECT_EQ(lostHp(ally), 0);

  put("burn_1", ally);
  put("shield_wall", ally);
  launch(idOf<SkillEffectCID>("banner_courage"));
  // The harmful state is taken away and the helpful one stays.
  EXPECT_TRUE(!has(ally, "burn_1") && has(ally, "shield_wall"));
}

TEST_F(SkillUse, AHelpingHandRevivesWhoFellMeanwhile) {
  // The cast has to last a while, so that the fellow can fall between its beginning and its
  // launch.
  skill("helping_hand").m_nCasting_Time = 500;
  // Lets the skill begin on a fellow who is still alive.
  skill("helping_hand").m_eCombatState_Type = SkillCombatStateType::Any;
  begin(BattleStage::party(1, {"bram"}));
  vs_Fellow& bram = *player().fellows()[0];
  bram.ResetPos(560, 500);
  cast("helping_hand", bram.ID());
  bram.OnDie(0, 1, true, true);
  stage.run(520);
  EXPECT_TRUE(bram.IsAlive());
  // He gets up with half of his maximum.
  EXPECT_EQ(stat(bram, Slot::HP), stat(bram, Slot::MAXHP) / 2);
}

TEST_F(SkillUse, HealingDoesNotReachWhoFellMeanwhile) {
  skill("helping_hand").m_nCasting_Time = 500;
  skill("helping_hand").m_eCombatState_Type = SkillCombatStateType::Any;
  // The same cast with a plain heal in place of the revival; this one must leave the dead alone.
  skill("helping_hand").m_vecSkillEffect = {{idOf<SkillEffectCID>("mending_heal")}};
  begin(BattleStage::party(1, {"bram"}));
  vs_Fellow& bram = *player().fellows()[0];
  bram.ResetPos(560, 500);
  cast("helping_hand", bram.ID());
  bram.OnDie(0, 1, true, true);
  finishCast();
  EXPECT_EQ(stat(bram, Slot::HP), 0);
}

// Two of them do no damage of the striker's own.
TEST_F(SkillUse, WhateverHarmsAMonsterTurnsItOnTheStrikerAndEarnsTheKill) {
  skill("fireball").m_vecSkillEffect = {};  // it only burns
  skill("fireball").m_Is_Evadable = false;
  // Far more than the 100 that the fellow is given below, so the wolf has to prefer the player.
  skill("fireball").m_nAggroPoint = 1000;
  // So few that the burn alone and the reflected damage alone are each enough to kill.
  wolfRow.m_Basic_Combat.m_nBasic_HP = 3;
  begin(BattleStage::party(9, {"bram"}, "witch"));
  vs_Monster &burnt = addWolf(800, 500), &pricked = addWolf(600, 500);
  burnt.BrainAI()->Aggro().add(player().fellows()[0]->ID(), 100);
  cast("fireball", burnt.ID());
  finishCast();
  // Whatever the wolf looked at is cleared, so its next target comes from its own choice.
  burnt.SetLockOnTarget(0);
  stage.run(200);
  EXPECT_EQ(burnt.GetLockOnTarget(), PLAYER);

  player().Stats().Set(Slot::DMGREFLECT_A_CONSTANT, 50);
  // The wolf deals 1 to the player and gets 50 back, which is more than its 3 hit points.
  pricked.blows().OnDamageTo(1, &player(), vs_Reason::ATTACK, 0, kv_EffectParam(256));
  stage.run(8000);
  EXPECT_FALSE(burnt.IsAlive() || pricked.IsAlive());
  // A set, as one corpse may drop several things; both wolves have to be in it.
  std::set<std::uint32_t> spoils;
  for (const auto& drop : stage.heard<CPacket_INSTANCEITEMEX_NOTIFY>()) spoils.insert(drop.m_ActorUID);
  EXPECT_EQ(spoils, (std::set{burnt.ID(), pricked.ID()}));
}

TEST_F(SkillUse, SummonsAreOfTheCastersSideAndKeepToTheLimit) {
  begin(BattleStage::party(4));
  // Calls once more than the limit allows, and the last call must bring nobody.
  for (int i = 0; i <= qdvs_Helper::MONSTER_POPULATION_LIMIT; ++i)
    player().SkillManager().LaunchSkill(idOf<SkillCID>("wolf_call"));
  const auto come = stage.heard<CPacket_MONSTER_NOTIFY>();
  ASSERT_EQ(come.size(), qdvs_Helper::MONSTER_POPULATION_LIMIT);
  const CMonsterData& wolf = come[0].m_MonsterData;
  // The summoned wolf takes the side and the level of its caster, here level 4.
  EXPECT_EQ(std::tuple(wolf.m_sAlliance, wolf.m_sLevel, wolf.m_sGrade),
            std::tuple(player().Alliance(), 4, MonsterSpawnGradeType::None));
}

TEST_F(SkillUse, ATotemCastsOnceAndLeaves) {
  // Gives the player a passive song of his own, which must not get in the way of the totem's
  // skill.
  stage.edit(kv_DataFactory::Class().Get(idOf<ClassCID>("swordsman"))).m_vecClass_Passive_Skill_Info = {
      {idOf<SkillCID>("marching_song")}};
  begin();
  cast("war_banner");
  const std::uint32_t totem = stage.heard<CPacket_TOTEM_NOTIFY>().at(0).m_TotemData.m_TotemBasicInfo.m_uid;
  // The totem stands for about ten seconds: still there at 9900, gone 200 later.
  stage.run(9900);
  EXPECT_TRUE(has(player(), "rallied") && has(player(), "marching_song")) << "the song does not cut it short";
  // One beginning is the player's, the other the totem's, which casts a single time in all those
  // seconds.
  EXPECT_EQ(stage.heard<CPacket_SKILL_BEGIN_NOTIFY>().size(), 2u);
  EXPECT_TRUE(vs_FindActor(totem));
  stage.run(200);
  EXPECT_EQ(stage.heard<CPacket_DELETE_OBJECT_NOTIFY>().at(0).m_UserUID, totem);

  // The totem's own skill now sets up a totem too; without a stop each would bring the next.
  skill("rally").m_vecSkillEffect = {{idOf<SkillEffectCID>("war_banner")}};
  stage.forget();
  player().SkillManager().LaunchSkill(idOf<SkillCID>("war_banner"));
  stage.run(100);
  EXPECT_EQ(stage.heard<CPacket_TOTEM_NOTIFY>().size(), 1u) << "one whose skill sets up its like";
}

TEST_F(SkillUse, ASuicideDiesWithoutNotice) {
  // The caster is to die of an otherwise harmless skill.
  skill("shield_wall").m_Is_Suicide = true;
  begin();
  vs_Monster& wolf = addWolf();
  ASSERT_EQ(
      wolf.OnActiveSkill(0, idOf<SkillCID>("shield_wall"), {.isByAI = true, .mayChase = false, .changesLockOn = false}),
      0);
  stage.run(3000);
  EXPECT_FALSE(wolf.IsAlive());
  // He is dead all the same, but no death is announced for him.
  EXPECT_TRUE(stage.heard<CPacket_DIE_NOTIFY>().empty());
  EXPECT_EQ(wolf.SkillManager().LaunchSkill(idOf<SkillCID>("rally")), Refusal::CASTER_DEAD);
  EXPECT_EQ(stage.heard<CPacket_SKILL_CANCEL_NOTIFY>().size(), 1u);
}

TEST_F(SkillUse, BrokenRowsArePassedOver) {
  kv_SkillInfoType& fireball = skill("fireball");
  // Both times lie at the ends of int, where adding them to another int would overflow.
  fireball.m_nCasting_Time = INT_MIN;
  fireball.m_nCoolDown_Time = INT_MAX;
  fireball.m_eElemental_Type = -1;
  fireball.m_eCasterPhysicsType = -1;
  // Two effects without a row, two summons of something unknown and a heal whose group has no
  // valid kind. Each must be skipped without stopping the rest.
  fireball.m_vecSkillEffect = {{9999},
                               {-1},
                               {idOf<SkillEffectCID>("wolf_call")},
                               {idOf<SkillEffectCID>("war_banner")},
                               {idOf<SkillEffectCID>("mending_heal")}};
  fireball.m_vecStateEffect = {{9999}, {idOf<StateEffectCID>("mending")}, {idOf<StateEffectCID>("mending")}};
  for (const auto summon : {"wolf_call", "war_banner"})
    stage.edit(kv_DataFactory::SkillEffect().Get(idOf<SkillEffectCID>(summon))).m_vecParam_Value = {{"9999"}};
  stage.edit(kv_DataFactory::SkillEffectGroup().Get(idOf<SkillEffectGroupCID>("heal"))).m_eEffect_Type = -1;
  state("mending").m_nDuration = state("mending").m_nInterval = INT_MAX;
  group("regeneration").m_vecRestriction = {{-1}, {99}};
  begin();
  vs_Monster& wolf = addWolf();
  cast("fireball", wolf.ID());
  finishCast();
  // Only the two valid states leave a trace, one 50 each; none of the five effects changes hit
  // points.
  EXPECT_EQ(course(), "40 50 50 43 41");
  // The restrictions -1 and 99 mean nothing, so the wolf may still move.
  EXPECT_TRUE(has(wolf, "mending") && wolf.SkillManager().Restriction().IsMove());
  EXPECT_EQ(player().SkillManager().LaunchSkill(idOf<SkillCID>("iron_skin")), -1);
}

TEST_F(SkillUse, TheMissionEndsInTheMiddleOfEverything) {
  // Each round ends the mission at another moment, from directly after the orders to well into
  // their effects.
  for (const int after : {0, 50, 300, 900}) {
    vs_Party party = BattleStage::party();
    party.friendSkill = idOf<SkillCID>("friend_skl_mage01");
    begin(party);
    vs_Monster& wolf = addWolf(900, 500);
    // A totem, a friend, a charge and a monster's cast are under way together when the mission is
    // destroyed.
    player().SkillManager().LaunchSkill(idOf<SkillCID>("war_banner"));
    stage.send(CPacket_FRIEND_SKILL_BEGIN_REQ{party.friendSkill, player().CID(), idOf<ClassCID>("witch"), 1, 1});
    cast("ram", wolf.ID());
    wolf.OnActiveSkill(PLAYER, idOf<SkillCID>("fireball"), {.isByAI = true, .changesLockOn = false});
    stage.run(after);
    stage.all();
    stage.server().DestoryMission();
    stage.forget();
    // Longer than the totem would stand, so anything left waiting would have spoken up by now.
    stage.run(11'000);
    EXPECT_EQ(stage.ids(), "");
  }
}

// --- The chain ---

struct Chain : SkillUse {
  // Turns a quick skill without a target into one that links, and lets it be repeated at once.
  Chain() {
    kv_SkillInfoType& link = skill("shield_wall");
    link.m_Is_Connect = true;
    link.m_nCoolDown_Time = 0;
    begin();
  }
  void link() {
    cast("shield_wall");
    finishCast();
  }
  // The newest notice as status, count, time left and pause, in one value that a test can compare.
  auto last() {
    const CSkillConnectData chain = stage.heard<CPacket_SKILL_CONNECT_NOTIFY>().back().m_ConnectData;
    return std::tuple(chain.m_sStatus, chain.m_sCount, chain.m_nRemainTime, chain.m_bIsPaused);
  }
  static vs_MissionStage& mission() { return *BattleStage::server().MissionStage(); }

  const int time = kv_ConstantTable::INST().m_nSkillConnectTime,
            most = kv_ConstantTable::INST().m_nSkillConnectCountMax;
};

TEST_F(Chain, ItCountsToItsMaximumRewardsAndLapses) {
  addWolf().OnActiveSkill(0, idOf<SkillCID>("shield_wall"),
                          {.isByAI = true, .mayChase = false, .changesLockOn = false});
  // Goes one past the maximum: were it 10, the eleventh link would still show 10. Each link also
  // sets the time back to full.
  for (int links = 1; links <= most + 1; ++links) {
    link();
    EXPECT_EQ(last(), std::tuple(1, std::min(links, most), time, false));
    // The reward comes with the fourth link, not before. Later rounds do not ask, as the effect
    // may have run out.
    if (links <= 4) {
      EXPECT_EQ(has(player(), "rallied"), links == 4);
    }
  }
  stage.run(time);
  EXPECT_EQ(last(), std::tuple(2, 0, 0, false));
  // One notice for each of the player's links, one past the maximum, and one for the lapse.
  EXPECT_EQ(stage.heard<CPacket_SKILL_CONNECT_NOTIFY>().size(), most + 2) << "monsters do not count";
  link();
  // After the lapse the count starts afresh.
  EXPECT_EQ(mission().SkillConnect_GetCount(), 1);
}

TEST_F(Chain, ItsTimeStandsStillForWhoeverPausesIt) {
  vs_Monster& other = addWolf();
  cast("shield_wall");
  stage.step(1000);
  mission().SkillConnect_Pause(&player());
  mission().SkillConnect_Pause(&other);
  // Twice the chain's time goes by, and it would have lapsed without the pause.
  stage.run(2 * time);
  mission().SkillConnect_Resume(&player(), false);
  // The player lets go, but the wolf still holds the chain, so it stays paused with the 1000 spent
  // before.
  EXPECT_EQ(last(), std::tuple(1, 1, time - 1000, true));
  // Death ends the wolf's hold, though it never asked to resume.
  other.OnDie(0, 1, true, true);
  stage.step();
  EXPECT_EQ(last(), std::tuple(1, 1, time - 1000, false));
  // Stops one tick short of the time that was left.
  stage.step(time - 1001);
  EXPECT_TRUE(mission().SkillConnect_IsConnected());
  stage.step(1);
  EXPECT_FALSE(mission().SkillConnect_IsConnected());
}

// --- The friend ---

struct FriendSkill : SkillUse {
  FriendSkill() {
    vs_Party party = BattleStage::party();
    // The id is set by its initializer before this body runs, although it is declared further
    // down.
    party.friendSkill = lent;
    begin(party);
  }
  CPacket_FRIEND_SKILL_BEGIN_RES call(int skillCid, int classCid = idOf<ClassCID>("ruffian")) {
    // Forgotten first, so the answer at index 0 belongs to this call.
    stage.forget();
    stage.send(CPacket_FRIEND_SKILL_BEGIN_REQ{skillCid, idOf<PCCID>("pc_ruffian"), classCid, 3, 10, 1, "Wren"});
    stage.step();
    return stage.heard<CPacket_FRIEND_SKILL_BEGIN_RES>().at(0);
  }

  const int lent = idOf<SkillCID>("friend_skl_highguard01");
};

TEST_F(FriendSkill, TheFriendComesOnceStrikesTheNearestAndLeaves) {
  // There is no monster yet, so the friend would have nobody to strike.
  EXPECT_EQ(call(lent).m_sErrorCode, Refusal::INVALID_TARGET);
  vs_Monster &far = addWolf(1900, 500), &near = addWolf(1000, 500);
  // Only the skill lent with the party can be called. Neither this refusal nor the others use up
  // the one call.
  EXPECT_EQ(call(idOf<SkillCID>("cleave")).m_sErrorCode, Refusal::SKILL_NOT_READY);
  EXPECT_EQ(call(lent, 9999).m_sErrorCode, Refusal::NO_CASTER);

  // Would throw part of the blow back at the friend, if anything could hurt it.
  near.Stats().Set(Slot::DMGREFLECT_A_RATE, 5000);
  const auto answer = call(lent);
  ASSERT_EQ(std::tuple(answer.m_sErrorCode, answer.m_wstrUserName), std::tuple(0, "Wren"));
  // The caller has his answer before any notice of what the friend does.
  EXPECT_TRUE(stage.all()[0].packet.as<CPacket_FRIEND_SKILL_BEGIN_RES>());
  EXPECT_TRUE(lostHp(near) > 0 && lostHp(far) == 0);
  const vs_ActorEntity& called = *vs_FindActor(answer.m_UserUID);
  EXPECT_TRUE(called.IsInvicible() && !called.isTargetable());
  for (const auto& change : stage.heard<CPacket_UPDATE_STATUS>())
    EXPECT_FALSE(change.m_UserUID == called.ID() && change.m_usReason == vs_Reason::SKILL)
        << "nothing comes back at it";
  EXPECT_EQ(stage.server().users().size(), 1u);

  ASSERT_TRUE(stage.runUntil([&] { return !called.isCasting(); }));
  stage.send(CPacket_SKILL_BEGIN_REQ{answer.m_UserUID, near.ID(), lent});
  // The friend lingers a little after its skill: still there after 400, gone 200 later.
  stage.run(400);
  EXPECT_EQ(stage.heard<CPacket_SKILL_BEGIN_NOTIFY>().size(), 1u) << "it takes no orders";
  EXPECT_TRUE(vs_FindActor(answer.m_UserUID));
  stage.run(200);
  EXPECT_EQ(stage.heard<CPacket_DELETE_OBJECT_NOTIFY>().at(0).m_UserUID, answer.m_UserUID);
  // The lent skill can be called just once in a mission.
  EXPECT_EQ(call(lent).m_sErrorCode, Refusal::SKILL_NOT_READY);

  near.Stats().Set(Slot::HP, 1);
  // The friend has left, and the burn finishes off the wolf with its single hit point.
  put("burn_1", near);
  stage.run(1100);
  ASSERT_FALSE(near.IsAlive());
  const auto drops = stage.heard<CPacket_INSTANCEITEMEX_NOTIFY>();
  ASSERT_EQ(drops.size(), 1u) << "the kill is the caller's, also when its friend has left";
  EXPECT_EQ(drops[0].m_AttackerUID, PLAYER);
}

TEST_F(FriendSkill, NobodyComesForTheFallen) {
  addWolf(1000, 500);
  player().OnDie(0, 0, true, true);
  EXPECT_EQ(call(lent).m_sErrorCode, Refusal::CASTER_DEAD);
}

TEST_F(FriendSkill, ThePlayersTargetComesFirstAndThePlayerStays) {
  vs_Monster &far = addWolf(1900, 500), &near = addWolf(1000, 500);
  // The farther wolf is the player's target, and that goes before the nearest.
  player().SetLockOnTarget(far.ID());
  ASSERT_EQ(call(lent).m_sErrorCode, 0);
  EXPECT_TRUE(lostHp(far) > 0 && lostHp(near) == 0);
  // Used by the player himself, the same skill must not send him away as it does the friend.
  cast("friend_skl_highguard01", near.ID());
  stage.run(5000);
  EXPECT_TRUE(vs_FindActor(PLAYER));
}

}  // namespace
