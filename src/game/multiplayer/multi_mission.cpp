#include "game/multiplayer/multi_mission.h"

#include "engine/core_engine.h"
#include "game/battle/mission/way_home.h"
#include "game/battle/players/multiplayer/partner_stat_storage.h"
#include "game/battle/step_mission_play.h"
#include "game/results/mission_requests.h"
#include "game/scenes/place_change.h"
#include "objects/result.h"

void enterMultiMission(int missionCid, const std::function<void(MissionParty&)>& bringParty) {
  if (isCutOff()) return;
  kv_SwitchingFellowStatStorage::INST().RemoveAllEntityStat();
  leavePlace();
  const auto mission = kv_Make<Step_MissionPlay>();
  if (mission->CreateFromMission(missionCid)) {
    mission->SetMultiMode();
    bringParty(mission->party());
    if (kv_EngineINST->EnterRunning(mission)) return;
  }
  mission->dispose();
  kv_MissionHelper::SendWaitingExit();
  leadToCity(kv_E_FAIL);
}
