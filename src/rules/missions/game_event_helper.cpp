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
#include "objects/result.h"
#include "player/progress/game_event_model.h"
#include "player/user_db.h"
#include "rules/missions/mission_hooks.h"
#include "ui/popups/dialog_closer.h"

namespace GameEventHelper {
namespace {

constexpr int MARGIN_MINUTES = 2;

// Of the navigation.
constexpr int WORLD_MAP_NODE = 6, METROPOLIS_NODES[] = {114, 113}, HOME_NODE = 115;

using LinkedMissions = std::vector<kv_LinkedMissionType>;
auto& rebuiltSpots = *new std::map<int, LinkedMissions>;

kv_GameEventModel::Events eventsOf(int type) { return kv_UserDB::GameEventModel().Find_GameEvents(type); }

double secondsUntil(int time) { return time - qd_UTCHelper::RemoteUTCSeconds(); }

double secondsLeft(int eventType, int missionCid) {
  for (const CGameEventData* event : eventsOf(eventType))
    if (event->m_EventCID == missionCid) return secondsUntil(event->m_nExpiredDate);
  return 0;
}

LinkedMissions offeredMissions(int progressType) {
  LinkedMissions missions;
  for (const CGameEventData* event : eventsOf(GameEventType::SINGLE_MISSION))
    if (IsEventMission(event->m_EventCID) &&
        kv_DataFactory::MissionEx().Get(event->m_EventCID)->m_eMissionProgressType == progressType)
      missions.push_back({event->m_EventCID, int(event->m_unEventDBID)});
  return missions;
}

void placeNpcs(kv_IEventTown& town) {
  const std::vector<kv_IEventTown::Npc> standing = town.eventNpcs();
  if (standing.empty()) town.freeEventPlaces();  // they may still be held from the last visit

  std::vector<int> invited;
  for (const CGameEventData* event : eventsOf(GameEventType::NPC)) invited.push_back(event->m_EventCID);
  for (const auto& npc : standing)
    if (std::ranges::count(invited, npc.cid) == 0) town.removeEventNpc(npc);
  invited.resize(std::size_t(std::clamp(kv_ConstVars::GAMEEVENT_NPC_MAX, 0, int(invited.size()))));
  for (const int cid : invited)
    if (std::ranges::count(standing, cid, &kv_IEventTown::Npc::cid) == 0) town.makeEventNpc(cid);
  town.rebindInteractions();
}

void markEmergencies(kv_IEventTown& town) {
  const kv_GameEventModel& model = kv_UserDB::GameEventModel();
  for (const int node : METROPOLIS_NODES) town.setEmergency(node, model.Exist_Emergency(GameEventType::MULTI_MISSION));
  const bool isSingleUrgent = model.Exist_Emergency(GameEventType::SINGLE_MISSION);
  for (const int node : {WORLD_MAP_NODE, HOME_NODE}) town.setEmergency(node, isSingleUrgent);
  if (isSingleUrgent) town.clearAlarm(WORLD_MAP_NODE);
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

std::uint32_t GetEventID(int missionCid) {
  int id = 0;
  for (const kv_LinkedMissionType& legend : offeredMissions(MissionProgressType::Legend))
    if (legend.m_cidMission == missionCid) id = legend.m_nTempEventDBID;
  return std::uint32_t(id);
}

void Refresh_GameEventNpc() {
  kv_IEventTown* const town = kv_MissionHooks::INST().runningHomeTown();
  if (!town) return;
  placeNpcs(*town);
  markEmergencies(*town);
}

void Refresh_MultiBanner() {
  const CGameBannerData* banner = kv_UserDB::GameEventModel().Find_GameBanner(GameBannerType::MULTI_MISSION);
  kv_MissionHooks::INST().showMatchingBanner(banner ? banner->m_wstrImageURL : "None");
}

std::string GetRemainTimeString(int endTime) {
  using namespace qd_UTCHelper;
  const kv_TextL10N& texts = kv_TextL10N::INST();
  const double left = secondsUntil(endTime);
  if (left <= 0) return texts.Get(kv_ConstTIDs::GAMEEVENTHELPER_TID_EXPIRED);
  if (left < HOUR) return texts.GetFormat(kv_ConstTIDs::GAMEEVENTHELPER_TID_MINUTES, GetMinuteFromUTCSeconds(left));
  if (left < DAY) return texts.GetFormat(kv_ConstTIDs::GAMEEVENTHELPER_TID_HOURS, GetHourFromUTCSeconds(left));
  return texts.GetFormat(kv_ConstTIDs::GAMEEVENTHELPER_TID_DAYS, GetDayFromUTCSeconds(left));
}

void PopupError(std::string_view title, std::string_view message) {
  if (!kv_PopupManager::INST) return;
  kv_DialogCloser closer;
  closer.watch(kv_PopupManager::INST->PopupCommonDialog_Style_1(
      title, message, kv_TextL10N::INST().Get(kv_ConstTIDs::BTN_CLOSE), closer.closing(), {}, nullptr,
      {.options = kv_PopupManager::E_OPT_SHOW_TITLE}));
}

void reset() { rebuiltSpots.clear(); }

}  // namespace GameEventHelper
