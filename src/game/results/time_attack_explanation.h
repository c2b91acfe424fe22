#pragma once

#include "game/worldmap/time_attack_panel.h"

// Explains the time attack of the mission that has just been won. The page of items makes it from
// MISSION_REWARD_TIME_EXPLAN, and opens and closes it.
class MissionTimeAttackExplan final : public kv_CoreLayerUI {
 public:
  void SetMissionReward(int missionCid);

 private:
  void InitializedCall() override;
  void ActivatingCall() override {}  // the page's music goes on

  TimeAttackPanel m_timeAttack;
};
