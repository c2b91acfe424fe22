/*
 * Checks whether the player may leave a town for a mission, for fishing or for the metropolis, and
 * then queues the request to the server through changePlace. Both towns share departForMission and
 * hand it their own texts and recharge offer in a Departure. Nothing here builds the next scene:
 * true means only that the request is queued, and the server may still refuse it.
 */
#include "game/town/town_departures.h"

#include "data/constants/const_tids.h"
#include "data/data_factory.h"
#include "data/tables/world/fishing_tables.h"
#include "data/tables/world/mission_tables.h"
#include "game/places/mission_requests.h"
#include "game/scenes/panel.h"
#include "game/scenes/ticker/system_messages.h"
#include "game/town/metropolis/step_metropolis.h"
#include "game/town/place_change.h"
#include "game/town/step_hometown.h"
#include "game/worldmap/energy_gauge_screen.h"
#include "game/worldmap/fishing_places.h"
#include "game/worldmap/mission_dialogs.h"
#include "player/social/friend_model.h"
#include "player/status_model.h"
#include "player/user_db.h"
#include "rules/fishing_helper.h"
#include "rules/missions/mission_helper.h"
#include "ui/popups/dialog_closer.h"

// The ways out of the towns. The scene that follows is made by the hook of the server's answer.

using qd_UIDataSettingHelper::localText;

namespace {

void say(std::uint32_t textId) { EtcHelper::PrintIndicatingMessage(localText(textId)); }

}  // namespace

bool departForMission(int missionCId, const Departure& town) {
  const kv_MissionExInfoType* const mission = kv_DataFactory::MissionEx().Get(missionCId);
  if (!mission) return false;
  const kv_UserStatusModel& player = kv_UserDB::UserStatusModel();
  // The first test that fails gives the only message: energy, then money, then the other
  // conditions. The comma runs the message and returns false. For a mission that costs 10, a
  // player with 10 passes and one with 9 is offered a recharge.
  if (player.Energy() < mission->m_Condition.m_nEntering_Ap) return town.offerRecharge(), false;
  if (player.Brem() < mission->m_Condition.m_nEntering_Brem) return say(town.tooLittleMoney), false;
  if (kv_MissionHelper::CheckMissionEnteringCondition(*mission) != 0) return say(town.isClosed), false;
  const int playType = mission->m_eMultiPlay;
  if (playType != MissionPlayType::Single && playType != MissionPlayType::Multi) return false;

  // Comes after all tests, so that a refused departure changes nothing.
  if (town.beforeLeaving) town.beforeLeaving();
  changePlace(
      [missionCId, playType] { kv_MissionHelper::Send_CheckRequireMissionReq(std::uint32_t(missionCId), playType); },
      missionCId);
  return true;
}

bool Step_Hometown::OnStartMission(int missionCId) {
  // The values follow the order of Departure's fields. The metropolis leaves out the last, which
  // is then null and skipped.
  return departForMission(missionCId, {PopupWarnningAPLack, kv_ConstTIDs::STEPHOMETOWN_ERROR_ENTERING_BREM,
                                       kv_ConstTIDs::STEPHOMETOWN_ERROR_ENTERING_CONDITION,
                                       [] { kv_UserDB::FriendModel().SetActivateFriendSkillData(); }});
}

bool Step_MetroPolis::OnStartMission(int missionCId) {
  return departForMission(missionCId, {PopupWarnningAPLack, kv_ConstTIDs::STEPMETROPOLIS_ERROR_ENTERING_BREM,
                                       kv_ConstTIDs::STEPMETROPOLIS_ERROR_ENTERING_CONDITION});
}

bool Step_Hometown::OnStartFishing(int fishingCId) {
  const kv_FishingPlaceInfoType* const place = kv_DataFactory::FishingPlaceInfo().Get(fishingCId);
  if (!place) return false;
  // As for missions, 0 means that the player may enter.
  if (kv_FishingHelper::CheckFishingEnteringCondition(*place) != 0)
    return say(kv_ConstTIDs::STEPHOMETOWN_ERROR_ENTERING_CONDITION), false;
  changePlace([fishingCId] { kv_FishingHelper::Send_CheckRequireFishingReq(std::uint32_t(fishingCId)); }, fishingCId);
  return true;
}

bool Step_Hometown::OnGotoMetroPolis(int missionCId) {
  // The mission is looked up only to turn away an unknown id. The request itself does not carry
  // it; only the loading screen gets it.
  if (!kv_DataFactory::MissionEx().Get(missionCId)) return false;
  changePlace(kv_MissionHelper::Send_GotoMetropolis, missionCId);
  return true;
}

void Step_Hometown::PopupWarnningAPLack() { kv_MissionHelper::offerRecharge(); }

void Step_MetroPolis::PopupWarnningAPLack() {
  kv_DialogCloser::ask(
      localText(kv_ConstTIDs::METROPOLIS_APLACK), localText(kv_ConstTIDs::METROPOLIS_APLACK_OK),
      [] { EnergyGage_UI::PopupAPRecharge(); }, localText(kv_ConstTIDs::METROPOLIS_APLACK_CANCEL));
}
