#pragma once

// Sums of building and decorating.
namespace kv_HometownCalcHelper {

int CalcRapidCash(int buildingLevelCid, int factor);  // what finishing it at once costs; 0 without a row

int CountDecorations();  // those that stand in the town, but for what has neither row nor model
int MaxDecorations();    // at the town's level; 0 without a row

}  // namespace kv_HometownCalcHelper
