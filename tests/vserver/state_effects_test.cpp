/*
 * Lays state effects on a player or a wolf in a staged fight and compares the outcome with the
 * notices sent and the stats left behind. A case usually edits table rows through state(), group()
 * or stage.edit(), calls begin(), lays effects with put() and moves the clock with step() or
 * run(). The row references are still used after begin(), so some loops change a rule between one
 * put() and the next. Where notices are counted, forget() first drops those of the preparation.
 * The first two cases need no fight and call the activator's sums directly.
 */
#include "data/tables/characters/dragon_tables.h"
#include "data/tables/items/item_tables.h"
#include "skill_stage.h"
#include "vserver/results.h"
#include "vserver/skills/effects/state_kinds.h"
#include "vserver/skills/skill_status_info.h"

namespace {

using StateEffects = SkillStage;
using Activator = vs_EffectActivator;

// Keeps the order of the slots, so the result can be indexed with Slot, and keeps fractions, so
// that comparing two lists with == also finds a tiny remainder of a buff.
std::vector<double> statsOf(const vs_ActorEntity& actor) {
  std::vector<double> all;
  for (int slot = 0; slot < actor.Stats().count(); ++slot) all.push_back(actor.Stats().GetFloat(slot));
  return all;
}

TEST(EffectSums, OnlyWhatIsAboveZeroAdds) {
  // The first number is a rate in ten-thousandths of the third: 1000 * 2500 / 10000 = 250. The
  // next line would give 0.9999 and is cut to 0.
  EXPECT_EQ(Activator::CalcParamValue(2500, 0, 1000), 250);
  EXPECT_EQ(Activator::CalcParamValue(1, 0, 9999), 0);
  // With the last argument true the base itself is part of the result: 1000 + 250 + 7.
  EXPECT_EQ(Activator::CalcParamValue(2500, 7, 1000, true), 1257);
  // A negative rate and a negative constant are each left out, so just the base remains.
  EXPECT_EQ(Activator::CalcParamValue(-5000, -5, 1000, true), 1000);
  // The product is far beyond an int, so the sum has to be held at INT_MAX instead of wrapping
  // round.
  EXPECT_EQ(Activator::CalcParamValue(INT_MAX, INT_MAX, INT_MAX), INT_MAX);
  // Here the rate is in hundredths: 999 * 15 / 100 = 149.85, cut to 149.
  EXPECT_EQ(Activator::CalcRestoreHP(15, 0, 999), 149);
}

TEST(EffectSums, FunctionsLeadToTheirSlots) {
  std::uint32_t bits = 0;
  // The second number is the expected slot, and -1 means that the function changes no stat. None
  // of these may touch the bits, which are therefore checked once after the whole loop.
  const std::pair<int, int> withoutBit[] = {{1151, 101}, {1164, 100}, {1074, 68}, {1171, 105},
                                            {1172, 106}, {1173, -1},  {1005, -1}, {1, -1}};
  for (const auto& [function, slot] : withoutBit)
    EXPECT_EQ(Activator::SkillFunctionTypeToStatsType(function, bits), slot);
  EXPECT_EQ(bits, 0u);
  EXPECT_EQ(Activator::SkillFunctionTypeToStatsType(1001, bits), 37);
  EXPECT_EQ(Activator::SkillFunctionTypeToStatsType(1002, bits), 38);
  // Both attack functions set the same bit, so the second call leaves the mask as the first made
  // it.
  EXPECT_EQ(bits, 1u << kv_EBitMaskStats::BM_ATTACK);
}

TEST_F(StateEffects, LevelsStackOrTheHigherStays) {
  const struct {
    // The effects are laid from left to right on a fresh wolf. Two of level 1 make level 2, while
    // 2 and 3 would make 5 and are held at level 3.
    std::vector<std::string_view> added;
    std::string_view stays;
    std::size_t notices;
  } cases[] = {
      {{"burn_1", "burn_1"}, "burn_2", 2},
      {{"burn_2", "burn_3"}, "burn_3", 2},             // the limit
      {{"iron_skin_2", "iron_skin"}, "iron_skin", 2},  // no row has the sum
      {{"rallied", "marching_song"}, "rallied", 1},    // a weaker one is dropped in silence
      {{"marching_song", "rallied", "rallied"}, "rallied", 3},
  };
  // Raised so that the sum of 2 and 1 is within the limit, and the case depends on the missing row
  // alone.
  group("toughness").m_nStack_Level_Limit = 5;
  // Effects compete only inside a group, so these two have to share one before the fight begins.
  state("rallied").m_cidGroup = state("marching_song").m_cidGroup;
  begin();
  for (const auto& [added, stays, notices] : cases) {
    SCOPED_TRACE(added.front());
    vs_Monster& wolf = addWolf();
    for (const std::string_view key : added) put(key, wolf);
    std::vector<CStateEffectInfo> lying;
    wolf.SkillManager().GetStateEffect_Sending(lying);
    ASSERT_EQ(lying.size(), 1u);
    EXPECT_EQ(lying[0].m_StateEffectCID, idOf<StateEffectCID>(stays));
    const auto told = stage.heard<CPacket_STATE_EFFECT>();
    ASSERT_EQ(told.size(), notices);
    // A call index of 0 marks the laying of an effect; the first tick of a burn carries 1.
    EXPECT_EQ(told.back().m_StateEffectListVec[0].m_nCallIndex, 0);
    EXPECT_EQ(told.back().m_StateEffectListVec[0].m_nStack, lying[0].m_nStack);
  }
}

TEST_F(StateEffects, ASecondHitRestartsKeepsOrAddsTheTime) {
  state("dazed").m_nDuration = 10;
  kv_StateEffectGroupInfoType& stun = group("stun");
  begin();
  // The second hit comes at 4 s and the effect lasts 10 s: restarting ends it at 4 + 10, keeping
  // at 10, adding at 10 + 10. A rule that is not known, as -1, works like Keep.
  for (const auto& [rule, endsAt] : {std::pair<int, int>{StackDurationType::Restart, 14'000},
                                     {StackDurationType::Keep, 10'000},
                                     {StackDurationType::Add, 20'000},
                                     {-1, 10'000}}) {
    stun.m_eStack_Duration_Type = rule;
    vs_Monster& wolf = addWolf();
    put("dazed", wolf);
    stage.step(4000);
    put("dazed", wolf);
    // Walks up to one second before the end. The 999 ms and the single one after it then pin the
    // end to the millisecond.
    for (int time = 4000; time < endsAt - 1000; time += 1000) stage.step(1000);
    stage.step(999);
    EXPECT_FALSE(wolf.SkillManager().Restriction().IsMove()) << rule;
    stage.step(1);
    EXPECT_FALSE(has(wolf, "dazed")) << rule;
    EXPECT_TRUE(wolf.SkillManager().Restriction().IsMove()) << "counted once, however often it came";
  }
}

TEST_F(StateEffects, ABurnTicksAsItsCarriersOwnWithTheAttackOfItsBegin) {
  begin();
  vs_Monster& wolf = addWolf();
  // Half of each blow would be reflected or drained if a tick counted as an ordinary attack. The
  // exact loss checked below shows that neither happens.
  wolf.Stats().Set(Slot::DMGREFLECT_A_RATE, 5000);
  wolf.Stats().Set(Slot::DMGDRAIN_A_RATE, 5000);
  // A rate of 500 is 5% of the caster's attack, and the constant 5 comes on top. It is worked out
  // before the attack is raised, as the ticks must use the old value.
  const int perTick = stat(player(), Slot::ATTACK) * 500 / 10000 + 5;
  const std::int64_t start = now();
  put("burn_1", wolf);
  player().Stats().Set(Slot::ATTACK, 1e6);
  for (int i = 0; i < 60; ++i) stage.step(100);

  EXPECT_EQ(course(), "50 48 50 48 50 48 50 48 50 50") << "no tick at its end";
  EXPECT_EQ(lostHp(wolf), 4 * perTick);
  const auto told = stage.heard<CPacket_STATE_EFFECT>();
  // Notice 0 is the laying, 1 to 4 are the ticks and 5 is the end, which brings no damage.
  const CStateEffectInfo tick = told[1].m_StateEffectListVec[0], end = told[5].m_StateEffectListVec[0];
  const auto hit = stage.heard<CPacket_UPDATE_STATUS>()[0];
  // The burn came from the player, but a tick names the wolf as caster. The action key is the same
  // number as the fourth parameter of the status notice, which ties the two together.
  EXPECT_EQ(std::tuple(tick.m_CasterUID, tick.m_nCallIndex, tick.m_nRemainTime, tick.m_bIsFlush, tick.m_nActionKey),
            std::tuple(wolf.ID(), 1, 4, true, hit.m_nParam4));
  EXPECT_EQ(hit.m_usReason, vs_Reason::STATE_EFFECT);
  EXPECT_EQ(std::tuple(end.m_nRemainTime, end.m_bIsFlush), std::tuple(0, true));
  EXPECT_EQ(timesOf<CPacket_STATE_EFFECT>(start).back(), 5000);
}

TEST_F(StateEffects, TheNumberOfTheGroupSaysWhatItDoes) {
  kv_StateEffectGroupInfoType& burn = group("burn");
  begin();
  player().Stats().Set(Slot::ATTACK, 1000);
  // An attack of 1000 gives 50 + 5. By the same rate and constant 505 needs a base of 10,000, so
  // it is not a share of the 5000 hit points the wolf has at that moment.
  constexpr int OF_ATTACK = 55, OF_HP = 505;
  const std::pair<int, int> losses[] = {
      {1, OF_ATTACK}, {2, OF_HP},     {5, OF_ATTACK},     {1001, OF_HP}, {1002, OF_ATTACK},
      {1003, -OF_HP}, {3039, -OF_HP}, {1004, -OF_ATTACK}, {6, 0},        {3040, 0}};
  for (const auto& [number, loss] : losses) {
    vs_Monster& wolf = addWolf();
    wolf.Stats().Set(Slot::HP, 5000);
    // The same burn is laid each time and only the number of its group changes. A negative loss is
    // healing, and 0 means that a tick leaves the hit points alone.
    burn.m_cidKey = number;
    put("burn_1", wolf);
    stage.step(1000);
    EXPECT_EQ(5000 - stat(wolf, Slot::HP), loss) << number;
    // Ends the burn before the shared row gets its next number, so no earlier wolf goes on ticking
    // under it.
    wolf.SkillManager().ClearStateEffect_A(0, 0);
  }
  // For a number without a meaning the effect is not laid at all, rather than laid without doing
  // anything.
  for (const int unknown : {11, 2002}) {
    burn.m_cidKey = unknown;
    put("burn_1", player());
    EXPECT_FALSE(has(player(), "burn_1"));
  }
}

TEST_F(StateEffects, ATickThatKillsIsFollowedByOneEndOfEachEffect) {
  begin();
  vs_Monster& wolf = addWolf();
  for (const auto key : {"mending", "dazed", "burn_1", "shield_wall"}) put(key, wolf);
  wolf.Stats().Set(Slot::HP, 1);
  // Drops the four notices of the laying, so what is counted below comes from the death and after.
  stage.forget();
  stage.step(2000);  // the stun runs out in the same walk
  stage.run(3000);
  EXPECT_EQ(stage.heard<CPacket_DIE_NOTIFY>().size(), 1u);
  EXPECT_EQ(stat(wolf, Slot::HP), 0) << "the dead do not mend";
  // A multiset keeps repeats: four entries in it and four different ones in the set mean that no
  // effect ended twice.
  std::multiset<int> ended;
  // An effect that runs out reports 0 and one that is cleared reports -1, so both count as an end.
  for (const auto& notice : stage.heard<CPacket_STATE_EFFECT>())
    for (const CStateEffectInfo& info : notice.m_StateEffectListVec)
      if (info.m_nRemainTime <= 0) ended.insert(info.m_StateEffectCID);
  EXPECT_EQ(ended.size(), 4u);
  EXPECT_EQ(std::set(ended.begin(), ended.end()).size(), 4u);
  EXPECT_TRUE(wolf.SkillManager().Restriction().IsSkill());
}

TEST_F(StateEffects, ClearsSparePassivesAndAuras) {
  begin();
  vs_Monster& wolf = addWolf();
  for (const auto key : {"iron_skin_2", "rallied", "shield_wall", "burn_1"}) put(key, wolf);
  stage.forget();
  using Category = SkillStateCategoryType;
  wolf.SkillManager().ClearStateEffect_B(PLAYER, 77, Category::Passive, Category::DeBuff);
  EXPECT_TRUE(!has(wolf, "burn_1") && has(wolf, "shield_wall"));
  // The notice names whoever cleared the effect and the key of that action, not the one who laid
  // it.
  const CStateEffectInfo erased = stage.heard<CPacket_STATE_EFFECT>().at(0).m_StateEffectListVec.at(0);
  EXPECT_EQ(std::tuple(erased.m_CasterUID, erased.m_nActionKey, erased.m_nRemainTime, erased.m_bIsFlush),
            std::tuple(PLAYER, 77, -1, false));
  // This clear also takes the buff shield_wall, but still leaves the aura and the passive.
  wolf.SkillManager().ClearStateEffect_A(PLAYER, 78);
  EXPECT_TRUE(!has(wolf, "shield_wall") && has(wolf, "rallied") && has(wolf, "iron_skin_2"));
}

TEST_F(StateEffects, TheEndOfABuffRestoresTheStatsExactly) {
  using Function = SkillFunctionType;
  kv_StateEffectGroupInfoType& guard = group("guard");
  guard.m_vecParam_Type = {
      {Function::ATK_A_RATE}, {Function::MOVESPD_B_RATE}, {Function::MAXHP_A_CONSTANT}, {Function::INVINCIBLE_B}};
  // Values belong to the functions above by position. Fractions like 3333.3 and 0.1 are not exact
  // in binary, so adding and later subtracting them could leave a remainder that the last
  // comparison would find.
  state("shield_wall").m_vecParam_Value = {{"3333.3"}, {"5000"}, {"50"}, {"1"}};
  state("rallied").m_vecParam_Value = {{"0.1"}};
  state("rallied").m_nDuration = 9;
  begin();
  stage.step();
  const std::vector<double> before = statsOf(player());
  // Under 1007 the values raise the stats and under 1008 the same values lower them; invincibility
  // comes only with the first.
  for (const auto& [number, sign] : {std::pair{1007, 1}, {1008, -1}}) {
    guard.m_cidKey = number;
    stage.forget();
    // The second shield_wall falls on top of one still running, yet the maximum may move by 50
    // only once.
    for (const auto key : {"shield_wall", "rallied", "shield_wall"}) put(key, player());
    EXPECT_GT(sign * (stat(player(), Slot::ATTACK) - before[Slot::ATTACK]), 0);
    EXPECT_EQ(stat(player(), Slot::MAXHP), before[Slot::MAXHP] + sign * 50);
    EXPECT_EQ(player().IsInvicible(), sign > 0);
    const auto told = stage.heard<CPacket_UPDATE_STATUS>();
    EXPECT_EQ(told.at(0).m_nParam2, stat(player(), Slot::MAXHP));
    EXPECT_EQ(told.at(1).m_nParam1, stat(player(), Slot::NORMAL_MOVE_SPEED));
    // Just past the 9 s of rallied, the longer of the two as both must be over by now.
    stage.run(9100);
    player().Stats().Set(Slot::HP, before[Slot::HP]);  // which the lower maximum has cut
    EXPECT_EQ(statsOf(player()), before);
  }
}

TEST_F(StateEffects, AnAuraHoldsFromPulseToPulseAndCostsNoHitPoints) {
  group("courage").m_vecParam_Type = {{SkillFunctionType::MAXHP_A_CONSTANT}};
  stage.edit(kv_DataFactory::Class().Get(idOf<ClassCID>("swordsman"))).m_vecClass_Passive_Skill_Info = {
      {idOf<SkillCID>("marching_song")}, {idOf<SkillCID>("marching_song")}, {idOf<SkillCID>("iron_skin"), 9}};
  begin();
  EXPECT_FALSE(has(player(), "iron_skin")) << "his class level is too low";
  vs_Monster& ally = stage.addMonster("wolf", 600, 500, 1, AllianceType::PC);
  stage.run(3100);
  ASSERT_EQ(stat(ally, Slot::MAXHP), WOLF_HP + 800);
  // Fills the raised maximum. If the aura lapsed between two pulses, the maximum would drop and
  // cut these 800 off.
  ally.Stats().Set(Slot::HP, WOLF_HP + 800);

  stage.forget();
  stage.run(9200);
  EXPECT_EQ(lostHp(ally), 0);
  EXPECT_EQ(stage.heard<CPacket_SKILL_PUMP_NOTIFY>().size(), 3u);
  // A remaining time of 3 in every notice means that each one renews the aura and none ends it.
  for (const auto& notice : stage.heard<CPacket_STATE_EFFECT>())
    EXPECT_EQ(notice.m_StateEffectListVec[0].m_nRemainTime, 3);

  ally.ResetPos(1500, 500);
  // Long enough for the last 3 s of the aura to run out without a new pulse reaching the ally.
  stage.run(3600);
  EXPECT_EQ(stat(ally, Slot::HP), WOLF_HP) << "out of earshot";
}

TEST_F(StateEffects, AWeaponGivesItsSkillOnlyToWhoeverMayUseIt) {
  for (const auto& [weapon, isHis] : {std::pair("notched_sword", true), std::pair("hazel_staff", false)}) {
    SCOPED_TRACE(weapon);
    stage.edit(kv_DataFactory::ItemEquipmentEffectInfo().Get(idOf<ItemCID>(weapon))).m_cidSkillEffect_SkillCID =
        idOf<SkillCID>("marching_song");
    vs_Party party = BattleStage::party();
    BattleStage::arm(party, weapon);
    begin(std::move(party));
    EXPECT_EQ(has(player(), "marching_song"), isHis);
  }
}

TEST_F(StateEffects, TheDragonTakesItsSkillsAlongAndLeavesThePlayersOwn) {
  begin();
  stage.step();
  const std::vector<double> before = statsOf(player());
  vs_SkillManager& skills = player().SkillManager();
  // A form that does not exist is refused with its own code before the real one is tried.
  EXPECT_EQ(skills.ActivateDragonSkill(9999, 0, 7), vs_Result::DRAGON_NO_FORM);
  ASSERT_EQ(skills.ActivateDragonSkill(idOf<DragonFormCID>("ashwing_1"), 2, 7), 0);
  EXPECT_TRUE(has(player(), "iron_skin_2") && has(player(), "marching_song"));
  stage.forget();
  skills.InactivatePassiveSkill(vs_ESkillOwnerType::Dragon);
  EXPECT_EQ(stage.heard<CPacket_SKILL_INACTIVATE_NOTIFY>().size(), 1u);
  EXPECT_EQ(lostHp(player()), 0);
  // The aura that came with the dragon is not cut off but runs out, so its end has to be waited
  // for.
  stage.run(3600);
  EXPECT_TRUE(has(player(), "iron_skin") && !has(player(), "marching_song"));
  EXPECT_EQ(statsOf(player()), before);
}

TEST_F(StateEffects, CoolDownsFollowTheStatsAndAreReported) {
  begin(BattleStage::party(1, {}, "witch"));
  vs_SkillManager& skills = player().SkillManager();
  kv_Parameter& stats = player().Stats();
  // 1000 is cut by 20% to 800, raised by 10% to 880 and lowered by 10 to 870. From 5 the same
  // steps lead below zero, which is held at 0.
  stats.Set(Slot::SKILL_COOLTIME_A_RATE, -2000);
  stats.Set(Slot::SKILL_COOLTIME_B_RATE, 1000);
  stats.Set(Slot::SKILL_COOLTIME_B_CONSTANT, -10);
  EXPECT_EQ(skills.CalcSkillCoolTime(1000), 870);
  EXPECT_EQ(skills.CalcSkillCoolTime(5), 0);
  EXPECT_EQ(skills.CalcSkillCoolTime(-5), 0);

  // This time is taken as it stands. Put through the rates above it would be 2630, and the skill
  // would be free before the 2999 ms are over.
  skills.UpdateCoolDownTime(1, now(), 3000);
  skills.RegisterCoolDown(2, INT64_MAX);
  put("mending", player());
  stage.step(2999);
  EXPECT_FALSE(skills.IsEnableUseSkill(1));
  vs_SkillStatusInfo status;
  skills.GetSkillStatusData(now(), status);
  // Cool-downs are reported in milliseconds and held at INT_MAX, state effects in whole seconds.
  EXPECT_EQ(status.m_vecSkillCoolTime.at(0).m_nRemainTime, 1);
  EXPECT_EQ(status.m_vecSkillCoolTime.at(1).m_nRemainTime, INT_MAX);
  EXPECT_EQ(status.m_vecStateEffect.at(0).m_nRemainTime, 8);
  stage.step(1);
  EXPECT_TRUE(skills.IsEnableUseSkill(1) && !skills.IsEnableUseSkill(2) && skills.IsEnableUseSkill(3));
}

TEST_F(StateEffects, PickUpsCountTheirItems) {
  begin();
  stage.step();
  player().Stats().Set(Slot::HP, 1);
  stage.forget();
  // Counts of 0 and -1 must give nothing, so the totals come from the 3 alone: 1 + 3 * 4 = 13 hit
  // points and 3 * 10 = 30 points.
  for (const int count : {0, -1, 3}) {
    const kv_InstanceItemEffectParam items(9, 6, count);
    Activator::HealEffect(player(), player(), 0, vs_Reason::SKILL, items, 0, 4, 0, false, 1);
    Activator::RestoreLpEffect(player(), player(), 0, vs_Reason::SKILL, items, 0, 10, 0, false, 1);
  }
  EXPECT_EQ(stat(player(), Slot::HP), 13);
  EXPECT_EQ(stat(player(), kv_EStatsUser::LIMIT_POINT), 30);
  // The calls pass SKILL as the reason, but with items the notice says PICK_UP.
  for (const auto& notice : stage.heard<CPacket_UPDATE_STATUS>()) EXPECT_EQ(notice.m_usReason, vs_Reason::PICK_UP);
}

}  // namespace
