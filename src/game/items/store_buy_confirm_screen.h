/*
 * A popup class with a plain pointer to the goods it asks about, which starts out as null.
 */
#pragma once

#include "ui/screens/popup_ui.h"

struct kv_StoreGoodsInfoType;

// Asks before goods are bought.
class StoreBuy_Confirm_UI final : public Popup_UI {
 public:
  StoreBuy_Confirm_UI();
  void setGoodsInfo(const kv_StoreGoodsInfoType* goods);

 private:
  void InitializedCall() override;
  void showPrice();
  void confirm();

  const kv_StoreGoodsInfoType* m_goods = nullptr;
};
