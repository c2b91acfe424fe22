/*
 * Checks that the level tables have no gaps and that their totals grow. checkLevels first finds
 * how far each experience curve is needed, from the level limits of the classes and fellows that
 * use it. checkTotals then walks one column of totals, and checkCurves calls it once for each
 * curve in use, as these tables hold several curves side by side.
 */
#include <fmt/format.h>

#include <algorithm>
#include <map>

#include "data/constants/const_vars.h"
#include "data/data_factory.h"
#include "data/tables/characters/class_tables.h"
#include "data/tables/characters/experience_tables.h"
#include "data/tables/characters/fellow_growth_tables.h"
#include "data/tables/characters/fellow_tables.h"
#include "data/tables/characters/player_tables.h"
#include "data/tables/world/fishing_tables.h"
#include "tables/checks.h"

namespace {

// Levels from 1 to the last one needed, or as far as they go, whose totals grow.
template <class Row>
void checkTotals(Findings& findings, std::string_view table, const kv_Table<Row>& rows, int last, auto&& totalOf) {
  // This also guards the next line, as the maximum of an empty range is undefined.
  if (rows.Count() == 0) return findings.lines.push_back(fmt::format("{}: it has no levels", table));
  // The longer of the two wins: keys up to 5 with 8 levels needed report 6, 7 and 8 as missing,
  // while keys up to 12 are checked up to 12.
  last = std::max(last, std::ranges::max(rows.Keys()));
  int before = 0;
  for (int level = 1; level <= last; ++level) {
    const Row* row = rows.Get(level);
    if (!row) {
      findings.lines.push_back(fmt::format("{}: level {} is missing", table, level));
      continue;
    }
    const int total = totalOf(*row);
    // Totals of 100, 250, 240 and 260 report only level 3, because 240 is not above 250. As before
    // starts at 0, the first level needs a total above 0.
    if (total <= before) findings.add(table, level, fmt::format("{} is no more than the level before has", total));
    // Keeps the highest total so far, so that one low value does not lower the bar for the levels
    // after it.
    before = std::max(total, before);
  }
}

// A curve that somebody uses, up to the highest level that it is used for.
template <class Row>
void checkCurves(Findings& findings, std::string_view table, const kv_Table<Row>& rows, auto Row::*curves,
                 const std::map<int, int>& lastLevels) {
  // Types count from 1 and the curves from 0, so type 3 reads index 2; types outside the range are
  // skipped. The number of curves is taken from a freshly made Row, so the member must have its
  // full size without any data.
  for (const auto& [type, last] : lastLevels)
    if (type >= 1 && type <= int((Row().*curves).size()))
      checkTotals(findings, fmt::format("{}, type {}", table, type), rows, last,
                  [&](const Row& row) { return (row.*curves)[std::size_t(type - 1)]; });
}

}  // namespace

void checkLevels(Findings& findings) {
  std::map<int, int> ofClasses, ofFellows;
  // The map makes a new entry with 0, and a higher limit replaces it: classes with limits of 40
  // and 60 on the same curve need it up to 60.
  for (const auto& row : kv_DataFactory::Class())
    if (int& last = ofClasses[row.m_ePC_ClassExp_Type]; row.m_nMaxLevelLimit > last) last = row.m_nMaxLevelLimit;
  for (const auto& row : kv_DataFactory::Fellow())
    if (int& last = ofFellows[row.m_eFellow_BaseExp_Type]; row.m_nFellow_BaseLv_Limit > last)
      last = row.m_nFellow_BaseLv_Limit;

  // A last level of 1 asks for no more than the first level; how far the check goes is then up to
  // the table's highest key.
  checkTotals(findings, "PCBaseExpInfo", kv_DataFactory::PCBaseExp(), 1,
              [](auto& row) { return row.m_nPC_BaseLevel_Exp; });
  checkCurves(findings, "PCClassExpInfo", kv_DataFactory::PCClassExp(), &kv_PCClassExpInfoType::m_nPCClassExp_Type,
              ofClasses);
  checkCurves(findings, "FellowBaseExpInfo", kv_DataFactory::FellowBaseExp(),
              &kv_FellowBaseExpInfoType::m_nBaseExp_Type, ofFellows);
  // Levels run on through the tiers, so the last one needed is the product: 4 tiers of 10 levels
  // would need 40.
  checkTotals(findings, "DragonFormExpInfo", kv_DataFactory::DragonFormExpInfo(),
              kv_ConstVars::DRAGONFARM_DRAGON_MAX_TIER * kv_ConstVars::DRAGONFARM_PROMOTE_MAX_LEVEL_PER_TIER,
              [](auto& row) { return row.m_nDragon_Lv_Exp; });
  checkTotals(findings, "PCFishingExpInfo", kv_DataFactory::PCFishingExpInfo(), 1,
              [](auto& row) { return row.m_nPC_FishingLevel_Exp; });
  checkTotals(findings, "CostGrowthPointInfo", kv_DataFactory::CostGrowthPointInfo(), 1,
              [](auto& row) { return row.m_nFel_Limit_Increase_Value; });
  for (const auto& [type, last] : ofFellows) {
    if (!kv_DataFactory::FellowBaseExpType().Get(type))
      findings.lines.push_back(fmt::format("FellowBaseExpTypeInfo: type {} is missing", type));
    // Sacrifice rows are shared by all types, so a missing level is reported once for each type
    // that reaches it.
    for (int level = 1; level <= last; ++level)
      if (!kv_DataFactory::FellowSacrifice().Get(level))
        findings.lines.push_back(fmt::format("FellowSacrificeInfo: level {} is missing", level));
  }
}
