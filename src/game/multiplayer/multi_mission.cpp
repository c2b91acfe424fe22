/*
 * Clears the stored partner stats and leaves the current place, then builds a mission, lets
 * bringParty fill its party and enters it. If that fails, the server is told of the exit and the
 * player goes to a city.
 */
#include "game/multiplayer/multi_mission.h"

#include "engine/core_engine.h"
#include "game/actors/players/multiplayer/partner_stat_storage.h"
#include "game/battle/step_mission_play.h"
#include "game/places/mission_requests.h"
#include "game/town/place_change.h"
#include "game/town/way_home.h"
#include "objects/result.h"

void enterMultiMission(int missionCid, const std::function<void(MissionParty&)>& bringParty) {
  kv_SwitchingFellowStatStorage::INST().RemoveAllEntityStat();
  leavePlace();
  const auto mission = kv_Make<Step_MissionPlay>();
  if (mission->CreateFromMission(missionCid)) {
    mission->SetMultiMode();
    bringParty(mission->party());
    if (kv_EngineINST->EnterRunning(mission)) return;
  }
  // Reached when building or entering fails; in the first case bringParty has not been called.
  mission->dispose();
  kv_MissionHelper::SendWaitingExit();
  leadToCity(kv_E_FAIL);
}
