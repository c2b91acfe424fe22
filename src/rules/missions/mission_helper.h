#pragma once

#include <string_view>

struct kv_MissionExInfoType;
struct kv_WorldmapSpotInfoType;

// Which missions the player may see and enter. Every answer is worked out anew from the tables, the player's data and
// the game's events. What else belongs to missions stands in mission_texts.h beside it, and in src/game/ in
// places/mission_requests.h, scenes/place_hooks.h and worldmap/mission_dialogs.h.
namespace kv_MissionHelper {

int GetMissionPlayType(const kv_MissionExInfoType& mission);  // a MissionPlayType

// kv_S_OK or kv_E_FAIL; what to say then is the caller's choice.
int CheckMissionOpeningCondition(const kv_MissionExInfoType& mission);
int CheckMissionEnteringCondition(const kv_MissionExInfoType& mission);
bool isUnlocked(const kv_MissionExInfoType& mission);  // it may be opened, or the player's flag opens all
int CheckSpotOpeningCondition(const kv_WorldmapSpotInfoType& spot);

// One condition, by its MissionConditionType. A name that its table lacks passes in a mission's and fails in a spot's.
// A spot has its level in the text, and asks for no interactions.
bool meetsMissionCondition(int type, std::string_view name, int value);
bool meetsSpotCondition(int type, std::string_view text);

// Noted at the start of a mission, so that its result knows a first clear.
void SetPrevClearMission(int missionCid);
bool CheckPrevClearMission();

}  // namespace kv_MissionHelper
