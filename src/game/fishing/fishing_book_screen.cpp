/*
 * Fills the two lists of the fish book whenever the screen is activated: the spots first, then the
 * fish of the first spot. After that a tap on a spot tile calls SetFishList with its place, which
 * replaces only the fish. The counter covers the fish of all spots, not just of the selected one.
 */
#include "game/fishing/fishing_book_screen.h"

#include <algorithm>
#include <set>

#include "data/data_factory.h"
#include "data/tables/world/fishing_tables.h"
#include "data/tables/world/worldmap_tables.h"
#include "game/fishing/fishing_book_tiles.h"
#include "game/menu/back_home.h"
#include "game/menu/navi_manager.h"
#include "game/menu/navi_node_ids.h"
#include "player/pastimes/fishing_model.h"
#include "player/user_db.h"
#include "rules/fishing_helper.h"
#include "ui/lists/list_control.h"

namespace {

// A spot has water when its linked place id is above 0. The rows point into the table instead of
// copying it, and sorting by key makes their order independent of the table's own.
std::vector<db_FishingSpot> spotsWithWater() {
  std::vector<db_FishingSpot> spots;
  for (const kv_WorldmapSpotInfoType& spot : kv_DataFactory::WorldmapSpotInfo())
    if (spot.m_Linked_FishingPlace.m_cidFishingPlace > 0) spots.push_back({&spot});
  std::ranges::sort(spots, {}, [](const db_FishingSpot& row) { return int(row.m_FishingSpot->m_cidKey); });
  return spots;
}

// Empty when the place has no spawn info. Entries that resolve to no fish are dropped, as they are
// in the count on the spot's tile.
std::vector<const kv_FishInfoType*> fishAt(int placeCid) {
  std::vector<const kv_FishInfoType*> fish;
  if (const auto* const spawn = kv_UserDB::FishingModel().GetFishSpawnInfo(placeCid))
    for (const kv_FishType& entry : spawn->m_vecFish)
      if (const auto* const kind = kv_FishingHelper::fishOf(entry)) fish.push_back(kind);
  return fish;
}

}  // namespace

FishingBook_UI::FishingBook_UI() { SetBackKey(kv_BackKey_BackHome::INST()); }

void FishingBook_UI::InitializedCall() {
  SetFullScreen(true);
  isPatternBG = true;
  bind("list_fishing_spot", m_spots);
  bind("list_fish", m_fish);
  m_spots->setItemRendererClass<kv_TileFishingSpot>();
  m_fish->setItemRendererClass<kv_TileFishingFish>();
}

void FishingBook_UI::ActivatingCall() {
  kv_CoreLayerUI::ActivatingCall();
  NaviManager::INSTANCE().ActiveNode(NaviNodeId::FISHING_BAR);
  const std::vector<db_FishingSpot> spots = spotsWithWater();
  m_spots->DataProvider().Set(spots);
  m_spots->setSelectedIndex(0);
  SetFishList(spots.empty() ? 0 : spots.front().placeCid());

  std::set<const kv_FishInfoType*> kinds;  // some swim in several waters
  for (const db_FishingSpot& spot : spots)
    for (const kv_FishInfoType* const fish : fishAt(spot.placeCid())) kinds.insert(fish);
  const int caught = kv_UserDB::FishingModel().GetFishTypeCatchCount();
  // If one spot has fish A and B and another B and C, the set holds three kinds, so two caught
  // kinds read 2/3.
  Set_UILabelText("label_fish_type_count", std::to_string(caught) + '/' + std::to_string(kinds.size()));
}

// Builds the rows anew each time, and db_Fish reads its marks at that moment. Marks that the
// player has already seen are thus gone when a place is chosen again.
void FishingBook_UI::SetFishList(int fishingPlaceCid) {
  std::vector<db_Fish> rows;
  for (const kv_FishInfoType* const fish : fishAt(fishingPlaceCid)) rows.emplace_back(*fish);
  m_fish->DataProvider().Set(rows);
  // The position reached in the former place's list means nothing for this one.
  m_fish->scrollToIndex(0);
}
