/*
 * Offers the warehouse's decorations for placing and shows how many stand in the town against how
 * many may. A release over the list goes through OnMouseUp to choose, which checks the room left,
 * the row's item and its prop before the decoration scene makes a temporary one. DecoCountUI shows
 * the same two numbers without the list. Both screens ask kv_HometownCalcHelper for them at each
 * update and keep no copy, so they are only as fresh as the last call of UpdateCount.
 */
#include "game/town/editing/decoration_screens.h"

#include "data/constants/const_tids.h"
#include "data/constants/const_vars.h"
#include "data/data_factory.h"
#include "data/tables/items/item_tables.h"
#include "data/tables/world/building_tables.h"
#include "engine/core_engine.h"
#include "game/menu/back_home.h"
#include "game/menu/hud_manager.h"
#include "game/menu/navi_manager.h"
#include "game/scenes/panel.h"
#include "game/town/editing/hometown_calc_helper.h"
#include "game/town/editing/placement_tiles.h"
#include "game/town/editing/step_hometown_deco.h"
#include "player/items/item_model.h"
#include "player/user_db.h"
#include "rules/decorations.h"
#include "ui/lists/list_control.h"
#include "ui/popups/dialog_closer.h"
#include "ui/text/text_label.h"

using qd_UIDataSettingHelper::localText;

namespace {

// A screen that is not there takes up no width, so the callers can pass null for a missing bar.
int widthOf(const kv_CoreLayerUI* screen) { return screen ? screen->width() : 0; }

// What counts is the kind of data the item's row changes into; an item without a row is left out.
bool isDecoration(const kv_ItemBase& item) {
  return item.itemInfo() && item.itemInfo()->m_eChangeData_Type == ItemChangeDataType::PropInfo;
}

}  // namespace

// --- The list ---

Deco_PlacementUI::Deco_PlacementUI() { SetBackKey(kv_BackKey_BackHome::INST()); }

void Deco_PlacementUI::InitializedCall() {
  bind("list_building", m_list);
  bind("label_getdecoNumber", m_count);
  bind("label_decoMax", m_maximum);
  m_list->setItemRendererClass<kv_TileDeco>();
  // This list has a count and no hints: a full town is told by a dialog in choose.
  Set_UIControlVisible("group_count", true);
  Set_UIControlVisible("tooltipbg", false);
  Set_UILabelText("tooltip", "");
}

void Deco_PlacementUI::ActivedCall() {
  kv_CoreLayerUI::ActivedCall();
  const kv_Rectangle view = kv_EngineINST->GetViewPort();
  const HudItem* const corner = HudManager::INSTANCE().GetHUDItem(HudItemId::DECORATIONS);
  // Centred in what the HUD's decoration corner leaves free. With a view of 1000, a corner of 200
  // and a screen of 400 wide, x is 200; without the corner it is 300.
  MoveTo(int((view.width - widthOf(corner ? corner->HUDItemUI() : nullptr) - width()) * 0.5),
         int(view.height - height() - kv_ConstVars::DECOPLACEMENT_OFFSET_Y));
  // Takes up what has changed in the warehouse and the town while the screen was closed.
  redraw();
}

void Deco_PlacementUI::DeActivatingCall() {
  m_list->setSelectedIndex(-1);
  kv_CoreLayerUI::DeActivatingCall();
}

void Deco_PlacementUI::redraw() {
  UpdateList();
  UpdateCount();
}

void Deco_PlacementUI::UpdateList() {
  kv_ItemList decorations;
  kv_UserDB::ItemModel().GetItemByFilter(kv_EItemStorage::E_WAREHOUSE, isDecoration, decorations);
  kv_FitPlacementBar(*m_list, FindCustomId_Safety("group_list_bg"), int(decorations.size()));
  m_list->DataProvider().Set(decorations);
}

void Deco_PlacementUI::UpdateCount() {
  // Each number is fetched once and reused below, as counting makes and disposes of a prop for
  // each decoration of the town.
  const int count = kv_HometownCalcHelper::CountDecorations(), maximum = kv_HometownCalcHelper::MaxDecorations();
  // Reaching the maximum already counts as full: 20 of 20 has the full colour, 19 of 20 the other.
  // Without a row for the town's level the maximum is 0, which is full at any count.
  const unsigned colour = count >= maximum ? kv_ConstVars::DECOPLACEMENT_COL_DECOCOUNT_FULL
                                           : kv_ConstVars::DECOPLACEMENT_COL_DECOCOUNT_LESS;
  m_count->setText(std::to_string(count));
  m_maximum->setText(std::to_string(maximum));
  m_count->DefaultFormat().color = m_maximum->DefaultFormat().color = colour;
}

int Deco_PlacementUI::OnMouseUp(kv_Point point, kv_Mouse& mouse) {
  // The scene may close this screen from within choose, so it is held until the answer has been
  // returned.
  const kv_Ref held(this);
  const int answer = kv_CoreLayerUI::OnMouseUp(point, mouse);
  if (kv_ReturnCodeType::CONTINUE(answer)) return answer;
  const int chosen = m_list->selectedIndex();
  // The index is read first and cleared before choose runs. A tile toggles its selection on
  // release, so a row left selected would be deselected by the next tap instead of chosen.
  m_list->setSelectedIndex(-1);
  if (chosen != -1) choose(chosen);
  return answer;
}

// The scene closes this screen.
void Deco_PlacementUI::choose(int index) {
  // Checked before the item is looked at, so in a full town a tap on any row ends in the dialog.
  if (kv_HometownCalcHelper::CountDecorations() >= kv_HometownCalcHelper::MaxDecorations()) {
    kv_DialogCloser::tell(localText(kv_ConstTIDs::DECOPLACEMENT_PLACE_POPUP_01),
                          localText(kv_ConstTIDs::DECOPLACEMENT_PLACE_POPUP_02), localText(kv_ConstTIDs::BTN_OK_02));
    return;
  }
  const kv_ItemRenderer* const row = m_list->GetItemRenderer(index);
  const kv_Ref item = row ? row->dataAs<kv_ItemBase>() : nullptr;
  auto* const scene = kv_EngineINST->FindFromClass<Step_HomeTown_Deco>();
  // The item must lead to a row of the prop table; otherwise nothing is begun and the screen stays
  // open.
  if (scene && item && item->itemInfo() && kv_DataFactory::Prop().Get(kv_PropOfItem(*item->itemInfo())))
    scene->CreateTempAdornEntity(item->itemCID());
}

// --- The count by itself ---

DecoCountUI::DecoCountUI() { belongToPlace(); }

void DecoCountUI::ActivedCall() {
  const kv_Rectangle view = kv_EngineINST->GetViewPort();
  const NaviNode* const bar = NaviManager::INSTANCE().GetActiveNode(NaviNodeType::SideContainer);
  // A tenth of the width that the side bar and this screen leave free: with a view of 1000, a bar
  // of 200 and a screen of 100, x is 70.
  MoveTo(int((view.width - widthOf(bar ? bar->screen() : nullptr) - width()) * 0.1),
         int((view.height - height()) * 0.8));
  UpdateCount();
}

void DecoCountUI::UpdateCount() {
  Set_UILabelText("label_getdecoNumber", std::to_string(kv_HometownCalcHelper::CountDecorations()));
  Set_UILabelText("label_decoMax", std::to_string(kv_HometownCalcHelper::MaxDecorations()));
}
