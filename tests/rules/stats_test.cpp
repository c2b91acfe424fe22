/*
 * Checks the numbers a character ends up with: stats of player, dragon form, fellow, items and
 * fishing, the element, and the progress towards the next level. Stats starts from the sample
 * tables and a player, and its helpers wear items, add buffs and a fellow through the same models
 * that the calculations read. Results are turned into short strings, so one comparison covers the
 * values and the number of entries. Many tests change tables or models step by step, and the order
 * of the steps matters.
 */
#include <fmt/format.h>

#include <climits>

#include "data/tables/characters/class_tables.h"
#include "data/tables/characters/dragon_tables.h"
#include "data/tables/characters/fellow_tables.h"
#include "data/tables/items/item_tables.h"
#include "player/buff_models.h"
#include "player/fellows/fellow_model.h"
#include "player/items/equip_model.h"
#include "protocol/messages/item_messages.h"
#include "protocol/messages/shop_messages.h"
#include "rules/sample_rules.h"
#include "rules/stats/base_stats.h"
#include "rules/stats/elements.h"
#include "rules/stats/experience.h"
#include "rules/stats/passive_stats.h"
#include "rules/stats/total_stats.h"

namespace {

using namespace qd_CharStatsHelper;
using Function = SkillFunctionType;

// A dash marks an entry that is absent, as opposed to one that is 0, and the closing count betrays
// entries nobody asked about.
std::string show(const std::optional<kv_StatDictionary>& stats, std::initializer_list<StatKey> keys) {
  if (!stats) return "none";
  std::string text;
  for (const StatKey key : keys) text += stats->has(key) ? fmt::format("{:.9g} ", (*stats)[key]) : "- ";
  return text + fmt::format("of {}", stats->size());
}

// The presence of the dragon's hit points decides which set of totals is shown. Both sets come in
// the same order: hit points, attack, defence, critical damage, critical rate.
std::string totals(const std::optional<kv_StatDictionary>& stats) {
  if (stats && stats->has(E_STAT_TYPE_DRAGON_HP))
    return show(stats, {E_STAT_TYPE_DRAGON_HP_TOTAL, E_STAT_TYPE_DRAGON_ATK_TOTAL, E_STAT_TYPE_DRAGON_DEF_TOTAL,
                        E_STAT_TYPE_DRAGON_CRITICAL_TOTAL, E_STAT_TYPE_DRAGON_CRITICAL_RATE_TOTAL});
  return show(stats, {E_STAT_TYPE_HP_TOTAL, E_STAT_TYPE_ATK_TOTAL, E_STAT_TYPE_DEF_TOTAL, E_STAT_TYPE_CRITICAL_TOTAL,
                      E_STAT_TYPE_CRITICAL_RATE_TOTAL});
}

struct Stats : SampleRules {
  static constexpr std::uint32_t BRAM = 5;

  Stats() { changePlayer(); }

  static kv_ItemBaseInfoType& item(const char* name) { return row(kv_DataFactory::ItemBaseInfo(), name); }
  static kv_ItemEquipmentEffectInfoType& effects(const char* name) {
    return row(kv_DataFactory::ItemEquipmentEffectInfo(), name);
  }
  static kv_ClassInfoType& classRow(const char* name) { return row(kv_DataFactory::Class(), name); }

  // The item's id doubles as its uid, so a test has one piece of each kind. The piece returned is
  // the model's own: dulling it later changes what the next calculation finds. It starts sharp, as
  // a blunt weapon gives half.
  static kv_EquipItemBase& wear(const char* name, std::uint32_t wearer = PLAYER) {
    item(name).m_eRequire_AvailableType = ClassAvailableType::Player;
    const auto uid = std::uint32_t(id<ItemCID>(name));
    CPacket_UPDATE_ITEM_W_EQUIP_NOTIFY notice;
    notice.m_UserUID = PLAYER;
    notice.m_ItemDataVec.push_back({id<ItemCID>(name), uid, wearer});
    kv_UserDB::EquipModel().UpdateEquipItem(notice);
    kv_EquipItemBase& worn = *kv_UserDB::EquipModel().GetEquipItem(uid, true);
    worn.setSharpness(1);
    return worn;
  }
  // The rate is in ten-thousandths, so 1000 adds 10 %.
  static void buff(int type, int rate) {
    CPacket_UPDATE_BUFF_NOTIFY notice;
    notice.m_BuffListVec.push_back({type, rate});
    kv_UserDB::BuffModel().UpdateBuffInfoList(notice);
  }
  static kv_EquipItemList worn() { return kv_UserDB::EquipModel().GetEquipItemList(PLAYER); }

  // Returns the record held by the model rather than the local one, so that a test can go on
  // changing the fellow.
  static CFellowData& addBram() {
    CFellowData bram;
    bram.m_FellowUID = BRAM, bram.m_FellowCID = id<FellowCID>("bram"), bram.m_ClassCID = id<ClassCID>("wrestler");
    kv_UserDB::FellowModel().AddFellowData(bram);
    return *kv_UserDB::FellowModel().GetFellowData(BRAM);
  }

  // These are set after the base constructor has loaded the tables, which the lookup by name
  // needs.
  const int swordsman = id<ClassCID>("swordsman"), ruffian = id<ClassCID>("ruffian");
};

// The base of the swordsman is (320 + 8 × 24) × 1.15 = 588.8 hit points, 75.52 attack and 34.5 defence, that of the
// dragon form 588.8 + 660, 132 and 44. Iron skin adds 30 hit points and 10 % defence, twice it adds 60 and 18 %.
TEST_F(Stats, OfThePlayerAndItsDragonForm) {
  kv_ItemBaseInfoType& swordRow = item("brook_sword");  // 42 attack, 2 % critical rate
  swordRow.m_cidRequire_Class = {};
  // The weapon brings the same passive that the swordsman already has, so a weapon that counts
  // shows up as the second level of iron skin.
  effects("brook_sword").m_cidSkillEffect_SkillCID = id<SkillCID>("iron_skin");
  kv_EquipItemBase* sword = nullptr;
  const CItemWEffectData rolled{.m_natkUp = 6, .m_ncriticalDmgUp = 1000};

  // The steps add up. The sword gives 75.52 + 42 = 117.52 attack, its own bonus 6 more and 0.1
  // critical damage. Blunt, it gives half of everything: 48 attack becomes 24, 0.1 becomes 0.05
  // and 2 % becomes 1 %. Once it is made for another class, none of it is left.
  const struct {
    const char* what;
    std::function<void()> change;
    // The dragon form takes iron skin from the weapon alone: 1248.8 + 30 and 44 × 1.1 = 48.4. The
    // required class level takes the skill from the player, who keeps the attack, and takes
    // nothing from the dragon form.
    const char *player, *dragon;
  } steps[] = {
      {"bare", [] {}, "618.8 75.52 37.95 1.5 5 of 23", "1248.8 132 44 1.6 10 of 23"},
      {"a weapon for all classes gives no skill", [&] { sword = &wear("brook_sword"); },
       "618.8 117.52 37.95 1.5 7 of 23", "1248.8 174 44 1.6 12 of 23"},
      {"its own bonuses", [&] { sword->setEffectData(&rolled); }, "618.8 123.52 37.95 1.6 7 of 23",
       "1248.8 180 44 1.7 12 of 23"},
      {"blunt", [&] { sword->setSharpness(0); }, "618.8 99.52 37.95 1.55 6 of 23", "1248.8 156 44 1.65 11 of 23"},
      {"of this class: the passives stack", [&] { swordRow.m_cidRequire_Class = swordsman; },
       "648.8 99.52 40.71 1.55 6 of 23", "1278.8 156 48.4 1.65 11 of 23"},
      {"too hard for the player", [&] { swordRow.m_nRequire_ClassLevel = 4; }, "618.8 99.52 37.95 1.55 6 of 23",
       "1278.8 156 48.4 1.65 11 of 23"},
      {"of another class", [&] { swordRow.m_cidRequire_Class = ruffian; }, "618.8 75.52 37.95 1.5 5 of 23",
       "1248.8 132 44 1.6 10 of 23"},
      {"a ring never gets blunt", [&] { wear("copper_ring").setSharpness(0); }, "658.8 75.52 37.95 1.5 5 of 23",
       "1288.8 132 44 1.6 10 of 23"},
      {"buffs", [&] { buff(kv_BuffModel::ATTACK, 1000), buff(kv_BuffModel::MAX_HP, 5000); },
       "953.2 83.072 37.95 1.5 5 of 23", "1583.2 139.552 44 1.6 10 of 23"},
  };
  // The buffs of the last step work on the base of the player, without items or passives: 588.8 ×
  // 0.5 = 294.4 and 75.52 × 0.1 = 7.552. The dragon form gains exactly the same amounts, not a
  // share of its own values.
  for (const auto& step : steps) {
    step.change();
    EXPECT_EQ(totals(GetPlayerStat(swordsman, 8, swordsman, 3, GenderType::Male, worn())), step.player) << step.what;
    EXPECT_EQ(totals(GetDragonStat(id<DragonFormCID>("ashwing_1"), 2, swordsman, 8, swordsman, 3, worn())), step.dragon)
        << step.what;
  }
}

TEST_F(Stats, APreviewOfAnotherClassLeavesOutTheItemsOfThisOne) {
  item("brook_sword").m_cidRequire_Class = swordsman;
  wear("brook_sword"), wear("pebble_charm");
  // Both pieces are still worn and the player is still a swordsman; the class passed in decides
  // which of them count.
  EXPECT_EQ(totals(GetPlayerStat(ruffian, 8, ruffian, 3, GenderType::Male, worn())), "504 96.72 27.62 1.6 9 of 23");
}

TEST_F(Stats, AnItemInAStoreShowsWhatItGivesWhenNew) {
  using Gives = ItemEquipFunctionType;
  // Effects of the same kind add up, 40 + 2 = 42. A rate of 200 shows as 2 and critical damage of
  // 1000 as 0.1. The bare row and the sharp piece must agree.
  effects("brook_sword").m_vecConst_Effect = {
      {Gives::ATK_UP, 40}, {Gives::Critical_Rate_UP, 200}, {Gives::Critical_Damage_UP, 1000}, {Gives::ATK_UP, 2}};
  for (const auto& stats : {GetItemStat(&effects("brook_sword")), GetHasItemStat(&wear("brook_sword"))})
    EXPECT_EQ(show(stats, {E_STAT_TYPE_ITEM_HP, E_STAT_TYPE_ITEM_ATK, E_STAT_TYPE_ITEM_CRITICAL,
                           E_STAT_TYPE_ITEM_CRITICAL_RATE}),
              "0 42 0.1 2 of 5");
}

// Bram's base is 381.6, 38.85 and 22.88; a point of reinforcement is worth 5, 1 and 0.5.
TEST_F(Stats, OfAFellow) {
  CFellowData& bram = addBram();
  // The points go in before the passive: (22.88 + 4 × 0.5) × 1.1 = 27.368. The buff takes its half
  // from the same 24.88, which adds 12.44. The three further entries are those of the
  // reinforcement, and they are absent without a record.
  bram.m_sBonusStatsHP = 2, bram.m_sBonusStatsATK = 3, bram.m_sBonusStatsDEF = 4;
  // The player wears the sword, so Bram must gain nothing from it, and his stats have no item
  // entries at all.
  wear("brook_sword");
  const auto stats = [&](const CFellowData* record) {
    return GetFellowStat(bram.m_FellowCID, 5, bram.m_ClassCID, 1, record);
  };
  EXPECT_EQ(totals(stats(nullptr)), "411.6 38.85 25.168 1.5 4 of 18");
  EXPECT_EQ(totals(stats(&bram)), "421.6 41.85 27.368 1.5 4 of 21");
  EXPECT_EQ(show(stats(&bram), {E_STAT_TYPE_HP_REINFORCE, E_STAT_TYPE_ITEM_HP}), "10 - of 21");
  buff(kv_BuffModel::DEFENCE, 5000);
  EXPECT_EQ(totals(stats(&bram)), "421.6 41.85 39.808 1.5 4 of 21");
}

TEST_F(Stats, PartnerSkillsCountOnlyForThePlayerAndFromTheirLevelOn) {
  const int pike = id<ClassCID>("pikewoman");
  // Dividing by the base attack leaves the bare share of the passive, which does not change with
  // level or class values.
  const auto attackRate = [](const auto& stats) {
    return (*stats)[E_STAT_TYPE_PASSIVE_ATK] / (*stats)[E_STAT_TYPE_ATK];
  };
  EXPECT_EQ(attackRate(GetPlayerStat(pike, 1, pike, 3, GenderType::Female)), 0);
  EXPECT_DOUBLE_EQ(attackRate(GetPlayerStat(pike, 1, pike, 4, GenderType::Female)), 0.08);
  EXPECT_EQ(attackRate(GetFellowStat(id<FellowCID>("bram"), 1, pike, 4)), 0);
}

TEST_F(Stats, OfFishing) {
  const auto fishing = [] {
    return show(GetFishingStat(2), {E_STAT_TYPE_FISHING_CASTING_TOTAL, E_STAT_TYPE_FISHING_POWER_TOTAL,
                                    E_STAT_TYPE_FISHING_LINESTRENGTH_TOTAL});
  };
  EXPECT_EQ(fishing(), "14 14 14 of 9");
  // Power comes to 14 + 80 + 5 = 99. The rod's own stats below show 80, so the fourth effect
  // enters the total without being part of them.
  const kv_EquipItemBase& rod = wear("willow_rod");  // its fourth effect is 5 more power
  EXPECT_EQ(fishing(), "124 99 104 of 9");
  EXPECT_EQ(GetHasFishingRodStat(&rod)[E_STAT_TYPE_ITEM_FISHING_POWER], 80);
  // An empty list given outright means no rod, whereas leaving the argument out takes the rod that
  // is worn.
  EXPECT_EQ(GetFishingStat(2, {})[E_STAT_TYPE_FISHING_POWER_TOTAL], 14);
}

TEST_F(Stats, OfPassiveSkills) {
  kv_StatDictionary base;
  base.set(E_STAT_TYPE_ATK, 200), base.set(E_STAT_TYPE_DEF, 100);
  base.set(E_STAT_TYPE_CRITICAL, 1.5), base.set(E_STAT_TYPE_CRITICAL_RATE, 5);
  const auto passive = [&](std::vector<const kv_SkillInfoType*> skills) {
    return show(GetPassiveSkillStat(base, skills),
                {E_STAT_TYPE_PASSIVE_HP, E_STAT_TYPE_PASSIVE_ATK, E_STAT_TYPE_PASSIVE_DEF, E_STAT_TYPE_PASSIVE_CRITICAL,
                 E_STAT_TYPE_PASSIVE_CRITICAL_RATE});
  };
  // Puts the state of rally into a named group whose parameter type the loop below can change.
  row(kv_DataFactory::StateEffect(), "rallied").m_cidGroup = id<StateEffectGroupCID>("courage");
  const auto *skin = &skill("iron_skin"), *song = &skill("marching_song"), *rally = &skill("rally");
  // A null skill is passed over. Iron skin gives 10 % of 100 and the song 8 % of 200, both taken
  // from the base handed in. Naming a skill twice moves it to its second level, if it has one,
  // instead of adding it twice: 18, not 20.
  EXPECT_EQ(passive({skin, nullptr, song}), "30 16 10 0 0 of 5");
  EXPECT_EQ(passive({skin, skin}), "60 0 18 0 0 of 5");
  EXPECT_EQ(passive({skin, skin, skin}), "60 0 18 0 0 of 5");  // there is no third level
  EXPECT_EQ(passive({song, song}), "0 16 0 0 0 of 5");
  // Rally gives 15 % of 200 = 30. The song's 16 is not added to it, and rally stands in the middle
  // to show that neither the first nor the last one wins by its place.
  EXPECT_EQ(passive({song, rally, song}), "0 30 0 0 0 of 5");

  // One and the same value of 1500 is read by its function: as 1500 attack, as 15 or 0.15
  // critical, or as 15 % of the base, which gives 5 × 0.15 = 0.75 and 1.5 × 0.15 = 0.225.
  const std::pair<int, const char*> functions[] = {
      {Function::ATK_A_CONSTANT, "0 1500 0 0 0 of 5"},           {Function::ATK_B_CONSTANT, "0 0 0 0 0 of 5"},
      {Function::CRITICALRATE_A_CONSTANT, "0 0 0 0 15 of 5"},    {Function::CRITICALRATE_A_RATE, "0 0 0 0 0.75 of 5"},
      {Function::CRITICALVALUE_A_CONSTANT, "0 0 0 0.15 0 of 5"}, {Function::CRITICALVALUE_A_RATE, "0 0 0 0.225 0 of 5"},
  };
  for (const auto& [function, expected] : functions) {
    row(kv_DataFactory::StateEffectGroup(), "courage").m_vecParam_Type.at(0).m_eParam_Type = function;
    EXPECT_EQ(passive({rally}), expected) << function;
  }
}

TEST_F(Stats, MissingAndBrokenRowsGiveNothingOrZeros) {
  // An unknown character, class or dragon form gives no stats at all; an unknown item below gives
  // a full set of zeros instead.
  EXPECT_FALSE(GetPlayerStat(999, 1, swordsman, 1, 1) || GetPlayerStat(swordsman, 1, 999, 1, 1) ||
               GetFellowStat(999, 1, swordsman, 1) || GetDragonStat(999, 1, swordsman, 1, swordsman, 1) ||
               GetDragonStat(id<DragonFormCID>("ashwing_1"), 1, 999, 1, swordsman, 1));
  const auto unknown = kv_Make<kv_EquipItemBase>(9999, 1, 1, PLAYER);
  unknown->InitItem();
  EXPECT_EQ(show(GetHasItemStat(unknown.get(), swordsman), {E_STAT_TYPE_ITEM_ATK}), "0 of 5");
  EXPECT_EQ(show(GetHasFishingRodStat(unknown.get()), {E_STAT_TYPE_ITEM_FISHING_POWER}), "0 of 3");
  effects("cane_rod").m_vecConst_Effect.resize(1);
  EXPECT_EQ(show(GetFishingRodStat(&effects("cane_rod")), {E_STAT_TYPE_ITEM_FISHING_CASTING}), "60 of 3");

  // A factor of 0 counts as 1, which leaves 320 + 8 × 24 = 512. The text is not a number and adds
  // no hit points, and with the second value gone the defence stays at 34.5.
  classRow("swordsman").m_Class_Constant.m_fHP_Con = 0;
  auto& values = row(kv_DataFactory::StateEffect(), "iron_skin").m_vecParam_Value;
  values.resize(1), values.at(0).m_Param_Value = "thick";
  EXPECT_EQ(totals(GetPlayerStat(swordsman, 8, swordsman, 3, 1)), "512 75.52 34.5 1.5 5 of 23");
}

TEST_F(Stats, ElementsComeFromAWeaponOfTheClassOrElseFromTheClass) {
  using Element = ElementalType;
  const auto elements = [] { return std::pair(GetPlayerElementalType(), GetPlayerDragonElementalType()); };
  const auto are = [](int own, int dragon) { return std::pair(own, dragon); };
  wear("brook_sword");
  // Without a required class the weapon has no say, and both elements come from the swordsman.
  item("brook_sword").m_cidRequire_Class = {};
  EXPECT_EQ(elements(), are(Element::Wind, Element::Wind));
  item("brook_sword").m_cidRequire_Class = swordsman;
  EXPECT_EQ(elements(), are(Element::Water, Element::Water));
  // The dragon form has its own field on the weapon, so the two elements can part.
  effects("brook_sword").m_eDP_Elemental_Type = Element::Fire;
  EXPECT_EQ(elements(), are(Element::Water, Element::Fire));

  const int sword = id<ItemCID>("brook_sword");
  EXPECT_EQ(GetDragonSkillTidByBaseInfo(swordsman, sword, 2, 1), skill("fireball").m_Text_Info.m_nName_TID);
  // An index outside the list of skills gives 0 instead of reading past its ends.
  for (const int index : {-1, 2, 5}) EXPECT_EQ(GetDragonSkillTidByBaseInfo(swordsman, sword, 2, index), 0);
  EXPECT_EQ(GetDragonNameTID(swordsman, sword, 1), row(kv_DataFactory::DragonFormInfo(), "tidewyrm_1").m_nName_TID);
  EXPECT_EQ(GetDragonNameTID(swordsman, sword, 9), 0);
  // The sword belongs to the swordsman, so for the ruffian the form follows from the class.
  EXPECT_EQ(GetDragonNameTID(ruffian, sword, 1), row(kv_DataFactory::DragonFormInfo(), "ashwing_1").m_nName_TID);

  // Values that are no element are treated as if the weapon had none; when the class has none
  // either, the result is 0.
  effects("brook_sword").m_eElemental_Type = -1, effects("brook_sword").m_eDP_Elemental_Type = 9;
  EXPECT_EQ(elements(), are(Element::Wind, Element::Wind));
  classRow("swordsman").m_Class_Battle.m_eClass_Elemental_Type = -1;
  EXPECT_EQ(elements(), are(0, 0));

  item("sea_harp").m_cidRequire_Class = addBram().m_ClassCID;
  EXPECT_EQ(GetFellowElementalInfoByUid(BRAM), Element::Earth);
  wear("sea_harp", BRAM);
  // The harp counts once it is worn under Bram's uid; until then his class decides.
  EXPECT_EQ(GetFellowElementalInfoByUid(BRAM), Element::Water);
}

// Shows experience as level, points within the level, the span of the level and the filled share
// of the bar, for level and class level alike.
struct Experience : Stats {
  static std::string progress(std::uint32_t uid) {
    const kv_StatDictionary stats = GetExpStat(uid);
    if (stats.size() == 0) return "nobody";
    const auto bar = [&](StatKey level, StatKey exp, StatKey span) {
      return fmt::format("{}: {}/{} {:.2f}", stats[level], stats[exp], stats[span],
                         filledShare(stats[exp], stats[span]));
    };
    return bar(E_STAT_TYPE_LEVEL, E_STAT_TYPE_EXP, E_STAT_TYPE_EXP_MAX) + ", " +
           bar(E_STAT_TYPE_CLASS_LEVEL, E_STAT_TYPE_CLASS_EXP, E_STAT_TYPE_CLASS_EXP_MAX);
  }
};

TEST_F(Experience, OfThePlayer) {
  // Experience is stored as a total, and the start of the level is taken off: class level 3 begins
  // at 200 + 350 = 550, so 875 shows 325. Level 60 is measured from the start of level 50, and its
  // share stops at 1. Class level 11 has no next threshold, which counts as 0 and makes the span 0
  // - 26750.
  const struct {
    int level, exp, classLevel, classExp;
    const char* expected;
  } cases[] = {
      {1, 25, 1, 0, "1: 25/100 0.25, 1: 0/200 0.00"},
      {8, 2150, 3, 875, "8: 330/660 0.50, 3: 325/650 0.50"},
      {50, 396900, 10, 19800, "50: 23620/23620 1.00, 10: 0/6950 0.00"},
      {60, 400000, 11, 26800, "60: 26720/23620 1.00, 11: 50/-26750 0.00"},
      {INT_MIN, 0, INT_MIN, 7, "-2147483648: 0/0 0.00, -2147483648: 7/0 1.00"},
      {2, INT_MIN, 12, 0, "2: 2147483548/120 1.00, 12: 0/0 0.00"},
  };
  for (const auto& c : cases) {
    changePlayer([&](CUserData& user, CUserStatusData& status) {
      user.m_sLevel = c.level, user.m_nExp = c.exp, user.m_sClassLevel = c.classLevel, status.m_nClassExp = c.classExp;
    });
    EXPECT_EQ(progress(PLAYER), c.expected);
  }
  changePlayer([](CUserData& user, CUserStatusData&) { user.m_nExp = 422000; });
  EXPECT_EQ(GetExpMax(PLAYER, 50), 24600);
  EXPECT_EQ(GetExpMax(PLAYER, 51), 500);
  EXPECT_EQ(GetClassExpMax(PLAYER, 2), 350);
  EXPECT_EQ(GetClassExpMax(PLAYER, 11), 0);
  EXPECT_EQ(std::pair(GetPCMaxLv(), GetPCMaxClassLv()), std::pair(50, 10));
  // None of these types has a column of experience, and the span is 0 rather than a failure.
  for (const int type : {-1, 0, 11}) {
    classRow("swordsman").m_ePC_ClassExp_Type = type;
    EXPECT_EQ(GetClassExpMax(PLAYER, 2), 0);
  }
}

TEST_F(Experience, OfAFellow) {
  EXPECT_EQ(progress(BRAM), "nobody");
  CFellowData& bram = addBram();
  kv_FellowNPCInfoType& bramRow = row(kv_DataFactory::Fellow(), "bram");
  // At the fellow's limit the bar is full, 2112 of 2112. Type 11 has no column, so start and span
  // are 0. Level 31 has no threshold after its own 55740, hence the negative span.
  const struct {
    int level, exp, limit, type;
    const char* expected;
  } cases[] = {
      {1, 15, 20, 1, "1: 15/60 0.25"}, {5, 675, 20, 2, "5: 135/270 0.50"}, {20, 14820, 20, 1, "20: 2112/2112 1.00"},
      {1, 0, 1, 1, "1: 0/60 0.00"},    {5, 0, 20, 11, "5: 0/0 0.00"},      {31, 55740, 99, 1, "31: 0/-55740 0.00"},
  };
  for (const auto& c : cases) {
    bram.m_sLevel = c.level, bram.m_unExp = std::uint32_t(c.exp), bram.m_sClassLevel = 3;
    bramRow.m_nFellow_BaseLv_Limit = c.limit, bramRow.m_eFellow_BaseExp_Type = c.type;
    // The class part stays at zero although the record says class level 3.
    EXPECT_EQ(progress(BRAM), c.expected + std::string(", 0: 0/0 0.00"));
  }
  // These answers use the limit and the type that the last case left in Bram's row.
  EXPECT_EQ(GetExpMax(BRAM, 2), 72);
  EXPECT_EQ(GetExpMax(BRAM, 31), -55740);
  EXPECT_EQ(GetClassExpMax(BRAM, 2), 0);
  EXPECT_EQ(std::pair(GetFellowMaxLv(BRAM), GetFellowMaxClassLv(BRAM)), std::pair(99, 5));
}

TEST_F(Experience, WithoutTablesAllSpansAreZero) {
  addBram();
  // Bram has to be added before this, since his ids are found by name in the tables. The player's
  // record is not part of them and still shows its levels, while a fellow without a row counts as
  // nobody.
  kv_DataFactory::reset();
  EXPECT_EQ(progress(PLAYER), "8: 0/0 0.00, 3: 0/0 0.00");
  EXPECT_EQ(progress(BRAM), "nobody");
  EXPECT_GT(GetPCMaxLv(), 0);
  EXPECT_EQ(GetPCMaxClassLv() + GetFellowMaxLv(BRAM) + GetFellowMaxClassLv(BRAM), 0);
}

}  // namespace
