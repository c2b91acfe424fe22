/*
 * Sells store goods for a currency or for another item. A request must pass the store's listing,
 * the cost and the room before anything is taken, and the first refusal becomes the code of the
 * one response. Payment and delivery come last, as nothing is undone afterwards.
 */
#include "data/data_factory.h"
#include "data/tables/items/store_tables.h"
#include "protocol/messages/item_messages.h"
#include "server/game/belongings.h"
#include "server/game/features.h"
#include "server/game/refusals.h"

namespace {

// Every type but cash and fellow points ends up as Brem, so a price in items must be sorted out
// before this is called.
UpdateStatusType currencyOf(const kv_StoreGoodsSellType& price) {
  if (price.m_eSell_Type == StoreSellType::Cash) return UpdateStatusType::Cash;
  return price.m_eSell_Type == StoreSellType::FellowPoint ? UpdateStatusType::FellowPoint : UpdateStatusType::Brem;
}

int checkCost(const Account& account, const kv_StoreGoodsSellType& price) {
  if (price.m_eSell_Type != StoreSellType::Item) return checkPrice(account, currencyOf(price), price.m_nSell_Value);
  // An item price of 0 or less is refused; without that test, holding none would be enough to get
  // the goods.
  const bool isEnough = price.m_nSell_Value > 0 && held(account, price.m_cidSell_Target) >= price.m_nSell_Value;
  return isEnough ? 0 : TOO_LITTLE_MATERIAL;
}

int sell(Session& session, const kv_StoreGoodsInfoType& goods) {
  const Account& account = session.account();
  // The names are bound in the order in which the struct declares its members, so a change of that
  // order changes their meaning here.
  const auto& [kind, item, fellow, count] = goods.m_Item_Type;
  const auto& price = goods.m_Sell_Type;
  const bool isFellow = kind == StoreGoodsType::Fellow;
  if (const int code = checkCost(account, price)) return code;
  if (const int code = isFellow ? checkRoomForFellow(account, fellow) : checkRoom(account, item, count)) return code;

  if (price.m_eSell_Type == StoreSellType::Item) takeKind(session, price.m_cidSell_Target, price.m_nSell_Value);
  else pay(session, currencyOf(price), price.m_nSell_Value);
  return isFellow ? giveFellow(session, fellow).code : giveItem(session, item, count).code;
}

void buy(Session& session, const CPacket_BUY_GOODS_REQ& request) {
  const auto* const goods = kv_DataFactory::StoreGoodsData().Get(request.m_StoreGoodsCID);
  // Goods that belong to another store than the one named are refused just like unknown goods.
  const bool isThere = goods && goods->m_cidStore_CID == request.m_StoreCID;
  const int code = isThere ? sell(session, *goods) : NO_SUCH_ITEM;
  session.send(CPacket_BUY_GOODS_RES{code, request.m_StoreCID, request.m_StoreGoodsCID});
}

}  // namespace

void serveStores(GameServer& server) { server.on(buy); }
