/*
 * Draws one slot and passes taps on its buttons to the functions in its data. setData() looks up
 * the worn item and keeps it in m_worn, which the tap on the icon reads later. The add and change
 * buttons share open(), which hands over the slot's kind and place.
 */
#include "game/items/costumes/costume_slot_tile.h"

#include "game/fillers/items/item_detail_view_helper.h"
#include "game/fillers/items/item_icon.h"
#include "game/fillers/row_item.h"
#include "game/items/worn_items.h"
#include "game/scenes/panel.h"
#include "player/items/equip_helper.h"

using qd_UIDataSettingHelper::SetEnableUI;
using qd_UIDataSettingHelper::takeItem;

kv_TileCostumeEquipSlot::kv_TileCostumeEquipSlot() = default;
kv_TileCostumeEquipSlot::~kv_TileCostumeEquipSlot() = default;

void kv_TileCostumeEquipSlot::InitializedCall() {
  bind("icon_item", m_icon);
  onClick("group_img_icon", [this] { ItemDetailViewHelper::Show(m_worn.get()); });
  onClick("btn_add", [this] { open(&db_CostumeSlot::add); });
  onClick("btn_change", [this] { open(&db_CostumeSlot::change); });
}

void kv_TileCostumeEquipSlot::setData(kv_ListItem item) {
  const auto* const slot = takeItem<db_CostumeSlot>(*this, std::move(item));
  // Comes after takeItem(), since place() reads the tile's data. A tile without data lets go of
  // its former item.
  m_worn = slot ? wornInSlot(slot->slotKind, place()) : nullptr;
  if (!slot) return;
  Set_UILabelText_Key("label_slot", ItemDetailViewHelper::EquipSlotNameTID(slot->slotKind));
  showInFrame(*m_icon, FindCustomId_Safety("img_empty"), m_worn.get());
  Set_UIControlVisible("group_notapply", m_worn && !qd_EquipHelper::IsEquipableOnPC(m_worn->itemInfo()));
  SetEnableUI(&FindCustomId_Safety("btn_add"), !m_worn);
  // An empty slot still shows the button, but it is disabled when no further item of this kind can
  // be worn.
  FindCustomId_Safety("btn_add").SetEnable(canWearOneMore(slot->slotKind));
  SetEnableUI(&FindCustomId_Safety("btn_change"), m_worn != nullptr);
}

int kv_TileCostumeEquipSlot::place() const {
  const auto* const slot = dataAs<db_CostumeSlot>();
  // The tile's index in its list serves as the place, so the third accessory tile stands for place
  // 2.
  return slot && slot->slotKind == ItemEquipSlotType::Accessory ? dataIndex : -1;
}

void kv_TileCostumeEquipSlot::open(const db_CostumeSlot::Open db_CostumeSlot::*list) {
  const kv_Ref slot(dataAs<db_CostumeSlot>());  // the screen may drop it
  if (slot) ((*slot).*list)(slot->slotKind, place());
}
