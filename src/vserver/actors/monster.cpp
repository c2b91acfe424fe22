/*
 * Runs a monster from its table row: creation, skills on entering, a limited life span, targets
 * shared with its group, and the drops it yields when wounded. Create() refuses a monster without
 * a row, and the other methods rely on that when they read m_info without a test. Wounds are
 * passed on to the drops of the user who has the claim, whoever struck.
 */
#include "vserver/actors/monster.h"

#include <algorithm>

#include "data/data_factory.h"
#include "data/tables/characters/monster_tables.h"
#include "rules/relations.h"
#include "vserver/actors/status_kinds.h"
#include "vserver/actors/user.h"
#include "vserver/entities/entity_factory.h"
#include "vserver/network/notices.h"
#include "vserver/skills/skill_manager.h"
#include "vserver/virtual_server.h"

namespace {

// The base class is constructed before m_info, hence the separate lookup.
int aiGroupOf(int monsterCid) {
  const kv_MonsterExInfoType* const info = kv_DataFactory::Monster().Get(monsterCid);
  return info ? int(info->m_AI_Info.m_cidAIEventGroupID) : 0;
}

}  // namespace

// A negative AI type is turned into 0, which stands for no additional triggers.
vs_Monster::vs_Monster(std::uint32_t uid, int monsterCid, int level, std::uint32_t parentUid, int alliance, int aiType,
                       int mobGrade, int spawnGroupId, int spawnType, int difficulty)
    : vs_ActorEntity(uid, monsterCid, EntityType::MONSTER, alliance, std::max(aiType, 0), aiGroupOf(monsterCid)),
      m_info(kv_DataFactory::Monster().Get(monsterCid)),
      m_parentUid(parentUid),
      m_level(level),
      m_spawnGrade(mobGrade),
      m_spawnGroupId(spawnGroupId),
      m_spawnType(spawnType),
      m_difficulty(difficulty) {}

bool vs_Monster::Create() {
  if (!m_info || !vs_ActorEntity::Create()) return false;
  SetUndying(m_info->m_Immortal);
  finishCreation(m_info->m_Resource_Info.m_Resource_BinFile);
  return true;
}

std::unique_ptr<kv_StatusBase> vs_Monster::CreateStats() {
  auto stats = std::make_unique<kv_MonsterStatus>(*this, *m_info);
  stats->InitialUpdate(m_level);
  return stats;
}

void vs_Monster::OnNofity_EnterIn() {
  qdvs_NetworkHelper::BroadCastMonster(*this, 0, m_level, m_spawnGrade);
  SkillManager().ActivateSkill(
      CID(), m_level,
      vs_SkillManager::SKILL_ACTIVE | vs_SkillManager::SKILL_PASSIVE_SELF | vs_SkillManager::SKILL_PASSIVE_AURA);
  SkillManager().EnableAuraPump(true);
}

void vs_Monster::Loop(double elapsed) {
  const kv_MonsterBehaviorExType& behaviour = m_info->m_Behavior_Info;
  m_secondsLived += elapsed;
  // The survival time is in milliseconds and the life in seconds: a time of 30000 is reached after
  // 30 seconds. The test for being alive keeps a monster from dying a second time while it is
  // still looped.
  if (behaviour.m_Survival_Check && IsAlive() && m_secondsLived * 1000 >= behaviour.m_nSurvival_Time)
    OnDie(ID(), GenMainKey(), true, true);
  vs_ActorEntity::Loop(elapsed);
}

bool vs_Monster::IsPropMob() const { return m_info->m_Prop; }
bool vs_Monster::isTargetable() const { return m_info->m_Targeting; }
const kv_ImmuneType* vs_Monster::immunity() const { return &m_info->m_Immune_Info; }
int vs_Monster::GetVisibleRadius() const { return m_info->m_AI_Info.m_nVisible_Range; }
bool vs_Monster::CheckEnemy(const kv_ICoreActor& other) const { return qd_IEntityHelper::IsEnemy(this, &other); }

// Gives 0 to whoever asks for skills that the AI may not use, since a monster has none.
int vs_Monster::GetActiveSkill(int index, bool usableByAI) const {
  const auto& skills = m_info->m_vecSkill_Info;
  return usableByAI && index >= 0 && index < int(skills.size()) ? int(skills[std::size_t(index)].m_cidActive_SkillID)
                                                                : 0;
}

void vs_Monster::SetLockOnTarget(std::uint32_t uid) {
  if (uid == GetLockOnTarget()) return;
  vs_ActorEntity::SetLockOnTarget(uid);
  // The base has to store the target first, because alertItsGroup() reads it back from there. A
  // parent of 0 means that there is no group.
  if (m_info->m_GroupNotify && m_parentUid != 0) alertItsGroup();
}

// Those who have a target of their own keep it.
void vs_Monster::alertItsGroup() {
  const vs_ActorEntity* const target = GetLockOnTargetObject();
  // Without this a lock that was cleared, or one on a friend, would be passed on to the group.
  if (!target || !CheckEnemy(*target)) return;
  // The others are set through the base's method, by its qualified name. The override would make
  // each alerted monster go through all actors again.
  vs_VirtualServer::INST().EntityFactory()->forEachActor([&](vs_ActorEntity& other) {
    if (other.EType() == EntityType::MONSTER && static_cast<vs_Monster&>(other).m_parentUid == m_parentUid &&
        other.IsAlive() && !other.IsTarget())
      other.vs_ActorEntity::SetLockOnTarget(target->ID());
  });
}

void vs_Monster::onWounded(vs_ActorEntity* source, const kv_EffectParam& blow, bool isReflected, int excess) {
  vs_User* const user = blows().claimant();
  if (!user) return;
  // A hit counts for the claimant only if it came from the user or one of its fellows and was not
  // reflected.
  const bool isHit = source && source->leader() == user && !isReflected;
  const vs_ActorEntity& striker = isHit ? *source : *user;
  // A kill pays the claimant even if someone else struck the last blow, but then by the claimant's
  // own stats and without overkill or points for the hit. When the claimant's side did strike,
  // dropForKill() adds the points of the hit itself, so only one of the two is called.
  if (Stats().Get(kv_EStatsBasic::HP) < 1) user->drops().dropForKill(*this, striker, blow, isHit, excess);
  else if (isHit) user->drops().dropForHit(*this, striker, blow);
}
