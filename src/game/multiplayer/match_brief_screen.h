#pragma once

#include <array>
#include <string>

#include "ui/screens/popup_ui.h"

class kv_BitmapButton;
class kv_CoreControl;
class kv_ImageLoadable;
struct CGameEventData;
struct kv_MissionExInfoType;

// Presents a mission for several players, and what it has given so far. Its two ways on, with friends or with whoever
// the server finds, lead back to the list, which closes it.
class MultiMissionBrief_UI final : public Popup_UI {
 public:
  MultiMissionBrief_UI();

  void SetMissionInfo(const kv_MissionExInfoType& mission, const CGameEventData* event);  // null without one

  // The slots of its rewards: 0 to 4 for the collection, 5 for having all of that.
  static std::string Get_RewardItemSlot_CustomId(int slot) { return "btn_reward_" + slotName(slot); }
  void SetCollectionRewardItem(int slot, int category, std::string_view key);
  void SetCompleteRewardItem(int category, std::string_view key);
  void ClearCollectionReward();
  static const std::string& Get_MissionType_TextureName(int missionType);

  bool wantsAnswer() const override { return false; }  // the chat's button lies over it
  void Update(double elapsed) override;

 private:
  static constexpr int SLOTS = 6, COMPLETE = 5;
  struct RewardSlot {
    kv_Ref<kv_BitmapButton> button;
    int category = 0, cid = 0;
  };

  void InitializedCall() override;
  void ActivatingCall() override;
  void DeActivatingCall() override;

  static std::string slotName(int slot);
  void showRewards(const kv_MissionExInfoType& mission);
  void setReward(int slot, int category, std::string_view key);
  void setCollected(int slot, bool isCollected);
  void showEvent(const CGameEventData* event);

  void leave();
  void invite();
  void match();
  void openPreview();

  const kv_MissionExInfoType* m_mission = nullptr;
  std::array<RewardSlot, SLOTS> m_rewards;
  kv_Ref<kv_CoreControl> m_description;
  kv_Ref<kv_ImageLoadable> m_eventImage;
  bool m_hidesMissionsButton = false;
};
