/*
 * Lists the warehouse and sells what the player selects in it. confirmSale() hands the selected
 * units to the confirmation, whose answer comes back through Sell(), which sends one request per
 * unit. OnSendSell and OnRecvSell take and release the input lock around each. UpdateItemList()
 * rebuilds the rows and carries the selection over by unit, so a caller that wants it gone clears
 * it first.
 */
#include "game/items/stores/store_sell_screen.h"

#include "data/constants/const_tids.h"
#include "data/enums/screen_ids.h"
#include "data/tables/items/item_tables.h"
#include "data/tables/items/store_tables.h"
#include "game/fillers/items/item_icon.h"
#include "game/fillers/items/item_ui_helper.h"
#include "game/items/stores/store_category_tile.h"
#include "game/items/stores/store_sell_confirm_screen.h"
#include "game/items/warehouse_extension.h"
#include "game/scenes/panel.h"
#include "player/items/item_model.h"
#include "player/user_db.h"
#include "protocol/messages/item_messages.h"
#include "protocol/messages/shop_messages.h"
#include "protocol/network_util.h"
#include "ui/lists/list_control.h"
#include "ui/ui_mgr.h"

using qd_UIDataSettingHelper::localText;
using qd_UIDataSettingHelper::Panel;
using T = kv_ConstTIDs;

void StoreSell_UI::InitializedCall() {
  Store_UI::InitializedCall();
  m_ListItem->setItemRendererClass<StoreSell_Item_Tile>();
  m_ListItem->multiSelection = true;
  on("list_item", kv_EventType_UIEvent::CHANGE_SELECTION, [this] { onSelection(); });
  const Panel panel = this;
  panel.enable("btn_sell", false);  // it would begin the picking, which never ends here
  panel.enable("btn_sell_confirm", true);
  onClick("btn_sort", [this] { stepSort(); });
  FindCustomId_Safety("btn_sort").countsEachTap = true;
  onClick("btn_sell_confirm", [this] { confirmSale(); });
  onClick("btn_storage",
          [] { offerWarehouseExtension({.limitOk = T::BTN_OK_02, .yes = T::CONFIRM_OK, .no = T::CONFIRM_CANCEL}); });
}

void StoreSell_UI::ActivedCall() {
  Store_UI::ActivedCall();
  clearSelection();
}

void StoreSell_UI::redraw() {
  Store_UI::redraw();
  UpdateStorageInfo();
}

// --- The rows ---

void StoreSell_UI::UpdateCategoryList() {
  // These tabs come from the fixed inventory categories and not from the building, so they need no
  // building info. The tab on opening, CATEGORY_ALL, is the first of them, 0.
  std::vector<CategoryData> tabs;
  for (int tab = 0; tab < kv_EInvenTabCategory::MAX; ++tab)
    tabs.push_back({tab, localText(kv_EInvenTabCategory::label(tab))});
  showTabs(std::move(tabs));
}

void StoreSell_UI::setCurrentCategory(int category) {
  // Cleared before the base call, whose UpdateItemList() would otherwise select the same units
  // again among the new tab's rows.
  m_ListItem->setSelectedIndices({});
  Store_UI::setCurrentCategory(category);
  clearSelection();
}

void StoreSell_UI::UpdateItemList() {
  constexpr int STACK = 99;  // whatever the item's own maximum is
  // Read before the rows are replaced, since the list's selection refers to the old ones.
  const SelectedUnits selected = selectedUnits(*m_ListItem);
  const auto rows = kv_Make<kv_ListOf<ItemRow>>();
  rows->items = makeItemRows<ItemRow>(kv_UserDB::ItemModel().GetWarehouse(), CurrentCategory(),
                                      [](const kv_ItemBaseInfoType*) { return STACK; });
  sortByChain(rows->items, itemSortKeys(), ms_SortType);
  m_ListItem->DataProvider().SetReference(rows);
  m_ListItem->ValidateList();
  selectUnits(*m_ListItem, selected);
  Set_UIButtonText("btn_sort", 0, localText(sortLabel(itemSortKeys(), ms_SortType)));
  // Units that have left the warehouse cannot be selected again, so the sell button is checked
  // anew.
  onSelection();
}

void StoreSell_UI::stepSort() {
  // Wraps round: with a COUNT of 4, the order 3 is followed by (3 + 1) % 4 = 0.
  ms_SortType = (ms_SortType + 1) % ItemSort::COUNT;
  UpdateItemList();
}

void StoreSell_UI::UpdateStorageInfo() {
  const kv_ItemModel& items = kv_UserDB::ItemModel();
  Set_UILabelText("label_storage", std::to_string(items.GetWarehouseSlotSize()) + localText(T::STORESELL_SLASH) +
                                       std::to_string(items.GetWarehouseMaxSlotSize()));
}

// --- The selection ---

void StoreSell_UI::clearSelection() {
  m_ListItem->setSelectedIndices({});
  m_ListItem->beginMultiSelect();
  onSelection();
}

void StoreSell_UI::onSelection() {
  FindCustomId_Safety("btn_sell_confirm").SetEnable(!m_ListItem->selectedIndices().empty());
}

// --- Selling ---

void StoreSell_UI::confirmSale() {
  std::vector<std::uint32_t> uids;
  std::vector<int> counts;
  for (const auto& [uid, count] : selectedUnits(*m_ListItem)) uids.push_back(uid), counts.push_back(count);
  if (uids.empty()) return;
  // The lambda holds its own copies, so the clearSelection() below does not touch what the player
  // is being asked about.
  kv_UIMgr::INST->ckey_active<StoreSell_Confirm_UI>(
      UIFileCID::StoreSell_Confirm, this, [this, uids, counts](StoreSell_Confirm_UI& question) {
        question.SetStoreInfo(StoreInfo());
        question.SetItemInfo(uids, counts);
        question.SetCallback(nullptr, {this, [this](auto sold, auto pieces) { Sell(sold, pieces); }});
      });
  clearSelection();
}

void StoreSell_UI::Sell(const std::vector<std::uint32_t>& uids, const std::vector<int>& counts) {
  // The player may confirm when this store is no longer active or the building has no store row;
  // then nothing is sent.
  if (!StoreInfo() || !IsActivated()) return;
  for (std::size_t i = 0; i < uids.size(); ++i)
    if (kv_UserDB::ItemModel().GetItem(uids[i]))  // it may have left since the player was asked
      kv_NetworkUtil::PhysicalSocket().Send(CPacket_RESELL_ITEM_REQ{StoreInfo()->m_cidKey, uids[i], counts[i]});
}

void StoreSell_UI::OnSendSell(const CPacket_RESELL_ITEM_REQ&) { beginRequest(); }

void StoreSell_UI::OnRecvSell(const CPacket_RESELL_ITEM_RES& answer) {
  const bool isSold = endRequest(answer.m_sErrorCode);
  if (isSold) kv_UserDB::ItemModel().RecvResellRemove();
  // The keeper speaks once nothing is waiting. An answer with an error brings no line from him,
  // even after others that succeeded.
  if (isSold && !isWaiting()) UpdateCartoonBox(DEAL);
}

void StoreSell_UI::OnSendExtend(const CPacket_UPGRADE_ITEM_SLOT_REQ&) { beginRequest(); }

void StoreSell_UI::OnRecvExtend(const CPacket_UPGRADE_ITEM_SLOT_RES& answer) {
  // Ends the wait and shows the error, if there is one. The storage label stays as it is here;
  // redraw() sets it.
  endRequest(answer.m_sErrorCode);
}

// --- Its tile ---

void StoreSell_Item_Tile::setData(kv_ListItem item) {
  kv_TileControl::setData(item);
  const auto* const row = dataAs<ItemRow>();
  auto& icon = FindCustomId_Safety<kv_ItemIcon>("icon_item");
  icon.Set_ItemType(row ? row->info : nullptr, row ? row->stack : 0);
  qd_UIHelper::SetItemStateColor(&icon, nullptr, &kv_ColorMatrix::IDENTITY, 0,
                                 row && row->info ? int(row->info->m_cidKey) : 0, row ? row->uid : 0);
  // A tile that is given other data has to take over the mark of its new row; without a row,
  // mark() hides it.
  mark(selected);
}

void StoreSell_Item_Tile::mark(bool isSelected) {
  const bool isThere = dataAs<ItemRow>() != nullptr;
  setVisible(isThere);
  Set_UIControlVisible("img_selected_bg", isThere);
  Set_UIControlVisible("img_selected", isThere && isSelected);
}
