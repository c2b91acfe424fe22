// The stage's half that knows which conditions there are, and posts notifies to them.

#include <algorithm>

#include "data/tables/characters/monster_tables.h"
#include "data/tables/combat/relation_tables.h"
#include "data/tables/world/mission_tables.h"
#include "vserver/actors/monster.h"
#include "vserver/actors/user.h"
#include "vserver/entities/entity_helper.h"
#include "vserver/entities/message_dispatcher.h"
#include "vserver/mission/mission_stage.h"
#include "vserver/mission/notify_handling.h"
#include "vserver/mission/sector.h"
#include "vserver/virtual_server.h"

namespace {

using Notify = MissionNotifyType;
using vs_UIDUtil::MISSION_SYSTEM_UID;

// A pair of alliances without a cell in the table is None, so such an entity is neither an enemy
// to kill nor a friend to protect.
int relationToParty(const vs_CoreEntity& entity) {
  const kv_TargetingInfoType* const cell = kv_AllianceTable::INST().Find(AllianceType::PC, entity.Alliance());
  return cell ? cell->m_eRelationType : int(AllyRelationType::None);
}

// The dead may still be registered, hence the question whether they are alive. Monsters that
// aren't hostile don't count.
bool hasNoEnemies() {
  return qdvs_EntityHelper::IsEmptyInFactory([](const vs_CoreEntity& entity) {
    return entity.EType() == EntityType::MONSTER && entity.IsAlive() &&
           relationToParty(entity) == AllyRelationType::Hostile;
  });
}

// What the party has summoned is neither its prey nor its ward.
void postDeath(vs_MissionStage& stage, const vs_Monster& monster) {
  const bool isFriend = relationToParty(monster) == AllyRelationType::Friendly;
  const bool isSummoned = monster.spawnGrade() == MonsterSpawnGradeType::None;
  if (!monster.Info()->m_Behavior_Info.m_Die_Check || (isFriend && isSummoned)) return;
  // The monster's CID is part of the key, so these two reach just the conditions that ask for this
  // kind of monster.
  stage.PostNotifyEventImmedietly(Notify::TargetKill, monster.ID(), monster.CID());
  stage.PostNotifyEventImmedietly(Notify::TargetDead, monster.ID(), monster.CID());
  // A dead friend is also a failure. The limit is passed because it belongs to the key; with
  // another value the condition would not be found.
  if (isFriend)
    stage.PostNotifyEventImmedietly(Notify::FailureCount, monster.ID(),
                                    stage.MissionExInfo()->m_Control.m_nFail_TargetValue);
}

}  // namespace

// Fills m_conditions, on which all posting depends: an event without an entry here is dropped by
// PostNotifyEvent. The sectors must exist already, as their clear rules are added at the end.
void vs_MissionStage::registerConditions() {
  const auto add = [&](const vs_MissionCondition::Rule& rule) {
    if (rule) m_conditions.emplace(rule->GetNotifyKey().Key, *rule);  // the first of a key stays
  };
  const kv_MissionClearControlType& control = m_mission->m_Control;
  // Where the zone's counter begins; readZoneCounter takes 0 as met.
  m_zoneCount = control.m_nClear_TargetValue;
  for (const int type : {Notify::Begin, Notify::End, Notify::PC_Dead, Notify::MissionTimerStart})
    add(vs_MissionCondition(type));
  add(vs_MissionCondition(Notify::StageObject, MISSION_SYSTEM_UID, 0, control.m_nClear_TargetValue));
  add(vs_MissionCondition::GetClearCondition(control, MISSION_SYSTEM_UID));
  add(vs_MissionCondition::GetFailCondition(control, MISSION_SYSTEM_UID));
  for (const auto& sector : m_sectors)
    add(vs_MissionCondition::GetSectorClearCondition(sector->row(), sector->GetID()));
}

bool vs_MissionStage::IsExistNotifyEvent(int type, std::uint32_t sector, int sub) const {
  return m_conditions.contains(vs_MISSION_NOTIFY_KEY::GetKey(type, sector, sub));
}

// Sends the event to the current sector's condition and to the mission's, as far as they exist; it
// may thus send two messages, one or none. Without a current sector nothing is posted.
void vs_MissionStage::PostNotifyEvent(int type, std::uint32_t sender, int delayMs, int param1, int param2) {
  if (!m_sector || !vs_MessageDispatcher::INST) return;
  for (const std::uint32_t sector : {m_sector->GetID(), MISSION_SYSTEM_UID}) {
    if (!IsExistNotifyEvent(type, sector, param1)) continue;
    // The first End wins. If a success is on its way with its delay and the party dies meanwhile,
    // the End for the failure is dropped. The flag is set only once the condition is known to
    // exist.
    if (type == Notify::End && std::exchange(m_isEndPosted, true)) return;
    // The sector's ID is taken now, since the party may be elsewhere when a delayed message
    // arrives.
    vs_MessageDispatcher::INST->Send(
        delayMs, kv_Make<vs_MissionNotifyMsg>(type, sector, m_sector->GetID(), sender, ID(), param1, param2));
  }
}

void vs_MissionStage::PostNotifyEventImmedietly(int type, std::uint32_t sender, int param1, int param2) {
  PostNotifyEvent(type, sender, 0, param1, param2);
}

void vs_MissionStage::ADDNOTIFY_SUCCESS(vs_MissionStage& stage, int delayMs) {
  // The last 1 stands for success, as against the 0 of a failure. The 0 before it is the part that
  // goes into the key.
  stage.PostNotifyEvent(Notify::End, MISSION_SYSTEM_UID, delayMs, 0, 1);
}

void vs_MissionStage::ADDNOTIFY_FAIL(vs_MissionStage& stage, int delayMs) {
  stage.PostNotifyEvent(Notify::End, MISSION_SYSTEM_UID, delayMs, 0, 0);
}

// The key is built from the message's type, sector and param1, the same three that were looked up
// at the posting. False lets the caller know that nothing was done.
bool vs_MissionStage::MessageHandler(kv_IMessage& message) {
  const auto* const notify = dynamic_cast<const vs_MissionNotifyMsg*>(&message);
  if (!notify) return false;
  const auto found = m_conditions.find(notify->GetNotifyKey().Key);
  return found != m_conditions.end() && vs_MISSION_HELPER::NotifyHandling(*this, found->second, *notify);
}

// --- Who is left ---

void vs_MissionStage::Loaded_Event() {
  if (!m_sector) return;
  // The layer of the chosen difficulty comes on top of the common one, and only where there is a
  // common one.
  if (m_sector->SpawnLayer(kv_MapEntityLayerPack::COMMON, false)) m_sector->SpawnLayer(m_difficulty, false);
  // Asked after the spawning, as before it a sector full of monsters would look empty.
  m_cameWithoutEnemies = hasNoEnemies();
}

void vs_MissionStage::onActorDied(vs_ActorEntity& actor, std::uint32_t) {
  if (actor.EType() == EntityType::USER) return postIfPartyDead();
  const auto* const monster = dynamic_cast<const vs_Monster*>(&actor);
  if (!monster) return;
  // The kill is posted before All_Kill, which the same death may bring about.
  postDeath(*this, *monster);
  if (relationToParty(*monster) == AllyRelationType::Hostile) postIfAllKilled();
}

void vs_MissionStage::onActorLeft() {
  postIfPartyDead();
  // In a teleport the registry has been emptied, and hasNoEnemies would be true although the next
  // sector's monsters are yet to come.
  if (m_state == MissionStateType::Start && !m_isTeleporting) postIfAllKilled();
}

void vs_MissionStage::postIfAllKilled() {
  if (hasNoEnemies()) PostNotifyEventImmedietly(Notify::All_Kill, MISSION_SYSTEM_UID);
}

// A user can come back for its fallen partner, but no partner comes in for a fallen user.
void vs_MissionStage::postIfPartyDead() {
  const vs_VirtualServer& server = vs_VirtualServer::INST();
  const auto goesOn = [&](const auto& user) {
    // A partner that stands by is not registered. Even alive it can't go on once its user has
    // fallen.
    return user->IsAlive() && (!user->isPartner() || server.EntityFactory()->IsExist(user->ID()));
  };
  // With no users at all none_of would be true, so an empty party is ruled out first.
  if (!server.users().empty() && std::ranges::none_of(server.users(), goesOn))
    PostNotifyEventImmedietly(Notify::PC_Dead, MISSION_SYSTEM_UID);
}
