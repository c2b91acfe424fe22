/*
 * Answers what the announced events mean for missions: whether one still has time, what the two
 * event spots list, and how long is left as text. Time is measured against the server's clock, not
 * the device's. The time checks and GetEventID read the event model at each call, while
 * linkedMissions hands out lists kept in rebuiltSpots, which change only when a Refresh function
 * runs. So a change in the model shows in a spot only after its next Refresh.
 */
#include "rules/missions/game_event_helper.h"

#include <algorithm>
#include <map>

#include "base/time/utc_helper.h"
#include "data/constants/const_tids.h"
#include "data/constants/const_vars.h"
#include "data/data_factory.h"
#include "data/tables/world/mission_tables.h"
#include "data/tables/world/worldmap_tables.h"
#include "data/text_l10n.h"
#include "objects/client_state.h"
#include "objects/result.h"
#include "player/progress/game_event_model.h"
#include "player/user_db.h"

namespace GameEventHelper {
namespace {

// The comparison is strict: 179 seconds are 2 whole minutes and fail, 180 are 3 and pass.
constexpr int MARGIN_MINUTES = 2;

using LinkedMissions = std::vector<kv_LinkedMissionType>;
// By spot id. A missing key means the list was never rebuilt and the row's own missions count; an
// empty list means rebuilt with nothing on offer.
auto& rebuiltSpots = kv_ClientState<std::map<int, LinkedMissions>>();

kv_GameEventModel::Events eventsOf(int type) { return kv_UserDB::GameEventModel().Find_GameEvents(type); }

double secondsUntil(int time) { return time - qd_UTCHelper::RemoteUTCSeconds(); }

// The first match decides. Without an event the answer is 0, which the callers treat like one that
// has run out.
double secondsLeft(int eventType, int missionCid) {
  for (const CGameEventData* event : eventsOf(eventType))
    if (event->m_EventCID == missionCid) return secondsUntil(event->m_nExpiredDate);
  return 0;
}

LinkedMissions offeredMissions(int progressType) {
  LinkedMissions missions;
  // IsEventMission must come first: it rejects a mission without a row, which the next test would
  // dereference.
  for (const CGameEventData* event : eventsOf(GameEventType::SINGLE_MISSION))
    if (IsEventMission(event->m_EventCID) &&
        kv_DataFactory::MissionEx().Get(event->m_EventCID)->m_eMissionProgressType == progressType)
      missions.push_back({event->m_EventCID, int(event->m_unEventDBID)});
  return missions;
}

}  // namespace

bool IsEventSpot(int spotCid) { return spotCid == kv_ConstVars::GAMEEVENTHELPER_CID_EVENT_SPOT; }
bool IsLegendSpot(int spotCid) { return spotCid == kv_ConstVars::GAMEEVENTHELPER_CID_LEGEND_SPOT; }

bool IsEventMission(int missionCid) {
  const auto* mission = kv_DataFactory::MissionEx().Get(missionCid);
  return mission && mission->m_Condition.m_eRepeatable_Type == MissionRepeatableType::Schedule;
}

bool Check_MissionExpiredTime(int eventType, int missionCid) {
  return !IsEventMission(missionCid) || secondsLeft(eventType, missionCid) > 0;
}

bool Check_MissionExpiredTime_by1Min(int eventType, int missionCid) {
  return !IsEventMission(missionCid) ||
         qd_UTCHelper::GetMinuteFromUTCSeconds(secondsLeft(eventType, missionCid)) > MARGIN_MINUTES;
}

int Check_GameEventSpotOpeningCondition() {
  return eventsOf(GameEventType::SINGLE_MISSION).empty() ? kv_E_FAIL : kv_S_OK;
}

std::span<const kv_LinkedMissionType> linkedMissions(const kv_WorldmapSpotInfoType& spot) {
  const auto rebuilt = rebuiltSpots.find(spot.m_cidKey);
  if (rebuilt == rebuiltSpots.end()) return spot.m_vecLinked_Mission;
  return rebuilt->second;
}

void Refresh_GameEventSpot() {
  rebuiltSpots[kv_WorldmapSpotInfoType::EVENTS] = offeredMissions(MissionProgressType::Event);
}

void Refresh_GameLegendSpot() {
  rebuiltSpots[kv_WorldmapSpotInfoType::LEGENDS] = offeredMissions(MissionProgressType::Legend);
}

// Reads the model rather than the rebuilt lists, so it needs no Refresh. The loop runs on after a
// match, which lets the last one win.
std::uint32_t GetEventID(int missionCid) {
  int id = 0;
  for (const kv_LinkedMissionType& legend : offeredMissions(MissionProgressType::Legend))
    if (legend.m_cidMission == missionCid) id = legend.m_nTempEventDBID;
  return std::uint32_t(id);
}

std::string GetRemainTimeString(int endTime) {
  using namespace qd_UTCHelper;
  const kv_TextL10N& texts = kv_TextL10N::INST();
  // Each limit belongs to the larger unit: exactly an hour left is already told in hours.
  const double left = secondsUntil(endTime);
  if (left <= 0) return texts.Get(kv_ConstTIDs::GAMEEVENTHELPER_TID_EXPIRED);
  if (left < HOUR) return texts.GetFormat(kv_ConstTIDs::GAMEEVENTHELPER_TID_MINUTES, GetMinuteFromUTCSeconds(left));
  if (left < DAY) return texts.GetFormat(kv_ConstTIDs::GAMEEVENTHELPER_TID_HOURS, GetHourFromUTCSeconds(left));
  return texts.GetFormat(kv_ConstTIDs::GAMEEVENTHELPER_TID_DAYS, GetDayFromUTCSeconds(left));
}

}  // namespace GameEventHelper
