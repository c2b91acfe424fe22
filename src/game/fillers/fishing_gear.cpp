/*
 * Finds the rod and the lure that the player has chosen, checks that they can be used, and shows
 * them on a screen. Both are looked up in the player's data at each call and nothing is kept, so a
 * change of gear shows with the next showFishingGear. That function empties both blocks before it
 * fills them.
 */
#include "game/fillers/fishing_gear.h"

#include "data/constants/const_tids.h"
#include "data/data_factory.h"
#include "data/tables/items/item_tables.h"
#include "game/fillers/fishing_fillers.h"
#include "game/fillers/items/item_detail_view_helper.h"
#include "game/fillers/items/item_fillers.h"
#include "game/fillers/items/item_icon.h"
#include "game/scenes/popup_helper.h"
#include "player/items/equip_model.h"
#include "player/items/item_model.h"
#include "player/status_model.h"
#include "player/user_db.h"
#include "rules/fishing_helper.h"

using namespace qd_UIDataSettingHelper;

namespace {

// The ids without their endings, which the panel adds. The list covers rod and lure together,
// though a block may have only some of them. Descriptive texts become blank and values a hyphen.
void clear(const Panel& block) {
  if (auto* const icon = block.find<kv_ItemIcon>("icon_item")) icon->Set_ItemType(nullptr, 0);
  for (const char* const text : {"label_name", "label_desc", "label_lv", "label_special_effect"}) block.text(text, "");
  for (const char* const value : {"label_grade_num", "label_power", "label_casting", "label_tension",
                                  "label_toughness_num", "label_type", "label_preference", "label_count"})
    block.text(value, localText(kv_ConstTIDs::UIDATASETTINGHELPER_HYPHEN));
}

}  // namespace

kv_EquipItemBase* wornRod() {
  return kv_UserDB::EquipModel().GetEquipItemFishingRod(kv_UserDB::UserStatusModel().UID());
}

const kv_ItemBaseInfoType* chosenLure() {
  // The player's status holds a lure id, while bag and item tables go by item id, hence the
  // conversion.
  const int lure = kv_UserDB::UserStatusModel().FishingLureCID();
  return kv_DataFactory::ItemBaseInfo().Get(kv_FishingHelper::ConvLureCidToItemCid(lure));
}

bool checkTackle() {
  const auto* const lure = chosenLure();
  // The lure stays chosen when the last one is used up, so its count is asked too. The null test
  // must come before the row is read.
  if (wornRod() && lure && kv_UserDB::ItemModel().GetItemStackCount(lure->m_cidKey) > 0) return true;
  PopupHelper::OpenPopupStype1InputTextTID(0, kv_ConstTIDs::FISHING_CONFIRM_MISSING_ROD_OR_LURE, false,
                                           kv_ConstTIDs::FISHING_CONFIRM_MISSING_ROD_OR_LURE_CLOSE);
  return false;
}

// Without a rod this passes null, which Show ignores.
void showRodDetails() { ItemDetailViewHelper::Show(wornRod()); }

void showLureDetails() {
  if (const auto* const lure = chosenLure()) ItemDetailViewHelper::Show(nullptr, lure->m_cidKey);
}

void bindFishingGear(kv_CoreLayerUI& screen) {
  // The handlers look up the item when tapped, so they need no new binding after a change of gear.
  screen.onClick("icon_item_rod", showRodDetails);
  screen.onClick("icon_item_lure", showLureDetails);
}

void showFishingGear(kv_CoreLayerUI& screen) {
  const Panel rodBlock(&screen, "", "_rod"), lureBlock(&screen, "", "_lure");
  // This must come first: the fillers below are skipped without an item, and the old one would
  // stay on the screen.
  clear(rodBlock), clear(lureBlock);
  if (const auto* const rod = wornRod()) {
    SetItemDetailDefaultInfo(rodBlock, rod->itemCID(), rod->itemUID());
    SetItemFishRodEffectInfo(rodBlock, rod->itemCID(), rod->itemUID());
  }
  if (const auto* const lure = chosenLure()) {
    SetItemDetailDefaultInfo(lureBlock, lure->m_cidKey);
    SetItemFishLureEffectInfo(lureBlock, lure->m_cidKey);
  }
}
