#pragma once

#include "data/tables/items/premium_store_tables.h"

struct kv_ItemBaseInfoType;

// What the premium store is paid with, and how much of that the player has.
namespace CashPrice {

int balance(const kv_CashItemCostType& cost);
kv_IconInfoType icon(const kv_CashItemCostType& cost);             // none for an item without a row
const kv_ItemBaseInfoType* item(const kv_CashItemCostType& cost);  // null for the other currencies, too

}  // namespace CashPrice
