/*
 * Draws one row of a store's goods and starts its purchase. setData resolves the row into a
 * SoldThing, fills the item or the fellow side of the tile, and then the price. A tap on the tile
 * selects it and tells the store; the buy button works on a selected tile only and opens the
 * confirm popup with the goods. The actual buying happens there, not in the tile.
 */
#include "game/items/stores/store_buy_tile.h"

#include <fmt/format.h>

#include "data/constants/const_tids.h"
#include "data/data_factory.h"
#include "data/enums/screen_ids.h"
#include "data/tables/characters/class_tables.h"
#include "data/tables/characters/fellow_tables.h"
#include "data/tables/items/item_tables.h"
#include "data/tables/world/fishing_tables.h"
#include "game/fillers/items/item_detail_view_helper.h"
#include "game/fillers/items/item_icon.h"
#include "game/fillers/requirement_rows.h"
#include "game/fillers/skills/skill_panels.h"
#include "game/fillers/store_price.h"
#include "game/items/stores/store_buy_confirm_screen.h"
#include "game/items/stores/store_buy_screen.h"
#include "game/items/stores/store_goods.h"
#include "rules/fishing_helper.h"
#include "ui/controls/icon.h"
#include "ui/text/text_label.h"
#include "ui/ui_mgr.h"

using namespace qd_UIDataSettingHelper;
using T = kv_ConstTIDs;

namespace {

// Null unless the price is paid in a fish.
const kv_ItemBaseInfoType* tradedFish(const kv_StoreGoodsSellType& price) {
  // A target is looked up only for item prices; in other currencies m_cidSell_Target is not read
  // as an item's id.
  const auto* const item =
      price.m_eSell_Type == StoreSellType::Item ? kv_DataFactory::ItemBaseInfo().Get(price.m_cidSell_Target) : nullptr;
  return item && item->m_eItem_Category == ItemCategoryType::Fish ? item : nullptr;
}

}  // namespace

void StoreBuy_Item_Tile::InitializedCall() {
  bind("icon_cost", m_costIcon);
  bind("label_cost", m_cost);
  onClick("icon_item", [this] {
    if (goods()) SoldThing(*goods()).openDetails(this);
  });
  onClick("btn_cost", [this] { showPriceDetails(); });
  onClick("btn_buy", [this] { buy(); });
}

// Null when the tile holds no row or the row holds no goods; callers check for it before they use
// the result.
const kv_StoreGoodsInfoType* StoreBuy_Item_Tile::goods() const {
  const auto* const row = dataAs<StoreGoodsData>();
  return row ? row->goods : nullptr;
}

void StoreBuy_Item_Tile::setData(kv_ListItem item) {
  kv_TileControl::setData(item);
  // An empty row is disabled and left at that; its old contents are not redrawn.
  SetEnableUI(this, goods() != nullptr);
  if (!goods()) return;
  mark(selected);
  const SoldThing sold(*goods());
  sold.show(FindCustomId_Safety<kv_ItemIcon>("icon_item"));
  Set_UILabelText("label_name", sold.name());
  if (sold.fellow) fillFellow(sold);
  else fillItem(sold);
  fillCost(*goods());
}

// --- What is sold ---

void StoreBuy_Item_Tile::fillItem(const SoldThing& sold) {
  // A tile can be filled again with another kind of goods, so fillItem and fillFellow each hide
  // what the other shows. Grade 0 hides both metals.
  showGrade(0);
  Set_UIControlVisible("skin_roleicon", false);
  Set_UIControlVisible("label_level", true);
  // Level 0 stands for no requirement and leaves the label empty, also when the item's row wasn't
  // found.
  const int level = sold.item ? sold.item->m_nRequire_BaseLevel : 0;
  Set_UILabelText("label_level", level > 0 ? localText(T::STOREBUYITEMTILE_REQUIRE_LEVEL) + std::to_string(level) : "");
  if (!sold.item) return hideRequirements(*this);
  showRequirements(*this, *sold.item,
                   {.forClass = T::STOREBUYITEMTILE_REQUIRE_CLASS,
                    .forGender = T::STOREBUYITEMTILE_REQUIRE_GENDER,
                    .male = T::STOREBUYITEMTILE_REQUIRE_MALE,
                    .female = T::STOREBUYITEMTILE_REQUIRE_FEMALE});
}

void StoreBuy_Item_Tile::fillFellow(const SoldThing& sold) {
  showGrade(sold.fellow->m_eFellow_Rarity);
  Set_UIControlVisible("skin_roleicon", true);
  Set_UIControlVisible("label_level", false);
  hideRequirements(*this);
  qd_UIDataSettingHelper_Tab::SetStat_RoleIcons(this,
                                                kv_DataFactory::Class().Get(sold.fellow->m_cidFellow_Basic_Class));
}

// The upper five rarities count from 1 again, in gold.
void StoreBuy_Item_Tile::showGrade(int rarity) {
  constexpr int GRADES = 5;
  // The integer division is 0 up to rarity 5 and 1 from 6 to 11, so 5 stays 5, 6 becomes 1 and 10
  // becomes 5. The formula suits rarities up to 10; 11 would show as 6.
  const std::string number = std::to_string(rarity - GRADES * (rarity / (GRADES + 1)));
  for (const bool isGold : {true, false}) {
    const std::string metal = isGold ? "gold" : "silver";
    // At most one metal is shown: rarity 3 gives silver 3, rarity 8 gives gold 3. The hidden label
    // gets the number too.
    const bool isShown = rarity > 0 && isGold == (rarity > GRADES);
    Set_UIControlVisible("img_grade_" + metal, isShown);
    Set_UIControlVisible("label_grade_" + metal, isShown);
    Set_UILabelText("label_grade_" + metal, number);
  }
}

// --- What it costs ---

void StoreBuy_Item_Tile::fillCost(const kv_StoreGoodsInfoType& goods) {
  const kv_StoreGoodsSellType& price = goods.m_Sell_Type;
  StorePrice::showIcon(price, *m_costIcon);
  StorePrice::showCost(price, *m_cost);
  // Replaces the text that showCost has just set, so it must come after it. With 3 owned and a
  // price of 10 it reads "3/10".
  if (price.m_eSell_Type == StoreSellType::Item)
    m_cost->setText(fmt::format("{}/{}", StorePrice::balance(price), price.m_nSell_Value));

  const auto* const item = tradedFish(price);
  const auto* const fish =
      item ? kv_DataFactory::FishInfo().Get(kv_FishingHelper::ConvItemCidToFishCid(item->m_cidKey)) : nullptr;
  // A fish price hides the usual cost icon, and img_fish takes its place if the fish has a row in
  // FishInfo.
  m_costIcon->setVisible(!item);
  Set_UIControlVisible("img_fish", fish);
  if (fish) Set_UIImageLoadable_ImagePath("img_fish", fish->m_Icon.m_Instant_Image);
}

void StoreBuy_Item_Tile::showPriceDetails() {
  // Prices that aren't items usually find no row under their target, and the button then does
  // nothing.
  const int cid = goods() ? int(goods()->m_Sell_Type.m_cidSell_Target) : 0;
  if (kv_DataFactory::ItemBaseInfo().Get(cid)) ItemDetailViewHelper::Show(this, cid);
}

// --- The choice ---

void StoreBuy_Item_Tile::onSelect() {
  MarkedTile::onSelect();
  // Null when the StoreBuy screen isn't open; the tile is then marked without a cartoon.
  if (auto* const store = kv_OpenScreen<StoreBuy_UI>(UIFileCID::StoreBuy)) store->UpdateCartoonBox(Store_UI::CHOICE);
}

void StoreBuy_Item_Tile::buy() {
  if (!wasSelected() || !goods() || !SoldThing(*goods()).exists()) return;
  // The goods pointer is captured by value, so the popup gets the goods chosen at the tap even if
  // the tile is refilled meanwhile.
  kv_UIMgr::INST->ckey_active<StoreBuy_Confirm_UI>(
      UIFileCID::StoreBuy_Confirm, this,
      [chosen = goods()](StoreBuy_Confirm_UI& popup) { popup.setGoodsInfo(chosen); });
}
