#pragma once

#include <climits>

#include "server/session.h"

// How experience makes levels. These change the account without a word; true is a new level.

inline int capped(std::int64_t amount, int limit = INT_MAX) { return int(std::min<std::int64_t>(amount, limit)); }

bool growPlayer(Account& account, std::int64_t exp);
bool growAngler(Account& account, std::int64_t exp);  // the player's fishing
bool growClass(Account& account, std::int64_t exp);
kv_List<CFellowRewardData> growFellows(Account& account, std::int64_t exp);  // those of the first formation

void tellLevels(Session& session);
void giveExperience(Session& session, int exp);  // to the player alone, with its notices
