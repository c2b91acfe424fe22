/*
 * Lists what a store sells and carries a purchase from the player's consent to the server's
 * answer. UpdateItemList picks the rows of the open store that fit its kind and the current
 * category. Buy is static, so the confirm popup can call it without a store at hand; it either
 * sends the request, asks once more or stops with a notice. The send and receive handlers then
 * bracket the request's waiting time.
 */
#include "game/items/stores/store_buy_screen.h"

#include "data/constants/const_tids.h"
#include "data/data_factory.h"
#include "data/tables/items/item_tables.h"
#include "data/tables/items/store_tables.h"
#include "data/text_l10n.h"
#include "game/fillers/requirement_rows.h"
#include "game/fillers/store_price.h"
#include "game/items/stores/store_buy_tile.h"
#include "game/items/stores/store_goods.h"
#include "game/menu/charge_prompt.h"
#include "game/scenes/panel.h"
#include "game/scenes/popup_helper.h"
#include "player/status_model.h"
#include "player/user_db.h"
#include "protocol/network_util.h"
#include "ui/lists/list_control.h"
#include "ui/popups/dialog_closer.h"

using qd_UIDataSettingHelper::localText;

namespace {

// Of the kinds of stores only some sell for money or for items.
bool isSoldIn(const kv_StoreInfoType& store, const kv_StoreGoodsInfoType& goods) {
  const int currency = goods.m_Sell_Type.m_eSell_Type;
  const bool isMoney = currency == StoreSellType::Brem || currency == StoreSellType::Cash;
  // Money prices show only in a GeneralStore, item prices only in a TokenStore. Fellow points pass
  // both tests in whatever kind of store, and a row without a target is dropped last.
  if (isMoney && store.m_eStoreType != StoreCategoryType::GeneralStore) return false;
  if (currency == StoreSellType::Item && store.m_eStoreType != StoreCategoryType::TokenStore) return false;
  return goods.m_Item_Type.target() != 0;
}

void send(const kv_StoreGoodsInfoType& goods) {
  kv_NetworkUtil::PhysicalSocket().Send(CPacket_BUY_GOODS_REQ{goods.m_cidStore_CID, goods.m_cidKey});
}

// The callback keeps a reference to goods, so the row must live until the popup is answered. The
// request goes out from that callback, not from here.
void confirmOtherClass(const kv_ItemBaseInfoType& item, const kv_StoreGoodsInfoType& goods) {
  const int ownClass = kv_UserDB::UserStatusModel().ClassCID();
  PopupHelper::confirm(kv_TextL10N::INST().GetFormat(kv_ConstTIDs::STORESKINLAYER_CRAFTINFO, classNameText(ownClass),
                                                     classNameText(item.m_cidRequire_Class)),
                       [&goods] { send(goods); });
}

}  // namespace

void StoreBuy_UI::InitializedCall() {
  Store_UI::InitializedCall();
  m_ListItem->setItemRendererClass<StoreBuy_Item_Tile>();
}

// Without a store the goods stay as they were.
void StoreBuy_UI::UpdateItemList() {
  const kv_StoreInfoType* const store = StoreInfo();
  if (!store) return;
  std::vector<StoreGoodsData> rows;
  for (const auto* goods :
       kv_DataFactory::StoreGoodsData().With<&kv_StoreGoodsInfoType::m_cidStore_CID>(store->m_cidKey))
    if (isSoldIn(*store, *goods) && (CurrentCategory() == CATEGORY_ALL || goods->m_eCategory == CurrentCategory()))
      rows.push_back({goods});
  showRows(rows, &StoreGoodsData::goods);
}

// --- Buying ---

void StoreBuy_UI::Buy(const kv_StoreGoodsInfoType& goods) {
  const SoldThing sold(goods);
  if (!sold.exists()) return;
  // This test comes before those on gender and class: a price that isn't covered leads to the
  // charge popup for Cash, and for other currencies straight to the server, whose refusal tells
  // the player why.
  if (!StorePrice::isCovered(goods.m_Sell_Type)) {
    const bool lacksCrystals = goods.m_Sell_Type.m_eSell_Type == StoreSellType::Cash;
    return lacksCrystals ? qd_UIDataSettingHelper::OpenChargeDragonStonePopup() : send(goods);
  }
  // The wrong gender ends the purchase, while the wrong class only asks again. Fellows have no
  // item and skip both.
  if (sold.item && !suitsPlayersGender(*sold.item)) {
    kv_DialogCloser::tell("", localText(kv_ConstTIDs::STOREBUY_BUY_CONFIRM_GENDER),
                          localText(kv_ConstTIDs::CONFIRM_OK));
    return;
  }
  if (sold.item && !suitsPlayersClass(*sold.item)) confirmOtherClass(*sold.item, goods);
  else send(goods);
}

void StoreBuy_UI::OnSendBuy(const CPacket_BUY_GOODS_REQ&) { beginRequest(); }

void StoreBuy_UI::OnRecvBuy(const CPacket_BUY_GOODS_RES& answer) {
  // The DEAL cartoon appears only if endRequest accepts the answer's code.
  if (endRequest(answer.m_sErrorCode)) UpdateCartoonBox(DEAL);
}

// --- For fellow points ---

void StoreFellowPoint_UI::redraw() {
  StoreBuy_UI::redraw();
  Set_UILabelText("label_fellow_point", std::to_string(kv_UserDB::UserStatusModel().FellowPoint()));
}
