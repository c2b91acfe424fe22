/*
 * Declares the tile for goods on offer and its row data, which points to the goods without owning
 * them.
 */
#pragma once

#include "ui/lists/marked_tile.h"

class kv_Icon;
class kv_TextLabel;
struct SoldThing;
struct kv_StoreGoodsInfoType;

struct StoreGoodsData {
  const kv_StoreGoodsInfoType* goods = nullptr;
};

// Goods on offer. Only the selected tile's button buys.
class StoreBuy_Item_Tile final : public MarkedTile {
 public:
  void setData(kv_ListItem item) override;
  void onSelect() override;

 private:
  void InitializedCall() override;
  const kv_StoreGoodsInfoType* goods() const;
  void fillItem(const SoldThing& sold);
  void fillFellow(const SoldThing& sold);
  void showGrade(int rarity);  // 0: none
  void fillCost(const kv_StoreGoodsInfoType& goods);
  void showPriceDetails();
  void buy();

  // Bound in InitializedCall and dereferenced unchecked in fillCost, so the tile must be
  // initialized before it gets data.
  kv_Ref<kv_Icon> m_costIcon;
  kv_Ref<kv_TextLabel> m_cost;
};
