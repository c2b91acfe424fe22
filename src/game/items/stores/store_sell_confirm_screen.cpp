/*
 * Asks about a sale: it shows the price of the chosen things and hands their uids and counts to
 * the confirm callback. SetStoreInfo has to come before SetItemInfo, which works out the price at
 * once from the store. The uids and counts run in parallel, and the count buttons change the first
 * count while there is a single uid.
 */
#include "game/items/stores/store_sell_confirm_screen.h"

#include <algorithm>

#include "game/fillers/items/item_detail_view_helper.h"
#include "game/fillers/items/item_icon.h"
#include "game/scenes/panel.h"
#include "player/items/item_model.h"
#include "player/user_db.h"
#include "rules/resale.h"

void StoreSell_Confirm_UI::InitializedCall() {
  StoreQuestion::InitializedCall();
  bind("icon_item", m_icon);
  onClick("icon_item", [this] { showDetails(); });
  onClick("btn_decrease", [this] { changeCount(-1); });
  onClick("btn_increase", [this] { changeCount(1); });
}

void StoreSell_Confirm_UI::DeActivedCall() {
  StoreQuestion::DeActivedCall();
  SetStoreInfo(nullptr);
  SetItemInfo({}, {});
  SetCallback(nullptr, nullptr);
}

void StoreSell_Confirm_UI::SetItemInfo(Uids uids, Counts counts) {
  m_uids = std::move(uids);
  m_counts = std::move(counts);
  // Keeps one count for each uid: three uids with the counts 5 and 1 give 5, 1 and 0.
  m_counts.resize(m_uids.size());
  if (m_uids.empty()) return;
  const qd_UIDataSettingHelper::Panel panel = this;
  panel.enable("group_single", isSingle());
  panel.enable("group_multi", !isSingle());
  if (isSingle()) showItem();
  showCost();
}

void StoreSell_Confirm_UI::SetCallback(kv_Call<> onClose, kv_Call<Uids, Counts> onConfirm) {
  m_onClose = std::move(onClose);
  m_onConfirm = std::move(onConfirm);
}

void StoreSell_Confirm_UI::showItem() {
  m_icon->Set_ItemBase(kv_UserDB::ItemModel().GetItem(m_uids.front()));
  m_icon->stack = m_counts.front();
  Set_UILabelText("label_count", std::to_string(m_counts.front()));
}

void StoreSell_Confirm_UI::showCost() {
  // It has 64 bits, for 99 pieces at 50000000 come to 4950000000, more than a 32-bit int holds.
  // Without a store, or for an item that is gone, nothing is added.
  std::int64_t total = 0;
  for (std::size_t i = 0; i < m_uids.size(); ++i) {
    const kv_ItemBase* const item = kv_UserDB::ItemModel().GetItem(m_uids[i]);
    if (m_store && item && item->itemInfo())
      total += std::int64_t(kv_ResalePrice(*m_store, *item->itemInfo())) * m_counts[i];
  }
  Set_UILabelText("label_cost", std::to_string(total));
}

// Up to all that there is of it, and not only the piece that was selected.
void StoreSell_Confirm_UI::changeCount(int by) {
  const kv_ItemBase* const item = isSingle() ? kv_UserDB::ItemModel().GetItem(m_uids.front()) : nullptr;
  if (!item) return;
  // The lower bound is applied last and wins: 1 - 1 gives 0 and then 1, while 5 + 1 of a stack of
  // 5 stays 5.
  m_counts.front() = std::max(std::min(m_counts.front() + by, item->stack()), 1);
  showItem();
  showCost();
}

void StoreSell_Confirm_UI::showDetails() {
  if (isSingle()) ItemDetailViewHelper::Show(kv_UserDB::ItemModel().GetItem(m_uids.front()));
}

void StoreSell_Confirm_UI::cancel() {
  m_onClose();
  close();
}

void StoreSell_Confirm_UI::confirm() {
  // The callback runs before close(), because DeActivedCall clears it together with the items.
  m_onConfirm(m_uids, m_counts);
  close();
}
