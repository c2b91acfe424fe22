#pragma once

#include "game/results/time_attack_panel.h"

// Whoever keeps a MissionTimeAttackExplan: the screen UIFileCID::RewardResult_Item.
class TimeAttackExplanationOwner {
 public:
  virtual void DeActiveExplan() = 0;

 protected:
  ~TimeAttackExplanationOwner() = default;
};

// Explains the time attack of the mission that has just been won. Its owner makes it from MISSION_REWARD_TIME_EXPLAN,
// and opens and closes it.
class MissionTimeAttackExplan final : public kv_CoreLayerUI {
 public:
  void SetMissionReward(int missionCid);

 private:
  void InitializedCall() override;
  void ActivatingCall() override {}  // the page's music goes on

  TimeAttackPanel m_timeAttack;
};
