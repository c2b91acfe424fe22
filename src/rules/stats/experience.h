#pragma once

#include <cstdint>

#include "rules/stats/stat_dictionary.h"

struct kv_FellowNPCInfoType;

// Levels and experience of the player and the fellows, by their uid. What the tables or the player's data lack reads 0.
namespace qd_CharStatsHelper {

int GetPCMaxLv();
int GetPCMaxClassLv();
int GetFellowMaxLv(std::uint32_t uid);
int GetFellowMaxClassLv(std::uint32_t uid);

// The six keys of experience; none for an unknown uid. At the highest level they show the one below it, completed.
// A fellow's class keys are 0.
kv_StatDictionary GetExpStat(std::uint32_t uid);

// All that a level takes. Past the end of its table it may be 0 or negative.
int GetExpMax(std::uint32_t uid, int level);
int GetClassExpMax(std::uint32_t uid, int level);  // only the player has any

// The total experience with which a level is complete: the player's, also in the present class, a fellow's, and a
// class's on one of the ten curves.
int playerTotal(int level);
int classTotal(int level);
int fellowTotal(const kv_FellowNPCInfoType& fellow, int level);
int GetClassExp(int level, int expType);

// How full a bar is, from 0 to 1 whatever the span. One of 0 counts as 1.
double filledShare(double exp, double span);

}  // namespace qd_CharStatsHelper
