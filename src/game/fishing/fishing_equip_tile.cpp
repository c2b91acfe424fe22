/*
 * Fills one row of the rod and lure list and passes a tap on it to the popup, which it finds
 * through the open fishing page because the tile holds no pointer to it.
 */
#include "game/fishing/fishing_equip_tile.h"

#include "data/enums/screen_ids.h"
#include "data/tables/items/item_tables.h"
#include "game/fillers/items/item_fillers.h"
#include "game/fishing/fishing_equip_popup.h"
#include "game/fishing/fishing_main_screen.h"
#include "game/items/costumes/costume_tile.h"
#include "player/status_model.h"
#include "player/user_db.h"
#include "ui/ui_mgr.h"

void kv_TileFishingEquip::setData(kv_ListItem item) {
  kv_TileControl::setData(item);
  const auto* const row = dataAs<db_CostumeEquip>();
  qd_UIDataSettingHelper::SetEnableUI(this, row != nullptr);
  if (!row) return;
  qd_UIDataSettingHelper::SetItemDetailDefaultInfo(this, row->item->itemCID(), row->itemUID());
  const bool isUsable = kv_UserDB::UserStatusModel().FishingLevel() >= row->itemInfo()->m_nRequire_FishingLevel;
  // Both branches set the colour, so a tile that is given another row does not keep the grey of
  // the last one.
  if (isUsable) LocalColor().Identity();
  else LocalColor().setGrayScale(0.3);
}

void kv_TileFishingEquip::onSelect() {
  MarkedTile::onSelect();
  const kv_Ref row(dataAs<db_CostumeEquip>());
  const auto* const page = kv_OpenScreen<FishingMain_UI>(UIFileCID::FishingMain);
  // The page may be closed or without its popup, and then the tap only marks the tile.
  if (row && page && page->EquipUI()) page->EquipUI()->UpdateSelectItem(*row->item);
}
