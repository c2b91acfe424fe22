/*
 * Builds the skill lists of the player, of fellows and of partners, and puts them into list
 * controls. SkillWalk goes through a class row and gathers what is open at a class level, and the
 * order in which its methods are chained is the order of the list, except for partner passives
 * that are put in front. The public fillers work out the class, the level and perhaps a weapon,
 * have such a walk make the rows, and pass them to the list. Where the class row is missing they
 * stop before the list is touched.
 */
#include "game/fillers/skills/skill_fillers.h"

#include "data/actor_records.h"
#include "data/data_factory.h"
#include "data/tables/characters/class_tables.h"
#include "data/tables/characters/fellow_rows.h"
#include "data/tables/characters/fellow_tables.h"
#include "data/tables/combat/skill_presentation_tables.h"
#include "data/tables/combat/skill_tables.h"
#include "data/tables/items/item_tables.h"
#include "game/fillers/player_lookups.h"
#include "player/items/item.h"
#include "player/social/friend_skill_table.h"
#include "player/status_model.h"
#include "player/user_db.h"
#include "ui/lists/list_control.h"

namespace {

using qd_UIDataSettingHelper::Panel;

// Gathers rows of a class in the order in which it is asked.
class SkillWalk {
 public:
  // A null class is allowed: actives and passives then add nothing.
  SkillWalk(const kv_ClassInfoType* itsClass, int classLevel) : m_class(itsClass), m_level(classLevel) {}

  // Takes either the multi-skills or the rest, never both in one call. A skill counts from its
  // activation level on, so one for level 10 is listed at 10 but not at 9. Only a normal skill
  // that the AI may use is "auto"; a multi-skill is "manual" whatever its AI flag says.
  SkillWalk& actives(bool areMultiSkills) {
    if (!m_class) return *this;
    for (const auto& entry : m_class->m_vecClass_Active_Skill_Info)
      if (m_level >= entry.m_nActivation_Class_Level && entry.m_Is_MultiSkill == areMultiSkills)
        add(entry.m_cidSkill_ID, entry.m_AI_CanUse && !areMultiSkills ? "auto" : "manual");
    return *this;
  }

  // With partnersLead each partner passive goes to the very front, ahead of actives gathered
  // earlier too. Actives X, then passives P, A and B, of which A and B are a partner's, give B, A,
  // X, P. Without it the order is that of the table, and only the type differs.
  SkillWalk& passives(bool partnersLead) {
    if (!m_class) return *this;
    for (const auto& entry : m_class->m_vecClass_Passive_Skill_Info)
      if (m_level >= entry.m_nActivation_Class_Level)
        add(entry.m_cidSkill_ID, entry.m_Is_PartnerSkill ? "multi_passive" : "passive",
            partnersLead && entry.m_Is_PartnerSkill);
    return *this;
  }

  // No item, or an item without an effects row, adds nothing, so callers can pass a null weapon.
  SkillWalk& weapon(const kv_EquipItemBase* item) {
    if (const auto* effects = item ? item->itemEqupmentEffect() : nullptr)
      add(effects->m_cidSkillEffect_SkillCID, "weapon");
    return *this;
  }

  // Moves the rows out, so it must be the last call of a chain. They are returned by value because
  // the walk is a temporary that ends with the statement.
  SkillRows rows() { return std::move(m_rows); }

 private:
  // An id without a skill row is passed over. The row object keeps bare pointers to the skill and
  // the class, so both table rows must outlive the list.
  void add(int skillCid, const char* type, bool leads = false) {
    if (const auto* skill = kv_DataFactory::Skill().Get(skillCid))
      m_rows.insert(leads ? m_rows.begin() : m_rows.end(), kv_Make<db_SkillInfo>(skill, m_class, type));
  }

  const kv_ClassInfoType* m_class;
  int m_level;
  SkillRows m_rows;
};

kv_ListControl* skillListOf(const Panel& panel) { return panel.find<kv_ListControl>("list_skill"); }

// The setting stays on the list afterwards, also when other fillers use it later.
kv_ListControl* snappingSkillListOf(const Panel& panel) {
  kv_ListControl* list = skillListOf(panel);
  if (list) list->hasElasticItemEdge = true;
  return list;
}

void fill(kv_ListControl* list, const SkillRows& rows) {
  if (list) list->DataProvider().Set(rows);
}

// The level is the player's in this class, which need not be the present one. For a class never
// taken it is 1, so the list shows the skills that it starts with.
void fillWithPlayers(const Panel& panel, const kv_ClassInfoType& itsClass, const kv_EquipItemBase* weapon) {
  const int level = qd_UIDataSettingHelper::playerStandingIn(itsClass.m_cidKey).m_sClassLevel;
  fill(skillListOf(panel), SkillWalk(&itsClass, level).actives(false).passives(false).weapon(weapon).rows());
}

}  // namespace

namespace qd_UIDataSettingHelper {

// The same list as on the info tabs, without a partner's passives in front.
SkillRows GetSkillList(const kv_ClassInfoType* itsClass, int classLevel) {
  return qd_UIDataSettingHelper_Tab::GetSkillList(itsClass, classLevel);
}

// Passives are asked first here and the multi-skills follow, the reverse of GetSkillList.
SkillRows GetMultiFellowSkillList(const kv_ClassInfoType* itsClass, int classLevel) {
  return SkillWalk(itsClass, classLevel).passives(true).actives(true).rows();
}

void SetPlayerSkillInfo(const Panel& panel) {
  if (const auto* itsClass = kv_DataFactory::Class().Get(kv_UserDB::UserStatusModel().ClassCID()))
    fillWithPlayers(panel, *itsClass, GetPlayerWeapon());
}

void SetClassComparisonSkillInfo(const Panel& panel, const kv_ClassInfoType* itsClass) {
  if (!itsClass) return;
  const kv_EquipItemBase* weapon = GetPlayerWeapon();
  // This needs an exact match. A weapon that requires no class (0) does not count, although
  // suitsPlayersClass would accept its like.
  const bool fits = weapon && weapon->itemInfo()->m_cidRequire_Class == itsClass->m_cidKey;
  fillWithPlayers(panel, *itsClass, fits ? weapon : nullptr);
}

void SetFellowSkillInfo(const Panel& panel, const CFellowData* fellow) {
  qd_UIDataSettingHelper_Tab::SetSkillList_Fellow(fellow, skillListOf(panel));
}

// Stricter than SetFellowSkillInfo: the fellow needs a row of its own besides its class. The
// fellow is read only once fellowClass has found a class for it.
void SetFellowMultiSkillInfo(const Panel& panel, const CFellowData* fellow) {
  const kv_ClassInfoType* itsClass = fellowClass(fellow);
  if (itsClass && kv_DataFactory::Fellow().Get(fellow->m_FellowCID))
    fill(skillListOf(panel), GetMultiFellowSkillList(itsClass, fellow->m_sClassLevel));
}

// The skill is found by the kind of class in m_eClass, not by the class id. Both the skill row and
// its look must exist before anything is written, so a name never appears with the icon of another
// skill.
void SetFriendSkillInfo(const Panel& panel, const kv_ClassInfoType* itsClass) {
  if (!itsClass) return;
  const int skillCid = FriendSkillTable::ConvSkillCID(itsClass->m_Class_Info.m_eClass);
  const auto* skill = kv_DataFactory::Skill().Get(skillCid);
  const auto* look = kv_DataFactory::VskillInfo().Get(skillCid);
  if (!skill || !look) return;
  panel.text("label_name", localText(skill->m_Text_Info.m_nName_TID));
  panel.icon("icon_skill", IconType::SKILL, look->m_nSkill_Icon);
}

}  // namespace qd_UIDataSettingHelper

namespace qd_UIDataSettingHelper_Tab {

SkillRows GetSkillList(const kv_ClassInfoType* itsClass, int classLevel, bool isPartner) {
  return SkillWalk(itsClass, classLevel).actives(false).passives(isPartner).rows();
}

void SetSkillList(int classCid, int classLevel, kv_ListControl* list) {
  if (const auto* itsClass = kv_DataFactory::Class().Get(classCid)) fill(list, GetSkillList(itsClass, classLevel));
}

// The level is the fellow's class level, not its own level, as activation levels are compared with
// class levels.
void SetSkillList_Fellow(const CFellowData* fellow, kv_ListControl* list, bool isPartner) {
  if (const auto* itsClass = fellowClass(fellow)) fill(list, GetSkillList(itsClass, fellow->m_sClassLevel, isPartner));
}

// The list is looked up and set to snap while the arguments are made, so that happens even when
// the class has no row and the old rows stay.
void SetSkillListAuto(const Panel& panel, int classCid, int classLevel) {
  SetSkillList(classCid, classLevel, snappingSkillListOf(panel));
}

void SetSkillListAuto_Fellow(const Panel& panel, const CFellowData* fellow) {
  SetSkillList_Fellow(fellow, snappingSkillListOf(panel));
}

// Differs from the fellow's version only in putting partner passives first.
void SetSkillListAuto_Partner(const Panel& panel, const CFellowData* fellow) {
  SetSkillList_Partner(fellow, snappingSkillListOf(panel));
}

}  // namespace qd_UIDataSettingHelper_Tab
