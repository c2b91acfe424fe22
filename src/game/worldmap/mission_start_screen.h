#pragma once

#include <array>

#include "game/worldmap/spot_page.h"

class kv_Icon;
class kv_ImageLoadable;
class kv_TextLabel;
class UI_WorldmapSpot;
struct kv_MissionExInfoType;

// Presents a mission before the player sets out: what it costs, and what it has given so far. Its start leads back to
// the world map, which asks for the energy.
class WorldMap_MissionStart_UI final : public SpotPage_UI {
 public:
  void SetMissionInfo(int missionCid, std::uint32_t gameEventId, UI_WorldmapSpot* spot, const kv_Call<int>& start);
  int GetMissionCID() const { return m_MissionCID; }
  void ClearMissionInfo();

  // The slots of its rewards: 0 to 4 for the collection, 5 for having all of that.
  void SetCollectionRewardItem(int slot, int category, std::string_view key);
  void SetCompleteRewardItem(int category, std::string_view key);
  void ClearCollectionReward();
  static std::string Get_RewardItemSlot_CustomId(int slot, std::string_view prefix = "btn");
  static const std::string& Get_MissionType_TextureName(int missionType);

  void Update(double elapsed) override;
  int OnMouseUp(kv_Point point, kv_Mouse& mouse) override;

 private:
  void InitializedCall() override;

  void showMission(const kv_MissionExInfoType& mission);
  void showProgressType(int progressType);
  void showRewards(const kv_MissionExInfoType& mission);
  void setReward(int slot, int category, std::string_view key, bool hasIcon);
  void setCollected(int slot, bool isCollected);
  void showGameEvent(std::uint32_t gameEventId);

  void start();
  void openPreview();

  static constexpr int SLOTS = 6, COMPLETE = 5;
  struct RewardSlot {
    kv_Ref<kv_CoreControl> group;
    int category = 0, cid = 0;
  };

  int m_MissionCID = -1;
  kv_Call<int> m_FuncClickStart;
  std::array<RewardSlot, SLOTS> m_rewards;

  kv_Ref<kv_Icon> m_element;
  kv_Ref<kv_TextLabel> m_name, m_cost, m_description, m_legend, m_progress, m_eventTime;
  kv_Ref<kv_ImageLoadable> m_type, m_eventImage;
  kv_Ref<kv_CoreControl> m_descriptionGroup, m_eventGroup;
};
