/*
 * Turns table rows, held items and fellows into the plain fields from which the painter draws a
 * slot. A fill sets the fields that its kind of picture reads and may leave the others as they
 * were; a source without a row goes through clear() instead. Rendering hands the icon to
 * paintItemIcon, and documents reach the same fields through properties().
 */
#include "game/fillers/items/item_icon.h"

#include "data/actor_records.h"
#include "data/data_factory.h"
#include "data/tables/characters/class_tables.h"
#include "data/tables/characters/fellow_rows.h"
#include "data/tables/characters/fellow_tables.h"
#include "data/tables/items/item_tables.h"
#include "game/fillers/items/item_icon_painter.h"
#include "game/fillers/items/item_ui_helper.h"
#include "player/items/item.h"
#include "ui/controls/item_icon_fields.h"
#include "ui/core/property.h"

// --- Filling ---

void kv_ItemIcon::clear() {
  // An index of 0 is what the painter takes for an empty item slot.
  m_category = m_index = element = grade = stack = stack_type = level = class_level = fellowSpecificType = 0;
  upgradeString = setcostumeString = false;
}

// The level and kind of a fellow shown earlier stay in their fields; the painter reads them just
// for the FELLOW category.
void kv_ItemIcon::Set_ItemType(const kv_ItemBaseInfoType* itemInfo, int itemStack) {
  if (!itemInfo) return clear();
  m_category = itemInfo->m_eIconType;
  m_index = itemInfo->m_nIconIndex;
  grade = itemInfo->m_eItem_Grade;
  stack = itemStack;
  stack_type = itemInfo->m_eStack_Type;
  const auto* effects = kv_DataFactory::ItemEquipmentEffectInfo().Get(itemInfo->m_cidKey);
  // Without an effect row the element is 0, which leaves its corner free for the stack count.
  element = effects ? int(effects->m_eElemental_Type) : 0;
  const bool hasMarks = !isStructureOrMaterial(*itemInfo);
  upgradeString = hasMarks && itemInfo->m_cidItem_UpgradeRecipe != 0;
  setcostumeString = hasMarks && itemInfo->m_eLink_EquipSlot == ItemEquipSlotType::SetCostume;
}

// The tint comes after the fill and starts from IDENTITY, so the wear colour of the item before
// does not add up with the new one. For null, cid and uid are 0 and the icon just loses its tint.
void kv_ItemIcon::Set_ItemBase(const kv_ItemBase* item) {
  Set_ItemType(item ? item->itemInfo() : nullptr, item ? item->stack() : 0);
  qd_UIHelper::SetItemStateColor(this, nullptr, &kv_ColorMatrix::IDENTITY, 0, item ? item->itemCID() : 0,
                                 item ? item->itemUID() : 0);
}

// A table row has no progress of its own, so the element comes from the basic class and no class
// level is shown.
void kv_ItemIcon::Set_FellowInfo(const kv_FellowNPCInfoType* fellowInfo, int fellowLevel) {
  if (!fellowInfo) return clear();
  setFellow(*fellowInfo, fellowInfo->m_cidFellow_Basic_Class);
  m_category = fellowInfo->m_Icon.m_eIconType;
  level = fellowLevel;
  class_level = 0;
}

void kv_ItemIcon::Set_FellowData(const CFellowData* fellow) {
  const auto* row = fellowRow(fellow);
  if (!row) return clear();
  setFellow(*row, fellow->m_ClassCID);
  m_category = IconType::FELLOW;
  level = fellow->m_sLevel;
  // The first class level shows no mark: 1 becomes 0, and 3 is drawn as +2.
  class_level = fellow->m_sClassLevel - 1;
}

// A fellow's picture index is its cid. Category, level and class level are left to the caller.
void kv_ItemIcon::setFellow(const kv_FellowNPCInfoType& row, int classCid) {
  m_index = int(row.m_cidKey);
  grade = row.m_eFellow_Rarity;
  fellowSpecificType = row.m_eFellowSpecificType;
  const auto* itsClass = kv_DataFactory::Class().Get(classCid);
  element = itsClass ? int(itsClass->m_Class_Battle.m_eClass_Elemental_Type) : 0;
}

// Moves the painter's threshold: with Stack_Add a stack of 1 is drawn, otherwise drawing starts at
// 2. The next Set_ItemType takes the table's value again.
void kv_ItemIcon::SetVisibleStackNum(bool isVisible) {
  stack_type = isVisible ? ItemStackType::Stack_Add : ItemStackType::Stack_UnAdd;
}

void kv_ItemIcon::InRender(kv_IRenderer& renderer, const kv_IRenderableArgs*) { paintItemIcon(renderer, *this); }

// --- Documents ---

const kv_PropertyTable& kv_ItemIcon::properties() const {
  using I = kv_ItemIcon;
  using P = kv_Property;
  // Built once, on top of the group's own table. Category and index go through their setters
  // because the members are private and documents write the category as a name.
  static const kv_PropertyTable table(kv_Group::properties(), {
                                                                  P::of<&I::element>("element"),
                                                                  P::of<&I::grade>("grade"),
                                                                  P::of<&I::stack>("stack"),
                                                                  P::of<&I::stack_type>("stack_type"),
                                                                  P::of<&I::level>("level"),
                                                                  P::of<&I::class_level>("class_level"),
                                                                  P::of<&I::upgradeString>("upgradeString"),
                                                                  P::of<&I::setcostumeString>("setcostumeString"),
                                                                  P::of<&I::category, &I::setCategory>("category"),
                                                                  P::of<&I::index, &I::setIndex>("index"),
                                                                  P::of<&I::fellowSpecificType>("fellowSpecificType"),
                                                              });
  return table;
}

void kv_ItemIcon::describeBody(kv_UIRecord& record) {
  kv_Group::describeBody(record);
  kv_ItemIconFields{element, grade, stack, stack_type, m_category, m_index}.describe(record);
}
