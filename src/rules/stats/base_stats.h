#pragma once

#include <optional>

#include "rules/stats/stat_dictionary.h"

struct CFellowData;

// How strong somebody is without skills, items and buffs. These read the tables alone, so servers ask them too. There
// is no answer where a row is missing.
namespace qd_CharStatsHelper {

std::optional<kv_StatDictionary> GetPlayerBaseStat(int pcCid, int baseLevel, int classCid, int classLevel);

// The record gives only its reinforcement, which is then part of the base and has its own keys as well.
std::optional<kv_StatDictionary> GetFellowBaseStat(int fellowCid, int baseLevel, int classCid, int classLevel,
                                                   const CFellowData* fellow = nullptr);
kv_StatDictionary GetReinforceStat(const CFellowData* fellow);

// Of the player's base only the hit points count.
std::optional<kv_StatDictionary> GetDragonBaseStat(const std::optional<kv_StatDictionary>& playerBase, int dragonCid,
                                                   int dragonLevel);

kv_StatDictionary GetFishingBaseStat(int fishingLevel);

}  // namespace qd_CharStatsHelper
