/*
 * Holds the rows and tiles of the list from which the player picks an item to wear. A
 * db_CostumeEquip builds its own item from the ids, and kv_TileCostumeList writes that item's
 * icon, name, class, grade and level into its controls. InitializedCall() must have bound those
 * controls before setData() uses them. Selecting a tile passes its item on to the Costume_UI
 * screen.
 */
#include "game/items/costumes/costume_tile.h"

#include "data/constants/const_tids.h"
#include "data/data_factory.h"
#include "data/enums/screen_ids.h"
#include "data/tables/characters/class_tables.h"
#include "data/tables/items/item_tables.h"
#include "data/text_l10n.h"
#include "game/fillers/items/item_detail_view_helper.h"
#include "game/fillers/items/item_icon.h"
#include "game/fillers/items/item_ui_helper.h"
#include "game/items/costumes/costume_screen.h"
#include "game/scenes/panel.h"
#include "player/status_model.h"
#include "player/user_db.h"
#include "ui/text/text_label.h"
#include "ui/ui_mgr.h"

db_CostumeEquip::db_CostumeEquip(int itemCid, std::uint32_t itemUid)
    : item(kv_Make<kv_EquipableItemBase>(itemCid, itemUid, 1)) {
  item->InitItem();
}

// Both are defined here, where kv_ItemIcon and kv_TextLabel are complete types. The header only
// declares these, yet the kv_Ref fields have to release them.
kv_TileCostumeList::kv_TileCostumeList() = default;
kv_TileCostumeList::~kv_TileCostumeList() = default;

void kv_TileCostumeList::InitializedCall() {
  bind("icon_item", m_icon);
  bind("label_class", m_classCaption);
  bind("label_class_name", m_className);
  bind("label_equip_lv", m_level);
  onClick("group_img_icon", [this] { showDetails(); });
  // Taken before a row has coloured the icon. setData() passes it on each time, so that a tile
  // which gets another row does not start from the tint of the last.
  m_iconColor = m_icon->LocalColor();
}

void kv_TileCostumeList::setData(kv_ListItem item) {
  kv_TileControl::setData(item);
  const auto* row = dataAs<db_CostumeEquip>();
  const kv_ItemBaseInfoType* info = row ? row->itemInfo() : nullptr;
  // A tile without a row, or with an item that has no info, is disabled, and its controls keep
  // what they had.
  qd_UIDataSettingHelper::SetEnableUI(this, info != nullptr);
  if (!info) return;

  const kv_TextL10N& texts = kv_TextL10N::INST();
  m_icon->Set_ItemType(info, 0);
  qd_UIHelper::SetItemStateColor(m_icon.get(), nullptr, &m_iconColor, 0, info->m_cidKey, row->item->itemUID());
  Set_UILabelText("label_name", texts.Get(std::uint32_t(info->m_nName_TID)));
  fillClass(info->m_cidRequire_Class);
  const int grade = info->m_eItem_Grade;
  Set_UILabelText("label_grade_nem",
                  grade != 0 ? std::to_string(grade) : texts.Get(kv_ConstTIDs::TILECOSTUMELIST_HYPHEN));
  m_level->setText(texts.GetFormat(kv_ConstTIDs::TILECOSTUMELIST_REQUIRE_LEVEL, info->m_nRequire_BaseLevel));
  // Reaching the level is enough: with 30 required, 30 counts as met and 29 does not.
  colorByRequirement(*m_level, kv_UserDB::UserStatusModel().Level() >= info->m_nRequire_BaseLevel);
}

// Class 0 means that any class will do, and shows the text for none. A class without a row falls
// back to text id 0.
void kv_TileCostumeList::fillClass(int classCid) {
  const auto* required = kv_DataFactory::Class().Get(classCid);
  const auto name = required ? std::uint32_t(required->m_Text_Info.m_nName_TID) : 0;
  m_className->setText(kv_TextL10N::INST().Get(classCid == 0 ? kv_ConstTIDs::CLASS_NONE : name));
  // Both labels go back to the plain colour first, because the tile may still have the colour of
  // an earlier row.
  takeFormatColor(*m_className, PLAIN_FORMAT);
  takeFormatColor(*m_classCaption, PLAIN_FORMAT);
  if (classCid == 0 || classCid == kv_UserDB::UserStatusModel().ClassCID()) return;
  takeFormatColor(*m_className, UNMET_FORMAT);
  // The caption follows only if it has a format at that index itself. The colour is copied from
  // the name, so that the two match.
  if (m_classCaption->textGraphic().Formats().size() > UNMET_FORMAT)
    m_classCaption->DefaultFormat().color = m_className->DefaultFormat().color;
}

void kv_TileCostumeList::onSelect() {
  MarkedTile::onSelect();
  // The reference keeps the row alive during the call, even if the screen gives the list other
  // data meanwhile.
  const kv_Ref row(dataAs<db_CostumeEquip>());
  auto* screen = kv_OpenScreen<Costume_UI>(UIFileCID::Costume);
  if (row && screen) screen->UpdateSelectItem(*row->item);
}

void kv_TileCostumeList::mark(bool isSelected) {
  Set_UIControlVisible("bg_inactive", !isSelected);
  Set_UIControlVisible("bg_active", isSelected);
}

void kv_TileCostumeList::showDetails() {
  if (const auto* row = dataAs<db_CostumeEquip>()) ItemDetailViewHelper::Show(row->item.get());
}
