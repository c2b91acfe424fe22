#pragma once

#include <array>

#include "game/fillers/mission_reward.h"
#include "game/results/pages/result_pages.h"
#include "game/results/time_attack_explanation.h"
#include "ui/popups/dialog_closer.h"
#include "ui/screens/screen_part.h"

class kv_ItemIcon;
class kv_ListControl;

// The last page: what was found, in three lines of which the player may buy two, and the prize of the time attack. Its
// button shows the reward for a full collection, if there is one, and then leads out of the mission.
class MissionRewardResult_Item final : public ItemResultPage {
 public:
  enum : int { NORMAL_SLOTLINE_01, NORMAL_SLOTLINE_02, NORMAL_SLOTLINE_03, NORMAL_SLOTLINE_MAX };
  static constexpr std::size_t ITEMCOUNT_IN_SLOTLINE = 4;

  void dispose() override;

  void RecvMissionRewardItem(int missionCid, int timeAttackGrade, int timeAttackSeconds, const MissionRewardSlots& base,
                             const MissionRewardSlots& line2, const MissionRewardSlots& line3,
                             bool testDrive = false) override;
  void RecvUnlockReward(int errorCode, int slotGroup, const CMissionRewardSlotData* completeReward) override;
  void CheckContinueMission(int memberCount) override;
  void SetBlackScreen() override;
  void DeActiveExplan();  // asked by the explanation's button

  static void ShowItemDetailDescWnd(bool show, kv_CoreControl* target = nullptr, int itemCid = 0);
  kv_CoreControl* InformationUISearcher(std::string_view name) const override;  // "Popup_Confirm": buys the line

  int OnMouseDown(kv_Point point, kv_Mouse& mouse) override;

 protected:
  void InitializedCall() override;
  void DeActivatingCall() override;
  void onConfirm() override;

 private:
  struct Line {
    kv_Ref<kv_ListControl> list;
    MissionRewardSlots slots;                    // of its rows, in their order
    kv_Ref<kv_CoreControl> group, button, lock;  // of those that can be bought
  };

  void bindLine(int number);
  void bindPurchase(int number);
  void clear();
  void fillLine(int number, const MissionRewardSlots& slots);
  void showTimeAttack(const CMissionRewardSlotData& slot, int grade, int seconds);

  // Buying a line. The servers call lines 2 and 3 the slot groups 1 and 2, which are also their numbers here.
  void askToUnlock(int slotGroup);
  void requestUnlock(int slotGroup);
  void allowUnlock(int slotGroup);
  void openLine(int slotGroup);

  void openExplanation();
  bool openCompleteReward();
  void leave();

  std::array<Line, NORMAL_SLOTLINE_MAX> m_lines;
  std::array<kv_Ref<kv_CoreControl>, 3> m_vecTimeAtkStar;
  kv_Ref<kv_TextLabel> m_label_timeatk_time;
  kv_Ref<kv_ItemIcon> m_itemicon_timeatk_rwd;
  MissionReward m_pTimeAtkReward, m_pCompleteReward;
  kv_Weak<MissionTimeAttackExplan> m_tmatkExplan;
  kv_DialogCloser m_popup, m_uiCompleteRewardPop;
  int m_cidMission = 0;
  bool m_bTestDrive = false;
  const kv_Ref<kv_RequestLock> m_lock = kv_Make<kv_RequestLock>(*this);
};
