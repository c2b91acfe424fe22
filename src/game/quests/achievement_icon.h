#pragma once

#include <map>
#include <vector>

#include "base/events/pending_request.h"
#include "game/fillers/buffs/info_popup.h"
#include "ui/screens/layer_ui.h"

class kv_BitmapButton;
class kv_TextLabel;

// The towns' button for achievements, with the number of those that want attention. A tap claims those that are
// reached, each by a popup of its own, or else opens their window.
class AchievementIcon_UI final : public kv_CoreLayerUI {
 public:
  enum : int { E_STATE_NORMAL, E_STATE_NEW, E_STATE_COMPLETE, E_STATE_EMERGENCY, E_STATE_NEW_EMERGENCY };

  AchievementIcon_UI();

  void UpdateState();                                       // to what the player's data say now
  static void ActiveAchievementUI(bool bClearTab = false);  // with true on the page of the completed ones
  void OnClaimAnswered(int achievementCid);                 // also when it was refused, and may be claimed again
  int GetReadyToCompleteNum() const { return m_ReadyToCompleteCnt; }

 private:
  void InitializedCall() override;
  void ActivedCall() override;
  unsigned shownData() const override;  // of no other data: claims count down until then, ahead of their answers
  void redraw() override { UpdateState(); }

  void ChangeState(int state);
  void showCount(int state);
  void _Click();
  void PopupReward();
  void openNextReward();
  void UpdateRewardPopup(kv_CoreLayerUI& content, int achievementCid);
  void takeReward(int achievementCid);
  void SendAchievementClearReq(int achievementCid);

  int m_NewCnt = 0, m_EmergencyCnt = 0, m_ReadyToCompleteCnt = 0;
  kv_Ref<kv_TextLabel> m_countLabel;
  kv_Ref<kv_BitmapButton> m_button;
  kv_Ref<kv_CoreControl> m_cross;

  // Answers change the player's data between the popups, so these go through a list of their own, from its end.
  std::vector<int> m_claims;
  std::map<int, kv_PendingRequest> m_requests;  // one at a time for each
  InfoPopup m_popup;
};
