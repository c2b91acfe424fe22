/*
 * Fills the controls of a skill's active, passive and synergy panels, and the role icons of a
 * class. The setters share small lookups that turn a type string into a localized word, format a
 * cooldown and fetch an icon index from the skill's look row. Controls are reached by their ids
 * and nothing is kept between calls, so a panel used again goes on showing whatever a later call
 * does not overwrite.
 */
#include "game/fillers/skills/skill_panels.h"

#include "data/constants/const_tids.h"
#include "data/constants/const_vars.h"
#include "data/data_factory.h"
#include "data/tables/characters/class_tables.h"
#include "data/tables/combat/skill_presentation_tables.h"
#include "data/tables/combat/skill_tables.h"
#include "ui/controls/icon.h"
#include "ui/controls/image_material.h"

namespace qd_UIDataSettingHelper_Tab {
namespace {

using qd_UIDataSettingHelper::ConvertBaseValueToString;
using qd_UIDataSettingHelper::localText;
using TID = kv_ConstTIDs;

// Returns a pointer so that null can mean that there is no text for the type. The callers test it
// before they write.
const std::string* passiveTypeText(std::string_view type) {
  if (type == "passive") return &localText(TID::UIDATASETTINGHELPER_SKILL_PASSIVE);
  if (type == "multi_passive") return &localText(TID::UIDATASETTINGHELPER_SKILL_MULTIPASSIVE);
  return nullptr;
}

// Tries its own four words and then the passive ones, so the active panel can name a passive type
// too, while the passive panel knows only the two passive words.
const std::string* typeText(std::string_view type) {
  if (type == "active") return &localText(TID::UIDATASETTINGHELPER_SKILL_ACTIVE);
  if (type == "auto") return &localText(TID::UIDATASETTINGHELPER_SKILL_AUTO);
  if (type == "manual") return &localText(TID::UIDATASETTINGHELPER_SKILL_MANUAL);
  if (type == "weapon") return &localText(TID::UIDATASETTINGHELPER_SKILL_WEAPON);
  return passiveTypeText(type);
}

// The table's value is in milliseconds: 1500 reaches the formatter as 1.5. Zero or less puts a
// hyphen in the number's place, with the caption and the unit still around it.
std::string coolTimeText(double milliseconds) {
  const std::string value = milliseconds > 0 ? ConvertBaseValueToString(milliseconds / 1000, true)
                                             : localText(TID::UIDATASETTINGHELPER_HYPHEN);
  return localText(TID::UIDATASETTINGHELPER_COOLTIME) + ' ' + localText(TID::UIDATASETTINGHELPER_COLON) + ' ' + value +
         ' ' + localText(TID::UIDATASETTINGHELPER_SEC);
}

// The caller picks the field through a pointer to member, so one lookup serves both the skill icon
// and the synergy icon. The look row shares the skill's key; without one the index is 0.
int iconOf(const kv_SkillInfoType& skill, int kv_VskillInfoType::*which) {
  const auto* look = kv_DataFactory::VskillInfo().Get(skill.m_cidKey);
  return look ? look->*which : 0;
}

// A role without a row gets index 0 and leaves the icon in its former category.
void showRole(kv_Icon& icon, int roleCid) {
  const auto* role = kv_DataFactory::ClassRoleInfo().Get(roleCid);
  if (role) icon.SetCategory(role->m_IconType);
  icon.index = role ? role->m_IconIndex : 0;
}

}  // namespace

void SetActiveSkillInfo(const Panel& panel, const kv_SkillInfoType& skill, std::string_view type) {
  if (const std::string* text = typeText(type)) panel.text("label_type", *text);
  if (auto* image = panel.find<kv_ImageMaterial>("img_elemental"))
    image->setMaterial(GetValidBMaterialId(skill.m_eElemental_Type));
  panel.icon("icon_skill", IconType::SKILL, iconOf(skill, &kv_VskillInfoType::m_nSkill_Icon));
  panel.text("label_function", localText(skill.m_Text_Info.m_nSkillType_TID));
  panel.text("label_cooltime", coolTimeText(skill.m_nCoolDown_Time));
  panel.text("label_name", localText(skill.m_Text_Info.m_nName_TID));
  panel.text("label_desc", localText(skill.m_Text_Info.m_nDescription_TID));
}

// The same steps as for an active skill, but with ids of its own and without cooldown or elemental
// image. The index comes from the same field, yet it is looked up among the state effect icons.
void SetPassiveSkillInfo(const Panel& panel, const kv_SkillInfoType& skill, std::string_view type) {
  if (const std::string* text = passiveTypeText(type)) panel.text("label_type2", *text);
  panel.icon("icon_passive", IconType::STATEEFFECT, iconOf(skill, &kv_VskillInfoType::m_nSkill_Icon));
  panel.text("label_function2", localText(skill.m_Text_Info.m_nSkillType_TID));
  panel.text("label_name2", localText(skill.m_Text_Info.m_nName_TID));
  panel.text("label_desc2", localText(skill.m_Text_Info.m_nDescription_TID));
}

// Writes without asking whether the skill has a synergy. SkillTile checks that before the call.
void SetSynergySkillInfo(const Panel& panel, const kv_SkillInfoType& skill) {
  panel.icon("icon_synergy", IconType::SYNERGY_CONDITION, iconOf(skill, &kv_VskillInfoType::m_nSynergyCondition_Icon));
  panel.text("label_synergy", localText(skill.m_Text_Info.m_nSynergyDescription_TID));
}

// Whatever is none of the four elements gets the ZERO cell, so a caller need not check the value
// first.
int GetValidBMaterialId(int element) {
  switch (element) {
    case ElementalType::Fire:
      return kv_ConstVars::SKILLBTN_IMG_ELEMENTAL_FIRE;
    case ElementalType::Water:
      return kv_ConstVars::SKILLBTN_IMG_ELEMENTAL_WATER;
    case ElementalType::Wind:
      return kv_ConstVars::SKILLBTN_IMG_ELEMENTAL_WIND;
    case ElementalType::Earth:
      return kv_ConstVars::SKILLBTN_IMG_ELEMENTAL_EARTH;
    default:
      return kv_ConstVars::SKILLBTN_IMG_ELEMENTAL_ZERO;
  }
}

void SetStat_RoleIcons(const Panel& panel, const kv_ClassInfoType* itsClass, bool isRenderBG) {
  SetSkinRoleIcon(panel.skin("skin_roleicon"), itsClass, isRenderBG);
}

void SetSkinRoleIcon(const Panel& content, const kv_ClassInfoType* itsClass, bool isRenderBG) {
  // Stands before the checks, so the background follows isRenderBG even when there is no class to
  // show.
  content.enable("panel_bg", isRenderBG);
  auto* general = content.find<kv_Icon>("icon_classrole");
  auto* offensive = content.find<kv_Icon>("icon_atkrole");
  auto* defensive = content.find<kv_Icon>("icon_defrole");
  // Tests everything before the first write. Otherwise a skin that lacks one icon could end up
  // with the roles of two classes side by side.
  if (!itsClass || !general || !offensive || !defensive) return;
  showRole(*general, itsClass->m_Class_Info.m_cidClassRole);
  showRole(*offensive, itsClass->m_Class_Info.m_cidOffensiveRole);
  showRole(*defensive, itsClass->m_Class_Info.m_cidDefensiveRole);
}

}  // namespace qd_UIDataSettingHelper_Tab
