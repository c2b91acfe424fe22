#pragma once

#include <cstdint>
#include <functional>
#include <nlohmann/json_fwd.hpp>

// The player's scores in the social service's ongoing rankings. Nothing is reported when a raise fails.

// Asks for the rankings, and calls with the number and the record of each of that category, until one gives false.
void forEachRanking(int category, std::function<bool(int, const nlohmann::json&)> use);

void raiseRankingScore(int rankingId, std::int64_t count);
