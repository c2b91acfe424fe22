#pragma once

#include "ui/screens/layer_ui.h"
#include "ui/text/text_label.h"

struct kv_MissionExInfoType;

// The time that is left of a mission which ends with it. It counts on the game's clock, blinks for the last 30 seconds
// and is red for the last 10.
class MissionTimer_UI final : public kv_CoreLayerUI {
 public:
  MissionTimer_UI();

  void OnMissionEnd() { m_bMissionEnd = true; }
  void Update(double elapsed) override;

 private:
  void InitializedCall() override;
  void onStart(int mission);
  void onNotice(int mission, int type, int, int);
  void setUp(const kv_MissionExInfoType& mission);
  void showTime();
  void blink(int remainingMs);

  kv_Ref<kv_CoreControl> m_group;
  kv_Ref<kv_TextLabel> m_label;

  double m_limitTimeSec = 0, m_elapsedSec = 0, m_remainSec = 0;
  int m_nSecOld = -1;
  bool m_bMissionStart = false, m_bMissionEnd = false;
  bool m_bMultiSetting = false;  // it is set up, and further notices do not matter
  std::int64_t m_multiStartTick = 0;
  bool m_bColorChange = false;
};
