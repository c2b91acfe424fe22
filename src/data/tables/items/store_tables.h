#pragma once

#include "data/enums/item_types.h"
#include "data/record.h"

// The stores of the towns and what they sell.

struct kv_ResellBonusType {
  ItemCategoryType m_eResellBonus_ItemCategory;
  double m_fReselBonus_Value = 0;  // in percent of the item's price
};
struct kv_StoreInfoType {
  StoreCID m_cidKey;
  BuildingCID m_cidBuilding_CID;
  StoreCategoryType m_eStoreType;
  kv_List<kv_ResellBonusType, 7> m_vecResellBonus_Type;  // the first that fits counts
};

struct kv_StoreGoodsItemType {
  StoreGoodsType m_eType;
  ItemCID m_cidItem_CID;
  FellowCID m_cidFellow_CID;
  int m_nItem_Stack = 1;

  int target() const { return m_eType == StoreGoodsType::Fellow ? int(m_cidFellow_CID) : int(m_cidItem_CID); }
};
struct kv_StoreGoodsSellType {
  StoreSellType m_eSell_Type;
  int m_nSell_Value = 0;
  ItemCID m_cidSell_Target;
};
// Goods for money show only in a GeneralStore, goods for items only in a TokenStore.
struct kv_StoreGoodsInfoType {
  StoreGoodsCID m_cidKey;
  StoreCID m_cidStore_CID;
  CategoryDetailType m_eCategory;  // a tab of the store's building
  kv_StoreGoodsItemType m_Item_Type;
  kv_StoreGoodsSellType m_Sell_Type;
};

namespace kv_DataFactory {

const kv_Table<kv_StoreInfoType>& StoreData();
const kv_Table<kv_StoreGoodsInfoType>& StoreGoodsData();

}  // namespace kv_DataFactory
