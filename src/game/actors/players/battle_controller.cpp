/*
 * Chooses targets for the local player and turns them into attack or move orders on the owner.
 * When the controller is active, no pause runs and the owner stands idle without a valid target,
 * Update searches and then acts on the result. AutoBattleMode decides where it looks: among the
 * enemies in view, or among the virtual server's entities and the portal. Selection, mission and
 * teleport events change the lock-on, the pause, the sector flag and the visited set that the next
 * Update reads.
 */
#include "game/actors/players/battle_controller.h"

#include <limits>

#include "data/tables/world/zone_tables.h"
#include "engine/core_engine.h"
#include "engine/vars.h"
#include "game/actors/entities/portal_manager.h"
#include "game/actors/players/net_player.h"
#include "game/scenes/place.h"
#include "player/progress/mission_events.h"
#include "player/user_db.h"
#include "rules/relations.h"
#include "vserver/actors/monster.h"
#include "vserver/entities/entity_factory.h"
#include "vserver/virtual_server.h"
#include "world/entities/entity_factory.h"
#include "world/entities/portal.h"
#include "world/states/core_fsm_mgr.h"

namespace {

// The range includes CREATE and excludes DEAD, so an entity whose tag is still below CREATE does
// not count as living.
bool isLiving(const kv_IEntity& entity) {
  return kv_VitalType::CREATE <= entity.VitalTag() && entity.VitalTag() < kv_VitalType::DEAD;
}

// Difficulty 2 qualifies and 1 does not; anything that is no monster fails the cast and gives
// false.
bool isStrongMonster(const kv_IEntity& entity) {
  const auto* const monster = dynamic_cast<const kv_IMonster*>(&entity);
  return monster && monster->Difficulty() > 1;
}

// Keeps the closest candidate by squared ground distance, which orders them as the true distance
// would. For squares 25, 9 and 9 the second is kept, because a tie does not replace the earlier
// one. With no offers entity stays null. The start point must remain the first field, since
// callers initialise by position.
struct Nearest {
  void offer(kv_IEntity& candidate) {
    const double distance = qd_Vector3DHelper::DistSQ2D(from, candidate.CurPos());
    if (distance < least) least = distance, entity = &candidate;
  }

  kv_Vector3D from;
  kv_IEntity* entity = nullptr;
  double least = std::numeric_limits<double>::infinity();
};

}  // namespace

void BattleController::Initialize() {
  m_owner->addEventListener<&BattleController::onChangeTarget>(kv_EventType_Selection::CHANGE_SELECTION, this);
  kv_UserDB::AddEventListener<&BattleController::onRecvMissionEvent>(kv_EventType_Mission::EVENTNOTIFY, this);
  kv_UserDB::AddEventListener<&BattleController::onTeleport>(kv_EventType_Mission::TELEPORT, this);
}

void BattleController::dispose() {
  // The owner is dropped first, so a later Update or DoValidAction returns early.
  m_owner = nullptr;
  DeActivate();
  ClearSector();
  kv_IBase::dispose();
}

void BattleController::Update(double elapsed) {
  if (!m_owner || !m_owner->IsAlive() || !m_bActivate) return;
  // INVALID_TICK is a large positive number, so it must be ruled out before subtracting. The
  // elapsed seconds become milliseconds: at 0.25 s a call, a pause of 500 goes to 250, then 0,
  // which ends it. That call still returns, and the third is the first that may search.
  if (m_nAutoDetect != INVALID_TICK) {
    m_nAutoDetect = kv_ToInt(m_nAutoDetect - elapsed * 1000);
    if (m_nAutoDetect <= 0) m_nAutoDetect = INVALID_TICK;
    return;
  }
  if (!isOwnerIdle() || IsValidTarget()) return;
  // A lock-on that is gone must be forgotten here. IsValidTarget looks at it before m_targetObj,
  // so it would go on answering false and hide the target found below.
  m_uidReserveLockOn = 0;
  SearchValidObject();
  DoValidAction();
}

// --- On and off ---

void BattleController::Activate() {
  if (kv_Vars::AutoBattleMode != AutoBattle::OFF) m_bActivate = true;
}

void BattleController::DeActivate() {
  m_bActivate = false;
  m_nAutoDetect = INVALID_TICK;
  ClearTarget();
}

// Takes over the target but neither pause, lock-on nor visited set. The order goes out at once,
// without waiting for Update to find the owner idle.
void BattleController::CopyFrom(const BattleController& source) {
  m_bActivate = source.m_bActivate;
  m_targetObj = source.m_targetObj;
  DoValidAction();
}

void BattleController::PauseController(int) {
  if (kv_Vars::AutoBattleMode == AutoBattle::ASSIST) DeActivate();
  if (kv_Vars::AutoBattleMode == AutoBattle::FULL) {
    Activate();
    m_nAutoDetect = BATTLE_CHECK;
  }
  // ASSIST has already cleared the target above, so this matters for FULL. An owner who is not
  // idle was interrupted on the way, so the target is taken out of the visited set and can be
  // chosen again.
  if (const auto target = m_targetObj.lock(); target && !isOwnerIdle()) m_visited.erase(target->ID());
}

void BattleController::onChangeTarget(std::uint32_t uid, bool isChanged) {
  if (!isChanged || uid == 0) return;
  m_uidReserveLockOn = uid;
  // While already active only the lock-on changes; a running pause is not restarted.
  if (m_bActivate) return;
  Activate();
  m_nAutoDetect = BATTLE_CHECK;
}

// --- The sector ---

void BattleController::onRecvMissionEvent(int, int notifyType, int, int) {
  if (notifyType == MissionNotifyType::Begin) CheckSectorClear();
  if (notifyType == MissionNotifyType::End) DeActivate();
  if (notifyType == MissionNotifyType::SectorClear) m_bSectorClear = true;
}

void BattleController::onTeleport() {
  // The order matters: ClearSector resets the flag that CheckSectorClear may set for the new
  // sector.
  ClearSector();
  CheckSectorClear();
}

void BattleController::ClearSector() {
  m_targetObj = nullptr;
  m_bSectorClear = false;
  m_visited.clear();
}

void BattleController::CheckSectorClear() {
  const GamePlace* const place = GamePlace::running();
  const kv_ZoneExInfoType* const zone = place ? place->DoingZoneInfo() : nullptr;
  if (!zone) return;
  // A negative index turns into a huge unsigned number and fails the size test below. The flag is
  // only ever raised here, so an earlier SectorClear event stays in force.
  const auto index = std::size_t(place->DoingSectorIndex());
  if (index < zone->m_vecZoneSector.size() &&
      zone->m_vecZoneSector[index].m_ePortalOpenCondition == SectorPortalOpenConditionType::Always)
    m_bSectorClear = true;
}

// --- The target ---

bool BattleController::isOwnerIdle() const {
  return m_owner && m_owner->FSM() && m_owner->FSM()->IsInBoth(kv_FsmType::IDLE);
}

// Nobody reports the loss of one who has fallen or left before it became the lock-on.
bool BattleController::IsValidTarget() const {
  // The lock-on takes precedence: while one is set, m_targetObj is not consulted, even if the
  // lock-on is no longer found.
  if (m_uidReserveLockOn != 0) {
    const kv_ActorEntity* const reserved = kv_ActorEntity::GetInRunning(m_uidReserveLockOn);
    return reserved && reserved->IsAlive();
  }
  const auto target = m_targetObj.lock();
  return target && target->VitalTag() < kv_VitalType::DEAD;
}

// Only fighters are asked whether they live: other entities of the client do not answer.
bool BattleController::IsTargeting(const kv_IEntity& object) const {
  // Dereferences m_owner, so callers must have checked it, as Update does before searching and
  // DoValidAction does itself.
  return object.asActor() && object.IsAlive() &&
         qd_IEntityHelper::CanTargeting(*m_owner, object, AllyRelationType::Hostile);
}

void BattleController::ClearTarget() {
  m_targetObj = nullptr;
  m_uidReserveLockOn = 0;
}

void BattleController::SearchValidObject() {
  // The portal is tried only when no earlier target can be locked any more; without a portal the
  // search goes on to enemies.
  if (kv_Vars::AutoBattleMode == AutoBattle::FULL && m_bSectorClear && !m_targetObj.lock()) {
    m_targetObj = SearchNearPortal();
    if (m_targetObj.lock()) return;
  }
  kv_IEntity* const enemy = SearchEnemy();
  m_targetObj = enemy;
  // Only searchServer can return an enemy that cannot be attacked. It is noted when chosen, not on
  // arrival, so that later searches pass over it instead of sending the owner back.
  if (enemy && !IsTargeting(*enemy)) m_visited.insert(enemy->ID());
}

kv_IEntity* BattleController::SearchNearPortal() const { return PortalManager::GetMultiPortal(); }

kv_IEntity* BattleController::SearchEnemy() const {
  if (kv_Vars::AutoBattleMode == AutoBattle::ASSIST) return searchView();
  return kv_Vars::AutoBattleMode == AutoBattle::FULL ? searchServer() : nullptr;
}

kv_IEntity* BattleController::searchView() const {
  kv_EntityFactory* const entities = kv_EntityFactory::Running();
  if (!entities) return nullptr;
  Nearest nearest{m_owner->CurPos()};
  entities->ForEach_Viewport([&](kv_IEntity& entity) {
    if (IsTargeting(entity)) nearest.offer(entity);
    return true;
  });
  return nearest.entity;
}

kv_IEntity* BattleController::searchServer() const {
  const vs_EntityFactory* const entities = vs_VirtualServer::INST().EntityFactory();
  if (!entities) return nullptr;
  // Both start from the owner's position, as the copy is made before any offer.
  Nearest toAttack{m_owner->CurPos()}, toVisit = toAttack;
  entities->forEach([&](kv_IEntity& entity) {
    if (m_visited.contains(entity.ID())) return;
    if (!isLiving(entity) || !qd_IEntityHelper::IsEnemy(m_owner, &entity)) return;
    if (IsTargeting(entity)) toAttack.offer(entity);
    else if (isStrongMonster(entity)) toVisit.offer(entity);
  });
  // An enemy that can be attacked wins over a strong monster that can only be walked to, however
  // much nearer the latter is.
  return toAttack.entity ? toAttack.entity : toVisit.entity;
}

void BattleController::DoValidAction() {
  const auto target = m_targetObj.lock();
  if (!target || !m_owner) return;
  const int type = target->EType();
  // A monster that cannot be attacked falls through to the walk below; types not named here get no
  // order.
  if (type == EntityType::MONSTER && IsTargeting(*target)) {
    m_owner->Reserve_Attack(target->ID(), false, false);
  } else if (type == EntityType::MONSTER || type == EntityType::PORTAL || type == EntityType::SPAWN) {
    // A copy, because Reserve_Move takes a reference it may write to, as Home_Player does when it
    // rounds the target.
    kv_Vector3D place = target->CurPos();
    m_owner->Reserve_Move(place, true, false);
  }
}
