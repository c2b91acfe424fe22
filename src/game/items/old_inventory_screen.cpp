/*
 * Shows the warehouse under category tabs and sells a single piece through a popup.
 * HomeInventory_UI owns the tabs and passes each change of tab to the InvenSkinLayer that it has
 * put into its container. The layer does the listing through its base and overrides only the
 * question about one piece.
 */
#include "game/items/old_inventory_screen.h"

#include <algorithm>

#include "data/constants/const_tids.h"
#include "data/constants/const_vars.h"
#include "data/tables/items/item_tables.h"
#include "game/fillers/items/item_detail_view_helper.h"
#include "game/items/inventory_tile.h"
#include "game/menu/back_home.h"
#include "game/scenes/panel.h"
#include "rules/resale.h"
#include "ui/controls/group.h"
#include "ui/controls/icon.h"
#include "ui/documents/data_forms.h"
#include "ui/lists/list_control.h"
#include "ui/popups/dialog_closer.h"

// --- The screen ---

HomeInventory_UI::HomeInventory_UI() { SetBackKey(kv_BackKey_BackHome::INST()); }

// The tab handler uses m_skin, which is created after it is registered. That holds because the
// tabs get their entries only in ActivedCall.
void HomeInventory_UI::InitializedCall() {
  kv_CoreLayerUI::InitializedCall();
  SetFullScreen(true);
  isPatternBG = true;
  SetUseItemDetailView();
  bind("list_tab", m_tabs);
  m_tabs->setItemRendererClass<kv_TileCategoryTab>();
  on("list_tab", kv_EventType_UIEvent::CHANGE_SELECTION, [this] { m_skin->ChangeCategory(m_tabs->selectedIndex()); });

  m_skin = kv_ControlFactory::Create<InvenSkinLayer>();
  m_skin->Load_Immediately(kv_ConstVars::HOMEINVEN_RES_SKILL);
  FindCustomId_Safety<kv_Group>("group_skinable_container").AddChild(m_skin);
}

// The layer has opened by now, on its first tab.
void HomeInventory_UI::ActivedCall() {
  kv_CoreLayerUI::ActivedCall();
  m_tabs->DataProvider().Set(InventoryPanel::tabs());
  m_tabs->setSelectedIndex(kv_EInvenTabCategory::ALL);
}

// --- The layer ---

void InvenSkinLayer::InitializedCall() {
  InventoryPanel::InitializedCall();
  // The handlers carry no names, so keep their order.
  DataFormContainer().setEventFormSource({{this, [this] { StepSort(); }},
                                          {this, [this] { StartSellMode(); }},
                                          {this, [this] { FinishSelling(); }},
                                          {this, [this] { OfferMoreSlots(); }}});
}

// Needs a row with info. The handlers copy what they use and not the row, which may go while the
// popup is open.
void InvenSkinLayer::PopupSingleSelection(const ItemRow& row) {
  // Shared by the popup's handlers, which run after this method has returned.
  struct Sale {
    Piece piece;
    int most = 1, price = 0;
    kv_DialogCloser closer;

    void change(int by) {
      const auto dialog = closer.dialog();
      if (!dialog) return;
      // Stays between 1 and most: with 5 in the stack, one more than 5 is still 5, and one less
      // than 1 is still 1.
      piece.count = std::max(std::min(piece.count + by, most), 1);
      dialog->content().Set_UILabelText("label_count", std::to_string(piece.count));
      // Widened before multiplying, because 30000 times 100000 would overflow an int.
      dialog->content().Set_UILabelText("label_cost", std::to_string(std::int64_t(price) * piece.count));
    }
  };
  const auto sale = std::make_shared<Sale>(
      Sale{.piece = {row.uid, 1}, .most = row.stack, .price = kv_ResalePrice(*store(), *row.info), .closer = {}});
  const kv_ItemBaseInfoType& item = *row.info;
  // Reads the count when the button is pressed, not when the popup opens.
  const auto confirm = [this, sale] {
    Sell({sale->piece});
    EndSellMode();
  };
  // Serves both the button and any other refusal, so that sell mode ends either way.
  const kv_UIHandler refuse = sale->closer.closing({this, [this] { EndSellMode(); }});
  const auto dialog = kv_PopupManager::INST->Popup(
      kv_PopupManager::E_POPUP_STYLE01, kv_ConstVars::INVENSKINLAYER_RES_SINGLESELL,
      {.title = qd_UIDataSettingHelper::localText(kv_ConstTIDs::INVENSKINLAYER_SELL),
       .data = {sale->piece.count, sale->price, kv_IconCategoryName(item.m_eIconType), item.m_nIconIndex},
       .handlers = {[sale] { sale->change(-1); }, [sale] { sale->change(1); }, sale->closer.closing({this, confirm}),
                    refuse},
       .refusal = refuse},
      {.options = kv_PopupManager::E_OPT_SHOW_TITLE});
  // Only now is there a dialog to watch, though its handlers had to be made from the closer
  // beforehand.
  sale->closer.watch(dialog);
  if (!dialog) return;
  kv_CoreLayerUI& content = dialog->content();
  content.onClick("icon_item", [&content, cid = int(item.m_cidKey)] { ItemDetailViewHelper::Show(&content, cid); });
  // The count can change only for items that stack.
  for (const char* const id : {"btn_small_left", "btn_small_right"})
    qd_UIDataSettingHelper::SetEnableUI(content.FindCustomId(id), item.m_eStack_Type == ItemStackType::Stack_Add);
}
