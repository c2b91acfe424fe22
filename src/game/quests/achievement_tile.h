#pragma once

#include <string>

#include "ui/lists/item_renderer.h"

class kv_BitmapButton;
class kv_Slice9Panel;
class kv_TextLabel;

// One achievement in the window's lists.
struct AchievementRow {
  int state = 0;  // a kv_TileAchievement::E_STATE_…
  int cid = 0;
  std::string name;
  int cnt_cur = 0, cnt_max = 0;
  int start_time = 0;
  int revision_time = 0;  // of its event; 0 without one
  int achieve_num = 0;    // when it was completed
};

// Shows one, with its progress or as completed. Its button asks the window to tell the rewards.
class kv_TileAchievement final : public kv_TileControl {
 public:
  enum : int { E_STATE_NEW, E_STATE_PROGRESSING, E_STATE_COMPLETE, E_STATE_EMERGENCY };

  void setData(kv_ListItem item) override;
  void onSelect() override;
  void onRemoveSelect() override;

 private:
  void InitializedCall() override;
  void show(const AchievementRow& row);
  void showEvent(int achievementCid);
  void OnClickDetail();

  kv_Ref<kv_CoreControl> m_activeGroup, m_completeGroup;
  kv_Ref<kv_BitmapButton> m_detailButton;
  kv_Ref<kv_Slice9Panel> m_normalPanel, m_completePanel, m_selectedPanel;
  kv_Ref<kv_TextLabel> m_limitLabel, m_orderLabel;
};
