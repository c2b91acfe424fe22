/*
 * Builds the actor for a player's companion from two table rows, one for the fellow and one for
 * its class. The constructor only looks the rows up; Create() rejects a missing one, then copies
 * the growth and class constants that Net_CoreEntity hands out.
 */
#include "game/actors/net_fellow.h"

#include "data/data_factory.h"
#include "data/tables/characters/class_tables.h"
#include "data/tables/characters/fellow_tables.h"
#include "data/text_l10n.h"
#include "game/actors/skills/skill_manager.h"
#include "world/actors/status_helper.h"

namespace {

std::string nameOf(const kv_FellowNPCInfoType* row) {
  return row ? kv_TextL10N::INST().Get(std::uint32_t(row->m_Text_Info.m_nName_TID)) : "";
}

}  // namespace

// The name needs a lookup of its own because the base is constructed before m_info is set; a
// missing row gives an empty name.
Net_Fellow::Net_Fellow(std::uint32_t fellowUid, std::uint32_t id, int cid, int classCid, int entityType, int level,
                       int classLv, int alliance)
    : Net_CoreEntity(id, cid, entityType, alliance, nameOf(kv_DataFactory::Fellow().Get(cid))),
      m_FellowUID(fellowUid),
      m_info(kv_DataFactory::Fellow().Get(cid)),
      m_classInfo(kv_DataFactory::Class().Get(classCid)),
      m_nLevel(level),
      m_nClassLv(classLv) {
  m_isColChecking = false;
  kv_FsmEntity::setDIR(kv_eDIR::RIGHTDOWN);
}

kv_Parameter Net_Fellow::CreateStats() {
  kv_Parameter stats = Net_CoreEntity::CreateStats();
  qd_StatusHelper::InitialUpdateFellowInfo(m_info, m_classInfo->m_cidKey, m_nLevel, m_nClassLv, 0, stats);
  return stats;
}

bool Net_Fellow::Create() {
  // The rows are tested before the base call, since CreateStats() reads m_classInfo.
  if (!m_info || !m_classInfo || !Net_CoreEntity::Create()) return false;
  SkillManager().SkillSlot().ActivateSkill(m_nClassLv);
  SetDefType(m_classInfo->m_Class_Battle.m_eClass_Def_Type);
  m_attackLevelIncrease = m_info->m_Levelup_Info.m_nLevel_Up_Attack;
  m_defenceLevelIncrease = m_info->m_Levelup_Info.m_nLevel_Up_Defence;
  m_attackClassConstant = m_classInfo->m_Class_Constant.m_fAttack_Con;
  m_defenceClassConstant = m_classInfo->m_Class_Constant.m_fDefence_Con;
  setCharActCid(m_info->m_cidActCID);
  return true;
}
