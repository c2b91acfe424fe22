/*
 * Prices lottery draws and works out the chance of each prize. A prize counts only if
 * CheckValidGachaGoods accepts it for the player's gender; the accepted ratios form the total that
 * prizeChance divides by. Prizes are stored by name, and their goods type decides which cid set
 * the name is looked up in.
 */
#include "rules/lottery.h"

#include <algorithm>

#include "data/data_factory.h"
#include "data/tables/items/item_tables.h"
#include "data/tables/items/premium_store_tables.h"
#include "player/items/equip_helper.h"
#include "protocol/records/shop_records.h"

int lotteryPrice(const kv_CashItemInfoType& lottery, const kv_CashItemGoodsDetailType& option,
                 const CCashItemEventData& sale, int now) {
  // A discount without an end has none yet to come, so it is over.
  const bool isCut = sale.m_bIsDiscountItem && sale.m_nEventBeginDate <= now && now <= sale.m_nEventEndDate;
  if (!isCut) return option.m_GoodsCost.m_nCostValue;
  // The first option is recognised by address, so the caller must pass an element of this
  // lottery's own list, not a copy.
  const bool isFirst = sale.m_bIsBuyLimitGacha || &option == &lottery.m_vecGoodsList.front();
  return isFirst ? sale.m_sOneItemDiscountCost : sale.m_sTenItemDiscountCost;
}

int drawsLeft(const CCashItemEventData& sale) {
  // Having bought more than the limit gives 0, not a negative count.
  return int(std::clamp<std::int64_t>(std::int64_t(sale.m_nBuyLimitCount) - sale.m_nBoughtCount, 0, INT32_MAX));
}

bool isItemPrize(int goodsType) {
  // Relies on the enum's order: the item types must stay together between these two.
  return goodsType >= GachaGoodsType::Item_Equipment && goodsType <= GachaGoodsType::Item_Material;
}

int prizeCid(const kv_GachaGoodsDetailType& prize) {
  if (prize.m_eGoodsType == GachaGoodsType::Coupon) return CouponCID::names().value(prize.m_GoodsCID);
  if (prize.m_eGoodsType == GachaGoodsType::Fellow) return FellowCID::names().value(prize.m_GoodsCID);
  return isItemPrize(prize.m_eGoodsType) ? ItemCID::names().value(prize.m_GoodsCID) : 0;
}

bool CheckValidGachaGoods(const kv_GachaGoodsDetailType& prize, int gender) {
  if (prize.m_nGoodsRatio <= 0) return false;
  // Coupons and fellows need only a positive ratio; items also need a row and a matching gender.
  if (!isItemPrize(prize.m_eGoodsType)) return true;
  const auto* const item = kv_DataFactory::ItemBaseInfo().Get(prizeCid(prize));
  return item && qd_EquipHelper::IsEquipableGender(item, gender);
}

std::int64_t CalculateGachaTotalGoodsRatio(GachaGoods prizes, int gender) {
  std::int64_t total = 0;
  for (const auto& prize : prizes)
    if (CheckValidGachaGoods(prize, gender)) total += prize.m_nGoodsRatio;
  return total;
}

int prizeChance(const kv_GachaGoodsDetailType& prize, std::int64_t totalRatio) {
  // In hundredths of a percent, cut off: a ratio of 3 in 800 gives 37, or 0.37 percent. The total
  // must be that of the same gender.
  return totalRatio > 0 ? int(std::int64_t(prize.m_nGoodsRatio) * 10000 / totalRatio) : 0;
}
