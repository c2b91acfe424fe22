#pragma once

#include <vector>

#include "data/enums/world_types.h"

struct kv_StorySceneInfoType;
struct kv_StorySceneOpenPlaceType;
struct kv_StorySceneOpenType;

// Where the player is, as the scenes of the story see it.
struct StoryPlace {
  StorySceneOpenPlaceType type;
  int mission = 0;  // that is entered or has ended
  std::vector<int> openScreens;
};

// The first scene of the table whose place and conditions hold, or null. No record is kept of those that have played.
const kv_StorySceneInfoType* ChooseStoryScene(const StoryPlace& place);

bool IsValidOpenPlace(const kv_StorySceneOpenPlaceType& wanted, const StoryPlace& place);
bool IsValidOpenQualification(const kv_StorySceneOpenType& wanted, const StoryPlace& place);
