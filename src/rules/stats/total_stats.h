#pragma once

#include <optional>

#include "rules/stats/bonus_stats.h"

struct CFellowData;

// What screens show of a character: its base, all that is added, and the totals. There is no answer where a row is
// missing. Buffs are those of the account, and item keys come from what the player wears now, whatever list is given:
// that is searched only for a weapon, whose skill counts if the weapon is for this very class.
namespace qd_CharStatsHelper {

// With the class's passive skills, partner skills included. It must be able to use the weapon.
std::optional<kv_StatDictionary> GetPlayerStat(int pcCid, int baseLevel, int classCid, int classLevel, int gender,
                                               WornItems equipList = {});

// Without items and partner skills. It allocates nothing.
std::optional<kv_StatDictionary> GetFellowStat(int fellowCid, int baseLevel, int classCid, int classLevel,
                                               const CFellowData* fellow = nullptr);

// The weapon's is its only skill, and buffs are rates of the player's own base.
std::optional<kv_StatDictionary> GetDragonStat(int dragonCid, int dragonLevel, int pcCid, int baseLevel, int classCid,
                                               int classLevel, WornItems equipList = {});

kv_StatDictionary GetFishingStat(int fishingLevel);  // with the player's rod
kv_StatDictionary GetFishingStat(int fishingLevel, WornItems equipList);

}  // namespace qd_CharStatsHelper
