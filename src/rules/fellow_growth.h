#pragma once

#include <optional>
#include <span>

#include "data/actor_records.h"
#include "rules/growth_cost.h"

struct kv_FellowNPCUpgradeClassType;

// How fellows grow, from the tables alone: for the screens, which show what a step will bring, and for the game server,
// which takes it. The materials are the fellows that a step uses up.
using GrowthMaterials = std::span<const CFellowData>;

// --- Reinforcing: the next class level ---

bool isBelowClassLevelLimit(const CFellowData& fellow);
std::optional<GrowthCost> reinforceCost(const CFellowData& fellow);  // none for a rarity without a row
double reinforceSuccessRatio(GrowthMaterials materials);             // for isBigSuccessExpected

// --- Combining: experience, which is a running total, and base levels from it ---

bool isBelowBaseLevelLimit(const CFellowData& fellow);
int CalculateExpectEXP(const CFellowData& target, GrowthMaterials materials,
                       bool isBigSuccess = false);  // the new total
int CalculateBaseLevel(const CFellowData& target, int exp);
int CalculateExpectBaseLevel(const CFellowData& target, GrowthMaterials materials, bool isBigSuccess = false);
std::optional<int> combineCost(int expectedLevel);  // money; none for a level without a row
double combineSuccessRatio(GrowthMaterials materials);

// --- Breaking through: another form, along the fellow's line ---

// Both give -1 for no fellow and for one without a line. It can go on while both are known and the first is the
// smaller.
int GetFellowCurPromotion(const CFellowData* fellow);  // the steps done; -1 also for a form that its line lacks
int GetFellowMaxPromotion(const CFellowData* fellow);  // the steps before the first impossible one
bool isBelowLastPromotion(const CFellowData& fellow);

const kv_FellowNPCUpgradeClassType* breakthroughStep(const CFellowData& fellow, int step);  // from 0 on; null for none
GrowthCost breakthroughCost(const kv_FellowNPCUpgradeClassType& step);
// Whether the next step can be taken now: levels, money and items.
bool IsCanBreakthrough(const CFellowData& fellow, int money, const GrowthCost::Held& held);

// What the fellow would be after so many steps of its line, from 0 on: new, at its first levels, and nobody's own. For
// a step that the line lacks it is the first form; a form without a row has no class.
CFellowData GetFellowNewAfter(const CFellowData& fellow, int steps);

// --- Grinding: fellow points ---

struct GrindPoints {
  std::int64_t points = 0, bonus = 0;
  int balanceAfter(int balance) const;  // never above the most that a player can have
};
GrindPoints grindPoints(GrowthMaterials fellows);
