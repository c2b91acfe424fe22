#pragma once

#include <vector>

#include "ui/screens/layer_ui.h"

class kv_ListControl;
struct AchievementRow;

// The player's achievements, on a page of those in progress and one of the completed ones. Beside a row it tells what
// that achievement brings.
class Achievement_UI final : public kv_CoreLayerUI {
 public:
  enum : int { E_TAB_STATE_PROGRESSING, E_TAB_STATE_COMPLETE };

  Achievement_UI();

  void ChangeTabState(int eTabState);

  void UpdateRewardDetail(int cid);
  void ShowRewardDetail(int px, int py);  // with its corner there, or its lower one where the view ends
  void HideRewardDetail();

  int OnMouseDown(kv_Point point, kv_Mouse& mouse) override;

 private:
  void InitializedCall() override;
  // Without the notices that other screens raise.
  void ActivedCall() override;
  void DeActivatingCall() override;
  void redraw() override;

  void CheckChatting();
  void UpdateProgressingList();
  void UpdateCompleteList();
  void showRows(std::vector<AchievementRow> rows, std::string_view emptyNote);
  void unmarkNew();
  void close() override;
  void OnPressBack();
  bool isOnReward(kv_Point point) const;

  int m_eTabState = E_TAB_STATE_PROGRESSING;
  std::vector<int> m_NewAchievementCidList;  // shown as new, and marked so until the player has left them
  kv_Ref<kv_ListControl> m_list;
  kv_Ref<kv_CoreControl> m_rewardDetail;
};
