/*
 * Checks the rules by which fellows and dragons grow: what a step costs, what experience or chance
 * of success it brings and where it stops. The fixture overwrites a few rows of the sample's
 * tables with round figures, and a test sets the further rows that it needs before calling the
 * rules. Many checks try a value on both sides of a limit.
 */
#include <fmt/format.h>

#include "data/constants/constant_table.h"
#include "data/tables/characters/dragon_tables.h"
#include "data/tables/characters/experience_tables.h"
#include "data/tables/characters/fellow_growth_tables.h"
#include "data/tables/characters/fellow_tables.h"
#include "data/tables/items/item_tables.h"
#include "rules/dragon_growth.h"
#include "rules/sample_rules.h"

// Screens and the game server share these rules and would agree on a mistake: the numbers here are worked out by hand.
namespace {

struct Growth : SampleRules {
  using SampleRules::row;
  // Finds a row by number beside the base's lookup by name, which the using line keeps visible.
  // The key must exist, since the pointer is dereferenced at once.
  template <class Row>
  static Row& row(const kv_Table<Row>& table, int key) {
    return const_cast<Row&>(*table.Get(key));
  }

  Growth() {
    auto& bramRow = row(kv_DataFactory::Fellow(), "bram");
    bramRow.m_eFellow_Rarity = FellowRarityType::Rare, bramRow.m_nFellow_BaseLv_Limit = 6;
    // Running totals: level n ends at 100 * n, so 250 experience is level 3.
    for (int level = 1; level <= 6; ++level)  // 100, 200, …
      row(kv_DataFactory::FellowBaseExp(), level).m_nBaseExp_Type[0] = 100 * level;
    // 100 fixed experience, and 2900 ten-thousandths of what the fellow has gathered.
    row(kv_DataFactory::FellowBaseExpType(), 1) = {1, 100, 2900};
    // Costs 60, with 12.5 percent more for the same kind and 50 percent more for a big success.
    row(kv_DataFactory::FellowSacrifice(), 3) = {3, 60, 12.5, 50};
    row(kv_DataFactory::ItemBaseInfo(), "millstone_grit").m_eStack_MaxCNT_Type = ItemStackMaxType::Stack_99;
  }

  static CFellowData fellow(const char* kind, int level = 1, int classLevel = 1, std::uint32_t exp = 0) {
    CFellowData made;
    made.m_FellowCID = made.m_FellowOriginCID = id<FellowCID>(kind);
    made.m_ClassCID = id<ClassCID>("wrestler");
    made.m_sLevel = level, made.m_sClassLevel = classLevel, made.m_unExp = exp;
    return made;
  }

  const int grit = id<ItemCID>("millstone_grit");
};

std::string show(const GrowthCost& cost) {
  std::string text = std::to_string(cost.brem);
  for (const auto& [cid, count] : cost.items) text += cid == 0 ? " -" : fmt::format(" {}", count);
  return text + (cost.isComplete ? "" : " incomplete");
}

TEST_F(Growth, AReinforcementCostsByRarityAndTheNextClassLevel) {
  row(kv_DataFactory::FellowClassLevelUpRarity(), FellowRarityType::Rare) = {
      FellowRarityType::Rare, 400, {{grit, 90}, {0, 5}, {987654, 5}, {grit, 1}}};
  row(kv_DataFactory::FellowClassLevelUpTune(), 4) = {4, 250, {{30}, {1}, {1}, {-1}}};
  // From class level 3 the row for 4 counts: 400 + 250, and 90 + 30 = 120 cut to 99. Slots with no
  // item or an unknown one become empty, and 1 - 1 leaves 0.
  EXPECT_EQ(show(*reinforceCost(fellow("bram", 1, 3))), "650 99 - - 0");  // a stack holds no more than 99
  // Without a row for class level 78 the rarity's share stands alone and the cost is marked
  // incomplete.
  EXPECT_EQ(show(*reinforceCost(fellow("bram", 1, 77))), "400 90 - - 1 incomplete");

  const GrowthCost cost{.brem = 650, .items = {{grit, 2}, {}, {7, 0}}};
  const auto holding = [](int count) { return [count](int cid) { return cid == 7 ? 0 : count; }; };
  EXPECT_TRUE(cost.isPayable(650, holding(2)));
  EXPECT_FALSE(cost.isPayable(649, holding(2)));
  EXPECT_FALSE(cost.isPayable(650, holding(1)));
}

TEST_F(Growth, CombiningAddsWhatEachMaterialGives) {
  const CFellowData target = fellow("bram", 3, 1, 250);
  const CFellowData odile = fellow("odile");
  row(kv_DataFactory::Fellow(), "odile").m_nSacrifice_Exp_Value = 90;
  // In doubles 0.29 * 100 falls just short of 29, so the 129 also guards against cutting too
  // early. Six times 90 still counts as experience beyond the limit, 790, while the level stays at
  // 6. The largest sum is capped at what a signed 32-bit number holds.
  const struct {
    const char* what;
    std::vector<CFellowData> materials;
    bool isBigSuccess;
    int exp, level;
  } cases[] = {
      {"nobody", {}, false, 250, 3},
      // 100 + 0.29 * 100 = 129, and an eighth of it for the same kind: 16.125
      {"the same kind", {fellow("bram", 9, 1, 100)}, false, 250 + 129 + 16, 4},
      {"a fixed value", {odile}, false, 340, 4},
      {"big success", {odile, odile}, true, 250 + 2 * (90 + 45), 6},
      {"past the limit", {odile, odile, odile, odile, odile, odile}, false, 790, 6},
      {"too much for the protocol",
       {fellow("tamsin", 1, 1, 4294967295u), fellow("tamsin", 1, 1, 4294967295u)},
       false,
       2147483647,
       6},
      {"no fellow that the tables know", {CFellowData{.m_FellowCID = 987654}}, false, 250, 3},
  };
  for (const auto& each : cases) {
    EXPECT_EQ(CalculateExpectEXP(target, each.materials, each.isBigSuccess), each.exp) << each.what;
    EXPECT_EQ(CalculateExpectBaseLevel(target, each.materials, each.isBigSuccess), each.level) << each.what;
  }
  EXPECT_EQ(CalculateBaseLevel(target, 199), 2);
  EXPECT_EQ(CalculateBaseLevel(target, 200), 3);
  EXPECT_EQ(combineCost(3), 60);
  EXPECT_EQ(combineCost(987), std::nullopt);
}

TEST_F(Growth, ABigSuccessIsExpectedFrom25On) {
  auto& factors = row(kv_DataFactory::FellowUpgrade(), kv_FellowUpgradeInfoType::ROW);
  // Of two entries for one rarity the first counts: with 60 the sum would be far above 25.
  factors.m_FellowReinforceFactorInfo.m_vecReinforceRarityValue = {{FellowRarityType::Rare, 6},
                                                                   {FellowRarityType::Rare, 60}};
  factors.m_FellowCombineFactorInfo.m_vecCombineRarityValue = {{FellowRarityType::Rare, 10}};
  auto& food = row(kv_DataFactory::DragonPromote(), kv_DragonPromoteInfoType::ROW);
  food.m_vecFellowRarityValue = {{FellowRarityType::Rare, 2}};
  food.m_fFellowRarityValueRatio = 5.25, food.m_fFellowCountValue = 2;

  // Each is worth 6 + 2, and a tenth of all its levels.
  std::vector<CFellowData> three{fellow("bram", 2, 1), fellow("bram", 2, 1), fellow("bram", 2, 1)};
  EXPECT_DOUBLE_EQ(reinforceSuccessRatio(three), 24.9);
  EXPECT_FALSE(isBigSuccessExpected(reinforceSuccessRatio(three)));
  three[0].m_sLevel = 3;
  EXPECT_TRUE(isBigSuccessExpected(reinforceSuccessRatio(three)));

  // 10 + 2, and a tenth of its class level. The base level does not count.
  std::vector<CFellowData> two{fellow("bram", 30, 4), fellow("bram", 30, 5)};
  EXPECT_DOUBLE_EQ(combineSuccessRatio(two), 24.9);
  EXPECT_FALSE(isBigSuccessExpected(combineSuccessRatio(two)));
  two[0].m_sClassLevel = 5;
  EXPECT_TRUE(isBigSuccessExpected(combineSuccessRatio(two)));

  // The rarity value 2 times 5.25, plus 2 for the fellow; levels do not matter.
  EXPECT_EQ(feedingSuccessRatio(two), 2 * (10.5 + 2));
}

TEST_F(Growth, AFellowBreaksThroughWhenItMeetsItsNextStep) {
  auto& line = row(kv_DataFactory::FellowClassUpgrade(), "bram").m_vecUpgrade_Class_Info;
  const int foreman = id<FellowCID>("bram_foreman"), odile = id<FellowCID>("odile"), ring = id<ItemCID>("copper_ring");
  // A step names the form it leads to, then level, class level, money and items. The 120 are cut
  // to a stack of 99, so 99 are enough and 98 are not; the entry that starts with false ends the
  // line.
  line = {{true, foreman, 15, 3, 2000, {{grit, 120}}}, {true, odile, 1, 1, 0, {{ring, 1}}}, {false, 0, 0, 0, 0, {}}};

  const struct {
    const char* what;
    CFellowData fellow;
    int form, money, held;
    bool can;
  } cases[] = {
      {"all is there", fellow("bram", 15, 3), 0, 2000, 99, true},
      {"too low a level", fellow("bram", 14, 3), 0, 2000, 99, false},
      {"too low a class level", fellow("bram", 15, 2), 0, 2000, 99, false},
      {"too little money", fellow("bram", 15, 3), 0, 1999, 99, false},
      {"too few items", fellow("bram", 15, 3), 0, 2000, 98, false},
      {"the next step", fellow("bram", 1, 1), foreman, 0, 1, true},
      {"without an item that has no stacks", fellow("bram", 1, 1), foreman, 0, 0, false},
      {"at the end of its line", fellow("bram", 30, 5), odile, 9999, 99, false},
      {"a form of another line", fellow("bram", 30, 5), id<FellowCID>("tamsin"), 9999, 99, false},
      {"no line", fellow("odile", 30, 5), 0, 9999, 99, false},
  };
  // Copied, because the form is put in here. The origin stays bram, and the current form tells how
  // far along bram's line the fellow is.
  for (auto each : cases) {
    if (each.form != 0) each.fellow.m_FellowCID = each.form;
    EXPECT_EQ(IsCanBreakthrough(each.fellow, each.money, [&](int) { return each.held; }), each.can) << each.what;
  }
}

TEST_F(Growth, GrindingGivesABonusUpToTheMostThatAPlayerCanHave) {
  // The constant is shared by the whole process, so it is put back below. EXPECT goes on after a
  // failure, which lets that line be reached.
  unsigned& rate = kv_ConstantTable::INST().m_FellowGrindBonusRate;
  const unsigned before = rate;
  // The rate is in ten-thousandths and the result is cut: 57 * 1000 / 10000 = 5.7 gives 5. The
  // last product, 400000000000, does not fit in 32 bits.
  for (const auto& [points, bonusRate, bonus] :
       {std::tuple{300, 700u, 21}, {100, 2900u, 29}, {57, 1000u, 5}, {57, 0u, 0}, {100, 4000000000u, 40000000}}) {
    row(kv_DataFactory::Fellow(), "bram").m_nFellowRecyclePoint = points;
    rate = bonusRate;
    EXPECT_EQ(grindPoints(std::vector{fellow("bram")}).bonus, bonus) << points << " at " << bonusRate;
  }
  rate = before;
  EXPECT_EQ((GrindPoints{40, 20}).balanceAfter(99930), 99990);
  EXPECT_EQ((GrindPoints{40, 20}).balanceAfter(99950), 100000);
}

TEST_F(Growth, ADragonGrowsLevelByLevelUpToTheLastOneOfItsTier) {
  for (int level = 1; level <= 20; ++level)  // each level takes 100 more than the one before: 100, 300, 600, …
    row(kv_DataFactory::DragonFormExpInfo(), level) = {level, 50 * level * (level + 1), 10 * level};

  // A dragon is tier, level and experience within the level. 40 + 959 = 999 pays for 100 + 200 +
  // 300 and leaves 399 in level 4. At the last level of tier 1, which is 20, the surplus is
  // dropped, even where the sum exceeds an int; in tier 2 level 20 goes on to 21.
  const struct {
    DragonGrowth dragon;
    int food, level, exp;
  } cases[] = {
      {{1, 1, 40}, 59, 1, 99},      {{1, 1, 40}, 60, 2, 0},    {{1, 1, 40}, 560 + 399, 4, 399},
      {{1, 19, 0}, 1899, 19, 1899}, {{1, 19, 0}, 1900, 20, 0}, {{1, 19, 1000}, 2147483647, 20, 0},
      {{1, 30000, 5}, 5, 30000, 0}, {{2, 20, 1999}, 1, 21, 0},
  };
  for (const auto& [dragon, food, level, exp] : cases) {
    const DragonGrowth grown = dragon.fedWith(food);
    EXPECT_EQ(fmt::format("{} {}", grown.level, grown.exp), fmt::format("{} {}", level, exp))
        << dragon.level << " + " << food;
  }

  EXPECT_EQ((DragonGrowth{1, 3, 7}).total(), 307);
  for (const auto& [total, level] : {std::pair{0, 1}, {99, 1}, {100, 2}, {299, 2}, {300, 3}, {99999999, 20}})
    EXPECT_EQ(CalculateDragonLevel(1, total), level) << total;
  // With tier 0 the given level is not taken over: the dragon starts at 1.
  EXPECT_EQ(DragonGrowth::of(0, 9, 9).level, 1);
  EXPECT_EQ(feedingCost(4), 40);
  EXPECT_EQ(show(*dragonTierUpCost(1)), "10000 5");
  EXPECT_EQ(dragonTierUpCost(2), std::nullopt);
}

TEST_F(Growth, DragonsTakeOnlyGrownFellowsThatNourishThem) {
  row(kv_DataFactory::Fellow(), "bram").m_nFellow_Dragon_Exp = 60;
  row(kv_DataFactory::Fellow(), "odile").m_nFellow_Dragon_Exp = 0;
  // Level 6 is bram's limit, so 5 is not yet grown. Without a dragon value even level 99 does not
  // help, and such a fellow adds nothing to the sum.
  EXPECT_TRUE(isDragonFood(fellow("bram", 6)));
  EXPECT_FALSE(isDragonFood(fellow("bram", 5)));
  EXPECT_FALSE(isDragonFood(fellow("odile", 99)));
  EXPECT_EQ(CalculateExpectDragonEXP(std::vector{fellow("bram", 6), fellow("odile", 99), fellow("bram", 6)}), 120);
}

}  // namespace
