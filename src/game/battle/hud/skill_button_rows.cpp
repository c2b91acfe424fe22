/*
 * Builds the two rows that stand in for the player's own, one for the partner and one for the
 * dragon form. The partner's row only overrides hooks of its base: what it hears and which skills
 * it takes. The dragon's row has its own Init, which sets the owner, starts hearing, fills the
 * status panel and then adds buttons from the form's table.
 */
#include "game/battle/hud/skill_button_rows.h"

#include "data/data_factory.h"
#include "data/tables/characters/class_tables.h"
#include "data/tables/characters/dragon_tables.h"
#include "game/actors/actor_core_entity.h"
#include "game/battle/hud/skill_button.h"

using Event = kv_EventType_NetEntity;

// --- The partner's ---

void SkillButtonGroup_PartnerSkill::hearOwner(kv_EventDispatcher& actor) {
  using Group = SkillButtonGroup_PartnerSkill;
  // Named through Group because C++ lets a derived class take the address of a protected base
  // method only through its own type.
  hear<&Group::onUpdateSnapshot>(actor, Event::UPDATE_SNAPSHOT, this);
  hear<&Group::onUpdateStatusHPTarget>(actor, Event::UPDATE_DAMAGE_HP_TARGET, this);
  hear<&Group::OnSwitchToPlayer>(actor, Event::FELLOW_SWITCH_TO_PLAYER, this);
}

std::vector<SkillButtonGroup::ButtonSkill> SkillButtonGroup_PartnerSkill::SortActiveSkillInfo(
    const kv_ClassInfoType& itsClass) const {
  std::vector<ButtonSkill> skills;
  for (const kv_ClassActiveSkillListType& entry : itsClass.m_vecClass_Active_Skill_Info)
    if (entry.m_Is_MultiSkill) skills.push_back({entry.m_cidSkill_ID, entry.m_eSkillButtonType});
  return shown(std::move(skills));
}

void SkillButtonGroup_PartnerSkill::OnSwitchToPlayer() {
  // Cool times are cleared only while the vital tag is CREATE; with another tag, or no owner, they
  // stay.
  const Actor_CoreEntity* const owner = Owner();
  if (owner && owner->VitalTag() == kv_VitalType::CREATE) ClearSkillButtonCoolTime();
}

// --- The dragon's ---

void DragonSkillBtnGroup::Init(Actor_CoreEntity* player, int dragonCid, const SkillDocuments& sources) {
  if (!player) return;
  // The owner must be set before InitCharStaus, which returns at once without one.
  setOwner(player);
  hearSkills(*player);
  hear<&DragonSkillBtnGroup::onUpdateSnapshot>(*player, Event::UPDATE_SNAPSHOT_DRAGON, this);
  hearStateEffects();
  hearTargetsEnd(false);
  InitCharStaus(sources.status);

  const kv_DragonFormInfoType* const form = kv_DataFactory::DragonFormInfo().Get(dragonCid);
  // An unknown dragonCid leaves a row with its status panel but no buttons.
  if (!form) return;
  std::vector<ButtonSkill> skills;
  for (const kv_DragonActiveSkillListType& entry : form->m_vecDragonActiveSkillListInfo)
    skills.push_back({entry.m_cidActive_Skill_ID, entry.m_eActive_SkillButtonType});
  for (const ButtonSkill& skill : shown(std::move(skills)))
    if (const auto button = CreateSkillButton(skill.skillCid, sources.button, form->m_eDP_Elemental_Type))
      addButton(button);
  request(BM_REFRESH_SKILALL);
  ArrangeSkillPos();
}

void DragonSkillBtnGroup::setVisible(bool visible) {
  SkillButtonGroup::setVisible(visible);
  if (visible) OnUpdateStatusHP();
}
