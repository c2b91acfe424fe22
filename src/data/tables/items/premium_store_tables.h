#pragma once

#include "data/enums/item_types.h"
#include "data/record.h"
#include "data/tables/shared_records.h"

// The premium store: its articles, and the lotteries and coupons that they are. Where an article stands and what the
// server makes of its price belongs to the store's model, by the article's id.

struct kv_CashItemCostType {
  CashItemCreditType m_eCostType;
  int m_nCostValue = 0;
  std::string m_CostCID;  // the key of the item that is paid with
};
struct kv_CashItemGoodsDetailType {
  int m_nGoodsKey = 0;  // a purchase names the option by it
  CashItemGoodsType m_eGoodsType;
  std::string m_GoodsCID;  // the key of a lottery or a coupon
  int m_nGoodsCount = 0;
  kv_CashItemCostType m_GoodsCost;
};
struct kv_CashItemInfoType {
  CashItemCID m_cidKey;
  CashItemShopType m_eShop;
  int m_nNameTID = 0;
  bool m_Activation_Switch = true;  // whether a coupon is on sale; the server says it of lotteries
  std::string m_Banner;
  int m_nUI_Initiative = 0;
  kv_TextId m_nInformation;  // asks before it is bought
  int m_nPresentExpireDays = 7;
  kv_List<kv_CashItemGoodsDetailType, 2> m_vecGoodsList;  // once and, of a lottery, ten times
};

struct kv_GachaGoodsDetailType {
  int m_nGoodsKey = 0;
  GachaGoodsType m_eGoodsType;
  std::string m_GoodsCID;  // the key of a coupon, a fellow or an item
  int m_nGoodsCount = 0;
  int m_nGoodsRatio = 0;  // its weight among all that the player can get
  int m_nGoodsDescTID = 0;
};
struct kv_GachaInfoType {
  GachaCID m_cidKey;
  int m_nNameTID = 0;
  kv_List<kv_GachaGoodsDetailType, 100> m_vecGoodsList;
};

struct kv_CouponBuffType {
  BuffType m_eBuff_Type;
  int m_nBuff_Value = 0;  // in hundredths
  int m_nBuff_NameTID = 0;
};
struct kv_CouponInfoType {
  CouponCID m_cidKey;
  int m_nNameTID = 0;
  int m_nBuff_Days = 0, m_nBuff_Hours = 0, m_nBuff_Minutes = 0;
  kv_TextId m_nInformation;  // with a place for each buff's value
  kv_NumberInXml<GachaEffectType> m_eGachaEffect;
  kv_IconInfoType m_Icon_Info;
  kv_List<kv_CouponBuffType, 8> m_vecBuffList;
};

namespace kv_DataFactory {

const kv_Table<kv_CashItemInfoType>& CashItem();
const kv_Table<kv_GachaInfoType>& GachaInfo();
const kv_Table<kv_CouponInfoType>& CouponInfo();

}  // namespace kv_DataFactory
