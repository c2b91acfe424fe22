#pragma once

#include "game/items/item_receivers.h"
#include "game/items/stores/store_screen.h"

struct kv_StoreGoodsInfoType;

// The store in which the player buys, for money, crystals, items or fellow points.
class StoreBuy_UI : public Store_UI, public BuyReceiver {
 public:
  StoreBuy_UI() : Store_UI(SHOP_BUY) {}

  // Whoever lacks crystals is led to the premium store. Any other lack the server refuses.
  static void Buy(const kv_StoreGoodsInfoType& goods);

  void OnSendBuy(const CPacket_BUY_GOODS_REQ& request) override;
  void OnRecvBuy(const CPacket_BUY_GOODS_RES& answer) override;

 protected:
  void InitializedCall() override;
  void UpdateItemList() override;
};

// The same with the player's fellow points.
class StoreFellowPoint_UI final : public StoreBuy_UI {
 private:
  void redraw() override;
};
