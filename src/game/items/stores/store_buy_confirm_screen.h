/*
 * Declares the purchase question, which holds the goods by pointer and so relies on their row
 * outliving it.
 */
#pragma once

#include "game/items/stores/store_question.h"

struct kv_StoreGoodsInfoType;

// Asks before goods are bought.
class StoreBuy_Confirm_UI final : public StoreQuestion {
 public:
  void setGoodsInfo(const kv_StoreGoodsInfoType* goods);

 private:
  void InitializedCall() override;
  void showPrice();
  void confirm() override;

  const kv_StoreGoodsInfoType* m_goods = nullptr;
};
