/*
 * Writes what an item does, what a store sells, what a recipe turns into what, and how likely each
 * prize of a lottery is. Each public function takes the id of one row, and an unknown id gives an
 * empty text. The helpers build the pieces: items and price write amounts with names, while chance
 * asks canWin about each prize to find the odds for one gender.
 */
#include <fmt/format.h>

#include <vector>

#include "data/data_factory.h"
#include "data/tables/items/craft_tables.h"
#include "data/tables/items/item_tables.h"
#include "data/tables/items/premium_store_tables.h"
#include "data/tables/items/store_tables.h"
#include "tables/descriptions.h"

namespace {

// The separator stands only between texts, so the result has none at its end, and an empty list
// gives an empty text.
std::string joined(const std::vector<std::string>& texts, std::string_view between) {
  return fmt::format("{}", fmt::join(texts, between));
}

// Takes materials as well as rewards, since both have slots with the same two fields. Slots
// without an item are dropped.
std::string items(const auto& slots) {
  std::vector<std::string> texts;
  for (const auto& slot : slots)
    if (slot.m_cidItemCID > 0)
      texts.push_back(fmt::format("{} {}", slot.m_nItemCount, ItemCID::names().name(slot.m_cidItemCID)));
  return joined(texts, " + ");
}

std::string price(const kv_StoreGoodsSellType& price) {
  // Only a price paid in items has a target to name. Otherwise the pointer stays null and the name
  // of the price type itself is printed.
  const auto* const names = price.m_eSell_Type == StoreSellType::Item ? &ItemCID::names() : nullptr;
  return fmt::format("{} {}", price.m_nSell_Value,
                     names ? names->name(price.m_cidSell_Target) : StoreSellType::names().name(price.m_eSell_Type));
}

bool canWin(const kv_GachaGoodsDetailType& prize, GenderType gender) {
  if (prize.m_nGoodsRatio <= 0) return false;
  // Relies on the order of the enum: types before Item_Equipment have no gender to check and are
  // open to both.
  if (prize.m_eGoodsType < GachaGoodsType::Item_Equipment) return true;
  // The prize holds its id as text, which the key table turns into the number for the lookup. If
  // that finds no item, the prize can't be won.
  const auto* item = kv_DataFactory::ItemBaseInfo().Get(kv_KeyTable(CIDType::ItemCID).FindCid(prize.m_GoodsCID));
  return item && (item->m_eRequire_Gender == GenderType::None || item->m_eRequire_Gender == GenderType::Both ||
                  item->m_eRequire_Gender == gender);
}

// The share of a prize among those this gender can win. With ratios 50, 30 and 20, the last for
// women only, a man gets 62.5, 37.5 and 0 percent, and a woman 50, 30 and 20.
double chance(const kv_GachaInfoType& lottery, const kv_GachaGoodsDetailType& prize, GenderType gender) {
  std::int64_t sum = 0;
  for (const kv_GachaGoodsDetailType& other : lottery.m_vecGoodsList)
    if (canWin(other, gender)) sum += other.m_nGoodsRatio;
  // A prize from the list that can be won is part of the sum itself, so the sum is above 0
  // whenever it divides.
  return canWin(prize, gender) ? 100.0 * prize.m_nGoodsRatio / double(sum) : 0;
}

}  // namespace

std::string describeItem(int id) {
  std::vector<std::string> texts;
  if (const auto* row = kv_DataFactory::ItemEquipmentEffectInfo().Get(id))
    for (const auto& slot : row->m_vecConst_Effect)
      if (slot.m_eConstEffect_Type > 0)
        texts.push_back(fmt::format("{} {}", ItemEquipFunctionType::names().name(slot.m_eConstEffect_Type),
                                    slot.m_nConstEffect_Value));
  return joined(texts, ", ");
}

std::string describeStore(int id) {
  std::vector<std::string> lines;
  for (const auto* goods : kv_DataFactory::StoreGoodsData().With<&kv_StoreGoodsInfoType::m_cidStore_CID>(id)) {
    const kv_StoreGoodsItemType& what = goods->m_Item_Type;
    // Fellows have names of their own; the target of any other type is read as an item.
    const kv_Names& names = what.m_eType == StoreGoodsType::Fellow ? FellowCID::names() : ItemCID::names();
    lines.push_back(
        fmt::format("{} {} for {}", what.m_nItem_Stack, names.name(what.target()), price(goods->m_Sell_Type)));
  }
  return joined(lines, "\n");
}

std::string describeRecipe(int id) {
  const auto* row = kv_DataFactory::CraftInfo().Get(id);
  return row ? fmt::format("{} + {} Brem -> {}", items(row->m_vecCraft_Material), row->m_nCraft_Brem,
                           items(row->m_vecCraft_Reward))
             : "";
}

// Nobody draws what their gender cannot wear, so the others come more often.
std::string describeLottery(int id) {
  const auto* row = kv_DataFactory::GachaInfo().Get(id);
  if (!row) return "";
  std::string lines = "    men   women\n";
  // Prizes with a ratio of 0 are left out, but one that only one gender can win stays, with 0.00
  // for the other.
  for (const kv_GachaGoodsDetailType& prize : row->m_vecGoodsList)
    if (prize.m_nGoodsRatio > 0)
      lines += fmt::format("{:5.2f} % {:5.2f} % {} {}\n", chance(*row, prize, GenderType::Male),
                           chance(*row, prize, GenderType::Female), prize.m_nGoodsCount, prize.m_GoodsCID);
  return lines;
}
