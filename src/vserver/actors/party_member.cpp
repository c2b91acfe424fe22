/*
 * Holds what users and fellows share: values taken from the class row, the account's buffs, and
 * the handling of enemies and targets. The class row may be missing after construction, which
 * immunity() allows for but Recovery() doesn't.
 */
#include "vserver/actors/party_member.h"

#include <algorithm>

#include "data/data_factory.h"
#include "data/tables/characters/class_tables.h"
#include "data/tables/combat/relation_tables.h"
#include "player/buff_models.h"
#include "vserver/party.h"
#include "vserver/virtual_server.h"
#include "world/entities/entity_helper.h"

using Stat = kv_EStatsBasic;

vs_PartyMember::vs_PartyMember(std::uint32_t uid, int cid, int entityType, int alliance, int parentAI, int selfAI,
                               int classCid)
    : vs_ActorEntity(uid, cid, entityType, alliance, parentAI, selfAI),
      m_equipment(uid),
      m_classInfo(kv_DataFactory::Class().Get(classCid)) {
  setDIR(kv_eDIR::RIGHTDOWN);
}

// Of several buffs of one type the last in the list counts, not their sum: 10 followed by 20 gives
// 20. The rates are added to the stats, so a second call would count them twice.
void vs_PartyMember::AddBuffStatus(const vs_Party& party) {
  const auto lastOf = [&](int type) {
    int rate = 0;
    for (const CBuffData& buff : party.buffs)
      if (buff.m_stype == type) rate = buff.m_nvalue;
    return rate;
  };
  Stats().Add(Stat::ATK_A_RATE, lastOf(kv_BuffModel::ATTACK));
  Stats().Add(Stat::DEF_A_RATE, lastOf(kv_BuffModel::DEFENCE));
  Stats().Add(Stat::MAXHP_A_RATE, lastOf(kv_BuffModel::MAX_HP));
}

std::string_view vs_PartyMember::modelPath(int gender) const {
  const kv_ClassResourceInfoType* const resource = qd_EntityHelper::FindClassResourceInfo(m_classInfo, gender);
  return resource ? resource->m_ModelResource.m_Resource_BinFile : std::string_view();
}

const kv_ImmuneType* vs_PartyMember::immunity() const { return m_classInfo ? &m_classInfo->m_Immune_Info : nullptr; }

bool vs_PartyMember::CheckEnemy(const kv_ICoreActor& other) const {
  const kv_TargetingInfoType* const cell = kv_AllianceTable::INST().Find(Alliance(), other.Alliance());
  // A pair that the table doesn't know is no enemy, and neither are the PC and Blue kinds, even
  // where the table marks them as targets.
  return cell && cell->m_eAllyType != AllianceType::PC && cell->m_eAllyType != AllianceType::Blue && cell->m_bTarget;
}

void vs_PartyMember::SetLockOnTarget(std::uint32_t uid) {
  if (uid == GetLockOnTarget()) return;
  // Fetched before the base overwrites the target, since the place held around the old one has to
  // be released afterwards. Locking on to the same target again returns early and keeps that
  // place.
  vs_ActorEntity* const previous = GetLockOnTargetObject();
  vs_ActorEntity::SetLockOnTarget(uid);
  vs_VirtualServer::INST().ReleaseChasePawn(this, previous);
}

bool vs_PartyMember::Recovery() {
  const double hp = Stats().GetInt(Stat::HP), maxHp = Stats().GetInt(Stat::MAXHP);
  if (hp == maxHp) return false;
  // The rate is a percentage of the maximum, without its fraction: 1550 hit points at a rate of 3
  // regain 46. The result is true whenever they weren't full, even if that amount comes to 0.
  Stats().Set(Stat::HP, std::clamp(hp + std::trunc(maxHp / 100 * m_classInfo->m_nClass_HPGenRate), 0.0, maxHp));
  return true;
}
