/*
 * Lets the player exchange the fishing rod or the lure in one popup, whose mode decides the rows,
 * the captions and the stats. fill resets everything for a mode and records the present gear.
 * Choosing a row sets m_selected, on which the comparison and the request depend. The request
 * changes nothing here by itself: redraw closes the popup once the present gear differs from what
 * fill recorded.
 */
#include "game/fishing/fishing_equip_popup.h"

#include "data/constants/const_tids.h"
#include "data/data_factory.h"
#include "data/tables/items/item_tables.h"
#include "data/tables/world/fishing_tables.h"
#include "game/fillers/fishing_fillers.h"
#include "game/fillers/fishing_gear.h"
#include "game/fillers/items/item_detail_view_helper.h"
#include "game/fillers/items/item_icon.h"
#include "game/fishing/fishing_equip_tile.h"
#include "game/items/costumes/costume_tile.h"
#include "game/items/costumes/stat_row.h"
#include "game/items/equip_request.h"
#include "game/items/item_rows.h"
#include "game/items/sorted_list.h"
#include "game/items/worn_items.h"
#include "game/scenes/loading/loading_bar_helper.h"
#include "game/scenes/panel.h"
#include "player/items/equip_helper.h"
#include "player/status_model.h"
#include "player/user_db.h"
#include "protocol/messages/fishing_messages.h"
#include "protocol/network_util.h"
#include "rules/fishing_helper.h"
#include "rules/stats/total_stats.h"
#include "ui/ui_mgr.h"

using namespace qd_UIDataSettingHelper;

namespace {

using Row = db_CostumeEquip;
using Key = SortKey<Row>;
using T = kv_ConstTIDs;

// --- The rows ---

bool hasLevelFor(const kv_ItemBaseInfoType& item) {
  // Goes by the fishing level, and an equal one is enough: level 10 meets a requirement of 10.
  return kv_UserDB::UserStatusModel().FishingLevel() >= item.m_nRequire_FishingLevel;
}

// One for each unit. While a rod is worn, none of the others can be put on beside it.
std::vector<kv_Ref<Row>> rodRows() {
  std::vector<kv_Ref<Row>> rows;
  // Asked once for all rows, since it depends on the slot and not on the rod.
  const bool hasRoom = canWearOneMore(ItemEquipSlotType::FishingRod);
  for (const auto& rod : kv_UserDB::ItemModel().GetFishingItemList(ItemCategoryType::Fishing_Rod)) {
    const kv_ItemBaseInfoType& info = *rod->itemInfo();
    // Passes over the level on purpose, so rods that the player cannot use yet still appear in the
    // list. hasLevelFor marks them below.
    if (info.m_eLink_EquipSlot != ItemEquipSlotType::FishingRod || !qd_EquipHelper::isEquipableOnPCAtAnyLevel(&info))
      continue;
    // The worn rod already stands on the side of the present item.
    if (isWorn(rod->itemUID())) continue;
    // A stack of 3 gives three rows with the same uid. The limit counts the rows of all rods
    // together, so once it is reached the later rods add none.
    for (int unit = 0; unit < rod->stack() && rows.size() < MAX_ITEM_ROWS; ++unit) {
      rows.push_back(kv_Make<Row>(rod->itemCID(), rod->itemUID()));
      rows.back()->isCanEquip = hasRoom && hasLevelFor(info);
    }
  }
  return rows;
}

std::vector<kv_Ref<Row>> lureRows() {
  std::vector<kv_Ref<Row>> rows;
  // Compared by the address of the item's row, so every stack of the present lure drops out, not
  // just one.
  const kv_ItemBaseInfoType* const present = chosenLure();
  for (const auto& lure : kv_UserDB::ItemModel().GetFishingItemList(ItemCategoryType::Fishing_Lure))
    if (lure->itemInfo() != present) rows.push_back(kv_Make<Row>(lure->itemCID(), lure->itemUID()));
  return rows;
}

// --- Sorting. What the player can use comes first. ---

enum SortType : int { E_SORT_TYPE_EQUIP_LEVEL, E_SORT_TYPE_GRADE, E_SORT_TYPE_COUNT };

// The first value puts usable items ahead, the second is negated so that higher ones lead. By
// level, for a player of level 20, items of 30, 10 and 20 give {1, -30}, {0, -10} and {0, -20},
// and are listed as 20, 10, 30. The member is a template argument, so each key gets a plain
// function.
template <auto Value>
SortValues usableFirst(const Row& row) {
  const kv_ItemBaseInfoType& info = *row.itemInfo();
  return {hasLevelFor(info) ? 0.0 : 1.0, -double(info.*Value)};
}

constexpr Key KEYS[] = {
    {E_SORT_TYPE_EQUIP_LEVEL, &T::USECOSTUMEITEM_SORT_EQUIP_LEVEL,
     usableFirst<&kv_ItemBaseInfoType::m_nRequire_FishingLevel>},
    {E_SORT_TYPE_GRADE, &T::USECOSTUMEITEM_SORT_GRADE, usableFirst<&kv_ItemBaseInfoType::m_eItem_Grade>}};
// sortByNext steps through the types by their count, so a type added without its key must not
// compile.
static_assert(std::size(KEYS) == E_SORT_TYPE_COUNT);

// --- The two items ---

// The places of what an item's group holds.
enum ItemPlace : std::size_t {
  INDEX_LABEL_TOUGHNESS,  // a caption
  INDEX_LABEL_COUNT,      // the value for either caption
  // Places 2 and 4 are not used here, so the numbers are given where the row skips. The last
  // caption comes to 6. They must follow the order of the group's children.
  INDEX_ITEM_ICON = 3,
  INDEX_LABEL_GRADE = 5,
  INDEX_LABEL_COUNT_NAME
};

// Holds both the rod's uid and the lure's id, so one comparison notices a change of either. A uid
// of 0 stands for no rod.
std::pair<std::uint32_t, int> presentGear() {
  const auto* const rod = wornRod();
  return {rod ? rod->itemUID() : 0, kv_UserDB::UserStatusModel().FishingLureCID()};
}

int preferenceOf(int lureCid) {
  const auto* const row = kv_DataFactory::FishingLureInfo().Get(lureCid);
  return row ? row->m_nPrefer_Value : 0;
}

// The group's child at this place is the stat's row. A change of 0 is passed with an empty text,
// so no number is written for it.
void showStat(const kv_CoreControl* group, std::size_t place, double value, double change) {
  const auto* const row = childAt<kv_CoreControl>(group, place);
  showStatValue(row, ConvertBaseValueToString(value, true));
  showStatChange(row, change, change != 0 ? ConvertBaseValueToString(change, true) : "");
}

}  // namespace

FishingEquip_UI::~FishingEquip_UI() = default;

void FishingEquip_UI::InitializedCall() {
  SetBackKey(BackKeyHelper::BackKeyBreakDeActive(GetID()));
  bind("list_equip_item", m_list);
  m_list->setItemRendererClass<kv_TileFishingEquip>();
  onClick("btn_close", [this] { Close(); });
  onClick("btn_change", [this] { requestChange(); });
  onClick("btn_sort_list", [this] { sortByNext(); });
  // Reads the mode at the time of the tap, since the same popup serves rods and lures in turn.
  onClick("icon_before", [this] { m_mode == EQUIPMODE_ROD ? showRodDetails() : showLureDetails(); });
  onClick("icon_after", [this] { ItemDetailViewHelper::Show(m_selected.get()); });
}

// --- Opening and closing ---

void FishingEquip_UI::open(Mode mode) {
  m_mode = mode;
  // A popup that is already active is filled here for its new mode. Otherwise ActivatingCall does
  // it.
  if (IsActivated()) fill();
  kv_UIMgr::INST->Active(GetID());
}

void FishingEquip_UI::ActivatingCall() {
  Popup_UI::ActivatingCall();
  fill();
}

void FishingEquip_UI::Close() {
  if (IsActivated()) close();
}

void FishingEquip_UI::DeActivedCall() {
  // Lets go of the rows and the selection, which would be out of date at the next opening.
  m_list->DataProvider().removeAll();
  m_rows = nullptr;
  m_selected = nullptr;
  Popup_UI::DeActivedCall();
}

// Energy and money come while the player chooses.
void FishingEquip_UI::redraw() {
  // Keeps the list and the selection through notices that leave the gear alone. Another rod uid or
  // lure id means that the change has come, so the wait ends and the popup closes.
  if (presentGear() == m_present) return;
  qd_LoadingBarHelper::EndSemiLoading();
  Close();
}

void FishingEquip_UI::fill() {
  const bool isRod = m_mode == EQUIPMODE_ROD;
  m_present = presentGear();
  // Makes UpdateItemList gather the rows again. Otherwise the list would keep those of the former
  // mode or of the gear before a change.
  m_rows = nullptr;
  m_selected = nullptr;
  m_sortType = E_SORT_TYPE_EQUIP_LEVEL;
  for (const std::string_view id : {"group_rod_status", "label_equip_title_rod"}) Set_UIControlVisible(id, isRod);
  for (const std::string_view id : {"group_lure_status", "label_equip_title_lure"}) Set_UIControlVisible(id, !isRod);
  // Stays off until UpdateSelectItem gets an item that the player has the level for.
  Set_UIEnable("btn_change", false);
  UpdateItemList();
  showPresent();
  showItem("group_equip_after", nullptr, 0);
  showStats();
}

// --- The list ---

void FishingEquip_UI::UpdateItemList() {
  // Gathers the rows only after fill has dropped them. A new sort order uses the same ones.
  if (!m_rows) {
    m_rows = kv_Make<Rows>();
    m_rows->items = m_mode == EQUIPMODE_ROD ? rodRows() : lureRows();
  }
  Panel(this).show("label_nothing", m_rows->items.empty());
  showSorted(*m_list, m_rows, std::span<const Key>(KEYS), m_sortType,
             FindCustomId_Safety<kv_SimpleButton>("btn_sort_list"));
}

void FishingEquip_UI::sortByNext() {
  // Wraps around: with two types it goes from 0 to 1 and back to 0.
  m_sortType = (m_sortType + 1) % E_SORT_TYPE_COUNT;
  UpdateItemList();
}

void FishingEquip_UI::UpdateSelectItem(kv_EquipableItemBase& item) {
  // Must come before showStats, which reads the selection to work out the change.
  m_selected = &item;
  showItem("group_equip_after", item.itemInfo(), item.itemUID());
  showStats();
  // An item above the player's level can be looked at and compared, but not requested.
  Set_UIEnable("btn_change", hasLevelFor(*item.itemInfo()));
}

// --- The two items and what the change brings ---

void FishingEquip_UI::showPresent() {
  // A uid of 0 will do for a lure, because showItem uses it only for a rod's toughness.
  if (m_mode == EQUIPMODE_LURE) return showItem("group_equip_before", chosenLure(), 0);
  const auto* const rod = wornRod();
  showItem("group_equip_before", rod ? rod->itemInfo() : nullptr, rod ? rod->itemUID() : 0);
}

// Serves both the present and the chosen item, so the two groups must hold their children in the
// same order. One label carries either the toughness of a rod or the number of lures held, and the
// caption that fits is shown beside it. Without an item, dashes take the place of the values.
void FishingEquip_UI::showItem(std::string_view groupId, const kv_ItemBaseInfoType* item, std::uint32_t uid) {
  const auto& group = FindCustomId_Safety(groupId);
  const auto showCaption = [&](ItemPlace place, bool isShown) {
    if (auto* const caption = childAt<kv_CoreControl>(&group, place)) caption->setVisible(isShown);
  };
  showCaption(INDEX_LABEL_TOUGHNESS, m_mode == EQUIPMODE_ROD);
  showCaption(INDEX_LABEL_COUNT_NAME, m_mode == EQUIPMODE_LURE);
  if (auto* const icon = childAt<kv_ItemIcon>(&group, INDEX_ITEM_ICON)) icon->Set_ItemType(item, 0);
  writeChild(&group, INDEX_LABEL_GRADE, item ? std::to_string(int(item->m_eItem_Grade)) : "-");
  writeChild(&group, INDEX_LABEL_COUNT,
             !item                     ? "-"
             : m_mode == EQUIPMODE_ROD ? toughnessText(*item, uid)
                                       : heldLuresText(item->m_cidKey));
}

void FishingEquip_UI::showStats() {
  if (m_mode == EQUIPMODE_ROD) showRodStats();
  else showLureStats();
}

void FishingEquip_UI::showRodStats() {
  using namespace qd_CharStatsHelper;
  // Each pair holds the total to show and the rod's own part of it, in the order of the group's
  // rows.
  constexpr std::pair<StatKey, StatKey> ROWS[] = {
      {E_STAT_TYPE_FISHING_POWER_TOTAL, E_STAT_TYPE_ITEM_FISHING_POWER},
      {E_STAT_TYPE_FISHING_CASTING_TOTAL, E_STAT_TYPE_ITEM_FISHING_CASTING},
      {E_STAT_TYPE_FISHING_LINESTRENGTH_TOTAL, E_STAT_TYPE_ITEM_FISHING_LINESTRENGTH}};
  const kv_StatDictionary now = GetFishingStat(kv_UserDB::UserStatusModel().FishingLevel());
  const kv_StatDictionary selected = GetHasFishingRodStat(m_selected.get());
  const auto& group = FindCustomId_Safety("group_rod_status");
  for (std::size_t row = 0; row < std::size(ROWS); ++row) {
    const auto [total, ofRod] = ROWS[row];
    // Only the rods' parts are compared: with a total of 120, of which the worn rod gives 30, a
    // chosen rod of 45 shows 120 and a change of 15. Without a selection the change is 0.
    showStat(&group, row, now[total], m_selected ? selected[ofRod] - now[ofRod] : 0);
  }
}

void FishingEquip_UI::showLureStats() {
  const int now = preferenceOf(kv_UserDB::UserStatusModel().FishingLureCID());
  // The selection has an item id but the preferences go by lure id, hence the conversion. With
  // nothing selected the present value stands in, so the change comes to 0.
  const int selected = m_selected ? preferenceOf(kv_FishingHelper::ConvItemCidToLureCid(m_selected->itemCID())) : now;
  showStat(&FindCustomId_Safety("group_lure_status"), 0, now, selected - now);
}

// --- The change. Notices make it, and close this. A refusal shows by itself and ends the wait. ---

void FishingEquip_UI::requestChange() {
  // All the requests below read the selection, so nothing is sent without one.
  if (!m_selected) return;
  if (m_mode == EQUIPMODE_LURE) {
    kv_NetworkUtil::PhysicalSocket().Send(CPacket_FISHING_CHANGE_LURE_REQ{m_selected->itemCID()});
  } else if (const auto worn = wornInSlot(ItemEquipSlotType::FishingRod)) {
    // With a rod in the slot the request names both units, since the new one finds no room beside
    // it. An empty slot needs only the new one.
    requestSwap(m_selected->itemUID(), worn->itemUID(), EquipWait::COVERED);
  } else {
    requestEquip(m_selected->itemUID(), EquipWait::COVERED);
  }
}
