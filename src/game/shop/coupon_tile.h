#pragma once

#include "ui/lists/item_renderer.h"

class kv_Group;
struct kv_CashItemGoodsDetailType;
struct kv_CashItemInfoType;

// A coupon of the premium store, with a button for each size of pack. Its item is a StoreData.
class kv_TileBillingCoupon final : public kv_TileControl {
 public:
  void dispose() override;
  void setData(kv_ListItem item) override;

 private:
  void InitializedCall() override;
  const kv_CashItemInfoType* coupon() const;
  void addButton(const kv_CashItemGoodsDetailType& pack);
  void arrangeButtons();
  void removeButtons();
  void openDetails();

  kv_Ref<kv_Group> m_buttons;
};
