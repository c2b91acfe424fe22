/*
 * Shows one row of the upgrade list: the icon, required level, name and description of its item,
 * and a button caption that depends on whether the row is selected. Both InitializedCall and
 * setData go through fill, which reads the item afresh from the tile's data and copes with there
 * being none. A choice isn't handled here but passed to the row's func_select.
 */
#include "game/items/crafting/upgrade_tile.h"

#include "data/constants/const_tids.h"
#include "data/tables/items/item_tables.h"
#include "data/text_l10n.h"
#include "game/fillers/items/item_detail_view_helper.h"
#include "game/fillers/row_item.h"
#include "game/scenes/panel.h"
#include "ui/core/ui_helper.h"
#include "ui/documents/data_forms.h"

using qd_UIDataSettingHelper::localText;

void kv_TileItemUpgrade::InitializedCall() {
  DataFormContainer().setEventFormSource(
      {{this, [this] { choose(); }}, {this, [this] { ItemDetailViewHelper::Show(item()); }}});
  fill();
}

void kv_TileItemUpgrade::setData(kv_ListItem item) {
  const auto* const row = qd_UIDataSettingHelper::takeItem<Row>(*this, std::move(item));
  // Runs ahead of the null check, so that a tile which gets no row loses the texts of the one
  // before.
  fill();
  if (!row) return;
  const std::uint32_t caption =
      row->selected ? kv_ConstTIDs::TILEITEMUPGRADE_SELL_BTN_2 : kv_ConstTIDs::TILEITEMUPGRADE_SELL_BTN;
  qd_UIHelper::SetComponentPropertyAll(FindCustomId_Safety("item_button"), "text", kv_TextL10N::INST().Get(caption));
}

const kv_ItemBase* kv_TileItemUpgrade::item() const {
  const Row* row = dataAs<Row>();
  return row ? row->item.get() : nullptr;
}

void kv_TileItemUpgrade::fill() {
  const kv_ItemBaseInfoType* info = item() ? item()->itemInfo() : nullptr;
  const std::string& level = kv_TextL10N::INST().Get(kv_ConstTIDs::TILEITEMUPGRADE_LV);
  Set_UIItemIcon_ItemBase("item_icon", item());
  Set_UILabelText("item_level", info ? level + std::to_string(info->m_nRequire_BaseLevel) : "");
  Set_UILabelText("item_name", localText(info ? info->m_nName_TID : 0));
  Set_UILabelText("item_desc", localText(info ? info->m_nDescription_TID : 0));
}

void kv_TileItemUpgrade::choose() {
  // This copy holds on to the row while its own func_select runs. Without it, rebuilding the list
  // inside that call could destroy the function being executed.
  const kv_ListItem held = data();  // the screen rebuilds its list
  if (const Row* row = dataAs<Row>()) row->func_select(*this);
}
