#pragma once

#include <cstdint>
#include <span>
#include <string>

struct kv_LinkedMissionType;
struct kv_WorldmapSpotInfoType;

// What follows from the events that the server has announced: missions that are open for a time, and the two spots that
// list them. Whoever shows these calls their Refresh when the model says that the events have changed.
namespace GameEventHelper {

bool IsEventSpot(int spotCid);
bool IsLegendSpot(int spotCid);
bool IsEventMission(int missionCid);

// True for a mission that needs no event, and while the first event of that GameEventType for it has time left.
bool Check_MissionExpiredTime(int eventType, int missionCid);
bool Check_MissionExpiredTime_by1Min(int eventType, int missionCid);  // more than two whole minutes
int Check_GameEventSpotOpeningCondition();                            // kv_S_OK or kv_E_FAIL

// What a spot offers: its row's missions, but those of the events once its list was rebuilt. Good until the next time.
std::span<const kv_LinkedMissionType> linkedMissions(const kv_WorldmapSpotInfoType& spot);
void Refresh_GameEventSpot();
void Refresh_GameLegendSpot();
std::uint32_t GetEventID(int missionCid);  // of the last legend event for it, else 0

std::string GetRemainTimeString(int endTime);  // in days, hours or minutes, or that it is over

}  // namespace GameEventHelper
