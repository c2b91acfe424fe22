/*
 * Writes an item's table rows, and the state of the player's own copy where the uid names one,
 * into the named and numbered children of a panel. The public functions look the item's rows up
 * first and leave the panel as it was when one is missing; the local helpers then do the writing.
 * The weapon filler runs the general effect filler before it adds the element, and that one sends
 * its stats through SET_ITEM_EFFECT_INFO. Level, class and gender are compared with the player at
 * the time of the call, so a later change shows after another fill.
 */
#include "game/fillers/items/item_fillers.h"

#include "data/constants/const_tids.h"
#include "data/data_factory.h"
#include "data/tables/combat/skill_presentation_tables.h"
#include "data/tables/combat/skill_tables.h"
#include "data/tables/items/item_tables.h"
#include "data/text_l10n.h"
#include "game/fillers/items/item_detail_view_helper.h"
#include "game/fillers/items/item_icon.h"
#include "game/fillers/items/item_ui_helper.h"
#include "game/fillers/player_lookups.h"
#include "game/fillers/requirement_rows.h"
#include "player/items/item.h"
#include "player/status_model.h"
#include "player/user_db.h"
#include "rules/stats/bonus_stats.h"
#include "ui/controls/image_loadable.h"
#include "ui/lists/list_control.h"
#include "ui/text/text_label.h"

namespace qd_UIDataSettingHelper {
namespace {

using Function = ItemEquipFunctionType;
using Item = kv_ItemBaseInfoType;
using TID = kv_ConstTIDs;

constexpr std::uint32_t FOR_MEN_TID = 7120650, FOR_WOMEN_TID = 7120651;
constexpr int DESCRIPTION_MARGIN = 5;

// Joins a function type to the key of its value in the stat dictionary and to the end of its
// caption picture's file name.
struct ItemStat {
  int function;
  qd_CharStatsHelper::StatKey key;
  std::string_view caption;
};
// In the order of their rows.
constexpr ItemStat ITEM_STATS[] = {
    {Function::HP_UP, qd_CharStatsHelper::E_STAT_TYPE_ITEM_HP, "HP"},
    {Function::ATK_UP, qd_CharStatsHelper::E_STAT_TYPE_ITEM_ATK, "ATK"},
    {Function::DEF_UP, qd_CharStatsHelper::E_STAT_TYPE_ITEM_DEF, "DEF"},
    {Function::Critical_Damage_UP, qd_CharStatsHelper::E_STAT_TYPE_ITEM_CRITICAL, "CRTD"},
    {Function::Critical_Rate_UP, qd_CharStatsHelper::E_STAT_TYPE_ITEM_CRITICAL_RATE, "CRTR"},
};

// Takes null, so that a child lookup can be passed on without a test.
void setIcon(kv_Icon* icon, int category, int index) {
  if (!icon) return;
  icon->SetCategory(category);
  icon->index = index;
}

// Its number comes after the postfix.
kv_Group* statRow(const Panel& panel, int row) {
  // The postfix is already part of this name, hence the lookup through bare().
  return panel.bare().find<kv_Group>(panel.id("group_effect") + '_' + std::to_string(row));
}

std::string statText(int function, double value) {
  if (function == Function::Critical_Rate_UP) return ConvertBaseValueToString(value, true) + '%';
  if (function != Function::Critical_Damage_UP) return ConvertBaseValueToString(value);
  return localText(TID::UIDATASETTINGHELPER_MULTIPLY) + ConvertBaseValueToString(value, true);
}

// A label may be reused for another item, so its visibility is set both ways. For structures and
// materials it is hidden but still gets a text, so that no old requirement stays in it.
void fillRequiredLevel(kv_TextLabel& label, const Item& item) {
  label.setVisible(!isStructureOrMaterial(item));
  if (isStructureOrMaterial(item)) return label.setText(localText(TID::ITEMDETAIL_UNLIMITED));
  const kv_UserStatusModel& player = kv_UserDB::UserStatusModel();
  const bool isTackle =
      item.m_eItem_Category == ItemCategoryType::Fishing_Rod || item.m_eItem_Category == ItemCategoryType::Fishing_Lure;
  // Tackle is measured by the fishing level. The requirement, the text and the player's level must
  // switch together, or the label would compare two different scales.
  const int required = isTackle ? item.m_nRequire_FishingLevel : item.m_nRequire_BaseLevel;
  label.setText(kv_TextL10N::INST().GetFormat(
      isTackle ? TID::UIDATASETTINGHELPER_REQUIRE_FISHINGLEVEL : TID::UIDATASETTINGHELPER_REQUIRE_LEVEL, required));
  // Reaching the level is enough: with 20 required, 20 counts as met and 19 does not.
  colorByRequirement(label, (isTackle ? player.FishingLevel() : player.Level()) >= required);
}

// Without an owned copy the full value stands on both sides, as in 100/100. A copy with 37 left
// reads 37/100, and one above its full value is not capped, so 120/100 can appear. Slots other
// than these two get a dash.
void fillToughness(const Panel& panel, const Item& item, const kv_EquipableItemBase* owned) {
  const bool hasAny =
      item.m_eLink_EquipSlot == ItemEquipSlotType::Weapon || item.m_eLink_EquipSlot == ItemEquipSlotType::Accessory;
  const int full = item.m_nSharpness_Value, left = owned ? owned->Sharpness() : full;
  panel.show<kv_ImageLoadable>("img_toughness", hasAny);
  panel.text("label_toughness_num", hasAny ? std::to_string(left) + '/' + std::to_string(full) : "-");
}

// Hides the rows first, then hands them out without gaps. With three rows, ATK 50, a critical
// damage above 0 and nothing else, ATK takes row 0, CRTD row 1, and row 2 stays hidden. Stats that
// come after the last row is taken are dropped.
void fillStatRows(const Panel& panel, const kv_StatDictionary& stats, int rows) {
  for (int row = 0; row < rows; ++row)
    if (kv_Group* group = statRow(panel, row)) group->setVisible(false);
  // The test for a value above 0 has to be here too: SET_ITEM_EFFECT_INFO skips such a stat, but
  // the row would already be counted and leave a hole.
  for (int row = 0; const ItemStat& stat : ITEM_STATS)
    if (row < rows && stats[stat.key] > 0) SET_ITEM_EFFECT_INFO(panel, stat.function, stats[stat.key], row++);
}

// The plain colour goes in first because colorByRequirement does nothing to a label with too few
// formats, which would otherwise keep the colour of the item before.
void fillRequiredClass(kv_TextLabel& label, int classCid) {
  takeFormatColor(label, PLAIN_FORMAT);
  label.setText(classCid == 0 ? localText(TID::UIDATASETTINGHELPER_REQUIRE_CLASS_ALL) : classNameText(classCid));
  // A class of 0 is open to everyone, so it counts as met without asking for the player's class.
  if (classCid == 0) takeFormatColor(label, MET_FORMAT);
  else colorByRequirement(label, kv_UserDB::UserStatusModel().ClassCID() == classCid);
}

// The two groups take turns: an item for the other gender shows that instead of its class,
// whatever the class is.
void fillRequirement(const Panel& panel, const Item& item) {
  const bool suitsGender = suitsPlayersGender(item);
  const Panel bare = panel.bare();
  bare.show("group_equip_class", suitsGender);
  bare.show("group_equip_gender", !suitsGender);
  if (suitsGender) {
    if (auto* label = panel.find<kv_TextLabel>("label_use_class")) fillRequiredClass(*label, item.m_cidRequire_Class);
  } else if (item.m_eRequire_Gender == GenderType::Male || item.m_eRequire_Gender == GenderType::Female) {
    bare.text("label_use_gender", localText(item.m_eRequire_Gender == GenderType::Male ? FOR_MEN_TID : FOR_WOMEN_TID));
  }
}

// Null also without the item's own row.
const kv_ItemEquipmentEffectInfoType* effectsOf(int cid) {
  return kv_DataFactory::ItemBaseInfo().Get(cid) ? kv_DataFactory::ItemEquipmentEffectInfo().Get(cid) : nullptr;
}

// Shows the skill in one of two places, the active icon or the passive group, and switches the
// other off so that a reused panel can change between them. Without a presentation row there is no
// picture, and the active icon is hidden. A presentation row without a skill row counts as active.
void fillSkillIcons(const Panel& panel, kv_Icon& active, int skillCid) {
  const auto* look = kv_DataFactory::VskillInfo().Get(skillCid);
  if (!look) return active.setVisible(false);
  const auto* skill = kv_DataFactory::Skill().Get(skillCid);
  const bool isPassive = skill && skill->m_eCategory == SkillCategoryType::Passive;
  kv_Group* passive = panel.find<kv_Group>("group_img_skill_passive");
  SetEnableUI(&active, !isPassive);
  SetEnableUI(passive, isPassive);
  if (isPassive) setIcon(childAt<kv_Icon>(passive, 1), IconType::STATEEFFECT, look->m_nSkill_Icon);
  else setIcon(&active, IconType::SKILL, look->m_nSkill_Icon);
}

// Its one row grows with the text, so that a long one scrolls.
void fillSkillDescription(kv_ListControl& list, const std::string& text) {
  // Runs twice. The first call gives the list a row whose label can be measured; the second hands
  // the same text over again once that row has its new height.
  const auto setRow = [&] { list.DataProvider().Set({kv_Make<kv_FormItem>(std::vector<kv_UIValue>{text})}); };
  list.setItemRendererClass<kv_ItemRenderer>();
  setRow();
  kv_ItemRenderer* row = list.GetItemRenderer(0);
  auto* label = row ? row->FindCustomId<kv_TextLabel>("label_txt") : nullptr;
  if (!label) return;
  // Must come before textHeight is read, so that the height belongs to the new text.
  label->textGraphic().RefreshTextField();
  // The gutter counts above and below the text, and rounding up keeps the last line whole. With a
  // text height of 40.3 and a gutter of 2, the label gets 45 and the row 50.
  label->setHeight(kv_ToInt(std::ceil(label->Field().textHeight() + 2 * platform::TextField::GUTTER)));
  row->setHeight(label->height() + DESCRIPTION_MARGIN);
  setRow();
}

}  // namespace

// The other branch matters for reused controls, as it takes the grey of an earlier item away. It
// also wipes any other local tint, so a tint has to be added after this call.
void SetItemCanEquipEffect(kv_CoreControl& control, std::uint32_t itemUid) {
  if (itemUid != 0 && IsEquipedItem(itemUid) && !IsCanEquipItem(itemUid)) control.LocalColor().setGrayScale(0.3);
  else control.LocalColor().Identity();
}

void SetItemDetailDefaultInfo(const Panel& panel, int itemCid, std::uint32_t itemUid) {
  const Item* item = kv_DataFactory::ItemBaseInfo().Get(itemCid);
  if (!item) return;
  if (auto* icon = panel.find<kv_ItemIcon>("icon_item")) {
    // A stack of 0 keeps the count off the icon, since the painter asks for more than 0 or 1.
    icon->Set_ItemType(item, 0);
    SetItemCanEquipEffect(*icon, itemUid);
  }
  if (auto* label = panel.find<kv_TextLabel>("label_lv")) fillRequiredLevel(*label, *item);
  panel.text("label_name", localText(item->m_nName_TID));
  panel.text("label_desc", localText(item->m_nDescription_TID));
  const int grade = item->m_eItem_Grade;
  panel.text("label_grade_num", grade != 0 ? std::to_string(grade) : localText(TID::UIDATASETTINGHELPER_HYPHEN));
}

// In the row's group, child 1 is the caption picture and child 2 the value. A type that is not in
// ITEM_STATS still gets its value written, while the caption keeps its picture.
void SET_ITEM_EFFECT_INFO(const Panel& panel, int effectType, double value, int row) {
  kv_Group* group = value > 0 ? statRow(panel, row) : nullptr;
  if (!group) return;
  group->setVisible(true);
  const auto* stat = std::ranges::find(ITEM_STATS, effectType, &ItemStat::function);
  if (auto* caption = childAt<kv_ImageLoadable>(group, 1); caption && stat != std::end(ITEM_STATS))
    caption->setImage("L10N/resource/jpn/imagefont/info/ui_re_info_text_" + std::string(stat->caption) + ".png");
  writeChild(group, 2, statText(effectType, value));
}

// With an effectMax of 0, the default, stat rows are neither hidden nor filled; the other parts
// are still written.
void SetItemDetailEffectInfo(const Panel& panel, int itemCid, std::uint32_t itemUid, int effectMax) {
  const auto* effects = effectsOf(itemCid);
  if (!effects) return;
  // Never null here, because effectsOf gives nothing for an item without its own row.
  const Item& item = *kv_DataFactory::ItemBaseInfo().Get(itemCid);
  // Null also when the uid belongs to an item of another cid; the tables then supply both
  // toughness and stats.
  const kv_EquipableItemBase* const owned = ownedEquipable(itemCid, itemUid);
  fillToughness(panel, item, owned);
  fillStatRows(panel, owned ? qd_CharStatsHelper::GetHasItemStat(owned) : qd_CharStatsHelper::GetItemStat(effects),
               effectMax);
  panel.text("label_equip_slot", localText(ItemDetailViewHelper::EquipSlotNameTID(item.m_eLink_EquipSlot)));
  fillRequirement(panel, item);
}

void SetItemDetailWeaponEffectInfo(const Panel& panel, int itemCid, std::uint32_t itemUid, int effectMax) {
  SetItemDetailEffectInfo(panel, itemCid, itemUid, effectMax);
  const auto* effects = effectsOf(itemCid);
  if (!effects) return;
  const kv_Group* group = panel.find<kv_Group>("group_dragon_element");
  // Child 2 of the element's group holds the icon as its own child 1; child 3 is the element's
  // name.
  setIcon(childAt<kv_Icon>(childAt<kv_Group>(group, 2), 1), IconType::ELEMENTAL_DRAGON, dragonElementOf(effects));
  writeChild(group, 3, localText(ItemDetailViewHelper::ElementalNameTID(effects->m_eElemental_Type)));
}

// The pictures hang on the presentation row and the texts on the skill row, so a skill that has
// just one of them is filled in part.
void SetitemDetailWeaponSkillInfo(const Panel& panel, int itemCid) {
  const auto* effects = effectsOf(itemCid);
  const kv_Group* group = panel.find<kv_Group>("group_weapon_skill_info");
  if (!effects || !group) return;
  const int skillCid = effects->m_cidSkillEffect_SkillCID;
  if (auto* icon = childAt<kv_Icon>(childAt<kv_Group>(group, 1), 1)) fillSkillIcons(panel, *icon, skillCid);
  const auto* skill = kv_DataFactory::Skill().Get(skillCid);
  if (!skill) return;
  writeChild(group, 2, localText(skill->m_Text_Info.m_nName_TID));
  writeChild(group, 3, localText(skill->m_Text_Info.m_nSkillType_TID));
  // The table counts in thousandths of a second: 1500 gives 1.5. No cooldown gives a dash, still
  // followed by the unit.
  const std::string seconds = skill->m_nCoolDown_Time > 0 ? kv_NumberText(skill->m_nCoolDown_Time / 1000.0) : "-";
  writeChild(group, 5, seconds + ' ' + localText(TID::ITEMDETAIL_SKILL_SECOND));
  if (auto* list = panel.find<kv_ListControl>("list_skill_desc"))
    fillSkillDescription(*list, localText(skill->m_Text_Info.m_nDescription_TID));
}

}  // namespace qd_UIDataSettingHelper
