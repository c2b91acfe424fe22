#pragma once

#include "ui/screens/layer_ui.h"
#include "ui/text/text_label.h"

struct kv_MissionExInfoType;

// What must be done to win the mission, with the count of what has been done.
class MissionDoingInfo_UI final : public kv_CoreLayerUI {
 public:
  static bool IsTimerTypeMission(const kv_MissionExInfoType& mission);  // it is won or lost when time is over

  MissionDoingInfo_UI();

  void InitMissionInfo(const kv_MissionExInfoType& mission);  // as at its start

 private:
  void InitializedCall() override;
  void onNotice(int mission, int type, int first, int second);
  void showCount(const kv_MissionExInfoType& mission, int count);
  void show(std::string_view goal, std::string_view rest);

  kv_Ref<kv_TextLabel> m_goal, m_count;
};
