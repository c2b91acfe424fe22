#pragma once

#include "game/fillers/panel.h"

struct kv_ClassInfoType;
struct kv_SkillInfoType;

// The panels of one skill, and the roles of a class. So far they write nothing.
namespace qd_UIDataSettingHelper_Tab {

using qd_UIDataSettingHelper::Panel;

inline void SetActiveSkillInfo(const Panel&, const kv_ClassInfoType*, const kv_SkillInfoType*, std::string_view) {}
inline void SetPassiveSkillInfo(const Panel&, const kv_ClassInfoType*, const kv_SkillInfoType*, std::string_view) {}
inline void SetSynergySkillInfo(const Panel&, const kv_SkillInfoType*) {}
inline void SetStat_RoleIcons(const Panel&, const kv_ClassInfoType*, bool /*isRenderBG*/ = true) {}

}  // namespace qd_UIDataSettingHelper_Tab
