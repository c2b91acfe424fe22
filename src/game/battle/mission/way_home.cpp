#include "game/battle/mission/way_home.h"

#include "game/login/login_popups.h"
#include "game/results/mission_requests.h"
#include "game/town/step_hometown.h"

void leadHome(int errorCode, bool isRunOpen) {
  if (isRunOpen) kv_MissionHelper::Send_GotoHometown();
  Step_Hometown::ReserveOnEntered([errorCode] { showErrorCode(errorCode, false); });
  Step_Hometown::SwitchStepToHometown();
}
