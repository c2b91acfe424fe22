/*
 * Draws one recipe of the store's list and opens the first confirmation from its button. setData()
 * fills the tile from a CraftData row, and the tap handlers, bound once, read the recipe anew
 * through recipe(), so they follow the row that the tile holds at the time. Whether it can be made
 * was worked out with the row, and the store asks again before it sends.
 */
#include "game/items/crafting/store_craft_tile.h"

#include "data/constants/const_tids.h"
#include "data/enums/screen_ids.h"
#include "data/tables/items/craft_tables.h"
#include "game/fillers/items/item_icon.h"
#include "game/fillers/requirement_rows.h"
#include "game/items/crafting/recipe_view.h"
#include "game/items/crafting/store_craft_confirm_screen.h"
#include "game/items/crafting/store_craft_screen.h"
#include "game/scenes/panel.h"
#include "ui/text/text_label.h"
#include "ui/ui_mgr.h"

using namespace qd_UIDataSettingHelper;
using T = kv_ConstTIDs;

void StoreCraft_Item_Tile::InitializedCall() {
  onClick("icon_item", [this] {
    if (recipe()) openProductDetails(*this, *recipe());
  });
  onClick("btn_craft", [this] { askToCraft(); });
}

const kv_CraftInfoType* StoreCraft_Item_Tile::recipe() const {
  const auto* const row = dataAs<CraftData>();
  return row ? row->craft : nullptr;
}

void StoreCraft_Item_Tile::setData(kv_ListItem item) {
  kv_TileControl::setData(item);
  const kv_ItemBaseInfoType* const product = recipe() ? productOf(*recipe()) : nullptr;
  // A recipe without a product row disables the tile, and the rest of it is not filled.
  SetEnableUI(this, product != nullptr);
  if (!product) return;
  // The row can't be null here, since the product was found through it.
  const auto& row = *dataAs<CraftData>();
  mark(selected);
  SetEnableUI(&FindCustomId_Safety("group_new"), row.is_new);
  showProduct(*this, FindCustomId_Safety<kv_ItemIcon>("icon_item"), *row.craft);
  showRequirements(*this, *product,
                   {.forClass = T::STORECRAFTITEMTILE_REQUIRE_CLASS,
                    .forGender = T::STORECRAFTITEMTILE_REQUIRE_GENDER,
                    .male = T::STORECRAFTITEMTILE_REQUIRE_GENDER_MALE,
                    .female = T::STORECRAFTITEMTILE_REQUIRE_GENDER_FEMALE});

  constexpr std::uint32_t CAN = 0x8BE72C, CANNOT = 0xEF6565;
  auto& answer = FindCustomId_Safety<kv_TextLabel>("label_is_can");
  colorText(answer, row.is_can ? CAN : CANNOT);
  answer.setText(localText(row.is_can ? T::STORECRAFTITEMTILE_IS_CAN : T::STORECRAFTITEMTILE_IS_CANT));
}

void StoreCraft_Item_Tile::onSelect() {
  MarkedTile::onSelect();
  if (auto* const store = kv_OpenScreen<StoreCraft_UI>(UIFileCID::StoreCraft))
    store->UpdateCartoonBox(Store_UI::CHOICE);
}

void StoreCraft_Item_Tile::askToCraft() {
  if (!wasSelected() || !recipe()) return;
  // The recipe is taken by value as a pointer, so the popup doesn't depend on the row that this
  // tile is given later.
  kv_UIMgr::INST->ckey_active<StoreCraft_Confirm_UI>(
      UIFileCID::StoreCraft_Confirm, this,
      [chosen = recipe()](StoreCraft_Confirm_UI& popup) { popup.setCraftInfo(chosen); });
}
