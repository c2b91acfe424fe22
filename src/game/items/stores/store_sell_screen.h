#pragma once

#include "game/items/item_receivers.h"
#include "game/items/item_rows.h"
#include "game/items/stores/store_screen.h"
#include "objects/client_state.h"
#include "ui/lists/marked_tile.h"

// The store that buys from the player. Whatever is selected goes to its confirmation; there is no other mode.
class StoreSell_UI final : public Store_UI, public SellReceiver {
 public:
  StoreSell_UI() : Store_UI(SHOP_SELL) {}

  // The confirmation calls it with what it was opened for.
  void Sell(const std::vector<std::uint32_t>& uids, const std::vector<int>& counts);

  void OnSendSell(const CPacket_RESELL_ITEM_REQ& request) override;
  void OnRecvSell(const CPacket_RESELL_ITEM_RES& answer) override;
  void OnSendExtend(const CPacket_UPGRADE_ITEM_SLOT_REQ& request) override;
  void OnRecvExtend(const CPacket_UPGRADE_ITEM_SLOT_RES& answer) override;

  void setCurrentCategory(int category) override;

 private:
  void InitializedCall() override;
  void ActivedCall() override;
  void UpdateCategoryList() override;
  void UpdateItemList() override;

  void redraw() override;

  void clearSelection();
  void onSelection();
  void stepSort();
  void confirmSale();
  void UpdateStorageInfo();

  static inline int& ms_SortType = kv_ClientState<int>(ItemSort::GRADE);  // it outlives the visit
};

class StoreSell_Item_Tile final : public MarkedTile {
 public:
  void setData(kv_ListItem item) override;

 private:
  void mark(bool isSelected) override;
};
