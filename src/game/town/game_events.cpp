#include "game/town/game_events.h"

#include <algorithm>

#include "data/constants/const_vars.h"
#include "data/enums/screen_types.h"
#include "data/enums/world_types.h"
#include "game/scenes/place_hooks.h"
#include "player/progress/game_event_model.h"
#include "player/user_db.h"

namespace GameEventHelper {
namespace {

// Of the navigation.
constexpr int WORLD_MAP_NODE = 6, METROPOLIS_NODES[] = {114, 113}, HOME_NODE = 115;

void placeNpcs(kv_IEventTown& town) {
  const std::vector<kv_IEventTown::Npc> standing = town.eventNpcs();
  if (standing.empty()) town.freeEventPlaces();  // they may still be held from the last visit

  std::vector<int> invited;  // each once, though two events may bring the same one
  for (const CGameEventData* event : kv_UserDB::GameEventModel().Find_GameEvents(GameEventType::NPC))
    if (std::ranges::count(invited, event->m_EventCID) == 0) invited.push_back(event->m_EventCID);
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

void Refresh_GameEventNpc() {
  kv_IEventTown* const town = PlaceHooks::INST().runningHomeTown();
  if (!town) return;
  placeNpcs(*town);
  markEmergencies(*town);
}

void Refresh_MultiBanner() {
  const CGameBannerData* banner = kv_UserDB::GameEventModel().Find_GameBanner(GameBannerType::MULTI_MISSION);
  PlaceHooks::INST().showMatchingBanner(banner ? banner->m_wstrImageURL : "None");
}

}  // namespace GameEventHelper
