#pragma once

struct kv_BuildingLevelInfoType;
struct kv_CraftOpenInfoType;

// Whether the row opens its recipes at a building of that level. One that names no place does so everywhere. Its quest
// is the caller's to ask for.
bool kv_OpensRecipesAt(const kv_CraftOpenInfoType& row, const kv_BuildingLevelInfoType& building, int playerLevel);
