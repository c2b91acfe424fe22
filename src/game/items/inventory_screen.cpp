/*
 * Adds to the shared inventory panel a row of category tabs, a separate control for leaving the
 * sell mode, and the question for a single item. A tab's selection goes to ChangeCategory, and the
 * event forms lead to the panel's operations. The question gets the store, the item and its count,
 * and its consent returns to the panel's Sell.
 */
#include "game/items/inventory_screen.h"

#include "data/enums/screen_ids.h"
#include "game/items/inventory_tile.h"
#include "game/items/stores/store_sell_confirm_screen.h"
#include "game/menu/back_home.h"
#include "ui/documents/data_forms.h"
#include "ui/lists/list_control.h"
#include "ui/ui_mgr.h"

HomeInventoryNew_UI::HomeInventoryNew_UI() : InventoryPanel({}) { SetBackKey(kv_BackKey_BackHome::INST()); }

void HomeInventoryNew_UI::InitializedCall() {
  // The base binds its list and buttons here, so it has to run before anything can use them.
  InventoryPanel::InitializedCall();
  SetFullScreen(true);
  isPatternBG = true;
  bind("btn_mode_sell_confirm_disable", m_cancel);
  bind("list_category", m_tabs);
  m_tabs->setItemRendererClass<kv_TileNewCategoryTab>();
  on("list_category", kv_EventType_UIEvent::CHANGE_SELECTION, [this] { ChangeCategory(m_tabs->selectedIndex()); });
  const kv_UIHandler finish{this, [this] { FinishSelling(); }};
  // The order must match the document's event forms. Two of them share finish, because
  // FinishSelling tells by the selection whether to ask or just to leave the mode.
  DataFormContainer().setEventFormSource(
      {{this, [this] { StepSort(); }}, {this, [this] { StartSellMode(); }}, finish, finish, {this, [this] {
                                                                                               OfferMoreSlots();
                                                                                             }}});
}

void HomeInventoryNew_UI::ActivedCall() {
  // The tabs are filled before one is selected, since the index refers to them. The base call
  // comes last and builds the list for the same tab, ALL.
  m_tabs->DataProvider().Set(tabs());
  m_tabs->setSelectedIndex(kv_EInvenTabCategory::ALL);
  InventoryPanel::ActivedCall();
}

void HomeInventoryNew_UI::PopupSingleSelection(const ItemRow& row) {
  using Question = StoreSell_Confirm_UI;
  kv_UIMgr::INST->ckey_active<Question>(
      UIFileCID::StoreSell_Confirm, this, [this, uid = row.uid, count = row.stack](Question& question) {
        question.SetStoreInfo(store());
        question.SetItemInfo({uid}, {count});
        question.SetCallback({this, [this] { EndSellMode(); }},
                             {this, [this](Question::Uids uids, Question::Counts counts) {
                                // The count is the one the question hands back, not the row's
                                // stack. One item went in, so the first entry is the whole answer.
                                Sell({{uids.front(), counts.front()}});
                                EndSellMode();
                              }});
      });
}
