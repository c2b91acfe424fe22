#pragma once

#include <cstdint>
#include <map>

using CraftGains = std::map<int, std::int64_t>;  // how many were made, by ItemCID

// Raises the player's score in each ongoing craft ranking of the social service by the gains that it counts. Nothing is
// reported when that fails.
void addToCraftRankings(CraftGains gains);
