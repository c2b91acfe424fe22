/*
 * Lists the unworn warehouse items that fit a slot, in an order the player can step through.
 * UpdateEquipList() collects the rows of a slot kind once and keeps them in m_rows. The sort
 * button moves to the next key and calls it again, which sorts the kept rows without reading the
 * warehouse. Closing the part drops the rows, so the next opening sees the current items.
 */
#include "game/items/costumes/costume_item_list.h"

#include "data/constants/const_tids.h"
#include "data/tables/items/item_tables.h"
#include "game/items/costumes/costume_screen.h"
#include "game/items/item_rows.h"
#include "game/items/sorted_list.h"
#include "game/items/worn_items.h"
#include "game/scenes/panel.h"
#include "player/items/equip_helper.h"
#include "player/user_db.h"

namespace {

using Row = db_CostumeEquip;
using Key = SortKey<Row>;
using T = kv_ConstTIDs;

// The values run from 0 without gaps, because sortByNext() steps through them by adding one.
enum SortType : int {
  E_SORT_TYPE_GRADE,
  E_SORT_TYPE_LEVEL,
  E_SORT_TYPE_ATK,
  E_SORT_TYPE_DEF,
  E_SORT_TYPE_HP,
  E_SORT_TYPE_CRT,
  E_SORT_TYPE_CRT_RATE,
  E_SORT_TYPE_COUNT
};

// The highest first.
template <auto Total>
SortValues byTotal(const Row& row) {
  // Negated so that an ascending sort puts the highest first: 300 becomes -300 and comes before
  // -200.
  return {-((*row.item).*Total)()};
}
SortValues byGrade(const Row& row) { return {-double(row.itemInfo()->m_eItem_Grade)}; }
SortValues byLevel(const Row& row) { return {-double(row.itemInfo()->m_nRequire_BaseLevel)}; }

using Item = kv_EquipableItemBase;
constexpr Key KEYS[] = {
    {E_SORT_TYPE_GRADE, &T::USECOSTUMEITEM_SORT_GRADE, byGrade},
    {E_SORT_TYPE_LEVEL, &T::USECOSTUMEITEM_SORT_LEVEL, byLevel},
    {E_SORT_TYPE_ATK, &T::USECOSTUMEITEM_SORT_ATK, byTotal<&Item::addATK_Total>},
    {E_SORT_TYPE_DEF, &T::USECOSTUMEITEM_SORT_DEF, byTotal<&Item::addDEF_Total>},
    {E_SORT_TYPE_HP, &T::USECOSTUMEITEM_SORT_HP, byTotal<&Item::addHP_Total>},
    {E_SORT_TYPE_CRT, &T::USECOSTUMEITEM_SORT_CRT, byTotal<&Item::addCRT_Total>},
    {E_SORT_TYPE_CRT_RATE, &T::USECOSTUMEITEM_SORT_CRTRATE, byTotal<&Item::addCRT_RATE_Total>},
};
// A sort type added without its key, or the reverse, stops the build here.
static_assert(std::size(KEYS) == E_SORT_TYPE_COUNT);

// One for each unit.
std::vector<kv_Ref<Row>> rowsFor(int slotKind) {
  std::vector<kv_Ref<Row>> rows;
  for (const auto& item : kv_UserDB::ItemModel().GetWarehouse()) {
    const kv_ItemBaseInfoType* const info = item->itemInfo();
    if (!qd_EquipHelper::isEquipableOnPCAtAnyLevel(info) || info->m_eLink_EquipSlot != slotKind) continue;
    if (isWorn(item->itemUID())) continue;
    // A stack of 3 gives three rows with the same UID. The limit counts rows over all items, so a
    // large stack may be cut off partway.
    for (int unit = 0; unit < item->stack() && rows.size() < MAX_ITEM_ROWS; ++unit)
      rows.push_back(kv_Make<Row>(item->itemCID(), item->itemUID()));
  }
  return rows;
}

}  // namespace

UseCostume_ItemList::UseCostume_ItemList(Costume_UI& screen) : CostumePart(screen, "group_list_costume") {}
// Defined here because the header only declares kv_ListControl, which m_list refers to.
UseCostume_ItemList::~UseCostume_ItemList() = default;

void UseCostume_ItemList::bindControls() {
  m_screen.bind("list_costume_item", m_list);
  m_list->setItemRendererClass<kv_TileCostumeList>();
  m_screen.onClick("btn_back_list", [this] { m_screen.CloseItemList(); });
  m_screen.onClick("btn_sort_list", [this] { sortByNext(); });
}

void UseCostume_ItemList::forget() {
  m_list->DataProvider().removeAll();
  m_rows.clear();
}

void UseCostume_ItemList::UpdateEquipList(int slotKind) {
  m_slotKind = slotKind;
  // A new kind gets a null entry, which is filled below. An empty result is kept as well, and is
  // not collected again.
  kv_Ref<Rows>& rows = m_rows[slotKind];
  if (!rows) {
    rows = kv_Make<Rows>();
    rows->items = rowsFor(slotKind);
  }
  qd_UIDataSettingHelper::Panel(&m_screen).show("label_nothing", rows->items.empty());
  showSorted(*m_list, rows, std::span<const Key>(KEYS), m_sortType,
             m_screen.FindCustomId_Safety<kv_SimpleButton>("btn_sort_list"));
}

void UseCostume_ItemList::sortByNext() {
  // After the last type, 6, comes (6 + 1) % 7 = 0, the grade again. Neither fill() nor forget()
  // resets it, so the choice survives closing the list.
  m_sortType = (m_sortType + 1) % E_SORT_TYPE_COUNT;
  UpdateEquipList(m_slotKind);
}

// The pointer is borrowed from the row. Whoever needs it beyond the row's life must hold a
// reference.
kv_EquipableItemBase* UseCostume_ItemList::GetSelectedItem() const {
  const auto* const row = m_list->DataProvider().getItemAt<Row>(m_list->selectedIndex());
  return row ? row->item.get() : nullptr;
}
