/*
 * Fills the parts of the equipment screen that show the character, the weapon with its skill and
 * accessories, and the clothes. In the two parts with slots, bindControls() connects the buttons
 * and names the tile class of the list, while fill() sets the tab buttons and writes what is worn
 * into the controls. Neither part keeps a copy of a worn item: it is looked up with wornInSlot()
 * when it is shown or tapped, so a change becomes visible by filling again. Lists get
 * db_CostumeSlot rows, which carry the calls that lead back to OpenItemList() of the screen.
 */
#include "game/items/costumes/costume_slots.h"

#include "base/maths/numbers.h"
#include "data/constants/const_tids.h"
#include "data/data_factory.h"
#include "data/tables/combat/skill_presentation_tables.h"
#include "data/tables/combat/skill_tables.h"
#include "data/tables/items/item_tables.h"
#include "game/fillers/characters/character_fillers.h"
#include "game/fillers/characters/stat_fillers.h"
#include "game/fillers/items/item_detail_view_helper.h"
#include "game/fillers/items/item_icon.h"
#include "game/items/costumes/costume_screen.h"
#include "game/items/costumes/costume_slot_tile.h"
#include "game/items/worn_items.h"
#include "player/items/equip_helper.h"
#include "ui/lists/list_control.h"

using namespace qd_UIDataSettingHelper;
using Slot = ItemEquipSlotType;
using TID = kv_ConstTIDs;

namespace {

void enable(Costume_UI& screen, std::string_view id, bool isEnabled) {
  SetEnableUI(&screen.FindCustomId_Safety(id), isEnabled);
}

// The two parts have their own pairs of tab buttons under different ids, and both pairs lead to
// the same two calls of the screen.
void initTabs(Costume_UI& screen, std::string_view costumeButton, std::string_view equipmentButton) {
  screen.onClick(costumeButton, [&screen] { screen.ChangeEquipTap(Costume_UI::TAP_COSTUME); });
  screen.onClick(equipmentButton, [&screen] { screen.ChangeEquipTap(Costume_UI::TAP_EQUIPMENT); });
}

// Makes a list row with two openers, one for adding and one for changing. The view is fixed here,
// while kind and place come from whoever calls the opener. The inner lambda copies view, because
// the parameter is gone long before a tap comes.
kv_Ref<db_CostumeSlot> slotRow(Costume_UI& screen, int slotKind) {
  const auto opens = [&screen](int view) {
    return db_CostumeSlot::Open(&screen,
                                [&screen, view](int kind, int place) { screen.OpenItemList(view, kind, place); });
  };
  return kv_Make<db_CostumeSlot>(slotKind, opens(Costume_UI::VIEW_ADDITEM), opens(Costume_UI::VIEW_CHANGEITEM));
}

void initSlotButtons(Costume_UI& screen, int slotKind, std::string_view icon, std::string_view add,
                     std::string_view change) {
  // The item is looked up at the tap and not at binding, so the details are those of what is worn
  // by then.
  screen.onClick(icon, [slotKind] { ItemDetailViewHelper::Show(wornInSlot(slotKind).get()); });
  screen.onClick(add, [&screen, slotKind] { screen.OpenItemList(Costume_UI::VIEW_ADDITEM, slotKind); });
  screen.onClick(change, [&screen, slotKind] { screen.OpenItemList(Costume_UI::VIEW_CHANGEITEM, slotKind); });
}

}  // namespace

// --- The character ---

void UseCostume_CharacterInfo::UpdatePlayerInfo() {
  SetPlayerInfo(&m_screen);
  SetPlayerFullStatInfo(&m_screen);
}

// --- Weapon and accessories ---

void UseCostume_EquipmentSlot::bindControls() {
  initTabs(m_screen, "btn_costume_equip", "btn_equip_equip");
  initSlotButtons(m_screen, Slot::Weapon, "group_weapon_icon", "btn_add_weapon", "btn_change_weapon");
  m_screen.FindCustomId_Safety<kv_ListControl>("list_accessory_slot").setItemRendererClass<kv_TileAccessoryEquipSlot>();
}

void UseCostume_EquipmentSlot::fill() {
  // The button of the tab that is open is disabled and the other one enabled.
  // UseCostume_CostumeSlot::fill() does the reverse with its own pair.
  m_screen.FindCustomId_Safety("btn_costume_equip").SetEnable(true);
  m_screen.FindCustomId_Safety("btn_equip_equip").SetEnable(false);
  showWeapon();
  giveAccessoriesPlaces();
  std::vector<kv_Ref<db_CostumeSlot>> places;
  // The number of rows is fixed by ACCESSORIES and does not depend on what is worn. The rows are
  // built alike, without a number of their own; the place arrives later as an argument of the
  // openers.
  for (int place = 0; place < kv_WornItem::ACCESSORIES; ++place) places.push_back(slotRow(m_screen, Slot::Accessory));
  m_screen.FindCustomId_Safety<kv_ListControl>("list_accessory_slot").DataProvider().Set(places);
}

// Shows the frame, the element and the skill of the worn weapon. The local reference keeps the
// item alive while raw pointers to it are in use. Without a weapon the method ends early, since
// everything after that reads the item.
void UseCostume_EquipmentSlot::showWeapon() {
  const auto weapon = wornInSlot(Slot::Weapon);
  const Panel panel(&m_screen);
  showInFrame(m_screen.FindCustomId_Safety<kv_ItemIcon>("item_icon_weapon"),
              m_screen.FindCustomId_Safety("item_bg_weapon"), weapon.get());
  // The test for a weapon comes first, as itemInfo() must not be called on an empty slot.
  panel.show("group_notapply", weapon && !qd_EquipHelper::IsEquipableOnPC(weapon->itemInfo()));
  panel.show("group_weapon_element", weapon != nullptr);
  enable(m_screen, "btn_add_weapon", !weapon);
  enable(m_screen, "btn_change_weapon", weapon != nullptr);
  if (!weapon) {
    // An empty slot hides the label for a missing skill as well: that one is meant for a weapon
    // that has no skill, not for a missing weapon.
    showSkillIcon(false, false);
    return panel.show("label_skill_empty", false);
  }
  // An item without effects counts as element 0 and skill 0. Element 0 is drawn with the icon of
  // ElementalType::Zero, and skill 0 is left to showSkill(), which copes with an id that has no
  // row.
  const auto* const effects = weapon->itemEqupmentEffect();
  const int element = effects ? int(effects->m_eElemental_Type) : 0;
  panel.icon("icon_weapon_element", IconType::ELEMENTAL, element != 0 ? element : int(ElementalType::Zero));
  showSkill(effects ? int(effects->m_cidSkillEffect_SkillCID) : 0);
}

void UseCostume_EquipmentSlot::showSkill(int skillCid) {
  const Panel panel(&m_screen);
  const auto* const look = kv_DataFactory::VskillInfo().Get(skillCid);
  const auto* const skill = kv_DataFactory::Skill().Get(skillCid);
  // A skill needs a row in both tables, one for its icon and one for its texts and times. If
  // either is missing, the weapon is shown as having no skill.
  panel.show("label_skill_empty", !look || !skill);
  if (!look || !skill) return showSkillIcon(false, false);

  const bool isPassive = skill->m_eCategory == SkillCategoryType::Passive;
  showSkillIcon(!isPassive, isPassive);
  const std::string_view group = isPassive ? "group_skill_icon_passive" : "group_skill_icon";
  // The icon is the child at place 1 of its group. If it is not found, the labels below are still
  // written.
  if (auto* const icon = childAt<kv_Icon>(m_screen.FindCustomId(group), 1)) {
    // Passive skills take their picture from the category of state effects, active ones from that
    // of skills; the index comes from the same field for both.
    icon->SetCategory(isPassive ? IconType::STATEEFFECT : IconType::SKILL);
    icon->index = look->m_nSkill_Icon;
  }
  panel.text("label_skill_name", localText(skill->m_Text_Info.m_nName_TID));
  panel.text("label_skill_type", localText(skill->m_Text_Info.m_nSkillType_TID));
  // The table's value is divided by 1000.0 for a text in seconds: 2500 becomes 2.5, where a
  // division of integers would give 2. A value of 0 or less is shown as a dash.
  const int coolDown = skill->m_nCoolDown_Time;
  panel.text("label_skill_cooltime",
             localText(TID::USECOSTUME_EQP_SKILLCOOLTIME) +
                 (coolDown > 0 ? ' ' + ConvertBaseValueToString(coolDown / 1000.0, true) : " - ") +
                 localText(TID::ITEMDETAIL_SKILL_SECOND));
}

// The two icon groups take turns, but the three labels serve both, so they stay visible if either
// flag is set. Two false flags clear the whole skill; label_skill_empty is left to the caller.
void UseCostume_EquipmentSlot::showSkillIcon(bool isActive, bool isPassive) {
  const Panel panel(&m_screen);
  panel.show("group_skill_icon", isActive);
  panel.show("group_skill_icon_passive", isPassive);
  for (const char* const label : {"label_skill_name", "label_skill_type", "label_skill_cooltime"})
    panel.show(label, isActive || isPassive);
}

// --- Clothes ---

void UseCostume_CostumeSlot::bindControls() {
  initTabs(m_screen, "btn_costume_costume", "btn_equip_costume");
  initSlotButtons(m_screen, Slot::SetCostume, "item_icon_setcostume", "btn_add_setcostume", "btn_change_setcostume");
  m_screen.FindCustomId_Safety<kv_ListControl>("list_costume_slot").setItemRendererClass<kv_TileCostumeEquipSlot>();
}

void UseCostume_CostumeSlot::fill() {
  m_screen.FindCustomId_Safety("btn_costume_costume").SetEnable(false);
  m_screen.FindCustomId_Safety("btn_equip_costume").SetEnable(true);
  std::vector<kv_Ref<db_CostumeSlot>> slots;
  // The order here is the order of the rows in the list. SetCostume is not among them, because it
  // has a frame of its own, which showSetCostume() fills.
  for (const int kind :
       {Slot::Hair, Slot::Face, Slot::Jacket, Slot::Pants, Slot::Back, Slot::FaceTop, Slot::Specific, Slot::FreePart})
    slots.push_back(slotRow(m_screen, kind));
  m_screen.FindCustomId_Safety<kv_ListControl>("list_costume_slot").DataProvider().Set(slots);
  showSetCostume();
}

// Works like showWeapon() without element and skill: an empty slot offers the button for adding, a
// filled one that for changing.
void UseCostume_CostumeSlot::showSetCostume() {
  const auto costume = wornInSlot(Slot::SetCostume);
  showInFrame(m_screen.FindCustomId_Safety<kv_ItemIcon>("item_icon_setcostume"),
              m_screen.FindCustomId_Safety("item_bg_setcostume"), costume.get());
  Panel(&m_screen).show("group_notapply_setcostume", costume && !qd_EquipHelper::IsEquipableOnPC(costume->itemInfo()));
  enable(m_screen, "btn_add_setcostume", !costume);
  enable(m_screen, "btn_change_setcostume", costume != nullptr);
}
