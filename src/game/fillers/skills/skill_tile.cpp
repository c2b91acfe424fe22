/*
 * Draws one row of a skill list by choosing which of its four groups are visible and handing the
 * skill to the panel setters. InitializedCall must have bound the groups before setData runs,
 * since that uses them unchecked. Each setData starts by hiding the skill groups, so nothing of an
 * earlier item stays.
 */
#include "game/fillers/skills/skill_tile.h"

#include "data/tables/combat/skill_tables.h"
#include "game/fillers/skills/skill_fillers.h"
#include "game/fillers/skills/skill_panels.h"
#include "game/scenes/panel.h"
#include "rules/skills/skill_kinds.h"
#include "ui/controls/group.h"
#include "ui/lists/list_control.h"
#include "ui/lists/page_controller.h"

// Defined here, where kv_Group is a complete type, as the header only declares it.
SkillTile::SkillTile() = default;
SkillTile::~SkillTile() = default;

void SkillTile::InitializedCall() {
  bind("group_empty", m_empty);
  bind("group_active", m_active);
  bind("group_passive", m_passive);
  bind("group_synergy", m_synergy);
}

void SkillTile::setData(kv_ListItem item) {
  using namespace qd_UIDataSettingHelper_Tab;
  kv_TileControl::setData(item);
  m_empty->setVisible(!item);
  for (kv_Group* group : {m_active.get(), m_passive.get(), m_synergy.get()}) {
    if (item) group->SetVisible_NoAnim(false);
    else group->setVisible(false);
  }
  if (!item) return;
  qd_UIDataSettingHelper::SetEnableUI(this, true);
  const auto* row = dataAs<db_SkillInfo>();
  // An incomplete row leaves all four groups hidden: the empty slot is only for a missing item.
  if (!row || !row->skill() || !row->clsInfo() || row->type().empty()) return;

  const bool isPassive = row->skill()->m_eCategory == SkillCategoryType::Passive;
  (isPassive ? m_passive : m_active)->SetVisible_NoAnim(true);
  if (isPassive) SetPassiveSkillInfo(this, *row->skill(), row->type());
  else SetActiveSkillInfo(this, *row->skill(), row->type());
  if (!qd_SkillHelper::IsExistConditionEffect(*row->skill())) return;
  m_synergy->SetVisible_NoAnim(true);
  SetSynergySkillInfo(this, *row->skill());
}

kv_Ref<kv_ScrollPageController> pageThroughSkills(kv_ListControl& list) {
  list.setItemRendererClass<SkillTile>();
  return kv_Make<kv_ScrollPageController>(&list, kv_ScrollPageController::CENTRED);
}
