#pragma once

#include <string>
#include <vector>

#include "game/scenes/panel.h"
#include "ui/core/list_collection_data.h"

class kv_ListControl;
struct CFellowData;
struct kv_ClassInfoType;
struct kv_SkillInfoType;

// One row of a skill list. Its type is "auto", "manual", "passive", "multi_passive", "weapon" or "active".
class db_SkillInfo final : public kv_IListCollectionData {
 public:
  db_SkillInfo(const kv_SkillInfoType* skill, const kv_ClassInfoType* itsClass, std::string type)
      : m_pSkillInfo(skill), m_pClassInfo(itsClass), m_SkillType(std::move(type)) {}

  const kv_SkillInfoType* skill() const { return m_pSkillInfo; }
  const kv_ClassInfoType* clsInfo() const { return m_pClassInfo; }
  const std::string& type() const { return m_SkillType; }

 private:
  const kv_SkillInfoType* m_pSkillInfo;
  const kv_ClassInfoType* m_pClassInfo;
  std::string m_SkillType;
};

using SkillRows = std::vector<kv_Ref<db_SkillInfo>>;

// List the skills that a class has at a class level, as far as they have rows. The fillers put them into a panel's
// "list_skill", whose tile is the screen's to choose (skill_tile.h); without a class row the list stays as it is.
namespace qd_UIDataSettingHelper {

// The actives but the multi-skills, then the passives.
SkillRows GetSkillList(const kv_ClassInfoType* itsClass, int classLevel);
// The passives, a partner's first and in reverse, then only the multi-skills.
SkillRows GetMultiFellowSkillList(const kv_ClassInfoType* itsClass, int classLevel);

void SetPlayerSkillInfo(const Panel& panel);  // and the weapon's skill
// At the player's level in that class, and the skill of a weapon that asks for it.
void SetClassComparisonSkillInfo(const Panel& panel, const kv_ClassInfoType* itsClass);
void SetFellowSkillInfo(const Panel& panel, const CFellowData* fellow);
void SetFellowMultiSkillInfo(const Panel& panel, const CFellowData* fellow);
// No list: "label_name" and "icon_skill" of the skill that the class lends to friends.
void SetFriendSkillInfo(const Panel& panel, const kv_ClassInfoType* itsClass);

}  // namespace qd_UIDataSettingHelper

// The skill pages of the info tabs. They never list a multi-skill or a weapon's.
namespace qd_UIDataSettingHelper_Tab {

using qd_UIDataSettingHelper::Panel;

// For a partner, its partner passives come first and in reverse.
SkillRows GetSkillList(const kv_ClassInfoType* itsClass, int classLevel, bool isPartner = false);

void SetSkillList(int classCid, int classLevel, kv_ListControl* list);
void SetSkillList_Fellow(const CFellowData* fellow, kv_ListControl* list, bool isPartner = false);
inline void SetSkillList_Partner(const CFellowData* fellow, kv_ListControl* list) {
  SetSkillList_Fellow(fellow, list, true);
}
inline void SetTabSkillBase(const CFellowData* fellow, kv_ListControl* list) { SetSkillList_Fellow(fellow, list); }

// Into "list_skill", which from then on comes to rest on whole rows.
void SetSkillListAuto(const Panel& panel, int classCid, int classLevel);
void SetSkillListAuto_Fellow(const Panel& panel, const CFellowData* fellow);
void SetSkillListAuto_Partner(const Panel& panel, const CFellowData* fellow);

}  // namespace qd_UIDataSettingHelper_Tab
