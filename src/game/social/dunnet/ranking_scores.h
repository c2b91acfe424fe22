#pragma once

#include <cstdint>
#include <functional>

#include "game/social/dunnet/dunnet_struct.h"

// The player's scores in the social service's ongoing rankings, raised as the game goes on. Nobody hears of a failure.

// Asks for the rankings, and calls with each of that category until one gives false.
void forEachRanking(DunnetStruct::DunnetRanking::Category category,
                    std::function<bool(const DunnetStruct::DunnetRanking&)> use);

void raiseRankingScore(int rankingId, std::int64_t count);
void RequestUpdateRankingScore(int rankId, int score);  // tries three times
