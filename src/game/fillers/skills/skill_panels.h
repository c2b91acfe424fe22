#pragma once

#include "game/scenes/panel.h"

struct kv_ClassInfoType;
struct kv_SkillInfoType;

// The panels of one skill, and the roles of a class. One tile can hold all three panels, since their ids differ.
namespace qd_UIDataSettingHelper_Tab {

using qd_UIDataSettingHelper::Panel;

// The type is a db_SkillInfo's; one that the panel has no text for leaves its label as it is.
void SetActiveSkillInfo(const Panel& panel, const kv_SkillInfoType& skill, std::string_view type);
void SetPassiveSkillInfo(const Panel& panel, const kv_SkillInfoType& skill, std::string_view type);
void SetSynergySkillInfo(const Panel& panel, const kv_SkillInfoType& skill);

int GetValidBMaterialId(int element);  // the cell that lies behind the icon of a skill of that ElementalType

// The three role icons, all or none: in the panel's "skin_roleicon", and in the content of any skin.
void SetStat_RoleIcons(const Panel& panel, const kv_ClassInfoType* itsClass, bool isRenderBG = true);
void SetSkinRoleIcon(const Panel& content, const kv_ClassInfoType* itsClass, bool isRenderBG);

}  // namespace qd_UIDataSettingHelper_Tab
