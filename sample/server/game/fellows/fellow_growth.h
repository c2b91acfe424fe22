#pragma once

#include <optional>
#include <vector>

#include "rules/fellow_growth.h"
#include "server/game_server.h"

// What the steps of growth share, those of the dragon too.

using Materials = std::vector<CFellowData>;
// None unless all are the player's, each is named once, and none is the target.
std::optional<Materials> findMaterials(Account& account, const kv_List<CFellowUIDData>& uids, std::uint32_t target = 0);
int payCost(Session& session, const GrowthCost& cost);  // a code other than 0 is a refusal
bool isBigSuccess(GameServer& server, double ratio);
