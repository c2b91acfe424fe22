/*
 * Fills the three tabs of a fellow panel inside its host's document. InitializedCall finds the
 * controls by name plus suffix and pairs the buttons with their pages; ChangeFellowSelection then
 * copies the records and redraws. A tap and a new selection both end in open, which shows one page
 * and fills that one alone, so a hidden page can hold old values until it is opened.
 */
#include "game/party/character_info.h"

#include "game/fillers/characters/info_tab_fillers.h"
#include "game/fillers/skills/skill_fillers.h"
#include "game/fillers/skills/skill_tile.h"
#include "rules/fellow_growth.h"
#include "ui/controls/skinable.h"
#include "ui/lists/list_control.h"
#include "world/actors/actor_entity.h"

using qd_UIDataSettingHelper::Panel;
namespace Fill = qd_UIDataSettingHelper_Tab;

CharacterInfo_UIProc::CharacterInfo_UIProc(kv_CoreLayerUI& host, std::string suffix, StatPage statPage)
    : m_host(host), m_suffix(std::move(suffix)), m_statPage(statPage) {
  m_tabs.onTap = [this](int tab) {
    // Without a fellow there is nothing to fill, so the tap does not reach open.
    if (m_fellow) open(tab);
  };
}

void CharacterInfo_UIProc::InitializedCall() {
  addTab(TAB_INDEX_ROLE, "skin_role");
  addTab(TAB_INDEX_STAT, "skin_stat");
  addTab(TAB_INDEX_SKILL, "group_skill");
  m_skills = &m_host.FindCustomId_Safety<kv_ListControl>("list_skill" + m_suffix);
  m_skills->hasElasticItemEdge = true;
  m_marks = pageThroughSkills(*m_skills);
}

// The tab itself only hosts the document of its button.
void CharacterInfo_UIProc::addTab(TabIndex tab, std::string_view page) {
  // Button ids count from 1 and the enum from 0: TAB_INDEX_STAT with the suffix "_b" gives
  // "btn_tab02_b".
  const std::string id = "btn_tab0" + std::to_string(tab + 1) + m_suffix;
  const kv_CoreLayerUI* look = m_host.FindCustomId_Safety<kv_Skinable>(id).Content();
  m_tabs.add(m_host, look ? &look->FindCustomId_Safety("btn_category") : nullptr,
             &m_host.FindCustomId_Safety(std::string(page) + m_suffix));
}

void CharacterInfo_UIProc::ChangeFellowSelection(const CFellowData* fellow, const CFellowData* compared,
                                                 kv_ActorEntity* actor) {
  // A null record clears the former copy, and the fillers then get null for it.
  m_fellow = fellow ? std::optional(*fellow) : std::nullopt;
  m_compared = compared ? std::optional(*compared) : std::nullopt;
  m_actor = actor;
  // Refills the open tab, so the reader stays on the same page when the fellow changes.
  open(CurrentTab());
}

void CharacterInfo_UIProc::open(int tab) {
  m_tabs.show(tab);
  const CFellowData* fellow = m_fellow ? &*m_fellow : nullptr;
  const Panel host = &m_host;
  if (tab == TAB_INDEX_ROLE) Fill::SetTabRoleBase(host.skin("skin_role" + m_suffix), fellow);
  else if (tab == TAB_INDEX_STAT) fillStats();
  else Fill::SetTabSkillBase(fellow, m_skills.get());
}

void CharacterInfo_UIProc::fillStats() {
  const Panel page = Panel(&m_host).skin("skin_stat" + m_suffix);
  const CFellowData* fellow = m_fellow ? &*m_fellow : nullptr;
  const auto actor = m_actor.lock();
  if (m_statPage == OP_SET_STAT_IMPV)
    return Fill::SetTabStatImpv(page, fellow, GetFellowCurPromotion(fellow), actor.get());
  // With OP_SET_STAT_COMP but no second record, the page gets null to compare with, as in
  // OP_SET_STAT_BASE.
  const bool compares = m_statPage == OP_SET_STAT_COMP && m_compared;
  Fill::SetTabStatBase(page, fellow, compares ? &*m_compared : nullptr, actor.get());
}
