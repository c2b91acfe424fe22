#pragma once

#include "game/results/mission_end_layer.h"
#include "game/worldmap/energy_hooks.h"

class kv_CoreLayerUI;

// Offers to play a mission again, over its scene, which has ended and gets no input.
//   kv_EngineINST->Enter(kv_Make<Step_MissionRetry>(mission));
class Step_MissionRetry final : public MissionEndLayer, public MissionRetryScene {
 public:
  explicit Step_MissionRetry(int missionCid) : m_missionCID(missionCid) {}

  void UpdateAPLabel() override;

  int EPriority() const override { return kv_EScenePriority::HIGH - 1; }  // right below the screens
  bool OnEntering() override;
  void OnLeaving() override;

 private:
  void playAgain();
  void goHome();

  const int m_missionCID;
  kv_Ref<kv_CoreLayerUI> m_popup;
};
