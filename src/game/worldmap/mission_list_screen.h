#pragma once

#include "game/worldmap/mission_tile.h"
#include "ui/lists/list_collection.h"

class kv_ImageLoadable;
class kv_ListControl;
class kv_TextLabel;
class UI_WorldmapSpot;
struct kv_FishingPlaceInfoType;
struct kv_WorldmapSpotInfoType;

// What a spot of the world map offers: its missions, its fishing place, and on the notice board the banner of an event.
// The map opens it beside the spot, and hears what the player picks.
class WorldMap_Mission_UI_2 final : public kv_CoreLayerUI {
 public:
  using Picked = kv_Call<int, std::uint32_t>;  // its id, and that of its game event or 0

  WorldMap_Mission_UI_2();
  void dispose() override;

  void ActiveLinkedMission(UI_WorldmapSpot& spot, const Picked& mission, const kv_Call<>& cancel,
                           const Picked& fishing);
  void SetTitlePos(int x, int y) { m_title->MoveTo(x, y); }
  kv_CoreControl* GetTitleComponent() const { return m_title.get(); }

  kv_ListControl* GetMissionBtn() const { return m_list.get(); }
  kv_CoreControl* GetMissionWith_MissionCID(std::string_view missionName) const;  // its row; null while it has none
  kv_CoreControl* InformationUISearcher(std::string_view name) const override {
    return GetMissionWith_MissionCID(name);
  }

  void OnDetailFishingPlace();
  void OnClickFishingPlace();

  int OnMouseDown(kv_Point point, kv_Mouse& mouse) override;
  int OnMouseUp(kv_Point point, kv_Mouse& mouse) override;

 private:
  void InitializedCall() override;
  void ActivedCall() override;
  void DeActivatingCall() override;
  void redraw() override { showBanner(); }

  void fillMissions(const kv_WorldmapSpotInfoType& spot);
  void scrollToNextMission();
  void showFishingPlace(const kv_WorldmapSpotInfoType& spot);
  void playBackground(bool isLegendSpot);
  void showBanner();

  void pickMission();
  void openBannerMission();
  void explainLock() const;
  void cancel();
  bool isOnMissions(kv_Point point, bool orBetween) const;

  kv_Ref<kv_CoreControl> m_title, m_fishing, m_fishButton, m_fishNew;
  kv_Ref<kv_TextLabel> m_name, m_stage, m_note;
  kv_Ref<kv_ListControl> m_list;
  kv_Ref<kv_CoreControl> m_background;
  kv_Ref<kv_ImageLoadable> m_banner;

  kv_Ref<kv_ListOf<kv_TileMissionData>> m_ListMissionData = kv_Make<kv_ListOf<kv_TileMissionData>>();
  kv_Weak<UI_WorldmapSpot> m_linkedSpot;  // none while it is closed
  const kv_FishingPlaceInfoType* m_place = nullptr;
  std::uint32_t m_nFishingEventDBID = 0;
  Picked m_onMission, m_onFishing;
  kv_Call<> m_onCancel;
  bool m_wasTilePressed = false;  // a drag may follow, whose end does not close the list
  int m_nBGEffect = 0;
};
