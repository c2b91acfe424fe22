/*
 * Takes the player out of a mission to the home town or the city, and reserves the error message
 * before the move so that it shows on arrival.
 */
#include "game/battle/mission/way_home.h"

#include "game/battle/step_mission_play.h"
#include "game/results/mission_requests.h"
#include "game/scenes/popup_helper.h"
#include "game/town/metropolis/city_arrival.h"
#include "game/town/step_hometown.h"

void leadHome(int errorCode, bool isRunOpen) {
  // Without a running mission there is no state to guard, so the move goes ahead at once.
  if (Step_MissionPlay* const mission = Step_MissionPlay::running()) {
    if (mission->GetSceneState() == Step_MissionPlay::STATE_LEAVING) return;  // the first reason is enough
    mission->SetSceneState(Step_MissionPlay::STATE_LEAVING);
  }
  if (isRunOpen) kv_MissionHelper::Send_GotoHometown();
  Step_Hometown::ReserveOnEntered([errorCode] { showErrorCode(errorCode, false); });
  Step_Hometown::SwitchStepToHometown();
}

void leadToCity(int errorCode) {
  CityArrival::reserve([errorCode] { showErrorCode(errorCode, false); });
  kv_MissionHelper::Send_GotoMetropolis();
}
