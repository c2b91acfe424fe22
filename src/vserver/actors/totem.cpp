/*
 * Takes a totem from its summoning to the use of its skill. The constructor just records ids,
 * level and positions; Create() looks up the summoner and takes over its side and, if the row says
 * so, its stats. LaunchSkill() then packs the recorded positions and the target into a pooled
 * skill use and enters the skill state with it.
 */
#include "vserver/actors/totem.h"

#include "data/data_factory.h"
#include "data/tables/characters/monster_tables.h"
#include "protocol/records/battle_records.h"
#include "rules/battle_refusal.h"
#include "vserver/actors/status_kinds.h"
#include "vserver/ai/core_ai.h"
#include "vserver/entities/entity_factory.h"
#include "vserver/network/notices.h"
#include "vserver/network/points.h"
#include "vserver/skills/skill_state_set_info.h"

using Stat = kv_EStatsBasic;

// The row may be missing. m_info is then null, Create() and LaunchSkill() refuse, and the getters
// that read the row answer 0 or false. The alliance starts as None because the summoner is looked
// up only in Create().
vs_Totem::vs_Totem(std::uint32_t uid, int totemCid, std::uint32_t summonerUid, std::uint32_t lockOnUid, int level,
                   const kv_Vector3D& summonPos, std::optional<kv_Vector3D> lockOnTargetPos)
    : vs_ActorEntity(uid, totemCid, EntityType::TOTEM, AllianceType::None, -1, -1),
      m_info(kv_DataFactory::TotemInfo().Get(totemCid)),
      m_summonerUid(summonerUid),
      m_firstLockOn(lockOnUid),
      m_level(level),
      m_summonPos(summonPos),
      m_lockOnTargetPos(lockOnTargetPos) {
  setDIR(kv_eDIR::RIGHTDOWN);
}

bool vs_Totem::Create() {
  const vs_ActorEntity* const summoner = vs_FindActor(m_summonerUid);
  // The row is tested before the base's Create(), because CreateStats() dereferences m_info.
  if (!m_info || !summoner || !vs_ActorEntity::Create()) return false;
  // The cast holds because CreateStats() makes a kv_TotemStatus. Inheriting comes after its
  // InitialUpdate(), so it replaces the base grown by level.
  if (m_info->m_Is_Inherit_Owner_Stats) static_cast<kv_TotemStatus&>(status()).inherit(summoner->Stats());
  finishCreation(m_info->m_Resource_Info.m_Resource_BinFile);
  setAlliance(summoner->Alliance());
  ResetPosFromVector3D(m_summonPos);
  SetLockOnTarget(m_firstLockOn);
  return true;
}

std::unique_ptr<kv_StatusBase> vs_Totem::CreateStats() {
  auto stats = std::make_unique<kv_TotemStatus>(*this, *m_info);
  stats->InitialUpdate(m_level);
  return stats;
}

kv_Ref<vs_CoreAI> vs_Totem::CreateBrainAI(int, int) { return nullptr; }

void vs_Totem::OnNofity_EnterIn() { qdvs_NetworkHelper::BroadCastTotem(*this); }

int vs_Totem::LaunchSkill() {
  if (!m_info) return kv_BattleRefusal::UNKNOWN_SKILL;
  const auto use = vs_SkillStateSetInfo::fromPool();
  use->Initialize(GenMainKey(), GetLockOnTarget(), GetSkillCID(), m_summonPos, m_summonPos, m_lockOnTargetPos, false,
                  true);
  // The state receives the filled use, so everything must be set in Initialize() before this
  // change.
  ChangeFSM(StateType::SKILL, use);
  return 0;
}

void vs_Totem::GetTotemData(CTotemData& record) const {
  record.m_TotemBasicInfo = {.m_cid = CID(),
                             .m_uid = ID(),
                             .m_nMaxHp = Stats().GetInt(Stat::MAXHP),
                             .m_nHp = Stats().GetInt(Stat::HP),
                             .m_vPos = vs_PointOf(CurPos()),
                             .m_rDir = int(DIR()),
                             .m_nMoveSpeed = Stats().GetInt(Stat::NORMAL_MOVE_SPEED)};
}

int vs_Totem::GetSkillCID() const { return m_info ? int(m_info->m_cidSkill_CID) : 0; }
bool vs_Totem::IsTotemVisible() const { return m_info && m_info->m_Is_Visible; }
bool vs_Totem::isTotemTargetable() const { return m_info && m_info->m_Is_Targetable; }

int vs_Totem::GetElemental(int element) const {
  // The first valid candidate wins, and here the requested element comes before the weapon's;
  // vs_User::GetElemental() puts the weapon first. kv_TotemStatus itself fills only the basic
  // slots.
  return firstValid(IsValidElemental,
                    {element, Stats().GetInt(Stat::WEAPON_ELEMENTAL), Stats().GetInt(Stat::BASIC_ELEMENTAL)});
}

int vs_Totem::GetAttackType(int type) const {
  return firstValid(IsValidAttackType,
                    {type, Stats().GetInt(Stat::WEAPON_ATTACK_TYPE), Stats().GetInt(Stat::BASIC_ATTACK_TYPE)});
}
