/*
 * Routes the packets of stores, coupons and the premium store to whichever screen is open. Each
 * handler looks its screen up anew through the receiver interfaces, so no pointer to a closed
 * screen is kept. A request only informs the screen, while an answer may also have to be handled
 * without one, by an error popup or a change to the player's data. registerStoreHooks ties all
 * handlers to the packet layer.
 */
#include "data/enums/screen_ids.h"
#include "game/items/crafting/store_craft_screen.h"
#include "game/items/crafting/upgrade_result.h"
#include "game/items/item_hooks.h"
#include "game/items/item_receivers.h"
#include "game/items/stores/store_repair_screen.h"
#include "game/menu/navi_handler.h"
#include "game/scenes/popup_helper.h"
#include "player/items/item_model.h"
#include "player/pastimes/gacha_model.h"
#include "player/user_db.h"
#include "protocol/client_packets.h"
#include "ui/ui_mgr.h"

namespace SOCKET_ITEM {
namespace {

using PopupHelper::OpenErrorMsgPopup;
using PopupHelper::refused;

// StoreBuy and StoreFellowPoint share the same packets. If both are open, StoreBuy gets them and
// the other hears nothing.
BuyReceiver* buyStore() {
  BuyReceiver* const store = kv_OpenScreen<BuyReceiver>(UIFileCID::StoreBuy);
  return store ? store : kv_OpenScreen<BuyReceiver>(UIFileCID::StoreFellowPoint);
}
SellReceiver* sellStore() { return kv_OpenScreen<SellReceiver>(UIFileCID::StoreSell); }
CraftReceiver* craftStore() { return kv_OpenScreen<CraftReceiver>(UIFileCID::StoreCraft); }
RepairReceiver* repairStore() { return kv_OpenScreen<RepairReceiver>(UIFileCID::StoreRepair); }
CouponReceiver* couponBox() { return kv_OpenScreen<CouponReceiver>(UIFileCID::CouponBox); }
PremiumStoreReceiver* premiumStore() { return kv_OpenScreen<PremiumStoreReceiver>(UIFileCID::BillingStore); }

// --- The stores of the town ---

void Send_BUY_ITEM_REQ(CPacket_BUY_GOODS_REQ& request) {
  // With no store open the request still goes its way; the hook merely has nobody to tell.
  if (auto* store = buyStore()) store->OnSendBuy(request);
}

void Recv_BUY_ITEM_RES(const CPacket_BUY_GOODS_RES& answer) {
  // Exactly one side deals with the error code: the open store through OnRecvBuy, or refused.
  // Calling both could report the same error twice.
  if (auto* store = buyStore()) store->OnRecvBuy(answer);
  else refused(answer.m_sErrorCode);
}

void Send_RESELL_ITEM_REQ(CPacket_RESELL_ITEM_REQ& request) {
  if (auto* store = sellStore()) store->OnSendSell(request);
}

void Recv_RESELL_ITEM_RES(const CPacket_RESELL_ITEM_RES& answer) {
  // The sale counts even if the player has left the store, so on success the sold items are
  // removed from the model here. An open store is left to do its own part in OnRecvSell.
  if (auto* store = sellStore()) store->OnRecvSell(answer);
  else if (!refused(answer.m_sErrorCode)) kv_UserDB::ItemModel().RecvResellRemove();
}

void Send_UPGRADE_ITEM_SLOT_REQ(CPacket_UPGRADE_ITEM_SLOT_REQ& request) {
  if (auto* store = sellStore()) store->OnSendExtend(request);
}

// The new size comes as a status notice.
void Recv_UPGRADE_ITEM_SLOT_RES(const CPacket_UPGRADE_ITEM_SLOT_RES& answer) {
  if (auto* store = sellStore()) store->OnRecvExtend(answer);
  else refused(answer.m_sErrorCode);
}

void Send_START_CRAFT_REQ(CPacket_CRAFT_ITEM_REQ& request) {
  if (auto* store = craftStore()) store->OnSendCraft(request);
}

void Recv_CRAFT_REWARD_EQUIPMENT_RES(const CPacket_CRAFT_ITEM_RES& answer) {
  const int code = answer.m_sErrorCode;
  if (auto* store = craftStore()) store->OnRecvCraft(answer);
  else if (code != 0 && !OpenErrorMsgPopup(code)) StoreCraft_UI::OpenErrorPopup(code);
}

void Send_Recover_ITEM_REQ(CPacket_RECOVER_ITEM_REQ& request) {
  if (auto* store = repairStore()) store->OnSendRepair(request);
}

void Recv_Recover_ITEM_RES(const CPacket_RECOVER_ITEM_RES& answer) {
  const int code = answer.m_sErrorCode;
  // Same order as for crafting, with the repair store's texts as the last resort.
  if (auto* store = repairStore()) store->OnRecvRepair(answer);
  else if (code != 0 && !OpenErrorMsgPopup(code)) StoreRepair_UI::OpenErrorPopup(code);
}

void Recv_UPGRADE_ITEM_RES(const CPacket_UPGRADE_ITEM_RES& answer) {
  // Needs no open store; success and failure both go to openUpgradeResult.
  openUpgradeResult(answer.m_sErrorCode, answer.m_NewItemUID);
}

// --- Coupons and the premium store. With their screen closed they show no error. ---

void Send_EXEC_COUPON_REQ(CPacket_EXEC_COUPON_REQ& request) {
  if (auto* box = couponBox()) box->OnSendUseCoupon(request);
}

void Recv_EXEC_COUPON_RES(const CPacket_EXEC_COUPON_RES& answer) {
  if (auto* box = couponBox()) box->OnRecvUseCoupon(answer);
}

void Send_CASHITEM_EVENT_LIST_REQ(CPacket_CASHITEM_EVENT_LIST_REQ& request) {
  if (auto* store = premiumStore()) store->OnSendCashitemEventList(request);
}

void Recv_CASHITEM_EVENT_LIST_RES(const CPacket_CASHITEM_EVENT_LIST_RES& answer) {
  // The model takes the list whether or not the store is open, and is told which. It must come
  // before OnRecvCashitemEventList, which gets no packet and so can't bring the new list itself.
  kv_UserDB::GachaModel().SetGachaListData(answer, premiumStore() != nullptr);
  NaviHandler::markPremiumStore();
  if (auto* store = premiumStore()) store->OnRecvCashitemEventList();
}

void Send_BUY_CASHITEM_REQ(CPacket_BUY_CASHITEM_REQ& request) {
  if (auto* store = premiumStore()) store->OnSendBuyCashItem(request);
}

void Recv_BUY_CASHITEM_RES(const CPacket_BUY_CASHITEM_RES& answer) {
  if (auto* store = premiumStore()) store->OnRecvBuyCashItem(answer);
}

}  // namespace

void registerStoreHooks(kv_DefClientPacket& packets) {
  // The handlers are local to this namespace, so one left out of these two calls is never reached.
  // Upgrading an item has only an answer hook here.
  packets.onSends(Send_BUY_ITEM_REQ, Send_RESELL_ITEM_REQ, Send_UPGRADE_ITEM_SLOT_REQ, Send_START_CRAFT_REQ,
                  Send_Recover_ITEM_REQ, Send_EXEC_COUPON_REQ, Send_CASHITEM_EVENT_LIST_REQ, Send_BUY_CASHITEM_REQ);
  packets.onAnswers(Recv_BUY_ITEM_RES, Recv_RESELL_ITEM_RES, Recv_UPGRADE_ITEM_SLOT_RES,
                    Recv_CRAFT_REWARD_EQUIPMENT_RES, Recv_Recover_ITEM_RES, Recv_UPGRADE_ITEM_RES, Recv_EXEC_COUPON_RES,
                    Recv_CASHITEM_EVENT_LIST_RES, Recv_BUY_CASHITEM_RES);
}

}  // namespace SOCKET_ITEM
