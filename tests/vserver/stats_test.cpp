/*
 * Compares the stats that actors have in a fight with those the stat helpers work out for the
 * screens, and checks what then changes them: dragon form, modifiers, combat, summoning and
 * spawning. The first two tests build the expected kv_StatDictionary from the same party that they
 * hand to beginArena(), so both sides start from one record. The others set their rows or slots by
 * hand and expect plain numbers. Rows and party fields are set before the actor that reads them is
 * made.
 */
#include "data/tables/characters/class_tables.h"
#include "data/tables/characters/dragon_tables.h"
#include "player/buff_models.h"
#include "player/user_db.h"
#include "rules/stats/base_stats.h"
#include "rules/stats/total_stats.h"
#include "sparring.h"
#include "vserver/actors/totem.h"

using namespace qd_CharStatsHelper;

namespace {

class StatsTest : public Sparring {
 protected:
  // The user data is shared and outlives a test's own variables, so it is cleared after each test
  // lest the next one read it.
  ~StatsTest() override { kv_UserDB::reset(); }

  // Expects an unhurt actor, since its hit points must equal the maximum. Only the maximum is cut
  // to a whole number; attack and defence keep their fractions and are compared with a tolerance.
  static void expectTotals(const vs_ActorEntity& actor, const kv_StatDictionary& shown) {
    EXPECT_EQ(actor.Stats().Get(Stat::MAXHP), std::floor(shown[E_STAT_TYPE_HP_TOTAL]));
    EXPECT_EQ(actor.Stats().Get(Stat::HP), actor.Stats().Get(Stat::MAXHP));
    EXPECT_NEAR(actor.Stats().Get(Stat::ATTACK), shown[E_STAT_TYPE_ATK_TOTAL], 1e-6);
    EXPECT_NEAR(actor.Stats().Get(Stat::DEFENCE), shown[E_STAT_TYPE_DEF_TOTAL], 1e-6);
    // The fight keeps critical value and rate in other units than the screens, hence a different
    // factor for each.
    EXPECT_NEAR(actor.Stats().Get(Stat::CRITICAL_VALUE) * TO_FACTOR, shown[E_STAT_TYPE_CRITICAL_TOTAL], 1e-9);
    EXPECT_NEAR(actor.Stats().Get(Stat::CRITICAL_RATE) * TO_PERCENT, shown[E_STAT_TYPE_CRITICAL_RATE_TOTAL], 1e-9);
  }
};

}  // namespace

TEST_F(StatsTest, APartyFightsWithWhatTheScreensShow) {
  vs_Party party = stage.party(8, {"bram", "tamsin"});
  party.buffs = {{kv_BuffModel::ATTACK, 1000}, {kv_BuffModel::DEFENCE, 2500}, {kv_BuffModel::MAX_HP, 730}};
  BattleGround::arm(party, "brook_sword");
  party.login.m_UserBasicInfo.m_ActorBasicInfo.m_nMaxHp = 7;  // the record's own numbers do not count
  // Only the first fellow gets a bonus. It reaches the expected side through the record passed to
  // GetFellowStat below.
  party.formation->at(0).m_sBonusStatsATK = 5, party.formation->at(0).m_sBonusStatsHP = 9;
  stage.beginArena(party);

  // The screens take items and buffs from the player's data, which has none here.
  const auto db = kv_Make<kv_UserDB>();
  // All buffs are worked out from the stats as they came in, before any is added, so no buff grows
  // by another. The argument is a copy, and the caller's dictionary stays as it was.
  const auto withBuffs = [&](kv_StatDictionary shown) {
    const kv_StatDictionary buffs = GetBuffStat(shown, party.buffs);
    shown.add(E_STAT_TYPE_HP_TOTAL, buffs[E_STAT_TYPE_BUFF_HP]);
    shown.add(E_STAT_TYPE_ATK_TOTAL, buffs[E_STAT_TYPE_BUFF_ATK]);
    shown.add(E_STAT_TYPE_DEF_TOTAL, buffs[E_STAT_TYPE_BUFF_DEF]);
    return shown;
  };
  const CUserData& user = party.login.m_UserBasicInfo;
  kv_StatDictionary shown =
      withBuffs(GetPlayerStat(player().CID(), 8, user.m_nClass, user.m_sClassLevel, user.m_sGender).value());
  // What the weapon adds, put in by hand as the helpers do not see it. It comes after withBuffs,
  // so the attack buff is not reckoned on these 42.
  shown.add(E_STAT_TYPE_ATK_TOTAL, 42);
  shown.add(E_STAT_TYPE_CRITICAL_RATE_TOTAL, 2);
  expectTotals(player(), shown);
  EXPECT_EQ(player().GetElemental(ElementalType::Fire), ElementalType::Water);
  EXPECT_EQ(player().GetCurSpeed(), 200);

  ASSERT_EQ(player().fellows().size(), 2u);
  for (const auto& fellow : player().fellows()) {
    // UIDs of fellows start at 1 and places in the formation at 0.
    const CFellowData& record = party.formation->at(fellow->FellowUID() - 1);
    expectTotals(
        *fellow,
        withBuffs(GetFellowStat(record.m_FellowCID, 8, record.m_ClassCID, record.m_sClassLevel, &record).value()));
  }
}

TEST_F(StatsTest, TheDragonGainsByABuffWhatThePlayerDoes) {
  vs_Party party = stage.party(1);
  party.buffs = {{kv_BuffModel::ATTACK, 1000}, {kv_BuffModel::DEFENCE, 2500}, {kv_BuffModel::MAX_HP, 730}};
  party.login.m_UserBasicInfo.m_sDragonLv = 3;
  auto& classRow = stage.edit(kv_DataFactory::Class().Get(party.login.m_UserBasicInfo.m_nClass));
  classRow.m_Class_Battle.m_eClass_Elemental_Type = ElementalType::Fire;
  classRow.m_vecClass_Passive_Skill_Info = {};  // the screens leave out the passive skills, which work on in a fight
  stage.beginArena(party);
  // The dragon's row is found through the player, so this can only be emptied once the arena has
  // begun, but still before the change of form.
  stage.edit(player().DragonInfo()).m_vecDragonPassiveSkillListInfo = {};
  // A copy, not a reference: the change to dragon and back rewrites the player's own stats.
  const kv_Parameter before = player().Stats();

  const auto db = kv_Make<kv_UserDB>();
  const CUserData& user = party.login.m_UserBasicInfo;
  kv_StatDictionary shown =
      GetDragonStat(player().GetDragonCid(), 3, player().CID(), 1, user.m_nClass, user.m_sClassLevel).value();
  // The buffs are reckoned on the player's base stats, not on the dragon's, and the same amounts
  // are then added to the dragon's totals.
  shown.add(GetBuffStat(GetPlayerBaseStat(player().CID(), 1, user.m_nClass, user.m_sClassLevel).value(), party.buffs));

  ASSERT_EQ(player().ChangeClassDragon(true), 0);
  EXPECT_EQ(player().Stats().Get(Stat::MAXHP),
            std::floor(shown[E_STAT_TYPE_DRAGON_HP_TOTAL] + shown[E_STAT_TYPE_BUFF_HP]));
  EXPECT_NEAR(player().Stats().Get(Stat::ATTACK), shown[E_STAT_TYPE_DRAGON_ATK_TOTAL] + shown[E_STAT_TYPE_BUFF_ATK],
              1e-6);
  EXPECT_NEAR(player().Stats().Get(Stat::DEFENCE), shown[E_STAT_TYPE_DRAGON_DEF_TOTAL] + shown[E_STAT_TYPE_BUFF_DEF],
              1e-6);

  player().ChangeClassDragon(false);
  // Hit points are compared too, so changing there and back must neither heal nor hurt.
  for (const int slot : {Stat::HP, Stat::MAXHP, Stat::ATTACK, Stat::DEFENCE})
    EXPECT_EQ(player().Stats().Get(slot), before.Get(slot)) << slot;
}

TEST_F(StatsTest, MonstersGrowAndModifiersComeInTwoStages) {
  stage.beginArena();
  wolfRow.m_fGrade_Constant = 1;
  wolfRow.m_Basic_Combat.m_nBasic_HP = 90, wolfRow.m_LevelUp_Info.m_nLevel_Up_HP = 2;
  vs_Monster& wolf = addWolf(900, 500, 5);
  // 200 is twice 90 + 5 * 2: the growth counts for all five levels, and the grade constant of 1
  // adds the whole once more.
  EXPECT_EQ(hpOf(wolf), 200);

  set(wolf, {{Stat::MAXHP_A_RATE, 5000},
             {Stat::MAXHP_A_CONSTANT, 100},
             {Stat::MAXHP_B_RATE, -7500},
             {Stat::MAXHP_B_CONSTANT, 1.5},
             {Stat::MOVESPD_A_RATE, -20000}});
  // Setting slots does not change the totals by itself. The first stage gives 200 * 1.5 + 100 =
  // 400, the second 400 * 0.25 + 1.5 = 101.5, cut to 101. Mixing the stages in one sum would give
  // another number.
  wolf.status().recompute();
  EXPECT_EQ(wolf.Stats().Get(Stat::MAXHP), 101);
  // The wolf had 200 hit points, which the lower maximum cuts down.
  EXPECT_EQ(hpOf(wolf), 101);
  // A rate of -20000 would make the speed negative; the wolf is then refused as one that cannot
  // move.
  EXPECT_EQ(wolf.OnMove({100, 100}), vs_Result::CANNOT_MOVE);
}

TEST_F(StatsTest, CombatEndsAfterFiveSecondsAndThenOneRecovers) {
  stage.beginArena();
  vs_Monster& wolf = addWolf(900, 500);
  const int full = hpOf(player());
  strike(wolf, player(), 100);
  EXPECT_EQ(player().GetCurSpeed(), 220);
  stage.run(4000);
  // The player's own blow starts the five seconds again, so 4.9 s later he is still in combat
  // although 8.9 s have passed since he was hit.
  strike(player(), wolf, 1);
  stage.run(4900);
  EXPECT_TRUE(player().IsInCombat());
  stage.run(3000);
  // Four notices for two fighters, one each on entering and on leaving combat. By now 7.9 s have
  // passed since the last blow and nothing has been recovered.
  EXPECT_EQ(count<CPacket_ACTOR_INDICATE_NOTIFY>(), 4u);
  EXPECT_EQ(hpOf(player()), full - 100);
  // Crosses 8 s after the last blow: five until combat ends and three more until the first
  // recovery, which is 2% of the maximum.
  stage.run(300);
  ASSERT_EQ(count<CPacket_ACTOR_RECOVERY_NOTIFY>(), 1u) << "and the wolf does not";
  EXPECT_EQ(last<CPacket_ACTOR_RECOVERY_NOTIFY>().m_nHp, full - 100 + full * 2 / 100);
}

TEST_F(StatsTest, ATotemIsOfItsSummonersSideAndStrength) {
  stage.beginArena(stage.party(5));
  const auto make = [](int cid, std::uint32_t summoner) {
    return kv_Make<vs_Totem>(vs_UIDUtil::NextEmptyUID(), cid, summoner, 0, 5, kv_Vector3D{550, 500}, std::nullopt);
  };
  const int banner = idOf<TotemInfoCID>("war_banner");
  // One has a summoner who does not exist, the other a number without a row. Both can be made, and
  // only Create() refuses them; dispose() is called on them all the same.
  for (const auto& orphan : {make(banner, 77), make(9999, PLAYER)}) {
    EXPECT_FALSE(orphan->Create());
    orphan->dispose();
  }
  const auto totem = make(banner, PLAYER);
  ASSERT_TRUE(totem->Create());
  EXPECT_EQ(totem->Alliance(), AllianceType::PC);
  // The totem has no strength of its own here: its base attack must equal that of the player who
  // summoned it.
  EXPECT_EQ(totem->blows().CalcBaseAttack(), player().blows().CalcBaseAttack());
  EXPECT_FALSE(totem->isTargetable());
  totem->dispose();
}

TEST_F(StatsTest, AMonsterAlertsItsSpawnersOthersAndMayLiveOnlyAWhile) {
  stage.beginArena();
  wolfRow.m_GroupNotify = true;
  // Set before any wolf is made; the time is in milliseconds.
  wolfRow.m_Behavior_Info = {.m_nSurvival_Time = 1000, .m_Survival_Check = true};
  const auto add = [&](std::uint32_t parent) {
    const auto wolf = qdvs_EntityHelper::CreateMonster(parent, wolfRow.m_cidKey, 1, AllianceType::Red, 0,
                                                       MonsterSpawnGradeType::Normal, 900, 500, 1, 0, 0);
    stage.server().EntityFactory()->Register(wolf, true);
    return wolf;
  };
  // The number is the spawner, and the alarm stays among wolves that share one.
  const auto first = add(1), sibling = add(1), stranger = add(2);
  first->SetLockOnTarget(PLAYER);
  EXPECT_EQ(sibling->GetLockOnTarget(), PLAYER);
  EXPECT_EQ(stranger->GetLockOnTarget(), 0u);
  stage.run(900);
  EXPECT_TRUE(first->IsAlive());
  // The time of 1000 ms is over soon after the check at 900, but the wolf may stay a while before
  // it is gone, so the wait is much longer.
  stage.run(2400);
  EXPECT_TRUE(first->IsGone());
}
