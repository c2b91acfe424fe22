/*
 * Tests the rules that several item screens share: whether a price is covered, what a resale
 * brings, how stacks become rows, how rows are filtered and sorted, and how a selection survives a
 * change of rows. Most checks call the functions directly and compare plain values or short
 * strings. The fixture logs a player in, since balances are read from the player's data, while
 * resale and stack splitting need no player.
 */
#include <fmt/format.h>

#include "data/constants/const_tids.h"
#include "game/fillers/requirement_rows.h"
#include "game/fillers/store_price.h"
#include "game/items/item_rows.h"
#include "rules/resale.h"
#include "support/stages/item_stage.h"
#include "support/stages/player_stage.h"
#include "ui/lists/list_control.h"

namespace {

struct SharedPieces : testing::Test {
  // EXPECT is used because the ASSERT macros cannot return from a constructor.
  SharedPieces() { EXPECT_TRUE(stage.logIn()); }
  PlayerStage stage;
};

// Tries one below, exactly at and one above the balance for each currency. For an item, the
// balance is the number held: 12 fangs, and 0 dace.
TEST_F(SharedPieces, APriceIsCoveredUpToTheBalance) {
  auto& status = stage.account().m_User.m_StatusInfo;
  const int dace = itemNamed("silver_dace"), fangs = itemNamed("wolf_fang");
  const struct {
    StoreSellType currency;
    int balance;
    ItemCID item;
  } cases[] = {{StoreSellType::Brem, status.m_nBrem},
               {StoreSellType::Cash, status.m_nCash},
               {StoreSellType::FellowPoint, status.m_nFellowPoint},
               {StoreSellType::Item, 12, fangs},
               {StoreSellType::Item, 0, dace}};
  for (const auto& [currency, balance, item] : cases) {
    SCOPED_TRACE(int(currency));
    const auto covers = [&](int price) { return StorePrice::isCovered({currency, price, item}); };
    EXPECT_EQ(StorePrice::balance({currency, 1, item}), balance);
    EXPECT_TRUE(covers(balance - 1));
    EXPECT_TRUE(covers(balance));
    EXPECT_FALSE(covers(balance + 1));
  }
  // An unknown item is refused even at price 0, whereas a known one that the player lacks is
  // covered at 0.
  EXPECT_FALSE(StorePrice::isCovered({StoreSellType::Item, 0, 999999})) << "there is no such item";
}

TEST(Resale, IsCutToWholeBremAndNeverFree) {
  const auto price = [](int full, double bonus) {
    kv_StoreInfoType store;
    // The first row of the item's category counts: the row for fish is passed over and the second
    // one for material is not reached.
    store.m_vecResellBonus_Type = {
        {ItemCategoryType::Fish, 90}, {ItemCategoryType::Material, bonus}, {ItemCategoryType::Material, 100}};
    const kv_ItemBaseInfoType item{.m_eItem_Category = ItemCategoryType::Material, .m_nPrice_Buy = full};
    return kv_ResalePrice(store, item);
  };
  EXPECT_EQ(price(100, 30), 30);
  // 0.29 has no exact double, and 100 times it lies just below 29, so cutting gives 28.
  EXPECT_EQ(price(100, 29), 28);
  EXPECT_EQ(price(15, 10), 1);
  // Half a Brem would be cut to 0, which is raised to 1.
  EXPECT_EQ(price(5, 10), 1);
  // Ten times the price does not fit into an int, so the result stops at the largest one.
  EXPECT_EQ(price(2000000000, 1000), 2147483647);

  const kv_ItemBaseInfoType hat{.m_eItem_Category = ItemCategoryType::Costume, .m_nPrice_Buy = 70}, free{};
  // Without a row for the category there is no bonus price, and the resale brings the full 70.
  EXPECT_EQ(kv_ResaleBonusPrice({}, hat), std::nullopt);
  EXPECT_EQ(kv_ResalePrice({}, hat), 70);
  EXPECT_EQ(kv_ResalePrice({}, free), 1);
}

TEST(ItemRows, StacksAreSplitIntoPieces) {
  using Pieces = std::vector<int>;
  EXPECT_EQ(splitStack(250, 99), (Pieces{99, 99, 52}));
  EXPECT_EQ(splitStack(198, 99), (Pieces{99, 99}));
  EXPECT_EQ(splitStack(99, 99), Pieces{99});
  // A maximum of 0 counts as 1, while -1 means that the stack is not split at all.
  EXPECT_EQ(splitStack(3, 0), (Pieces{1, 1, 1}));
  EXPECT_EQ(splitStack(500, -1), Pieces{500});
  EXPECT_EQ(splitStack(0, 99), Pieces{});
  EXPECT_EQ(splitStack(-5, -1), Pieces{});
  // Single pieces would make two billion rows, so the number of rows is capped.
  EXPECT_EQ(splitStack(2000000000, 0).size(), MAX_ITEM_ROWS);
  // The third argument limits the pieces; the last 52 get no row.
  EXPECT_EQ(splitStack(250, 99, 2), (Pieces{99, 99}));
}

struct Row final : ItemRow {
  using ItemRow::ItemRow;
};
using Rows = std::vector<kv_Ref<Row>>;

// Numbers the items from 1 in the order given, so the tests can tell rows apart by uid. An empty
// name stands for an item that has no row in the tables, and one maximum applies to all stacks.
Rows rowsOf(std::initializer_list<std::pair<const char*, int>> things, int tab = kv_EInvenTabCategory::ALL,
            int maximum = 99) {
  kv_ItemList items;
  for (const auto& [name, stack] : things) {
    const int cid = *name ? int(itemNamed(name)) : 999999;
    items.push_back(kv_Make<kv_ItemBase>(cid, std::uint32_t(items.size() + 1), stack));
  }
  return makeItemRows<Row>(items, tab, [=](auto*) { return maximum; });
}

// Writes each row as uid, x and stack, so 150 fangs under uid 1 become "1x99 1x51 ".
std::string shown(const Rows& rows) {
  std::string text;
  for (const auto& row : rows) text += fmt::format("{}x{} ", row->uid, row->stack);
  return text;
}

TEST_F(SharedPieces, EachTabAdmitsItsKind) {
  const auto in = [](int tab) {
    return shown(rowsOf({{"wolf_fang", 150}, {"brook_sword", 1}, {"straw_hat", 1}, {"", 2}, {"fat_worm", 5}}, tab));
  };
  using Tab = kv_EInvenTabCategory;
  // The item without a table row, uid 4, appears here and under no other tab.
  EXPECT_EQ(in(Tab::ALL), "1x99 1x51 2x1 3x1 4x2 5x5 ");
  EXPECT_EQ(in(Tab::EQP), "2x1 ");
  EXPECT_EQ(in(Tab::COS), "3x1 ");
  EXPECT_EQ(in(Tab::MAT), "1x99 1x51 ");
  EXPECT_EQ(in(Tab::LURE), "5x5 ");
  for (const int empty : {int(Tab::DECO), int(Tab::FISH), int(Tab::ETC), int(Tab::MAX), -1, 99})
    EXPECT_EQ(in(empty), "") << empty;
}

// 1: grade 1, level 1, 200 Brem. 2: grade 3, level 5, 1200. 3: none. 4: as 1, and came later. 5: as 2. The class of 5
// comes first, then that of 4, then that of 1 and 2.
TEST_F(SharedPieces, TheChosenOrderComesFirstAndTheOthersBreakItsTies) {
  const auto sorted = [](int type, auto keys) {
    Rows rows = rowsOf({{"notched_sword", 1}, {"brook_sword", 1}, {"", 1}, {"barn_beam", 1}, {"sea_harp", 1}});
    sortByChain(rows, keys, type);
    std::string uids;
    for (const auto& row : rows) uids += std::to_string(row->uid);
    return uids;
  };
  EXPECT_EQ(sorted(ItemSort::GRADE, itemSortKeys()), "25143");
  // Item 3 has no data to compare and comes last in each order, even in an ascending one.
  EXPECT_EQ(sorted(ItemSort::LEVEL_ASCENT, itemSortKeys()), "14253");
  EXPECT_EQ(sorted(ItemSort::LEVEL_DESCENT, itemSortKeys()), "25143");
  EXPECT_EQ(sorted(ItemSort::LATEST, itemSortKeys()), "12453");
  EXPECT_EQ(sorted(ItemSort::PRICE, itemSortKeys()), "25143");
  // 1 and 2 share a class, and the other keys put 2 first. With the class as the only key, as in
  // the next check, they keep the order in which they came.
  EXPECT_EQ(sorted(ItemSort::CLASS, itemSortKeys()), "54213");
  EXPECT_EQ(sorted(ItemSort::CLASS, onlyKey(itemSortKeys(), ItemSort::CLASS)), "54123");
  EXPECT_EQ(sortLabel(itemSortKeys(), ItemSort::PRICE), kv_ConstTIDs::STORESELL_SORT_TYPE_PRICE);
  EXPECT_EQ(sortLabel(itemSortKeys(), -1), 0u);
}

TEST_F(SharedPieces, ASelectionFindsItsUnitsAmongOtherRows) {
  const auto list = kv_ControlFactory::Create<kv_ListControl>();
  // Takes the chosen rows as units of their items, exchanges the rows, and picks again what those
  // units can fill.
  const auto selectedAfter = [&](const Rows& rows, std::vector<int> chosen, const Rows& then) {
    list->DataProvider().Set(rows);
    list->setSelectedIndices(std::move(chosen));
    const SelectedUnits units = selectedUnits(*list);
    list->DataProvider().Set(then);
    selectUnits(*list, units);
    return list->selectedIndices();
  };
  // 250 fangs make the rows 99, 99 and 52, with the sword in row 3. Turned round, the sword is row
  // 0 and the 52 are row 1.
  const Rows before = rowsOf({{"wolf_fang", 250}, {"brook_sword", 1}});
  const Rows turned(before.rbegin(), before.rend());
  EXPECT_EQ(selectedAfter(before, {0, 3}, turned), (std::vector{0, 1})) << "52 of them fit into 99, and are first";
  EXPECT_EQ(selectedAfter(before, {2, 0, 1}, turned), (std::vector{1, 2, 3}));
  // The 99 chosen fangs cannot fill a single row of 250, and the sword is gone, so nothing is
  // selected.
  EXPECT_EQ(selectedAfter(before, {0, 3}, rowsOf({{"wolf_fang", 250}}, 0, -1)), std::vector<int>{});
  EXPECT_EQ(selectedAfter(before, {77}, before), std::vector<int>{});
}

}  // namespace
