/*
 * Measures a store's price against what the player holds, and draws it as an icon and a coloured
 * number. Both the test and the colour rest on balance, which reads the player's models at the
 * moment of the call. A label therefore has to be written again after the balance changes.
 */
#include "game/fillers/store_price.h"

#include "data/constants/const_vars.h"
#include "data/data_factory.h"
#include "data/tables/items/item_tables.h"
#include "player/items/item_model.h"
#include "player/status_model.h"
#include "player/user_db.h"
#include "ui/controls/icon.h"
#include "ui/text/text_label.h"

int StorePrice::balance(const kv_StoreGoodsSellType& price) {
  const auto& player = kv_UserDB::UserStatusModel();
  switch (price.m_eSell_Type) {
    case StoreSellType::Brem:
      return player.Brem();
    case StoreSellType::Cash:
      return player.Cash();
    case StoreSellType::Item:
      return kv_UserDB::ItemModel().GetItemStackCount(price.m_cidSell_Target);
    case StoreSellType::FellowPoint:
      return player.FellowPoint();
    default:
      return price.m_nSell_Value;  // whatever is paid otherwise counts as covered
  }
}

// An exact balance is enough: a price of 300 is covered by 300. In an item without a row, even a
// price of 0 is not.
bool StorePrice::isCovered(const kv_StoreGoodsSellType& price) {
  const bool isPayable =
      price.m_eSell_Type != StoreSellType::Item || kv_DataFactory::ItemBaseInfo().Get(price.m_cidSell_Target);
  return isPayable && price.m_nSell_Value <= balance(price);
}

void StorePrice::showIcon(const kv_StoreGoodsSellType& price, kv_Icon& icon) {
  constexpr int FELLOW_POINTS = 86;
  const auto show = [&](IconType category, int index) { icon.SetCategory(category), icon.index = index; };
  const auto* const item = kv_DataFactory::ItemBaseInfo().Get(price.m_cidSell_Target);
  // A price has one type, so at most one of these lines runs. Any other type, or an item without a
  // row, leaves the icon as it was.
  if (price.m_eSell_Type == StoreSellType::Brem) show(IconType::ETC_64, kv_ConstVars::COMMON_ICON_BREM);
  if (price.m_eSell_Type == StoreSellType::Cash) show(IconType::ETC_64, kv_ConstVars::COMMON_ICON_CASH);
  if (price.m_eSell_Type == StoreSellType::Item && item) show(item->m_eIconType, item->m_nIconIndex);
  if (price.m_eSell_Type == StoreSellType::FellowPoint) show(IconType::ETC_64, FELLOW_POINTS);
}

void StorePrice::showCost(const kv_StoreGoodsSellType& price, kv_TextLabel& label) {
  markMet(label, price.m_nSell_Value <= balance(price));
  label.setText(std::to_string(price.m_nSell_Value));
}

// Changes only the colour in the label's default format. The text stays the caller's task.
void markMet(kv_TextLabel& label, bool isMet) {
  constexpr std::uint32_t MET = 0xFBD398, UNMET = 0xFF0000;
  label.DefaultFormat().color = isMet ? MET : UNMET;
}
