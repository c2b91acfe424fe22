/*
 * Computes the dragon's levels, feeding results and costs from the static tables. The table holds
 * running totals, while a DragonGrowth holds only the experience within its level, so
 * dragonLevelNeed subtracts neighbouring totals to get from one to the other. Feeding sums what
 * the fellows give, and fedWith then climbs level by level up to the tier's limit.
 */
#include "rules/dragon_growth.h"

#include "data/constants/const_vars.h"
#include "data/data_factory.h"
#include "data/tables/characters/dragon_tables.h"
#include "data/tables/characters/experience_tables.h"
#include "data/tables/characters/fellow_rows.h"
#include "data/tables/characters/fellow_tables.h"
#include "data/tables/items/item_tables.h"

int dragonMaxLevel(int tier) {
  return limitedInt(std::int64_t(tier) * kv_ConstVars::DRAGONFARM_PROMOTE_MAX_LEVEL_PER_TIER);
}

int dragonLevelTotal(int level) {
  const auto* const row = kv_DataFactory::DragonFormExpInfo().Get(level);
  return row ? row->m_nDragon_Lv_Exp : 0;
}

// With totals of 100 and 250, level 2 takes 150. A missing row below counts as 0, so the first
// level then takes its whole total.
int dragonLevelNeed(int level) {
  const auto* const row = kv_DataFactory::DragonFormExpInfo().Get(level);
  return row ? limitedInt(std::int64_t(row->m_nDragon_Lv_Exp) - dragonLevelTotal(level - 1)) : 0;
}

std::int64_t DragonGrowth::total() const { return std::int64_t(dragonLevelTotal(level - 1)) + exp; }

DragonGrowth DragonGrowth::fedWith(std::int64_t addExp) const {
  DragonGrowth grown = *this;
  std::int64_t rest = exp + addExp;
  // From level 1 with 80, feeding 200 leaves 280; needs of 100 and 150 bring it to level 3 with 30
  // over.
  for (; grown.level < dragonMaxLevel(tier) && kv_DataFactory::DragonFormExpInfo().has(grown.level); ++grown.level) {
    if (rest < dragonLevelNeed(grown.level)) break;
    rest -= dragonLevelNeed(grown.level);
  }
  // When a missing row stops the climb below the limit, the rest is kept.
  grown.exp = grown.level < dragonMaxLevel(tier) ? limitedInt(rest) : 0;
  return grown;
}

int CheckDragonLevel(const DragonGrowth& dragon, std::int64_t addExp) { return dragon.fedWith(addExp).level; }

// Compares running totals directly: with 100 and 250, a total of 99 is level 1 and 100 is level 2.
int CalculateDragonLevel(int tier, std::int64_t total) {
  int level = 1;
  while (level < dragonMaxLevel(tier) && kv_DataFactory::DragonFormExpInfo().has(level) &&
         total >= dragonLevelTotal(level))
    ++level;
  return level;
}

// --- Feeding ---

bool isDragonFood(const CFellowData& fellow) {
  const auto* const row = fellowRow(&fellow);
  return row && fellow.m_sLevel >= row->m_nFellow_BaseLv_Limit && row->m_nFellow_Dragon_Exp > 0;
}

int CalculateExpectDragonEXP(GrowthMaterials fellows) {
  std::int64_t sum = 0;
  for (const CFellowData& each : fellows)
    if (const auto* const row = fellowRow(&each)) sum += row->m_nFellow_Dragon_Exp;
  return limitedInt(sum);
}

// With a rarity value of 20, a ratio of 0.5 and a count value of 2, each fellow adds 12. A fellow
// without a row or entry still adds the count value.
double feedingSuccessRatio(GrowthMaterials fellows) {
  const auto* const factor = kv_DataFactory::DragonPromote().Get(kv_DragonPromoteInfoType::ROW);
  if (!factor) return 0;
  double sum = 0;
  for (const CFellowData& each : fellows) {
    const auto* const row = fellowRow(&each);
    const auto& entries = factor->m_vecFellowRarityValue;
    const auto entry =
        row ? std::ranges::find(entries, row->m_eFellow_Rarity, &kv_DragonPromoteRarityFactorType::m_eRarity)
            : entries.end();
    if (entry != entries.end()) sum += entry->m_nValue * factor->m_fFellowRarityValueRatio;
    sum += factor->m_fFellowCountValue;
  }
  return sum;
}

// --- The costs ---

std::optional<int> feedingCost(int level) {
  const auto* const row = kv_DataFactory::DragonFormExpInfo().Get(level);
  return row ? std::optional(row->m_nConsume_Brem) : std::nullopt;
}

std::optional<GrowthCost> dragonTierUpCost(int tier) {
  const auto* const row = kv_DataFactory::DragonTierUpInfo().Get(tier);
  if (!row) return std::nullopt;
  // An item without a row becomes an empty entry, which isPayable passes over.
  const bool isItem = kv_DataFactory::ItemBaseInfo().has(row->m_cidConsume_ItemCID);
  return GrowthCost{
      .brem = row->m_nConsume_Brem,
      .items = {isItem ? GrowthCost::Item{row->m_cidConsume_ItemCID, row->m_nConsume_Count} : GrowthCost::Item{}}};
}
