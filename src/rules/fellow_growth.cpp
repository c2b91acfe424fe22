/*
 * Works out what four ways of growing a fellow cost and bring: reinforcing, combining, breaking
 * through and grinding. It only calculates from the tables and the records passed in, and stores
 * nothing. Combining is a chain: the experience of each material, the target's new total, the
 * level that total reaches, and the price looked up by that level. Breaking through depends on
 * where the fellow's form stands in the line of its origin form. Experience and points are summed
 * in 64 bits and narrowed at the end.
 */
#include "rules/fellow_growth.h"

#include "data/constants/const_vars.h"
#include "data/constants/constant_table.h"
#include "data/data_factory.h"
#include "data/tables/characters/class_tables.h"
#include "data/tables/characters/experience_tables.h"
#include "data/tables/characters/fellow_growth_tables.h"
#include "data/tables/characters/fellow_rows.h"
#include "data/tables/characters/fellow_tables.h"
#include "data/tables/items/item_tables.h"
#include "rules/stats/experience.h"

namespace {

using Step = kv_FellowNPCUpgradeClassType;

// Table ratios are whole numbers over this unit: 2500 is a quarter.
constexpr std::int64_t RATIO_UNIT = 10000;

const kv_FellowUpgradeInfoType* factors() { return kv_DataFactory::FellowUpgrade().Get(kv_FellowUpgradeInfoType::ROW); }

const kv_FellowClassUpgradeInfoType* lineOf(const CFellowData* fellow) {
  return fellow ? kv_DataFactory::FellowClassUpgrade().Get(fellow->m_FellowOriginCID) : nullptr;
}

// No more than a stack holds. What is no item any more is not needed.
GrowthCost::Item neededItem(int cid, std::int64_t count) {
  const auto* const item = kv_DataFactory::ItemBaseInfo().Get(cid);
  if (cid == 0 || !item) return {};
  // A count of 150 for an item that stacks to 99 becomes 99. A stack size of 0 gives a count of 0,
  // which isPayable does not ask for.
  return {cid, limitedInt(std::min<std::int64_t>(int(item->m_eStack_MaxCNT_Type), count))};
}

// The value that the first entry of the fellow's rarity gives; 0 without one.
std::int64_t rarityValue(const CFellowData& fellow, const auto& entries, auto rarity, auto value) {
  const auto* const row = fellowRow(&fellow);
  const auto entry =
      row ? std::ranges::find(entries, int(row->m_eFellow_Rarity), [&](const auto& each) { return int(each.*rarity); })
          : entries.end();
  return entry != entries.end() ? (*entry).*value : 0;
}

// The fraction is cut off: 15 percent of 99 is 14.
std::int64_t percentOf(std::int64_t value, double percent) { return std::int64_t(double(value) * percent / 100); }

std::int64_t givenExp(const CFellowData& material) {
  const auto* const row = fellowRow(&material);
  if (!row) return 0;
  // A fixed value takes precedence over the curve. Otherwise the fellow gives a base amount plus a
  // share of its own experience: a base of 100 and 5000 at a ratio of 2500 give 100 + 1250 = 1350.
  if (row->m_nSacrifice_Exp_Value > 0) return row->m_nSacrifice_Exp_Value;
  const auto* const curve = kv_DataFactory::FellowBaseExpType().Get(row->m_eFellow_BaseExp_Type);
  return curve ? curve->m_nExp + std::int64_t(material.m_unExp) * curve->m_nRatio / RATIO_UNIT : 0;
}

}  // namespace

// --- Reinforcing ---

bool isBelowClassLevelLimit(const CFellowData& fellow) {
  const auto* const itsClass = kv_DataFactory::Class().Get(fellow.m_ClassCID);
  return itsClass && fellow.m_sClassLevel < itsClass->m_nMaxLevelLimit;
}

std::optional<GrowthCost> reinforceCost(const CFellowData& fellow) {
  const auto* const kind = fellowRow(&fellow);
  const auto* const base = kind ? kv_DataFactory::FellowClassLevelUpRarity().Get(kind->m_eFellow_Rarity) : nullptr;
  if (!base) return std::nullopt;
  // The tuning row is that of the level to be reached, not the present one. Without it the cost is
  // still built from the rarity's base row, but marked incomplete.
  const auto* const tune = kv_DataFactory::FellowClassLevelUpTune().Get(fellow.m_sClassLevel + 1);
  GrowthCost cost;
  cost.isComplete = tune != nullptr;
  cost.brem = limitedInt(std::int64_t(base->m_nConsume_Brem) + (tune ? tune->m_nConsume_Brem_Tune : 0));
  for (std::size_t i = 0; i < base->m_vecConsume_Item.size(); ++i) {
    const auto& [cid, count] = base->m_vecConsume_Item[i];
    // Base and tuning entries pair up by position, so both rows must list the items in the same
    // order. A base of 5 with a tuning of 3 asks for 8.
    const std::int64_t more = tune ? tune->m_vecConsume_Item_Count_Tune[i].m_nValue : 0;
    cost.items.push_back(neededItem(cid, count + more));
  }
  return cost;
}

// A rarity value of 2 at 50000, level 10 at 1000, class level 3 at 5000 and a count ratio of 5000
// sum to 130000, so that material adds 13 towards the 25 of isBigSuccessExpected.
double reinforceSuccessRatio(GrowthMaterials materials) {
  if (!factors()) return 0;
  const kv_FellowReinforceFactorType& factor = factors()->m_FellowReinforceFactorInfo;
  using Entry = kv_FellowReinforceFactorRarityValueType;
  double sum = 0;
  for (const CFellowData& each : materials)
    sum += double(
        rarityValue(each, factor.m_vecReinforceRarityValue, &Entry::m_eReinforceRarity, &Entry::m_nReinforceValue) *
            factor.m_nReinforceRarityRatio +
        std::int64_t(each.m_sLevel) * factor.m_nReinforceBaseLevelRatio +
        std::int64_t(each.m_sClassLevel) * factor.m_nReinforceClassLevelRatio + factor.m_nReinforceCountRatio);
  return sum / double(RATIO_UNIT);
}

// --- Combining ---

bool isBelowBaseLevelLimit(const CFellowData& fellow) {
  const auto* const row = fellowRow(&fellow);
  return row && fellow.m_sLevel < row->m_nFellow_BaseLv_Limit;
}

int CalculateExpectEXP(const CFellowData& target, GrowthMaterials materials, bool isBigSuccess) {
  // The bonus row is chosen by the target's present level, not the one it will reach. Without a
  // row the plain experience still counts.
  const auto* const bonus = kv_DataFactory::FellowSacrifice().Get(target.m_sLevel);
  std::int64_t total = target.m_unExp;
  for (const CFellowData& each : materials) {
    const std::int64_t given = givenExp(each);
    total += given;
    if (!bonus) continue;
    // Both bonuses are taken from the plain amount and do not compound: 1000 with bonuses of 10
    // and 50 percent adds 1600.
    if (each.m_FellowCID == target.m_FellowCID) total += percentOf(given, bonus->m_fEqualFellow_BonusExp);
    if (isBigSuccess) total += percentOf(given, bonus->m_fBigSuccess_BonusExp);
  }
  return limitedInt(total);
}

// Climbs from level 1 each time, because exp is a running total; the target's stored level is not
// read. With totals of 100 and 300, 299 gives level 2. The climb ends at the fellow's limit or at
// the first level without a row, and an unknown fellow gets 1.
int CalculateBaseLevel(const CFellowData& target, int exp) {
  const auto* const row = fellowRow(&target);
  int level = 1;
  while (row && level < row->m_nFellow_BaseLv_Limit && kv_DataFactory::FellowBaseExp().has(level) &&
         exp >= qd_CharStatsHelper::fellowTotal(*row, level))
    ++level;
  return level;
}

int CalculateExpectBaseLevel(const CFellowData& target, GrowthMaterials materials, bool isBigSuccess) {
  // With nothing to combine the stored level stands, even if the total would work out to another.
  if (materials.empty()) return target.m_sLevel;
  return CalculateBaseLevel(target, CalculateExpectEXP(target, materials, isBigSuccess));
}

std::optional<int> combineCost(int expectedLevel) {
  const auto* const row = kv_DataFactory::FellowSacrifice().Get(expectedLevel);
  return row ? std::optional(row->m_nConsume_Brem) : std::nullopt;
}

// Same scale as reinforceSuccessRatio, but the materials' base levels play no part.
double combineSuccessRatio(GrowthMaterials materials) {
  if (!factors()) return 0;
  const kv_FellowCombineFactorType& factor = factors()->m_FellowCombineFactorInfo;
  using Entry = kv_FellowCombineFactorRarityValueType;
  double sum = 0;
  for (const CFellowData& each : materials)
    sum += double(rarityValue(each, factor.m_vecCombineRarityValue, &Entry::m_eCombineRarity, &Entry::m_nCombineValue) *
                      factor.m_nCombineRarityRatio +
                  std::int64_t(each.m_sClassLevel) * factor.m_nCombineClassLevelRatio + factor.m_nCombineCountRatio);
  return sum / double(RATIO_UNIT);
}

// --- Breaking through ---

int GetFellowCurPromotion(const CFellowData* fellow) {
  const auto* line = lineOf(fellow);
  if (!line) return -1;
  if (fellow->m_FellowCID == line->m_cidKey) return 0;
  const auto& steps = line->m_vecUpgrade_Class_Info;
  // Impossible steps are passed over, so a form that only such a step leads to is unknown. A match
  // at index 1 means two steps done.
  const auto last = std::ranges::find_if(steps, [&](const Step& step) {
    return step.m_ClassUpgrade_Possibility && step.m_cidChange_Fellow_CID == fellow->m_FellowCID;
  });
  return last == steps.end() ? -1 : int(last - steps.begin()) + 1;
}

int GetFellowMaxPromotion(const CFellowData* fellow) {
  const auto* line = lineOf(fellow);
  if (!line) return -1;
  const auto& steps = line->m_vecUpgrade_Class_Info;
  // Possible steps after an impossible one do not count: yes, yes, no, yes gives 2. With no
  // impossible step it is the length of the line.
  return int(std::ranges::find(steps, false, &Step::m_ClassUpgrade_Possibility) - steps.begin());
}

bool isBelowLastPromotion(const CFellowData& fellow) {
  const int done = GetFellowCurPromotion(&fellow);
  // The -1 has to be ruled out first, or an unknown form would count as below the maximum of its
  // line.
  return done != -1 && done < GetFellowMaxPromotion(&fellow);
}

// Negative steps must give null: GetFellowNewAfter asks for step -1 when no steps are taken.
const Step* breakthroughStep(const CFellowData& fellow, int step) {
  const auto* const line = lineOf(&fellow);
  const bool isThere = line && step >= 0 && step < std::ssize(line->m_vecUpgrade_Class_Info);
  return isThere ? &line->m_vecUpgrade_Class_Info[std::size_t(step)] : nullptr;
}

// Unlike a reinforcement it needs each of its items, also one that the table counts as 0 or that has no stacks.
GrowthCost breakthroughCost(const Step& step) {
  GrowthCost cost{.brem = step.m_nConsume_Brem};
  for (const auto& [cid, count] : step.m_vecConsume_Item) {
    GrowthCost::Item& needed = cost.items.emplace_back(neededItem(cid, count));
    // isPayable skips counts of 0, so raising them to 1 is what makes it ask for the item. Gaps
    // keep cid 0 and stay free.
    if (needed.cid != 0) needed.count = std::max(needed.count, 1);
  }
  return cost;
}

bool IsCanBreakthrough(const CFellowData& fellow, int money, const GrowthCost::Held& held) {
  if (!isBelowLastPromotion(fellow)) return false;
  // The pointer cannot be null here: the check above puts the promotion at 0 or more and below the
  // line's length.
  const Step& next = *breakthroughStep(fellow, GetFellowCurPromotion(&fellow));
  return fellow.m_sLevel >= next.m_nClassUpgrade_Require_BaseLv &&
         fellow.m_sClassLevel >= next.m_nClassUpgrade_Require_ClassLv && breakthroughCost(next).isPayable(money, held);
}

CFellowData GetFellowNewAfter(const CFellowData& fellow, int steps) {
  CFellowData made;
  made.m_FellowCID = made.m_FellowOriginCID = fellow.m_FellowOriginCID;
  // Each step row names its resulting form outright, so only the last step matters and the earlier
  // ones are not walked.
  if (const Step* const last = breakthroughStep(fellow, steps - 1)) made.m_FellowCID = last->m_cidChange_Fellow_CID;
  if (const auto* row = kv_DataFactory::Fellow().Get(made.m_FellowCID)) made.m_ClassCID = row->m_cidFellow_Basic_Class;
  made.m_sLevel = made.m_sClassLevel = 1;
  return made;
}

// --- Grinding ---

int GrindPoints::balanceAfter(int balance) const {
  return limitedInt(std::min<std::int64_t>(balance + points + bonus, kv_ConstVars::FELLOW_POINT_MAX));
}

GrindPoints grindPoints(GrowthMaterials fellows) {
  GrindPoints gained;
  for (const CFellowData& each : fellows)
    if (const auto* const row = fellowRow(&each)) gained.points += row->m_nFellowRecyclePoint;
  // The bonus is taken from the sum, so rounding cuts only once: three fellows of 111 points at a
  // rate of 1500 give 49, where separate bonuses of 16 would give 48.
  gained.bonus = gained.points * kv_ConstantTable::INST().m_FellowGrindBonusRate / RATIO_UNIT;
  return gained;
}
