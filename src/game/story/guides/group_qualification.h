#pragma once

#include <string>

struct kv_InformationGroupInfoType;

// Whether a guide may begin, as far as the player's progress and the screens of the town decide it.

// All that its row asks for. The trigger is the one that has just been raised, if any.
bool CheckOpenQualificationForGroup(const kv_InformationGroupInfoType& group, const std::string& trigger);

// A guide of the home town waits until the player has been shown what is new there.
bool isTownFree(const kv_InformationGroupInfoType& group);
