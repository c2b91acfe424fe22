/*
 * Searches the tables of items, stores, recipes, paid goods, lotteries and rewards for rows that
 * don't fit together, and adds a sentence about each to the findings. The checks only read the
 * tables and share nothing but the findings, so their order doesn't matter. The small helpers
 * before them answer one yes-or-no question each, some by following an id to a row of another
 * table.
 */
#include <fmt/format.h>

#include <algorithm>
#include <set>

#include "data/data_factory.h"
#include "data/tables/items/craft_tables.h"
#include "data/tables/items/item_tables.h"
#include "data/tables/items/premium_store_tables.h"
#include "data/tables/items/reward_tables.h"
#include "data/tables/items/store_tables.h"
#include "data/tables/world/building_tables.h"
#include "tables/checks.h"

namespace {

// Only the id counts here, not how many of the item the recipe takes.
bool takes(const kv_CraftInfoType& recipe, int item) {
  return std::ranges::any_of(recipe.m_vecCraft_Material, [&](auto& slot) { return slot.m_cidItemCID == item; });
}

// A store shows only goods that are paid in its own way.
bool shows(StoreCategoryType store, StoreSellType price) {
  // Each price fits exactly one kind of store: an Item price in a GeneralStore gives false. A
  // price of a type not named here fits no store, because the last line then gives false.
  if (price == StoreSellType::Brem || price == StoreSellType::Cash) return store == StoreCategoryType::GeneralStore;
  if (price == StoreSellType::Item) return store == StoreCategoryType::TokenStore;
  return price == StoreSellType::FellowPoint && store == StoreCategoryType::FellowPointStore;
}

// Serves goods and recipes alike, which is why the category is a plain number. None needs no tab
// and passes even if the building has no row; with another category a missing building means no.
bool hasTab(int building, int category) {
  const auto* row = kv_DataFactory::BuildingInfoData().Get(building);
  const auto isCategory = [&](const kv_BuildingIconType& tab) { return tab.m_eCategoryType == category; };
  return category == CategoryDetailType::None || (row && std::ranges::any_of(row->m_vecBuildingIcon, isCategory));
}

// Some in each run are drawn from the normal rewards.
bool turnsUp(const kv_MissionRewardExInfoType& mission, const kv_CollectionRewardSlotType& part) {
  // Without a row of normal rewards nothing can turn up, so each part of that mission's collection
  // is reported.
  const auto* const normal = kv_DataFactory::NormalRewardInfo().Get(mission.m_cidNormalRewardCID);
  const auto isPart = [&](const kv_NormalRewardType& reward) {
    // Both must match: the same reward under another category is not the part that is looked for.
    return reward.m_eCategory == part.m_eReward_Category && reward.m_RewardCID == part.m_RewardCID;
  };
  return normal && std::ranges::any_of(normal->m_vecNormalReward, isPart);
}

}  // namespace

void checkItems(Findings& findings) {
  for (const auto& row : kv_DataFactory::ItemBaseInfo()) {
    const auto complain = findings.about("ItemBaseInfo", row.m_cidKey);
    if (row.m_eStack_Type == ItemStackType::Stack_Add && row.m_eStack_MaxCNT_Type <= 0)
      complain("its stack has no limit, and so no room");
    // An item without a recipe for its upgrade gets a null here and passes.
    if (const auto* recipe = kv_DataFactory::CraftInfo().Get(row.m_cidItem_UpgradeRecipe);
        recipe && !takes(*recipe, row.m_cidKey))
      complain("the recipe of its upgrade doesn't take the item itself");
    const bool isWorn = row.m_eLink_EquipSlot > 0,
               hasEffect = kv_DataFactory::ItemEquipmentEffectInfo().Get(row.m_cidKey);
    // At most one of these two complaints can come, since one needs a row of effects and the other
    // needs it to be missing. Equipment with neither slot nor effects gets only the second.
    if (hasEffect && !isWorn) complain("it has effects, but no slot in which it is worn");
    if (row.m_eItem_Category == ItemCategoryType::Equipment && !hasEffect) complain("it has no row of effects");
  }
}

void checkStores(Findings& findings) {
  for (const auto& row : kv_DataFactory::StoreGoodsData()) {
    const auto complain = findings.about("StoreGoodsInfo", row.m_cidKey);
    const auto* store = kv_DataFactory::StoreData().Get(row.m_cidStore_CID);
    if (row.m_Item_Type.target() <= 0) complain("it offers nothing");
    if (row.m_Sell_Type.m_eSell_Type == StoreSellType::Item && row.m_Sell_Type.m_cidSell_Target <= 0)
      complain("nothing pays for it");
    // Each test needs the one before it to have passed, so a row gets only the first complaint of
    // this chain. The two complaints above are independent of it.
    if (!store) complain("no store has it");
    else if (!shows(store->m_eStoreType, row.m_Sell_Type.m_eSell_Type))
      complain("its store doesn't show goods with such a price");
    else if (!hasTab(store->m_cidBuilding_CID, row.m_eCategory)) complain("its store has no such tab");
  }
}

void checkCrafting(Findings& findings) {
  // Gathers the recipes that somebody offers, through the upgrade of an item or through a level of
  // a building. Both sources must be read to the end before the last loop can tell which recipes
  // are left over.
  std::set<int> opened;
  for (const auto& row : kv_DataFactory::ItemBaseInfo()) opened.insert(row.m_cidItem_UpgradeRecipe);
  for (const auto& row : kv_DataFactory::CraftOpenInfo()) {
    const auto* level = kv_DataFactory::BuildingLevelInfoData().Get(row.m_cidBuildingLevel_CID);
    if (!level) findings.add("CraftOpenInfo", row.m_cidKey, "no building opens it");
    for (const auto& slot : row.m_vecCraft_CID) {
      // Counts as offered even if the level has no row, so that one mistake isn't reported a
      // second time as a recipe nobody offers.
      opened.insert(slot.m_cidCraftCID);
      const auto* recipe = kv_DataFactory::CraftInfo().Get(slot.m_cidCraftCID);
      if (level && recipe && !hasTab(level->m_cidBuildingCID, recipe->m_eCraft_Category))
        findings.add("CraftInfo", recipe->m_cidKey, "the building that offers it has no such tab");
    }
  }
  for (const auto& row : kv_DataFactory::CraftInfo()) {
    if (!opened.contains(row.m_cidKey)) findings.add("CraftInfo", row.m_cidKey, "nobody offers it");
    // Only the first slot is looked at, so a recipe whose reward stands in the second is reported
    // too.
    if (row.m_vecCraft_Reward[0].m_cidItemCID <= 0) findings.add("CraftInfo", row.m_cidKey, "it makes nothing");
  }
}

void checkPremiumStore(Findings& findings) {
  for (const auto& row : kv_DataFactory::CashItem()) {
    const auto complain = findings.about("CashItemInfo", row.m_cidKey);
    // Starts empty for each row, as a key may come back in another row. Keys 1, 2, 1 give one
    // complaint, about 1. Options without a type are passed over before their key is noted.
    std::set<int> keys;
    for (const auto& goods : row.m_vecGoodsList) {
      if (goods.m_eGoodsType > 0 && !keys.insert(goods.m_nGoodsKey).second)
        complain(fmt::format("its option {} stands twice", goods.m_nGoodsKey));
    }
    if (row.m_vecGoodsList[0].m_GoodsCost.m_eCostType <= 0) complain("without a price it doesn't show");
  }
  for (const auto& row : kv_DataFactory::GachaInfo()) {
    // An empty list is reported as well, because none_of is true for it.
    if (std::ranges::none_of(row.m_vecGoodsList, [](auto& prize) { return prize.m_nGoodsRatio > 0; }))
      findings.add("GachaInfo", row.m_cidKey, "nobody can win anything");
  }
}

void checkRewards(Findings& findings) {
  for (const auto& row : kv_DataFactory::MissionRewardExInfo()) {
    const auto complain = findings.about("MissionRewardExInfo", row.m_cidKey);
    if (row.m_vecCollectionReward.size() != 5) complain("screens show a collection only if it has five parts");
    // A part with category 0 is an empty place: it counts towards the five above, but nobody has
    // to find it.
    for (const auto& part : row.m_vecCollectionReward)
      if (part.m_eReward_Category != 0 && !turnsUp(row, part))
        complain(fmt::format("nobody finds {}, a part of its collection", part.m_RewardCID));
  }
  // There is no row to name, so the line is written whole instead of going through add.
  if (!kv_DataFactory::FriendCodeRewardInfo().Get(1))
    findings.lines.emplace_back("FriendCodeRewardInfo: the code needs a row 1");
}
