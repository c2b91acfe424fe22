/*
 * Takes the player to a town and settles where an error is told: at once, or on arrival through a
 * reserved callback. The callback is reserved before the switch or the request, so that it is
 * there when the town is entered.
 */
#include "game/town/way_home.h"

#include "engine/core_engine.h"
#include "game/menu/navi_handler.h"
#include "game/places/mission_requests.h"
#include "game/scenes/city_arrival.h"
#include "game/scenes/place.h"
#include "game/scenes/popup_helper.h"
#include "game/town/step_hometown.h"
#include "objects/result.h"
#include "protocol/network_util.h"

void leadHome(int errorCode, bool isRunOpen) {
  if (GamePlace::here() == GamePlace::MISSION) {
    GamePlace& mission = *GamePlace::running();
    if (mission.GetSceneState() == GamePlace::STATE_LEAVING) return;  // the first reason is enough
    mission.SetSceneState(GamePlace::STATE_LEAVING);
  }
  if (isRunOpen) kv_MissionHelper::Send_GotoHometown();
  Step_Hometown::ReserveOnEntered([errorCode] { showErrorCode(errorCode, false); });
  Step_Hometown::SwitchStepToHometown();
}

void goHome(int errorCode) {
  kv_MissionHelper::wayOut().clear();
  const GamePlace* const place = GamePlace::running();
  if (place && place->kind() == GamePlace::HOME_TOWN) return;
  // A place that is being left has its reason already; a second one is dropped.
  if (errorCode != 0 && place && place->GetSceneState() == GamePlace::STATE_LEAVING) return;
  // With a scene to stay in, the refusal is shown there; otherwise it waits for the home town
  // below.
  if (errorCode != 0 && kv_RunningScene()) {
    NaviHandler::INSTANCE().forgetWorldMap();
    return showErrorCode(errorCode, false);
  }
  if (errorCode != 0) Step_Hometown::ReserveOnEntered([errorCode] { showErrorCode(errorCode, false); });
  Step_Hometown::SwitchStepToHometown();
}

void leaveSilence() {
  // A mission here counts as opened, so the server is told of the leaving.
  if (kv_NetworkUtil::PhysicalSocket().Connected()) leadHome(kv_E_FAIL, GamePlace::here() == GamePlace::MISSION);
}

void leadToCity(int errorCode) {
  CityArrival::reserve([errorCode] { showErrorCode(errorCode, false); });
  kv_MissionHelper::Send_GotoMetropolis();
}
