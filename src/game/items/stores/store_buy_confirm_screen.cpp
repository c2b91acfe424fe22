/*
 * Fills the purchase question and, once the player agrees, passes the goods on to
 * StoreBuy_UI::Buy. The opener calls setGoodsInfo, which stores the goods, draws icon and count,
 * and ends with showPrice. Since showPrice reads m_goods unchecked, it may run only after goods
 * have been set.
 */
#include "game/items/stores/store_buy_confirm_screen.h"

#include "data/tables/characters/fellow_tables.h"
#include "game/fillers/items/item_icon.h"
#include "game/fillers/store_price.h"
#include "game/items/stores/store_buy_screen.h"
#include "game/items/stores/store_goods.h"
#include "game/scenes/icon_defs.h"
#include "game/scenes/panel.h"
#include "ui/text/text_label.h"

void StoreBuy_Confirm_UI::InitializedCall() {
  StoreQuestion::InitializedCall();
  onClick("icon_item", [this] {
    if (m_goods) SoldThing(*m_goods).openDetails(this);
  });
}

void StoreBuy_Confirm_UI::setGoodsInfo(const kv_StoreGoodsInfoType* goods) {
  m_goods = goods;
  if (!goods) return;
  const SoldThing sold(*goods);
  auto& icon = FindCustomId_Safety<kv_ItemIcon>("icon_item");
  sold.show(icon);
  if (sold.fellow) icon.SetVisibleStackNum(false);
  Set_UILabelText("label_stack", std::to_string(sold.count));

  // -1 means no mark; it hides icon_specific for items and for fellows without a teaching icon.
  const int mark = sold.fellow ? teachingIcon(sold.fellow->m_eFellowSpecificType) : -1;
  const qd_UIDataSettingHelper::Panel panel = this;
  panel.show("icon_specific", mark >= 0);
  panel.icon("icon_specific", IconType::ETC_64, mark);
  showPrice();
}

void StoreBuy_Confirm_UI::showPrice() {
  const kv_StoreGoodsSellType& price = m_goods->m_Sell_Type;
  // Only a price in items uses the trade captions. Fellow points keep the buy title and
  // description but show label_point_trade.
  const bool isTrade = price.m_eSell_Type == StoreSellType::Item;
  for (const char* const part : {"group_title_", "label_desc_"}) {
    Set_UIControlVisible(std::string(part) + "buy", !isTrade);
    Set_UIControlVisible(std::string(part) + "trade", isTrade);
  }
  Set_UIControlVisible("label_resource_buy", price.m_eSell_Type == StoreSellType::Brem);
  Set_UIControlVisible("label_resource_trade", isTrade);
  Set_UIControlVisible("label_point_trade", price.m_eSell_Type == StoreSellType::FellowPoint);
  StorePrice::showIcon(price, FindCustomId_Safety<kv_Icon>("icon_cost"));
  StorePrice::showCost(price, FindCustomId_Safety<kv_TextLabel>("label_cost"));
}

void StoreBuy_Confirm_UI::confirm() {
  // Closes first, because Buy may open a popup of its own.
  close();
  if (m_goods) StoreBuy_UI::Buy(*m_goods);
}
