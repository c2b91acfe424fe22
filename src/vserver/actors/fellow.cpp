/*
 * Builds a companion from its fellow row and its class row, and answers for it what the shared
 * actor code asks: its stats, brain, skills, element and leader. The constructor accepts missing
 * rows, and Create() then refuses them. The user is held weakly, so a fellow doesn't keep its
 * leader alive.
 */
#include "vserver/actors/fellow.h"

#include "data/data_factory.h"
#include "data/tables/characters/class_tables.h"
#include "data/tables/characters/fellow_tables.h"
#include "vserver/actors/status_kinds.h"
#include "vserver/actors/user.h"
#include "vserver/ai/fellow_ai.h"
#include "vserver/network/notices.h"

namespace {

// Looks the row up by itself because the base class needs the group before m_info is set.
int aiGroupOf(int fellowCid) {
  const kv_FellowNPCInfoType* const info = kv_DataFactory::Fellow().Get(fellowCid);
  return info ? int(info->m_AI_Info.m_cidAIEventGroupID) : 0;
}

}  // namespace

vs_Fellow::vs_Fellow(vs_User& user, std::uint32_t fellowUid, std::uint32_t uid, int fellowCid, int classCid, int level,
                     int classLevel, int formationIndex, kv_Parameter bonus)
    : vs_PartyMember(uid, fellowCid, EntityType::FELLOW, AllianceType::Blue, 0, aiGroupOf(fellowCid), classCid),
      m_user(&user),
      m_fellowUid(fellowUid),
      m_info(kv_DataFactory::Fellow().Get(fellowCid)),
      m_level(level),
      m_classLevel(classLevel),
      m_formationIndex(formationIndex),
      m_bonus(std::move(bonus)) {}

bool vs_Fellow::Create() {
  // The rows are tested before the base creates anything, as CreateStats() dereferences both.
  if (!m_info || !ClassInfo() || !leader() || !vs_ActorEntity::Create()) return false;
  // The buffs go into the stats, so these must exist by now.
  AddBuffStatus(leader()->party());
  finishCreation(modelPath(m_info->m_eFellow_Gender));
  return true;
}

std::unique_ptr<kv_StatusBase> vs_Fellow::CreateStats() {
  auto stats = std::make_unique<kv_FellowStatus>(*this, *m_info, *ClassInfo(), m_bonus);
  stats->InitialUpdate(m_level, m_classLevel);
  return stats;
}

kv_Ref<vs_CoreAI> vs_Fellow::CreateBrainAI(int parentAI, int selfAI) {
  return kv_Make<vs_FellowAI>(*this, parentAI, selfAI, m_info);
}

void vs_Fellow::OnNofity_EnterIn() { qdvs_NetworkHelper::BroadCastFellow(*this, ClassInfo(), m_classLevel); }

// Null once the user is gone. The pointer owns nothing, so fetch it anew instead of storing it.
vs_User* vs_Fellow::leader() const { return m_user.lock().get(); }

int vs_Fellow::GetVisibleRadius() const { return m_info ? m_info->m_AI_Info.m_nVisible_Range : 0; }

int vs_Fellow::GetActiveSkill(int index, bool usableByAI) const {
  if (!ClassInfo() || index < 0 || index >= int(ClassInfo()->m_vecClass_Active_Skill_Info.size())) return 0;
  const kv_ClassActiveSkillListType& entry = ClassInfo()->m_vecClass_Active_Skill_Info[std::size_t(index)];
  // An entry that activates at class level 3 gives 0 to a fellow of class level 2. The sort must
  // match exactly: asking with false finds only skills that the AI may not use.
  const bool isLearnt = entry.m_nActivation_Class_Level <= m_classLevel;
  return isLearnt && entry.m_AI_CanUse == usableByAI ? int(entry.m_cidSkill_ID) : 0;
}

int vs_Fellow::GetElemental(int element) const {
  // Listed by precedence: the weapon's element, then the caller's, then the fellow's own.
  return firstValid(IsValidElemental, {Stats().GetInt(kv_EStatsBasic::WEAPON_ELEMENTAL), element,
                                       Stats().GetInt(kv_EStatsBasic::BASIC_ELEMENTAL)});
}
