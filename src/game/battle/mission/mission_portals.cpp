#include "game/battle/step_mission_play.h"

// How a mission's party goes from one sector to the next.

void Step_MissionPlay::OnPortal_StepOn(kv_Portal& portal) { Step_CoreOnline::OnPortal_StepOn(portal); }
void Step_MissionPlay::OnPortal_StepOff(bool report) { Step_CoreOnline::OnPortal_StepOff(report); }
void Step_MissionPlay::OnPortal_RecvStepOn() { Step_CoreOnline::OnPortal_RecvStepOn(); }
void Step_MissionPlay::OnPortal_RecvStepOff() { Step_CoreOnline::OnPortal_RecvStepOff(); }
void Step_MissionPlay::OnPortal_RecvPrepare(int sectorIndex, int destination) {
  Step_CoreOnline::OnPortal_RecvPrepare(sectorIndex, destination);
}
void Step_MissionPlay::OnPortal_SendActivate() { Step_CoreOnline::OnPortal_SendActivate(); }
void Step_MissionPlay::OnPortal_CompleteLoaded() { Step_CoreOnline::OnPortal_CompleteLoaded(); }

void Step_MissionPlay::ResetByTeleporting(int sectorIndex, const kv_ZoneExInfoType& zone) {
  Step_CoreOnline::ResetByTeleporting(sectorIndex, zone);
}
bool Step_MissionPlay::LoadByTeleporting(int sectorIndex, int destination) {
  return Step_CoreOnline::LoadByTeleporting(sectorIndex, destination);
}
