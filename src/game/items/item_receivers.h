#pragma once

#include "protocol/messages/item_messages.h"
#include "protocol/messages/shop_messages.h"

// What the item hooks tell the open screens, which derive from these. None of the requests has a lock, so a screen
// blocks its input from OnSend to OnRecv. One that gets an answer shows its error itself.

class BuyReceiver {  // StoreBuy, or else StoreFellowPoint
 public:
  virtual void OnSendBuy(const CPacket_BUY_GOODS_REQ& request) = 0;
  virtual void OnRecvBuy(const CPacket_BUY_GOODS_RES& answer) = 0;

 protected:
  ~BuyReceiver() = default;
};

class SellReceiver {  // StoreSell
 public:
  virtual void OnSendSell(const CPacket_RESELL_ITEM_REQ& request) = 0;
  virtual void OnRecvSell(const CPacket_RESELL_ITEM_RES& answer) = 0;  // calls kv_ItemModel::RecvResellRemove itself
  virtual void OnSendExtend(const CPacket_UPGRADE_ITEM_SLOT_REQ& request) = 0;
  virtual void OnRecvExtend(const CPacket_UPGRADE_ITEM_SLOT_RES& answer) = 0;

 protected:
  ~SellReceiver() = default;
};

class CraftReceiver {  // StoreCraft
 public:
  virtual void OnSendCraft(const CPacket_CRAFT_ITEM_REQ& request) = 0;
  virtual void OnRecvCraft(const CPacket_CRAFT_ITEM_RES& answer) = 0;

 protected:
  ~CraftReceiver() = default;
};

class RepairReceiver {  // StoreRepair
 public:
  virtual void OnSendRepair(const CPacket_RECOVER_ITEM_REQ& request) = 0;
  virtual void OnRecvRepair(const CPacket_RECOVER_ITEM_RES& answer) = 0;

 protected:
  ~RepairReceiver() = default;
};

class UpgradeReceiver {  // ItemUpgrade
 public:
  virtual void OnItemUpgrade(std::uint32_t newItemUid) = 0;  // the player has confirmed the result, or the error

 protected:
  ~UpgradeReceiver() = default;
};

class CouponReceiver {  // CouponBox
 public:
  virtual void OnSendUseCoupon(const CPacket_EXEC_COUPON_REQ& request) = 0;
  virtual void OnRecvUseCoupon(const CPacket_EXEC_COUPON_RES& answer) = 0;

 protected:
  ~CouponReceiver() = default;
};

class PremiumStoreReceiver {  // BillingStore
 public:
  virtual void OnSendCashitemEventList(const CPacket_CASHITEM_EVENT_LIST_REQ& request) = 0;
  virtual void OnRecvCashitemEventList() = 0;  // the lottery model has the offers by now
  virtual void OnSendBuyCashItem(const CPacket_BUY_CASHITEM_REQ& request) = 0;
  virtual void OnRecvBuyCashItem(const CPacket_BUY_CASHITEM_RES& answer) = 0;

 protected:
  ~PremiumStoreReceiver() = default;
};

// The mark of the one running scene in which other users' actors follow their equip notices.
class MetropolisScene {
 protected:
  ~MetropolisScene() = default;
};
