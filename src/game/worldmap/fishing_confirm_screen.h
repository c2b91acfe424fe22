#pragma once

#include <array>

#include "game/menu/menu_screen.h"
#include "game/worldmap/spot_page.h"

class UI_WorldmapSpot;
class Worldmap_UI;
class kv_ItemIcon;
class kv_TextLabel;
struct kv_FishInfoType;
struct kv_FishingPlaceInfoType;

// Tells about a fishing place: what bites there, and with which rod and lure the player comes. On the world map it
// offers to begin, during the fishing it is the pause. It asks the server only for the way home.
class FishingConfirm_UI final : public SpotPage_UI, public MenuScreen {
 public:
  // `start` is called once it has closed, if the player has all that fishing takes.
  void SetFishingInfo(int placeCid, std::uint32_t gameEventId, UI_WorldmapSpot* spot, const kv_Call<>& start);
  void onMenu(int) override { SetFishingPauseInfo(); }
  void SetFishingPauseInfo();  // of the present place
  void ClearFishingPlaceInfo();

 private:
  static constexpr int MAX_FISH_COUNT = 6;
  struct Slot {
    kv_Ref<kv_ItemIcon> icon;
    kv_Ref<kv_CoreControl> bossMark;
    const kv_FishInfoType* fish = nullptr;
  };

  void InitializedCall() override;
  void redraw() override;  // the gear: a cast may be answered during the pause

  void show(const kv_FishingPlaceInfoType& place, bool isPause);
  static void showFish(Slot& slot, const kv_FishInfoType* fish);

  void start();
  void offerRepair();
  void leaveFor(void (Worldmap_UI::*trip)());

  kv_Call<> m_start;
  kv_Ref<kv_TextLabel> m_name, m_description;
  std::array<Slot, MAX_FISH_COUNT> m_slots;
};
