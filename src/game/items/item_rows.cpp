/*
 * Turns warehouse items into list rows that can be filtered, cut, sorted and selected again.
 * makeItemRows asks admits and splitStack which rows to build, and sortByChain takes its keys from
 * the tables here. A caller that rebuilds its rows calls selectedUnits before and selectUnits
 * after, since row indices do not outlast a rebuild but item uids do. Nothing is kept between
 * calls except constant tables.
 */
#include "game/items/item_rows.h"

#include <limits>

#include "data/constants/const_tids.h"
#include "data/tables/items/item_tables.h"
#include "game/scenes/panel.h"
#include "ui/lists/list_control.h"

using T = kv_ConstTIDs;

// --- Tabs ---

namespace {

struct Tab {
  std::string_view name;
  const std::uint32_t* label = nullptr;
  int category = ItemCategoryType::NIL;
};

// Any number outside the enum gets the blank entry at MAX, so -1 or 42 has an empty name, label 0
// and the category NIL.
const Tab& tabAt(int tab) {
  using Kind = ItemCategoryType;
  // Indexed by the enum, so the order must match it. The labels are pointers, read only when asked
  // for.
  static constexpr Tab TABS[] = {{"ALL", &T::INVENTILECATEGORY_ALL},
                                 {"EQP", &T::INVENTILECATEGORY_EQP, Kind::Equipment},
                                 {"COS", &T::INVENTILECATEGORY_COS, Kind::Costume},
                                 {"DECO", &T::INVENTILECATEGORY_DECO, Kind::Structure},
                                 {"MAT", &T::INVENTILECATEGORY_MAT, Kind::Material},
                                 {"ROD", &T::INVENTILECATEGORY_ROD, Kind::Fishing_Rod},
                                 {"LURE", &T::INVENTILECATEGORY_LURE, Kind::Fishing_Lure},
                                 {"FISH", &T::INVENTILECATEGORY_FISH, Kind::Fish},
                                 {},
                                 {"ETC", &T::INVENTILECATEGORY_ETC, Kind::None}};
  // Catches a missing entry, but not two that are swapped.
  static_assert(std::size(TABS) == kv_EInvenTabCategory::ETC + 1);
  return TABS[tab >= 0 && tab <= kv_EInvenTabCategory::ETC ? tab : int(kv_EInvenTabCategory::MAX)];
}

}  // namespace

std::string_view kv_EInvenTabCategory::toString(int tab) { return tabAt(tab).name; }

std::uint32_t kv_EInvenTabCategory::label(int tab) { return tabAt(tab).label ? *tabAt(tab).label : 0; }

bool kv_EInvenTabCategory::admits(int tab, const kv_ItemBaseInfoType* item) {
  // ALL is decided first, because its entry has only the category NIL to compare with.
  return tab == ALL || (item && item->m_eItem_Category == tabAt(tab).category);
}

// --- Rows ---

const std::string& ItemRow::name() const { return qd_UIDataSettingHelper::localText(info ? info->m_nName_TID : 0); }

int stackMaximum(const kv_ItemBaseInfoType* item) { return item ? int(item->m_eStack_MaxCNT_Type) : -1; }

// 25 units with a maximum of 10 give 10, 10 and 5; if most is 2, the 5 is dropped.
std::vector<int> splitStack(int stack, int maximum, std::size_t most) {
  if (stack <= 0 || most == 0) return {};
  if (maximum < 0) return {stack};
  // A maximum of 0 becomes 1, which also keeps the division below from dividing by zero.
  const int size = std::max(maximum, 1);
  // The number of pieces is capped before the vector is built, so a huge stack cannot allocate
  // more than that.
  std::vector<int> pieces(std::min(std::size_t(stack / size), most), size);
  if (stack % size > 0 && pieces.size() < most) pieces.push_back(stack % size);
  return pieces;
}

// --- Sorting ---

namespace {

// Smaller values sort first, so the negated keys put the highest on top. These functions read info
// unchecked and rely on by() for that.
double grade(const ItemRow& row) { return -row.info->m_eItem_Grade; }
double level(const ItemRow& row) { return row.info->m_nRequire_BaseLevel; }
double levelDown(const ItemRow& row) { return -level(row); }
double arrival(const ItemRow& row) { return row.latest; }
double price(const ItemRow& row) { return -double(row.info->m_nPrice_Buy); }
double itsClass(const ItemRow& row) { return -double(row.info->m_cidRequire_Class); }
double kind(const ItemRow& row) { return row.info->m_cidKey; }

// Items without a row come last, whatever the key.
template <auto... Values>
SortValues by(const ItemRow& row) {
  // Unused places are 0, so two rows without info are equal and keep their order.
  return row.info ? SortValues{Values(row)...} : SortValues{std::numeric_limits<double>::infinity()};
}

using Keys = std::array<SortKey<ItemRow>, ItemSort::COUNT>;

// In the order in which they decide.
template <auto... Ties>
constexpr Keys KEYS{{{ItemSort::GRADE, &T::USECOSTUMEITEM_SORT_GRADE, by<grade, Ties...>},
                     {ItemSort::LEVEL_DESCENT, &T::INVENSKINLAYER_SORT_LV_DESCENT, by<levelDown, Ties...>},
                     {ItemSort::LEVEL_ASCENT, &T::INVENSKINLAYER_SORT_LV_ASCENT, by<level, Ties...>},
                     {ItemSort::LATEST, &T::INVENSKINLAYER_SORT_GETLATEST, by<arrival>},
                     {ItemSort::PRICE, &T::STORESELL_SORT_TYPE_PRICE, by<price>},
                     {ItemSort::CLASS, &T::STORESELL_SORT_TYPE_CLASS, by<itsClass>}}};

}  // namespace

std::span<const SortKey<ItemRow>> itemSortKeys() { return KEYS<>; }
std::span<const SortKey<ItemRow>> itemSortKeysByKind() { return KEYS<kind>; }

// --- The selection ---

SelectedUnits selectedUnits(const kv_ListControl& list) {
  // Pieces of one item add up under its uid: selected rows of 10 and 5 give 15.
  SelectedUnits units;
  for (const int index : list.selectedIndices())
    if (const auto* const row = list.DataProvider().getItemAt<ItemRow>(index)) units[row->uid] += row->stack;
  return units;
}

// The map is a copy and serves as the count of units still to be placed.
void selectUnits(kv_ListControl& list, SelectedUnits units) {
  std::vector<int> indices;
  for (int index = 0; index < list.DataProvider().length() && !units.empty(); ++index) {
    const auto* const row = list.DataProvider().getItemAt<ItemRow>(index);
    const auto left = row ? units.find(row->uid) : units.end();
    // With 15 units and rows of 10, 10 and 5, the first row leaves 5, the second is too large and
    // the third fits.
    if (left == units.end() || row->stack > left->second) continue;
    indices.push_back(index);
    left->second -= row->stack;
  }
  list.setSelectedIndices(std::move(indices));
}
