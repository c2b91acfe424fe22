#pragma once

#include "game/results/mission_end_layer.h"

class Step_MissionPlay;

// The end of a lost mission, over its scene: a banner tells it. Then the player is offered another try, or is back in
// the metropolis after a multi mission.
class Step_MissionResult_Fail final : public MissionEndLayer {
 public:
  static void begin(const Step_MissionPlay& mission);  // once, however often the servers say it

  explicit Step_MissionResult_Fail(const Step_MissionPlay& mission);

  int EPriority() const override { return kv_EScenePriority::HIGH; }
  void RegistCaching() override;
  bool OnEntering() override;
  void OnLeaving() override;

 private:
  void goOn();

  const int m_missionCID;
  const bool m_isMulti;
};
