/*
 * Shows the item that was made and, when the popup ends, updates the store or opens it again, then
 * asks whether to wear the item. SetRewardItem() and ActivedCall() both draw through show(), so
 * the popup is right whichever comes first. The item's id and uid are kept for the detail view and
 * for the offer in Finished().
 */
#include "game/items/crafting/store_craft_result_screen.h"

#include "data/constants/const_vars.h"
#include "data/data_factory.h"
#include "data/enums/screen_ids.h"
#include "data/tables/items/item_tables.h"
#include "game/fillers/items/item_detail_view_helper.h"
#include "game/items/crafting/store_craft_screen.h"
#include "game/items/equip_request.h"
#include "game/items/worn_items.h"
#include "game/menu/navi_handler.h"
#include "game/scenes/panel.h"
#include "game/scenes/popup_helper.h"
#include "player/items/equip_helper.h"
#include "ui/ui_mgr.h"

namespace {

constexpr std::uint32_t PUT_ON = 7120772, EXCHANGE = 7120773;

void offerToWear(const kv_ItemBaseInfoType& item, std::uint32_t uid) {
  const int slot = item.m_eLink_EquipSlot;
  const bool isAccessory = slot == ItemEquipSlotType::Accessory;
  if (slot == ItemEquipSlotType::None || !qd_EquipHelper::IsEquipableOnPC(&item)) return;
  // An accessory is never exchanged for a worn one, so it is offered only while there is room for
  // one more.
  if (isAccessory && !canWearOneMore(slot)) return;
  // Looked up for the question and again at the answer, since the slot may change in between: if
  // it was empty and has been filled, the answer leads to a swap.
  const auto replaced = [=] { return isAccessory ? nullptr : wornInSlot(slot); };
  PopupHelper::confirm(qd_UIDataSettingHelper::localText(replaced() ? EXCHANGE : PUT_ON), [=] {
    if (const auto worn = replaced()) requestSwap(uid, worn->itemUID());
    else requestEquip(uid);
  });
}

}  // namespace

StoreCraft_Result_UI::StoreCraft_Result_UI() : ResultPopup(kv_ConstVars::STORECRAFTRESULT_EFFECT_ID) {
  SetBackKey(BackKeyHelper::BackKeyBreakNone());
}

void StoreCraft_Result_UI::InitializedCall() {
  ResultPopup::InitializedCall();
  onClick("icon_item", [this] {
    if (m_ItemCID != 0 && m_ItemStack > 0) ItemDetailViewHelper::Show(this, m_ItemCID, m_ItemUID);
  });
}

void StoreCraft_Result_UI::ActivedCall() {
  ResultPopup::ActivedCall();
  show();
}

void StoreCraft_Result_UI::SetRewardItem(std::uint32_t uid, int cid, int stack) {
  m_ItemUID = uid, m_ItemCID = cid, m_ItemStack = stack;
  show();
}

void StoreCraft_Result_UI::show() {
  const auto* const item = kv_DataFactory::ItemBaseInfo().Get(m_ItemCID);
  // Without a known item or a positive count, as before SetRewardItem(), the popup is left as it
  // is.
  if (!item || m_ItemStack <= 0) return;
  Set_UIItemIcon_ItemType("icon_item", item, m_ItemStack);
  Set_UILabelText("label_name", qd_UIDataSettingHelper::localText(item->m_nName_TID));
}

void StoreCraft_Result_UI::Finished(bool) {
  // The player may have left the store while the building was at work.
  if (auto* const store = kv_OpenScreen<StoreCraft_UI>(UIFileCID::StoreCraft)) store->EndCraft();
  else NaviHandler::INSTANCE().OnUI_StoreCraft();
  if (const auto* const item = kv_DataFactory::ItemBaseInfo().Get(m_ItemCID)) offerToWear(*item, m_ItemUID);
}
