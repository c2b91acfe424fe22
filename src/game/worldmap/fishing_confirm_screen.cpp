/*
 * Fills one page about a fishing place and carries out what its buttons ask. SetFishingInfo shows
 * a place by its id and keeps the call that begins the fishing, while SetFishingPauseInfo shows
 * the present place and keeps none. Both drop the earlier call first and then go through show,
 * which sets the texts, the buttons, the fish slots and the gear. Beginning needs the tackle check
 * and then a rod that is not blunt.
 */
#include "game/worldmap/fishing_confirm_screen.h"

#include "data/constants/const_tids.h"
#include "data/data_factory.h"
#include "data/enums/screen_ids.h"
#include "data/tables/items/item_tables.h"
#include "data/tables/world/fishing_tables.h"
#include "game/fillers/fishing_gear.h"
#include "game/fillers/items/item_detail_view_helper.h"
#include "game/fillers/items/item_icon.h"
#include "game/items/worn_items.h"
#include "game/places/mission_requests.h"
#include "game/scenes/panel.h"
#include "game/scenes/popup_helper.h"
#include "game/worldmap/fishing_places.h"
#include "game/worldmap/worldmap_screen.h"
#include "player/pastimes/fishing_model.h"
#include "player/user_db.h"
#include "rules/fishing_helper.h"
#include "ui/popups/dialog_closer.h"
#include "ui/text/text_label.h"
#include "ui/ui_mgr.h"

using namespace qd_UIDataSettingHelper;
using T = kv_ConstTIDs;

void FishingConfirm_UI::InitializedCall() {
  SpotPage_UI::InitializedCall();
  bind("txt_mission_name", m_name);
  bind("txt_mission_desc", m_description);
  bindFishingGear(*this);
  for (int place = 0; place < MAX_FISH_COUNT; ++place) {
    Slot& slot = m_slots[std::size_t(place)];
    const std::string number = std::to_string(place), icon = "itemicon_reward_" + number;
    bind(icon, slot.icon);
    bind("label_reward_" + number + "_boss", slot.bossMark);
    // The handler refers to the slot, not to its fish, so a tap opens whatever showFish put there
    // last.
    onClick(icon, [&slot] {
      if (slot.fish) ItemDetailViewHelper::Show(nullptr, kv_FishingHelper::ConvFishCidToItemCid(slot.fish->m_cidKey));
    });
  }
  onClick("btn_start", [this] { start(); });
  onClick("btn_equip", [this] { leaveFor(&Worldmap_UI::MoveToFishingEquip); });
  onClick("btn_fish_list", [this] { leaveFor(&Worldmap_UI::MoveToFishingBook); });
  onClick("btn_help", [] {
    PopupHelper::OpenPopupStype1InputTextTID(0, T::FISHING_CONFIRM_HELP, false, T::FISHING_CONFIRM_HELP_OK);
  });
  onClick("btn_stop_fishing", [this] { close(), kv_MissionHelper::Send_GotoHometown(); });
  for (const char* const id : {"btn_exit", "btn_resume"}) onClick(id, [this] { leave(); });
}

void FishingConfirm_UI::redraw() { showFishingGear(*this); }

// --- The place ---

void FishingConfirm_UI::ClearFishingPlaceInfo() { m_start = nullptr; }

// A place without a row shows nothing, and nothing begins there.
void FishingConfirm_UI::SetFishingInfo(int placeCid, std::uint32_t, UI_WorldmapSpot*, const kv_Call<>& start) {
  // Dropped before the lookup, so that an unknown id cannot leave the call of the place shown
  // before.
  ClearFishingPlaceInfo();
  const auto* const place = kv_DataFactory::FishingPlaceInfo().Get(placeCid);
  if (place) m_start = start;
  show(place ? *place : kv_FishingPlaceInfoType{}, false);
}

void FishingConfirm_UI::SetFishingPauseInfo() {
  ClearFishingPlaceInfo();
  show(kv_FishingHelper::GetNowFishingPlaceInfo(), true);
}

void FishingConfirm_UI::show(const kv_FishingPlaceInfoType& place, bool isPause) {
  m_name->setText(localText(place.m_Desc.m_nName_TID));
  m_description->setText(localText(place.m_Desc.m_nDesc_TID));
  // The two groups are switched against each other: the world map's buttons go off when the
  // pause's go on.
  for (const char* const id : {"btn_fish_list", "group_btn_worldmap"}) SetEnableUI(FindCustomId(id), !isPause);
  SetEnableUI(FindCustomId("group_btn_ingame"), isPause);

  const auto* const spawn = kv_UserDB::FishingModel().GetFishSpawnInfo(place.m_cidKey);
  // Runs over the slots, not the fish, so that what an earlier place left is wiped. With 4 fish,
  // slots 4 and 5 get null and take no taps; a seventh fish would not be shown.
  for (std::size_t i = 0; i < m_slots.size(); ++i) {
    const bool hasEntry = spawn && i < spawn->m_vecFish.size();
    showFish(m_slots[i], hasEntry ? kv_FishingHelper::fishOf(spawn->m_vecFish[i]) : nullptr);
    m_slots[i].icon->SetInputEnable(hasEntry);
  }
  showFishingGear(*this);
}

// Darker until the player has caught one.
void FishingConfirm_UI::showFish(Slot& slot, const kv_FishInfoType* fish) {
  constexpr double UNCAUGHT = 0.7;
  slot.fish = fish;
  slot.bossMark->setVisible(fish && fish->m_eFishGradeType == FishGradeType::Boss);
  // Emptied before the early return, else a slot without a fish would keep the last picture.
  slot.icon->Set_ItemType(nullptr, 0);
  if (!fish) return;
  // The picture comes from the fish's own row, the grade from the item it converts to. Without an
  // item row the icon stays empty.
  if (const auto* const item =
          kv_DataFactory::ItemBaseInfo().Get(kv_FishingHelper::ConvFishCidToItemCid(fish->m_cidKey))) {
    slot.icon->setCategory(kv_IconCategoryName(fish->m_Icon.m_eType));
    slot.icon->setIndex(fish->m_Icon.m_nIndex);
    slot.icon->grade = item->m_eItem_Grade;
  }
  const double light = kv_UserDB::FishingModel().GetFishData(fish->m_cidKey) ? 1 : UNCAUGHT;
  slot.icon->setLocalColor(kv_ColorMatrix::tint(light, light, light, 1));
}

// --- What the player does ---

void FishingConfirm_UI::start() {
  // The order decides what the player hears: the tackle is checked first, and only then does a
  // blunt rod lead to the offer of a repair.
  if (!checkTackle()) return;
  if (wearsBluntItem(ItemCategoryType::Fishing_Rod)) return offerRepair();
  // Copied because closing may change what this page holds. The local name also hides the method,
  // so the last line runs the copy and does not call itself.
  const kv_Call<> start = m_start;
  close();
  start();
}

void FishingConfirm_UI::offerRepair() {
  kv_DialogCloser::ask(localText(T::FISHING_CONFIRM_ROD_REPARE), localText(T::FISHING_CONFIRM_ROD_REPARE_CONFIRM),
                       {this, [this] { leaveFor(&Worldmap_UI::MoveToFishingRepare); }},
                       localText(T::FISHING_CONFIRM_ROD_REPARE_CLOSE));
}

// Takes the trip as a pointer to a method, so that the gear, the book and the repair share one
// order: close this page, then wake the map and send it on. If the map does not wake, the page is
// closed all the same.
void FishingConfirm_UI::leaveFor(void (Worldmap_UI::*trip)()) {
  close();
  if (auto* const map = kv_WakeScreen<Worldmap_UI>(UIFileCID::Worldmap)) (map->*trip)();
}
