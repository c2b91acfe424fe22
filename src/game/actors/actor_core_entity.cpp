/*
 * Joins the parts of a fighting actor: what the server reports about skills goes on to the skill
 * manager, changes of form to an optional transformer, and movement and cancellations to the state
 * machine. OnMove chooses between a straight walk and a path around obstacles, and fits the
 * walking animation to the pace. The transformer may be missing, so it is checked before each use.
 * Create sets it up before the base is created, and dispose takes it down before the skills and
 * the base.
 */
#include "game/actors/actor_core_entity.h"

#include <algorithm>
#include <climits>

#include "data/constants/const_vars.h"
#include "data/enums/character_types.h"
#include "engine/core_engine.h"
#include "game/actors/dragon/transformer.h"
#include "game/actors/entities/actor_cash_manager.h"
#include "game/actors/skills/skill_manager.h"
#include "game/actors/states/move_state.h"
#include "game/actors/states/net_fsm_mgr.h"
#include "model/model.h"
#include "player/items/equip_model.h"
#include "player/monitors.h"
#include "player/user_db.h"
#include "protocol/messages/skill_messages.h"
#include "resource/resource_helper.h"
#include "world/actions/action_setup.h"
#include "world/actors/equip_item_status.h"
#include "world/entities/entity_factory.h"
#include "world/maps/map.h"
#include "world/paths/world_helper.h"
#include "world/states/fsm_message.h"

// Null for an unknown id as well as for an entity of another kind, since dynamic_cast passes null
// on.
Actor_CoreEntity* Actor_CoreEntity::GetInRunning(std::uint32_t id) {
  return dynamic_cast<Actor_CoreEntity*>(kv_EntityFactory::GetInRunning(id));
}

Actor_CoreEntity::Actor_CoreEntity(std::uint32_t id, int cid, int entityType, int alliance, std::string name)
    : kv_ActorEntity(id, cid, entityType, alliance, std::move(name)),
      m_SkillManager(std::make_unique<kv_SkillManager>(*this)) {
  constexpr std::size_t USUAL_LEGS = 16;
  // Room for 16 legs at the start, so that usual paths cause no further allocation.
  m_dijkPaths.reserve(USUAL_LEGS);
}

// Defined where the manager's full type is known, which unique_ptr needs to delete it.
Actor_CoreEntity::~Actor_CoreEntity() = default;

bool Actor_CoreEntity::Create() {
  InitTransformer();
  return kv_ActorEntity::Create();
}

void Actor_CoreEntity::dispose() {
  // Makes a second call harmless, including one that comes back from a listener after the actor is
  // gone.
  if (IsGone()) return;
  const kv_Ref held(this);
  // The monitors are told first, while the actor still has its skills and its other form.
  if (kv_UserDB::exists())
    kv_UserDB::ActorEntityMonitor().DispatchEventNow(kv_EventType_ActorMonitor::REMOVE_ACTOR, ID(), CID());
  // The member is emptied before the transformer is disposed, so code called meanwhile finds none.
  // The local reference keeps it alive until the call is over.
  if (const auto transformer = std::exchange(m_TransFormer, nullptr)) kv_BaseOf(transformer.get())->dispose();
  m_SkillManager->dispose();
  kv_ActorEntity::dispose();
}

kv_Ref<fsm_CoreFsmMgr> Actor_CoreEntity::CreateFsmManager() { return fsm_MakeMachine<Net_FsmMgr>(*this); }

std::unique_ptr<kv_EquipItemStatus> Actor_CoreEntity::CreateEquipItemStatus() {
  // Other kinds of actors get null, which callers must expect.
  if (EType() != EntityType::USER && EType() != EntityType::FELLOW) return nullptr;
  auto status = std::make_unique<kv_EquipItemStatusRes>(ID(), *this);
  // Without the user data the status is still made, but no worn items are entered.
  if (kv_UserDB::exists()) status->InitFromEquipItem(kv_UserDB::EquipModel().wornItems(ID()));
  return status;
}

void Actor_CoreEntity::RegistCaching() {
  const bool fights = EType() == EntityType::USER || EType() == EntityType::FELLOW || EType() == EntityType::MONSTER;
  if (fights && qd_ResourceHelper::IsValid(Model())) {
    Model()->FrameAnimations();  // made now, and not one by one in the middle of the fight
    if (ActorCashManager* cache = ActorCashManager::INST)
      cache->RegistCaching_Class(Stats().GetInt(kv_EStatsBasic::CLASS_TYPE), Stats().GetInt(kv_EStatsBasic::GENDER));
    qd_ResourceHelper::RegistCaching_Signals(*this, Model());
  }
  // Outside the condition: a transformer is prepared even if the actor's own model is not valid
  // yet.
  if (m_TransFormer) m_TransFormer->RegistCaching();
}

void Actor_CoreEntity::InUpdate(double elapsed) {
  kv_ActorEntity::InUpdate(elapsed);
  // The base update may dispose of the actor, whose skills must not run after that.
  if (!IsGone()) m_SkillManager->Update(elapsed);
  // The copy keeps the transformer alive if its own update leads to the member being cleared.
  if (const auto transformer = m_TransFormer) transformer->Update(elapsed);
}

// --- Skills ---

bool Actor_CoreEntity::IsEnableUseSkill(int skillCid) const { return m_SkillManager->IsEnableUseSkill(skillCid); }

bool Actor_CoreEntity::IsExistStateEffectGroup(int groupCid) const {
  return m_SkillManager->FindStateEffectHandle(groupCid) != nullptr;
}

bool Actor_CoreEntity::IsExistStateEffect(int effectCid) const { return m_SkillManager->IsInStateEffect(effectCid); }

bool Actor_CoreEntity::IsPreemptiveDash(int skillCid) const {
  return m_SkillManager->SkillSlot().IsPreemptiveDash(skillCid);
}

bool Actor_CoreEntity::ForEachAffectTarget(const std::function<void(kv_ActorEntity&)>& visit) {
  m_SkillManager->ForEachSignalEffectOnTarget(visit);
  return true;
}

void Actor_CoreEntity::OnBeginSkill(const CPacket_SKILL_BEGIN_NOTIFY& notice) { m_SkillManager->OnBeginSkill(notice); }

// Of a cast that never came to its launch when its caster was frozen or shoved, or has left the field.
void Actor_CoreEntity::OnEndSkill(const CPacket_SKILL_END_NOTIFY& notice) {
  // A cast that has launched is left to finish its animation; only one still waiting for its
  // launch is broken off. The manager is told of the end in both cases.
  if (playsAction(notice.m_nActionKey) && !m_SkillManager->hasLaunched(notice.m_nActionKey)) stopCasting();
  m_SkillManager->OnEndSkill(notice.m_SkillCID);
}

void Actor_CoreEntity::stopCasting() {
  // Asks for the state the actor is heading to, so a change already requested, such as to dying,
  // is not overridden by idling.
  if (State_Actor::nextStateType(*this) == kv_FsmType::SKILL_CASTING) FSM()->TryChangeState(kv_FsmType::IDLE);
}

void Actor_CoreEntity::OnCancelSkill(int skillCid, int actionKey, int reason) {
  // The manager handles the cancellation before the states hear of it.
  m_SkillManager->OnCancelSkill(skillCid, actionKey, reason);
  tellStates(StateMessage::SKILL_CANCELLED);
}

void Actor_CoreEntity::OnLaunchSkill(const CPacket_SKILL_LAUNCH_NOTIFY& notice) {
  m_SkillManager->OnLaunchSkill(notice);
}

void Actor_CoreEntity::OnPumpSkill(const CPacket_SKILL_PUMP_NOTIFY& notice) { m_SkillManager->OnPumpSkill(notice); }

void Actor_CoreEntity::OnSkillStatusNotify(const CPacket_SKILL_STATUS_NOTIFY& notice) {
  m_SkillManager->OnSkillStatusNotify(notice);
}

void Actor_CoreEntity::OnStateEffect(const CPacket_STATE_EFFECT& notice) { m_SkillManager->OnStateEffect(notice); }

void Actor_CoreEntity::OnActorImmune(const CPacket_ACTOR_IMMUNE_NOTIFY& notice) {
  m_SkillManager->OnActorImmune(notice);
}

// --- Its other form ---

void Actor_CoreEntity::Transform(kv_Call<> castingEnded) {
  // Without a transformer, castingEnded is dropped and not called.
  if (const auto transformer = m_TransFormer) transformer->Transform(std::move(castingEnded));
}

void Actor_CoreEntity::EndTransform() {
  if (const auto transformer = m_TransFormer) transformer->EndTransform();
}

void Actor_CoreEntity::SetDragonTime(double seconds) {
  if (m_TransFormer) m_TransFormer->SetProperties({.dragon_duration = seconds});
}

void Actor_CoreEntity::OnMissionEnd() {
  // The transformer comes first; a cast that is still the next state afterwards is then stopped.
  if (const auto transformer = m_TransFormer) transformer->OnMissionEnd();
  stopCasting();
}

bool Actor_CoreEntity::IsTransformed() const { return m_TransFormer && m_TransFormer->IsTransformed(); }

// --- States ---

bool Actor_CoreEntity::HandleMessage(const fsm_Message& message) { return FSM() && FSM()->HandleMessage(message); }

// The actor writes to itself through the registry, by its id. Without a running registry the
// message is dropped.
void Actor_CoreEntity::tellStates(int messageId) {
  if (kv_EntityFactory* registry = kv_EntityFactory::Running())
    fsm_Dispatcher::DispatchMsg(*registry, {.sender = ID(), .receiver = ID(), .id = messageId});
}

bool Actor_CoreEntity::isIdle() const {
  return FSM() && (FSM()->IsIn(kv_FsmType::IDLE) || FSM()->IsIn(kv_FsmType::IDLE_IN_BATTLE));
}

// --- Place ---

void Actor_CoreEntity::VerifiedActorPosFromServer(double x, double y) {
  const double dx = x - OrgPos().x, dy = y - OrgPos().y;
  // Squares are compared to save the root: an offset of 3 and 4 counts as 25. Smaller differences
  // are left alone, so the actor does not jerk with every notice.
  if (dx * dx + dy * dy > kv_ConstVars::DISTSQ_VERIFY_POS) setCurPos({x, y, 0});
}

void Actor_CoreEntity::OnMove(const kv_Vector3D& target, double speed, std::uint32_t lockOnTargetId, bool syncToRemote,
                              const kv_Point* serverPos) {
  const kv_IMap* world = kv_RunningWorld();
  // With no map there is nothing to walk on, so the actor is put at its target.
  if (!world) return ResetPos(target);
  auto* straight = State_Actor::of<State_Move>(*this);
  if (!straight || !IsAlive() || !target.isFinite()) return;
  // Corrected before the way is chosen, as both the collision check and the path start from the
  // actor's place.
  if (serverPos) VerifiedActorPosFromServer(serverPos->x, serverPos->y);

  // A speed of 350.7 gives 350 and one of 0.4 gives 1. Zero, a negative number or NaN falls back
  // to Speed(), and the upper bound keeps the cast within int.
  const int pace = std::max(speed > 0 ? int(std::min<double>(speed, INT_MAX)) : Speed(), 1);
  matchStride(pace);
  // For moves that are not to be synced, both ends must be free of collision, or no way around is
  // sought and the actor goes straight. Synced moves skip this check.
  const bool areEndsFree = syncToRemote || (!world->CheckCollision(OrgPos()) && !world->CheckCollision(target));
  auto* roundabout = dynamic_cast<State_MoveDijk*>(FSM()->Get(kv_FsmType::MOVE_PATH));
  if (roundabout && areEndsFree && !qd_WorldHelper::Can_WalkBetween(world->Grid(), OrgPos(), target)) {
    // The state gets its data before the change, since it may begin to walk as soon as it is
    // entered.
    roundabout->InitData(syncToRemote, target, std::uint32_t(pace), lockOnTargetId);
    return FSM()->TryChangeState(kv_FsmType::MOVE_PATH);
  }
  Update_NextMoveData(target, pace);
  straight->InitData(target, pace, lockOnTargetId);
  FSM()->TryChangeState(kv_FsmType::MOVE);
}

// The walk was drawn for the speed in the model's record: at any other the feet would slide.
void Actor_CoreEntity::matchStride(int speed) {
  constexpr double SLOWEST = 0.5, FASTEST = 2;
  const kv_ModelTimeData* walk = ModelTimeContainer().GetCurrentTimeData(ModelStateType::Move, 0);
  // Written this way round so that NaN is refused along with zero and negative speeds, before the
  // division.
  if (!walk || !(walk->moveSpeed > 0)) return;
  // With a recorded speed of 200, a pace of 300 plays at 1.5; 50 would give 0.25 and is raised to
  // 0.5, 900 would give 4.5 and is held at 2.
  Reset_AnimationTimeScale(kv_FsmType::MakeAnimationType(kv_FsmType::MOVE, 0),
                           std::clamp(double(speed) / walk->moveSpeed, SLOWEST, FASTEST));
}
