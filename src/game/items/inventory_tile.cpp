/*
 * Draws the inventory's item tiles and two kinds of category tab. In each, setData fills in what
 * depends on the row, and mark shows what depends on the selection. An item tile's mark also reads
 * the row's flags for selling and temporary storage, so the same selection looks different in and
 * out of the sell mode.
 */
#include "game/items/inventory_tile.h"

#include "data/constants/const_vars.h"
#include "data/tables/items/item_tables.h"
#include "game/fillers/items/item_detail_view_helper.h"
#include "game/fillers/items/item_icon.h"
#include "game/fillers/items/item_ui_helper.h"
#include "game/fillers/row_item.h"
#include "game/scenes/panel.h"
#include "ui/documents/data_forms.h"

using qd_UIDataSettingHelper::localText;
using qd_UIDataSettingHelper::Panel;
using qd_UIDataSettingHelper::takeItem;

// --- Items ---

void kv_TileInven::InitializedCall() { bind("icon_item", m_icon); }

void kv_TileInven::setData(kv_ListItem item) {
  kv_TileControl::setData(item);
  const auto* const row = dataAs<db_InventoryItem>();
  const kv_ItemBaseInfoType* const info = row ? row->info : nullptr;
  // A tile without a row vanishes, while one whose row has no item info stays visible but takes no
  // input.
  setVisible(row != nullptr);
  SetInputEnable(info != nullptr);
  m_icon->Set_ItemType(info, info ? row->stack : 0);
  qd_UIHelper::SetItemStateColor(m_icon.get(), nullptr, &kv_ColorMatrix::IDENTITY, 0, info ? int(info->m_cidKey) : 0,
                                 row ? row->uid : 0);
  // Needed even if the selection is unchanged, because the new row may differ in bIsRemoveMode or
  // m_bTempItem, on which the panels depend.
  mark(selected);
}

void kv_TileInven::mark(bool isSelected) {
  const auto* const row = dataAs<db_InventoryItem>();
  // A selected tile shows either the plain frame or, in the sell mode, the tick with its own
  // panel, never both. The tick also hides the panel for temporary items: a temporary item for
  // sale shows panel_expire until it is ticked.
  const bool isForSale = row && row->bIsRemoveMode, isTicked = isForSale && isSelected;
  const Panel panel = this;
  panel.show("panel_expire", row && row->m_bTempItem && !isTicked);
  panel.show("panel_selected", isSelected && !isForSale);
  panel.show("panel_selected_multi", isTicked);
  Set_UIControlVisible("img_checkbox_bg", isForSale);
  Set_UIControlVisible("img_checkbox_check", isTicked);
}

void kv_TileInven::OnClick() {
  const auto* const row = dataAs<db_InventoryItem>();
  // Details need a tile that is already selected. In the sell mode a tap only ticks or unticks, so
  // they stay shut.
  if (selected && row && row->info && !row->bIsRemoveMode)
    ItemDetailViewHelper::Show(this, row->info->m_cidKey, row->uid);
}

// --- Tabs ---

void kv_TileNewCategoryTab::setData(kv_ListItem item) {
  const auto* const tab = takeItem<int>(*this, std::move(item));
  if (tab) Set_UIButtonText("btn_category", 0, localText(kv_EInvenTabCategory::label(*tab)));
}

// The button of the open tab is disabled, which both sets it apart and keeps it from being pressed
// again.
void kv_TileNewCategoryTab::mark(bool isSelected) { Set_UIEnable("btn_category", !isSelected); }

namespace {

int iconOf(int tab) {
  using Tab = kv_EInvenTabCategory;
  switch (tab) {
    case Tab::ALL:
      return kv_ConstVars::INVENTILECATEGORY_ICON_ALL;
    case Tab::EQP:
      return kv_ConstVars::INVENTILECATEGORY_ICON_EQP;
    case Tab::COS:
      return kv_ConstVars::INVENTILECATEGORY_ICON_COS;
    case Tab::DECO:
      return kv_ConstVars::INVENTILECATEGORY_ICON_DECO;
    case Tab::ETC:
      return kv_ConstVars::INVENTILECATEGORY_ICON_ETC;
    // Tabs without a case of their own share the icon of the materials, which matches the name
    // that kv_TileCategoryTab gives to those between MAT and MAX.
    default:
      return kv_ConstVars::INVENTILECATEGORY_ICON_MAT;
  }
}

}  // namespace

void kv_TileCategoryTab::InitializedCall() { bind("icon_tab", m_icon); }

void kv_TileCategoryTab::setData(kv_ListItem item) {
  using Tab = kv_EInvenTabCategory;
  const auto* const tab = takeItem<int>(*this, std::move(item));
  if (!tab) {
    // A tile without a tab must not keep the icon of the one it showed before.
    m_icon->index = -1;
    return;
  }
  // Only the label falls back to MAT, as for MAT + 1; MAT itself and the tabs below it keep their
  // own. The icon is still looked up by the real tab.
  const int named = *tab > Tab::MAT && *tab < Tab::MAX ? int(Tab::MAT) : *tab;  // those that never got their own
  DataFormContainer().setDataFormSource(
      {kv_IconCategoryName(IconType::ETC_64), iconOf(*tab), localText(Tab::label(named))});
}

void kv_TileCategoryTab::mark(bool isSelected) { Set_UIControlVisible("group_selected", isSelected); }
