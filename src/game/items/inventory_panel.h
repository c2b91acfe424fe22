#pragma once

#include <vector>

#include "game/items/item_rows.h"
#include "ui/screens/layer_ui.h"

class kv_ListControl;
struct kv_StoreInfoType;

// What both inventories do: they list the warehouse under tabs, sort it, sell from it and get it more room. Its layouts
// have "list_item", "btn_sort", "btn_mode_sell" and "btn_mode_sell_confirm", and the data forms 0 and 1 for the slots
// that are used and those that there are. Whoever derives from it binds the event forms to its operations.
//
// In the sell mode taps select many tiles. What is selected then gets its price and is sold as it was when the player
// was asked, whatever the list shows meanwhile.
class InventoryPanel : public kv_CoreLayerUI {
 public:
  static std::vector<int> tabs();  // for a list of them

  void ChangeCategory(int category);  // a tab of kv_EInvenTabCategory
  void InitStoreInfo(int cidStore);   // which buys what the player sells. Without a row nothing can be sold
  bool IsSellMode() const { return m_isSelling; }

 protected:
  struct Options {
    bool listsFishing = true;    // under the tabs of rods, lures and fish
    bool sortsByOneKey = false;  // what that leaves even stays in the order of arrival
    bool listsTempStorage = false;
    bool keepsSelection = true;  // when the player sorts them or opens another tab
  };
  explicit InventoryPanel(Options options) : m_options(options) {}

  // These do not call the base's, so nobody hears of an inventory that opens or closes.
  void ActivedCall() override;
  void DeActivatingCall() override;
  void InitializedCall() override;
  void Update(double elapsed) override;
  void redraw() override;

  void StepSort();
  void StartSellMode();
  void FinishSelling();  // asks about what is selected, or else leaves the mode
  void EndSellMode();
  void OfferMoreSlots();

  struct Piece {
    std::uint32_t uid = 0;
    int count = 0;
  };
  virtual void PopupSingleSelection(const ItemRow& row) = 0;
  void Sell(const std::vector<Piece>& pieces) const;
  const kv_StoreInfoType* store() const;

  kv_Ref<kv_CoreControl> m_cancel;  // null, or what stands for the confirm button while nothing is selected

 private:
  using Rows = std::vector<const ItemRow*>;

  void onSelection();
  void SetSortItemList(int kind);
  void UpdateList();
  void UpdateCargoLabel();
  void UpdateBtnSellEnd();
  void PopupMultiSelection(const Rows& selected);

  const Options m_options;
  kv_Ref<kv_ListControl> m_list;
  kv_Ref<kv_CoreControl> m_sell, m_confirm;
  int m_tab = kv_EInvenTabCategory::ALL;
  int m_sort = ItemSort::GRADE;
  int m_storeCid = 0;
  bool m_isSelling = false;

  // Many sales are answered one by one: the list follows once, some time after the last.
  bool m_awaitsSales = false;
  double m_wait = 0;
};
