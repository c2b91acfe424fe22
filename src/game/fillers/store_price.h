#pragma once

#include "data/tables/items/store_tables.h"

class kv_Icon;
class kv_TextLabel;

// A price in any of the four currencies of the stores, against what the player has of that.
namespace StorePrice {

int balance(const kv_StoreGoodsSellType& price);
bool isCovered(const kv_StoreGoodsSellType& price);  // never in an item that has no row

void showIcon(const kv_StoreGoodsSellType& price, kv_Icon& icon);
void showCost(const kv_StoreGoodsSellType& price, kv_TextLabel& label);  // in the colour of what the player can pay

}  // namespace StorePrice

// How the stores colour what the player must meet or pay. Those labels stand on a dark well.
void markMet(kv_TextLabel& label, bool isMet);
