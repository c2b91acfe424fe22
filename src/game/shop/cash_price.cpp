/*
 * Maps each currency of the premium store to the player's balance and to an icon. Both balance and
 * icon switch on the cost's type; item currencies go through item, which finds the row of the item
 * that is paid with. Nothing is cached, so a balance is as fresh as the player models at the
 * moment of the call.
 */
#include "game/shop/cash_price.h"

#include <climits>

#include "data/constants/const_vars.h"
#include "data/data_factory.h"
#include "data/tables/items/item_tables.h"
#include "player/items/item_model.h"
#include "player/status_model.h"
#include "player/user_db.h"

using Credit = CashItemCreditType;

const kv_ItemBaseInfoType* CashPrice::item(const kv_CashItemCostType& cost) {
  if (cost.m_eCostType != Credit::Item) return nullptr;
  return kv_DataFactory::ItemBaseInfo().Get(ItemCID::names().value(cost.m_CostCID));
}

int CashPrice::balance(const kv_CashItemCostType& cost) {
  const kv_UserStatusModel& player = kv_UserDB::UserStatusModel();
  switch (cost.m_eCostType) {
    case Credit::Cash:
      return player.Cash();
    case Credit::Brem:
      return player.Brem();
    case Credit::FriendPoint:
      return player.FriendPoint();
    case Credit::FellowPoint:
      return player.FellowPoint();
    case Credit::Item: {
      const auto* const kind = item(cost);
      // An item without a row counts as none owned, so a cost that names it cannot be met unless
      // it is 0.
      return kind ? kv_UserDB::ItemModel().GetItemStackCount(kind->m_cidKey) : 0;
    }
    default:
      return INT_MAX;  // nothing limits what the client does not know
  }
}

kv_IconInfoType CashPrice::icon(const kv_CashItemCostType& cost) {
  switch (cost.m_eCostType) {
    case Credit::Cash:
      return {IconType::ETC_64, kv_ConstVars::COMMON_ICON_CASH};
    case Credit::Brem:
      return {IconType::ETC_64, kv_ConstVars::COMMON_ICON_BREM};
    case Credit::FriendPoint:
      return {IconType::ETC_64, kv_ConstVars::COMMON_ICON_FP};
    case Credit::FellowPoint:
      return {IconType::ETC_64, kv_ConstVars::COMMON_ICON_FELLOWP};
    default:
      break;
  }
  // Reached by items and by unknown currencies alike; item gives null for the latter, so they end
  // with an empty icon.
  const auto* const paid = item(cost);
  return paid ? kv_IconInfoType{paid->m_eIconType, paid->m_nIconIndex} : kv_IconInfoType{};
}
