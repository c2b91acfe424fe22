#pragma once

#include <functional>

struct kv_BuildingLevelInfoType;
struct kv_CraftInfoType;
struct kv_CraftOpenInfoType;

// Which recipes the player's level and quests have opened, and which of them are still new to the player.
namespace CraftOpenings {

// Those at a building of that level that make something. Of several rows that open the same recipe, each comes.
using Visit = std::function<void(const kv_CraftInfoType& recipe, const kv_CraftOpenInfoType& row)>;
void forEach(const kv_BuildingLevelInfoType& level, const Visit& visit);

bool isNew(const kv_CraftInfoType& recipe);
void markSeen(int recipeCid);
void markVisited(int buildingCid);

void updateMarks();  // of the home town's craft buildings, and of the ways to them

}  // namespace CraftOpenings
