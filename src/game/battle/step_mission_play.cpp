#include "game/battle/step_mission_play.h"

#include "engine/core_engine.h"
#include "game/battle/players/net_player.h"

Step_MissionPlay* Step_MissionPlay::running() { return dynamic_cast<Step_MissionPlay*>(kv_RunningScene()); }

Step_MissionPlay::Step_MissionPlay() = default;
Step_MissionPlay::~Step_MissionPlay() = default;
void Step_MissionPlay::dispose() {
  UserSwitchingTable.clear();
  UserTransformedTable.clear();
  Step_CoreOnline::dispose();
}

void Step_MissionPlay::OnMissionEnd(bool ended) {
  m_bMissionEnd = ended;
  _resurrectMove = false;
}
void Step_MissionPlay::_readyToSuccessStepResult() {}
void Step_MissionPlay::SwitchStep_StepBattleDisplayEffect(const kv_Ref<Step_BattleEffect>&) {}

bool Step_MissionPlay::CreatePlayer(const kv_Vector3D& position) { return Step_CoreOnline::CreatePlayer(position); }
bool Step_MissionPlay::CreateWorldEx(int sectorIndex, const kv_ZoneExInfoType& zone, bool teleport) {
  return Step_CoreOnline::CreateWorldEx(sectorIndex, zone, teleport);
}

bool Step_MissionPlay::OnEntering() { return Step_CoreOnline::OnEntering(); }
void Step_MissionPlay::OnLeaving() { Step_CoreOnline::OnLeaving(); }
void Step_MissionPlay::OnLoadingComplete(bool teleport) { Step_CoreOnline::OnLoadingComplete(teleport); }

void Step_MissionPlay::InUpdate(double elapsed) {
  Step_CoreOnline::InUpdate(elapsed);
  if (!IsGone()) showFalls();
}
