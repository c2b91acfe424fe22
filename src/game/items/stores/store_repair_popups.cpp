/*
 * Holds the two popups around a repair: the question before it and the result after it. Both look
 * the repair store up when they close and call back into it, Repair from the first and EndRepair
 * from the second. If the store is gone by then, they just close.
 */
#include "game/items/stores/store_repair_popups.h"

#include "data/constants/const_tids.h"
#include "data/enums/screen_ids.h"
#include "game/fillers/items/item_detail_view_helper.h"
#include "player/items/equip_model.h"
#include "player/user_db.h"
#include "ui/ui_mgr.h"

namespace {

StoreRepair_UI* store() { return kv_OpenScreen<StoreRepair_UI>(UIFileCID::StoreRepair); }

}  // namespace

void StoreRepair_Confirm_UI::confirm() {
  close();
  if (StoreRepair_UI* const open = store()) open->Repair();
}

void StoreRepair_Confirm_UI::setCostInfo(int cost) { Set_UILabelText("label_cost", std::to_string(cost)); }

void StoreRepair_Result_UI::InitializedCall() {
  SetUseItemDetailView();
  m_view.bind(*this, kv_ConstTIDs::STOREREPAIRRESULT_SLASH,
              [](const kv_EquipItemBase& item) { ItemDetailViewHelper::Show(&item); });
  onClick("btn_close", [this] { finish(); });
}

void StoreRepair_Result_UI::ActivedCall() {
  Popup_UI::ActivedCall();
  redraw();
}

// The shine begins anew with each redraw.
unsigned StoreRepair_Result_UI::shownData() const { return kv_UserDB::changes(kv_UserDB::EquipModel); }

// The empty set leaves nothing ticked; m_repairs decides which items shine.
void StoreRepair_Result_UI::redraw() { m_view.show({}, &m_repairs); }

void StoreRepair_Result_UI::DeActivatingCall() {
  // Effects are stopped while the popup's controls are still active, before the base class takes
  // it down.
  m_view.stopEffects();
  Popup_UI::DeActivatingCall();
}

void StoreRepair_Result_UI::finish() {
  close();
  if (StoreRepair_UI* const open = store()) open->EndRepair();
}
