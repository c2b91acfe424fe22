#pragma once

#include <optional>

#include "rules/fellow_growth.h"

// How the player's dragon grows, from the tables alone. Fellows that it is fed raise its level up to the highest one of
// its tier; then it can rise a tier. The experience that the player's data has is that within the level.
struct DragonGrowth {
  int tier = 0, level = 0, exp = 0;

  // A player's dragon that has never been fed is at the first tier and level.
  static DragonGrowth of(int tier, int level, int exp) {
    return tier == 0 ? DragonGrowth{1, 1, 0} : DragonGrowth{tier, level, exp};
  }

  std::int64_t total() const;                       // the experience since the first level
  DragonGrowth fedWith(std::int64_t addExp) const;  // what is left at the highest level is lost
};

int dragonMaxLevel(int tier);
int dragonLevelTotal(int level);  // the total with which a level is complete; 0 without a row
int dragonLevelNeed(int level);   // what the level takes; 0 without a row

int CalculateDragonLevel(int tier, std::int64_t total);                 // of a total
int CheckDragonLevel(const DragonGrowth& dragon, std::int64_t addExp);  // after that much more

bool isDragonFood(const CFellowData& fellow);
int CalculateExpectDragonEXP(GrowthMaterials fellows);  // only what they add
double feedingSuccessRatio(GrowthMaterials fellows);    // for isBigSuccessExpected

std::optional<int> feedingCost(int level);             // money; none for a level without a row
std::optional<GrowthCost> dragonTierUpCost(int tier);  // all stacks of the item count
