/*
 * Builds the item list from the player's stock and runs the sale of what is selected in it.
 * Changes of tab, sort order or selling mode all go through UpdateList, which makes new rows,
 * sorts them and puts the selection back where that is wanted. FinishSelling goes by the number of
 * selected items: none leaves the mode, one goes to the derived class's question, and several get
 * a common one with a total. Consent leads to Sell, which sends a request per item. After a sale
 * of several, m_awaitsSales and m_wait make redraw and Update hold the list back until the answers
 * have stopped coming.
 */
#include "game/items/inventory_panel.h"

#include <numeric>

#include "data/constants/const_tids.h"
#include "data/constants/const_vars.h"
#include "data/data_factory.h"
#include "game/actors/bubbles/speech_bubble_helper.h"
#include "game/fillers/items/item_detail_view_helper.h"
#include "game/items/inventory_tile.h"
#include "game/items/warehouse_extension.h"
#include "game/scenes/panel.h"
#include "player/items/item_model.h"
#include "player/user_db.h"
#include "protocol/messages/item_messages.h"
#include "protocol/network_util.h"
#include "rules/resale.h"
#include "ui/documents/data_forms.h"
#include "ui/lists/kept_places.h"
#include "ui/lists/list_control.h"
#include "ui/popups/dialog_closer.h"

using qd_UIDataSettingHelper::localText;
using qd_UIDataSettingHelper::SetEnableUI;
using T = kv_ConstTIDs;

void InventoryPanel::InitializedCall() {
  kv_CoreLayerUI::InitializedCall();
  bind("list_item", m_list);
  bind("btn_mode_sell", m_sell);
  bind("btn_mode_sell_confirm", m_confirm);
  m_list->setItemRendererClass<kv_TileInven>();
  m_list->multiSelection = true;
  FindCustomId_Safety("btn_sort").countsEachTap = true;
  on("list_item", kv_EventType_UIEvent::CHANGE_SELECTION, [this] { onSelection(); });
}

void InventoryPanel::ActivedCall() {
  constexpr int PLAYERS_OWN_STORE = 1;
  qd_SpeechBubbleHelper::silenceTown(true);
  // Tab, sort order and scroll position are reset before InitStoreInfo, because that ends in
  // UpdateList, which builds the list from them.
  m_tab = kv_EInvenTabCategory::ALL;
  m_sort = ItemSort::GRADE;
  m_list->setVerticalScrollPosition(0);
  InitStoreInfo(PLAYERS_OWN_STORE);
}

void InventoryPanel::DeActivatingCall() {
  ItemDetailViewHelper::Hide();
  qd_SpeechBubbleHelper::silenceTown(false);
}

// --- The rows ---

std::vector<int> InventoryPanel::tabs() {
  // The values run from 0 to MAX - 1, so a tab's index in a list of them equals its value, and a
  // selected index can go straight to ChangeCategory.
  std::vector<int> tabs(kv_EInvenTabCategory::MAX);
  std::iota(tabs.begin(), tabs.end(), 0);
  return tabs;
}

void InventoryPanel::ChangeCategory(int category) {
  m_tab = category;
  m_list->setVerticalScrollPosition(0);
  UpdateList();
}

void InventoryPanel::StepSort() {
  // LATEST is the last kind on offer, and the step after it wraps round: (LATEST + 1) % OFFERED is
  // 0.
  constexpr int OFFERED = ItemSort::LATEST + 1;
  SetSortItemList((m_sort + 1) % OFFERED);
}

void InventoryPanel::SetSortItemList(int kind) {
  m_sort = kind;
  m_list->setVerticalScrollPosition(0);
  UpdateList();
}

void InventoryPanel::UpdateList() {
  using Tab = kv_EInvenTabCategory;
  const bool keepsSelection = m_options.keepsSelection || kv_KeptPlaces::isOn();
  // Taken before the rows are replaced, since the selection is kept as indices into the old ones.
  // It is put back by item further down, once the list has the new rows.
  const SelectedUnits selected = keepsSelection ? selectedUnits(*m_list) : SelectedUnits();
  const auto keys = itemSortKeysByKind();
  Set_UIButtonText("btn_sort", 0, localText(sortLabel(keys, m_sort)));

  kv_ItemList items = kv_UserDB::ItemModel().GetWarehouse();
  // Counted before the temporary storage is appended, so that it marks the border between the two.
  // With 40 items in the warehouse and 3 in the temporary storage, rows whose latest is 40 to 42
  // become m_bTempItem.
  const int owned = int(items.size());
  if (m_options.listsTempStorage) std::ranges::copy(kv_UserDB::ItemModel().GetTempStorage(), std::back_inserter(items));
  const auto rows = kv_Make<kv_ListOf<db_InventoryItem>>();
  const bool isFishing = m_tab >= Tab::ROD && m_tab <= Tab::FISH;
  // Where fishing tabs aren't listed, the rows stay empty for them, and the list is still given
  // the empty set so that the former tab's items go.
  if (m_options.listsFishing || !isFishing) rows->items = makeItemRows<db_InventoryItem>(items, m_tab, stackMaximum);
  for (const auto& row : rows->items) row->m_bTempItem = row->latest >= owned, row->bIsRemoveMode = m_isSelling;
  sortByChain(rows->items, m_options.sortsByOneKey ? onlyKey(keys, m_sort) : keys, m_sort);

  m_list->DataProvider().SetReference(rows);
  m_list->ValidateList();
  selectUnits(*m_list, selected);
  UpdateCargoLabel();
  UpdateBtnSellEnd();
}

void InventoryPanel::UpdateCargoLabel() {
  const kv_ItemModel& items = kv_UserDB::ItemModel();
  DataFormContainer().setDataFormSource(
      {std::to_string(items.GetWarehouseSlotSize()), std::to_string(items.GetWarehouseMaxSlotSize())});
}

void InventoryPanel::redraw() {
  constexpr double PAUSE_AFTER_SALE = 0.3;
  // Each redraw during the wait starts the pause anew. With redraws at 0 and 0.2 seconds, the list
  // is rebuilt at about 0.5 and not at 0.3.
  if (m_awaitsSales) m_wait = PAUSE_AFTER_SALE;
  else UpdateList();
}

void InventoryPanel::Update(double elapsed) {
  kv_CoreLayerUI::Update(elapsed);
  // While sales are awaited, m_wait stays at 0 until the first redraw, so the countdown can't end
  // before something has changed.
  if (!m_awaitsSales || m_wait <= 0) return;
  m_wait -= elapsed;
  if (m_wait > 0) return;
  m_awaitsSales = false;
  UpdateList();
}

// --- Selling ---

void InventoryPanel::InitStoreInfo(int cidStore) {
  // The store is set first, as the button depends on it. Ending the sell mode then drops a
  // selection that was made for another store.
  m_storeCid = cidStore;
  m_sell->SetEnable(store() != nullptr);
  EndSellMode();
}

const kv_StoreInfoType* InventoryPanel::store() const { return kv_DataFactory::StoreData().Get(m_storeCid); }

void InventoryPanel::StartSellMode() {
  // PopupMultiSelection dereferences store() without a check of its own and relies on the mode not
  // starting without one.
  if (!store()) return;
  // Set before UpdateList, which copies it into the rows as bIsRemoveMode; the tiles take their
  // checkboxes from there.
  m_isSelling = true;
  m_list->setSelectedIndices({});
  m_list->beginMultiSelect();
  UpdateList();
  ItemDetailViewHelper::Hide();
}

void InventoryPanel::EndSellMode() {
  m_isSelling = false;
  // Emptied before UpdateList, which would otherwise read the selection and restore it in the new
  // rows.
  m_list->setSelectedIndices({});
  m_list->endMultiSelect();
  UpdateList();
}

void InventoryPanel::onSelection() {
  if (m_list->selectedIndex() >= 0) ItemDetailViewHelper::Hide();
  UpdateBtnSellEnd();
}

void InventoryPanel::UpdateBtnSellEnd() {
  // Without m_cancel the confirm button stays enabled even when nothing is selected, as it is then
  // the way out of the mode. With m_cancel the two take turns: nothing selected enables m_cancel,
  // and the first selected tile enables the confirm button instead.
  const bool canConfirm = !m_list->selectedIndices().empty() || !m_cancel;
  SetEnableUI(m_sell.get(), !m_isSelling);
  SetEnableUI(m_confirm.get(), m_isSelling && canConfirm);
  SetEnableUI(m_cancel.get(), m_isSelling && !canConfirm);
}

namespace {

// The list follows late after many sales, and what it shows may be gone.
bool isHeld(std::uint32_t uid) {
  const kv_ItemModel& items = kv_UserDB::ItemModel();
  return items.GetItem(uid) || items.GetItem(uid, false);
}

}  // namespace

void InventoryPanel::FinishSelling() {
  // These pointers lead into the list's current rows and hold only until it is rebuilt. Whatever
  // outlives this call, such as a popup's handler, has to copy what it needs.
  Rows selected;
  for (const int index : m_list->selectedIndices())
    if (const auto* const row = m_list->DataProvider().getItemAt<ItemRow>(index); row && isHeld(row->uid))
      selected.push_back(row);
  ItemDetailViewHelper::Hide();
  if (selected.empty()) EndSellMode();
  else if (selected.size() > 1) PopupMultiSelection(selected);
  else if (selected.front()->info) PopupSingleSelection(*selected.front());
}

void InventoryPanel::PopupMultiSelection(const Rows& selected) {
  // Copies of UID and count, which the handler captures by value: the list may be rebuilt while
  // the question is open, and the rows would be gone.
  std::vector<Piece> pieces;
  std::int64_t total = 0;
  for (const ItemRow* const row : selected) {
    pieces.push_back({row->uid, row->stack});
    // Widened before the multiplication, because the product can exceed 32 bits: 3,000,000 for
    // each of 1,000 pieces makes 3,000,000,000, above the 2,147,483,647 an int holds. An item
    // without a resale price adds 0.
    if (row->info) total += std::int64_t(kv_ResaleBonusPrice(*store(), *row->info).value_or(0)) * row->stack;
  }
  kv_DialogCloser closer;
  const auto sell = closer.closing({this, [this, pieces] {
                                      // Set before the requests leave, so that the redraws that
                                      // follow from their answers only restart the pause.
                                      // EndSellMode calls UpdateList itself and so isn't held back
                                      // by it.
                                      m_awaitsSales = true;
                                      Sell(pieces);
                                      EndSellMode();
                                    }});
  // Serves both the second button and the popup's refusal, so either way out of the question also
  // ends the sell mode.
  const kv_UIHandler refuse = closer.closing({this, [this] { EndSellMode(); }});
  closer.watch(kv_PopupManager::INST->Popup(kv_PopupManager::E_POPUP_STYLE01,
                                            kv_ConstVars::INVENSKINLAYER_RES_MULTISELL,
                                            {.title = localText(T::INVENSKINLAYER_SELL),
                                             .data = {localText(T::INVENSKINLAYER_MULTISELL_02), std::to_string(total)},
                                             .handlers = {sell, refuse},
                                             .refusal = refuse},
                                            {.options = kv_PopupManager::E_OPT_SHOW_TITLE}));
}

void InventoryPanel::Sell(const std::vector<Piece>& pieces) const {
  // Asked again here, since an item may have left the player's stock between the question and the
  // consent. Such a piece is skipped and the others are still sold.
  for (const auto& [uid, count] : pieces)
    if (isHeld(uid)) kv_NetworkUtil::PhysicalSocket().Send(CPacket_RESELL_ITEM_REQ{StoreCID(m_storeCid), uid, count});
}

// --- More room ---

void InventoryPanel::OfferMoreSlots() {
  if (canExtendWarehouse()) ItemDetailViewHelper::Hide();
  offerWarehouseExtension({.limitOk = T::INVENSKINLAYER_WARNING_LIMIT_REACHED_02,
                           .yes = T::INVENSKINLAYER_SPENDCASH_NOTI_02,
                           .no = T::INVENSKINLAYER_SPENDCASH_NOTI_03});
}
