#include <fmt/format.h>

#include <algorithm>
#include <set>

#include "data/building_tables.h"
#include "data/craft_tables.h"
#include "data/data_factory.h"
#include "data/item_tables.h"
#include "data/premium_store_tables.h"
#include "data/reward_tables.h"
#include "data/store_tables.h"
#include "tables/checks.h"
#include "tables/named_text.h"

namespace {

constexpr Named CHANGES[] = {{ItemChangeDataType::PropInfo, CIDType::PropCID},
                             {ItemChangeDataType::MonsterInfo, CIDType::MonsterCID}};
constexpr Named ARTICLES[] = {{CashItemGoodsType::Gacha, CIDType::GachaCID},
                              {CashItemGoodsType::Coupon, CIDType::CouponCID}};
constexpr Named PAID_WITH[] = {{CashItemCreditType::Item, CIDType::ItemCID}};
constexpr Named PRIZES[] = {
    {GachaGoodsType::Coupon, CIDType::CouponCID},       {GachaGoodsType::Fellow, CIDType::FellowCID},
    {GachaGoodsType::Item_Equipment, CIDType::ItemCID}, {GachaGoodsType::Item_Structure, CIDType::ItemCID},
    {GachaGoodsType::Item_Costume, CIDType::ItemCID},   {GachaGoodsType::Item_Material, CIDType::ItemCID}};
constexpr Named MISSION_REWARDS[] = {{MissionRewardCategoryType::Item, CIDType::ItemCID},
                                     {MissionRewardCategoryType::Coupon, CIDType::CouponCID},
                                     {MissionRewardCategoryType::Fellow, CIDType::FellowCID}};

bool takes(const kv_CraftInfoType& recipe, int item) {
  return std::ranges::any_of(recipe.m_vecCraft_Material, [&](auto& slot) { return slot.m_cidItemCID == item; });
}

// A store shows only goods that are paid in its own way.
bool shows(StoreCategoryType store, StoreSellType price) {
  if (price == StoreSellType::Brem || price == StoreSellType::Cash) return store == StoreCategoryType::GeneralStore;
  if (price == StoreSellType::Item) return store == StoreCategoryType::TokenStore;
  return price == StoreSellType::FellowPoint && store == StoreCategoryType::FellowPointStore;
}

bool hasTab(int building, int category) {
  const auto* row = kv_DataFactory::BuildingInfoData().Get(building);
  const auto isCategory = [&](const kv_BuildingIconType& tab) { return tab.m_eCategoryType == category; };
  return category == CategoryDetailType::None || (row && std::ranges::any_of(row->m_vecBuildingIcon, isCategory));
}

}  // namespace

void checkItems(Findings& findings) {
  for (const auto& row : kv_DataFactory::ItemBaseInfo()) {
    const NamedTexts names(findings, "ItemBaseInfo", row.m_cidKey);
    names.check(CHANGES, row.m_eChangeData_Type, row.m_ChangeData_Link);
    if (row.m_eStack_Type == ItemStackType::Stack_Add && row.m_eStack_MaxCNT_Type <= 0)
      names.add("its stack has no limit, and so no room");
    if (const auto* recipe = kv_DataFactory::CraftInfo().Get(row.m_cidItem_UpgradeRecipe);
        recipe && !takes(*recipe, row.m_cidKey))
      names.add("the recipe of its upgrade doesn't take the item itself");
    const bool isWorn = row.m_eLink_EquipSlot > 0,
               hasEffect = kv_DataFactory::ItemEquipmentEffectInfo().Get(row.m_cidKey);
    if (hasEffect && !isWorn) names.add("it has effects, but no slot in which it is worn");
    if (row.m_eItem_Category == ItemCategoryType::Equipment && !hasEffect) names.add("it has no row of effects");
  }
}

void checkStores(Findings& findings) {
  for (const auto& row : kv_DataFactory::StoreGoodsData()) {
    const NamedTexts names(findings, "StoreGoodsInfo", row.m_cidKey);
    const auto* store = kv_DataFactory::StoreData().Get(row.m_cidStore_CID);
    if (row.m_Item_Type.target() <= 0) names.add("it offers nothing");
    if (row.m_Sell_Type.m_eSell_Type == StoreSellType::Item && row.m_Sell_Type.m_cidSell_Target <= 0)
      names.add("nothing pays for it");
    if (!store) names.add("no store has it");
    else if (!shows(store->m_eStoreType, row.m_Sell_Type.m_eSell_Type))
      names.add("its store doesn't show goods with such a price");
    else if (!hasTab(store->m_cidBuilding_CID, row.m_eCategory)) names.add("its store has no such tab");
  }
}

void checkCrafting(Findings& findings) {
  std::set<int> opened;
  for (const auto& row : kv_DataFactory::ItemBaseInfo()) opened.insert(row.m_cidItem_UpgradeRecipe);
  for (const auto& row : kv_DataFactory::CraftOpenInfo()) {
    const auto* level = kv_DataFactory::BuildingLevelInfoData().Get(row.m_cidBuildingLevel_CID);
    if (!level) findings.add("CraftOpenInfo", row.m_cidKey, "no building opens it");
    for (const auto& slot : row.m_vecCraft_CID) {
      opened.insert(slot.m_cidCraftCID);
      const auto* recipe = kv_DataFactory::CraftInfo().Get(slot.m_cidCraftCID);
      if (level && recipe && !hasTab(level->m_cidBuildingCID, recipe->m_eCraft_Category))
        findings.add("CraftInfo", recipe->m_cidKey, "the building that offers it has no such tab");
    }
  }
  for (const auto& row : kv_DataFactory::CraftInfo()) {
    if (!opened.contains(row.m_cidKey)) findings.add("CraftInfo", row.m_cidKey, "nobody offers it");
    if (row.m_vecCraft_Reward[0].m_cidItemCID <= 0) findings.add("CraftInfo", row.m_cidKey, "it makes nothing");
  }
}

void checkPremiumStore(Findings& findings) {
  for (const auto& row : kv_DataFactory::CashItem()) {
    const NamedTexts names(findings, "CashItemInfo", row.m_cidKey);
    std::set<int> keys;
    for (const auto& goods : row.m_vecGoodsList) {
      names.check(ARTICLES, goods.m_eGoodsType, goods.m_GoodsCID);
      names.check(PAID_WITH, goods.m_GoodsCost.m_eCostType, goods.m_GoodsCost.m_CostCID);
      if (goods.m_eGoodsType > 0 && !keys.insert(goods.m_nGoodsKey).second)
        names.add(fmt::format("its option {} stands twice", goods.m_nGoodsKey));
    }
    if (row.m_vecGoodsList[0].m_GoodsCost.m_eCostType <= 0) names.add("without a price it doesn't show");
  }
  for (const auto& row : kv_DataFactory::GachaInfo()) {
    const NamedTexts names(findings, "GachaInfo", row.m_cidKey);
    for (const auto& prize : row.m_vecGoodsList) names.check(PRIZES, prize.m_eGoodsType, prize.m_GoodsCID);
    if (std::ranges::none_of(row.m_vecGoodsList, [](auto& prize) { return prize.m_nGoodsRatio > 0; }))
      names.add("nobody can win anything");
  }
}

void checkRewards(Findings& findings) {
  for (const auto& row : kv_DataFactory::MissionRewardExInfo()) {
    const NamedTexts names(findings, "MissionRewardExInfo", row.m_cidKey);
    const auto check = [&](const auto& slot) {
      names.check(MISSION_REWARDS, slot.m_eReward_Category, slot.m_RewardCID);
    };
    std::ranges::for_each(row.m_vecCollectionReward, check);
    std::ranges::for_each(row.m_vecTimeAtkReward, check);
    check(row.m_CompleteReward), check(row.m_SpecialReward);
    if (row.m_vecCollectionReward.size() != 5) names.add("screens show a collection only if it has five parts");
  }
  for (const auto& row : kv_DataFactory::NormalRewardInfo())
    for (const auto& slot : row.m_vecNormalReward)
      NamedTexts(findings, "NormalRewardInfo", row.m_cidKey).check(MISSION_REWARDS, slot.m_eCategory, slot.m_RewardCID);
  for (const auto& row : kv_DataFactory::LoginRewardInfo()) {
    const NamedTexts names(findings, "DailyRewardInfo", row.m_cidKey);
    const auto check = [&](const auto& slot) { names.check(PRESENTS, slot.m_eReward_Type, slot.m_Reward_CID); };
    std::ranges::for_each(row.m_vecReward_Login, check);
    std::ranges::for_each(row.m_vecReward_ContinueLogin, check);
    check(row.m_Reward_Bonus);
  }
  for (const auto& row : kv_DataFactory::FriendCodeRewardInfo())
    for (const auto& slot : row.m_vecRewardItem)
      NamedTexts(findings, "FriendCodeRewardInfo", row.m_cidKey)
          .check(PRESENTS, slot.m_eReward_Type, slot.m_Reward_CID);
  if (!kv_DataFactory::FriendCodeRewardInfo().Get(1))
    findings.lines.emplace_back("FriendCodeRewardInfo: the code needs a row 1");
}
