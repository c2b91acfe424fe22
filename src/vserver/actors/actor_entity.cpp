/*
 * Builds an actor in stages, drives its parts in each loop, answers questions about its condition
 * and tells clients of changed points. The constructor makes only the skills; Create adds the
 * state machine, stats, combat status, brain and components, and finishCreation loads the model
 * and fills HP. Create has to succeed before finishCreation or Loop, which use these parts without
 * a check. Other methods mostly read the shared stats, and changes to them go out through
 * SendUpdateStatus.
 */
#include "vserver/actors/actor_entity.h"

#include <algorithm>

#include "data/tables/combat/state_effect_tables.h"
#include "objects/result.h"
#include "player/monitors.h"
#include "player/user_db.h"
#include "resource/resource_helper.h"
#include "vserver/actors/combat_status.h"
#include "vserver/ai/components.h"
#include "vserver/ai/core_ai.h"
#include "vserver/entities/entity_factory.h"
#include "vserver/entities/model_head.h"
#include "vserver/mission/mission_stage.h"
#include "vserver/network/notices.h"
#include "vserver/results.h"
#include "vserver/skills/skill_manager.h"
#include "vserver/states/actor_fsm_mgr.h"
#include "vserver/vars.h"
#include "vserver/virtual_server.h"

using Stat = kv_EStatsBasic;

// --- Its life ---

vs_ActorEntity::vs_ActorEntity(std::uint32_t uid, int cid, int entityType, int alliance, int parentAI, int selfAI)
    : vs_ServerEntity(uid, cid, entityType, alliance),
      m_parentAI(parentAI),
      m_selfAI(selfAI),
      m_skills(kv_Make<vs_SkillManager>(*this)) {}

vs_ActorEntity::~vs_ActorEntity() = default;

bool vs_ActorEntity::Create() {
  // Without a state machine nothing else is built and no listener is added.
  if (!createMachine()) return false;
  m_status = CreateStats();
  m_combatStatus = std::make_unique<vs_CombatStatus>(*this);
  m_brain = CreateBrainAI(m_parentAI, m_selfAI);
  CreateActorComponents();
  // All components are registered before the first is initialised, so one may rely on the others
  // being there. Initialising must not add or remove any, since this loop walks the vector itself.
  for (const auto& component : m_components) component->InitializeComponent();
  kv_UserDB::AddEventListener<&vs_ActorEntity::OnNotifyDieEntity>(kv_EventType_ActorMonitor::DIE_ACTOR, this);
  return true;
}

void vs_ActorEntity::finishCreation(std::string_view modelPath) {
  // An invalid path only skips the model; the actor still gets its stats and speed.
  if (qd_ResourceHelper::IsValidResource(modelPath)) Load(modelPath, kv_EModelTimeCategory::E_NORMAL);
  // Has to come before HP is filled, which copies the maximum worked out here.
  m_status->recompute();
  Stats().Set(Stat::HP, Stats().Get(Stat::MAXHP));
  UpdateMoveSpeed();
}

void vs_ActorEntity::dispose() {
  // Makes a second call do nothing. The listener goes before the parts, so no death notice reaches
  // a half-disposed actor.
  if (IsGone()) return;
  kv_UserDB::RemoveEventListener<&vs_ActorEntity::OnNotifyDieEntity>(kv_EventType_ActorMonitor::DIE_ACTOR, this);
  kv_SafeDispose(m_brain.get());
  m_skills->dispose();
  vs_ServerEntity::dispose();
}

kv_Ref<fsm_CoreFsmMgr> vs_ActorEntity::CreateFsmManager() { return fsm_MakeMachine<vs_ActorFsmManager>(*this); }

std::unique_ptr<kv_StatusBase> vs_ActorEntity::CreateStats() {
  // The number of slots depends on the entity type, so a stat beyond count() does not exist for
  // this actor; SetLp checks for that.
  return std::make_unique<kv_StatusBase>(*this, emptyStats(EType()).count());
}

kv_Ref<vs_CoreAI> vs_ActorEntity::CreateBrainAI(int parentAI, int selfAI) {
  return kv_Make<vs_CoreAI>(this, parentAI, selfAI);
}

void vs_ActorEntity::CreateActorComponents() {
  RegistComponent(std::make_unique<kv_BehaviorTreeComponent>(*this));
  RegistComponent(std::make_unique<kv_BlackboardComponent>(*this));
}

void vs_ActorEntity::RegistComponent(std::unique_ptr<kv_ActorComponent> component) {
  m_components.push_back(std::move(component));
}

void vs_ActorEntity::UnRegisterComponent(const kv_ActorComponent* component) {
  // Destroys the component, so the pointer is dead afterwards, and a component that removes itself
  // must not touch its members again.
  std::erase_if(m_components, [&](const auto& own) { return own.get() == component; });
}

// Any of its parts may dispose it.
void vs_ActorEntity::Loop(double elapsed) {
  // Goes by index because a tick may add or remove components, which would break iterators. If one
  // is removed, the next may miss this round.
  for (std::size_t i = 0; i < m_components.size() && !IsGone(); ++i) m_components[i]->TickComponent(elapsed);
  if (!IsGone()) vs_ServerEntity::Loop(elapsed);
  if (!IsGone()) m_skills->OnHeartBeat();
  m_combatStatus->OnExpired(elapsed);
  // The flag is set in the first loop whether or not the actor is alive, so one that is dead by
  // then is not filled up later.
  if (!std::exchange(m_hasLooped, true) && IsAlive()) fillUpAtFirst();
}

// Its passive skills and the auras of others may have raised the maximum since it was made.
void vs_ActorEntity::fillUpAtFirst() {
  const int hp = Stats().GetInt(Stat::HP), maxHp = Stats().GetInt(Stat::MAXHP);
  if (hp == maxHp) return;
  Stats().Set(Stat::HP, maxHp);
  // The change is sent as a loss, so a gain is negative: from 800 to 1000 gives -200.
  SendUpdateStatus(UpdateStatusType::HP, vs_Reason::REFILL, 0, hp - maxHp, 0);
}

void vs_ActorEntity::OnNofity_LeaveOut() { qdvs_NetworkHelper::BroadCastDeleteObject(*this, true); }

// --- What it is and has ---

void vs_ActorEntity::takeModelTimes(const vs_ModelHead& model, int category) {
  // Adds to the times already known, filed by category, state type and state key.
  for (const kv_ModelTimeData& time : model.times)
    m_modelTimes.AddTimeData(category, time.modelStateType, time.stateKey, time);
}

int vs_ActorEntity::GetModelTimeCategory() const {
  // Before Create there are no stats, and the normal category answers.
  return m_status ? m_status->modelCategory() : kv_EModelTimeCategory::E_NORMAL;
}

void vs_ActorEntity::setCollisionRadius(std::uint32_t radius) {
  vs_ServerEntity::setCollisionRadius(radius);
  // The territory is derived from the radius, so both have to change together.
  m_territory = kv_Territory::of(radius);
}

int vs_ActorEntity::firstValid(bool (*isValid)(int), std::initializer_list<int> candidates) {
  // The order of the candidates is their precedence, and 0 means that none was valid.
  const auto found = std::ranges::find_if(candidates, isValid);
  return found == candidates.end() ? 0 : *found;
}

int vs_ActorEntity::GetDefenceType(int type) const {
  // The weapon's type wins over the one passed in, and the basic type serves only when neither is
  // valid.
  return firstValid(IsValidDefenceType,
                    {Stats().GetInt(Stat::WEAPON_DEFENCE_TYPE), type, Stats().GetInt(Stat::BASIC_DEFENCE_TYPE)});
}

int vs_ActorEntity::GetCurSpeed() const {
  return Stats().GetInt(IsInCombat() ? Stat::COMBAT_MOVE_SPEED : Stat::NORMAL_MOVE_SPEED);
}

void vs_ActorEntity::ResetPos(int x, int y) {
  vs_ServerEntity::ResetPos(x, y);
  // Comes after the base has moved the actor, since it starts from the new position; with no way
  // given, the old one is not walked on.
  m_movement.headFor(CurPos(), {});
}

bool vs_ActorEntity::IsInCombat() const { return m_combatStatus->IsInCombat(); }
bool vs_ActorEntity::IsEnableUseSkill(int skillCid) const { return m_skills->IsEnableUseSkill(skillCid); }
bool vs_ActorEntity::IsPreemptiveDash(int skillCid) const { return m_skills->IsPreemptiveDash(skillCid); }
bool vs_ActorEntity::IsExistStateEffectGroup(int groupCid) const { return m_skills->IsExistStateEffectGroup(groupCid); }
bool vs_ActorEntity::IsExistStateEffect(int effectCid) const { return m_skills->IsExistStateEffect(effectCid); }

std::optional<kv_SkillChain> vs_ActorEntity::skillChain() const {
  const vs_MissionStage* const stage = vs_VirtualServer::INST().MissionStage();
  // Without a mission stage the answer is a default chain and not an empty optional.
  return stage ? kv_SkillChain{stage->SkillConnect_IsConnected(), stage->SkillConnect_GetCount()} : kv_SkillChain{};
}

// --- For the AI ---

int vs_ActorEntity::Think() { return m_brain ? m_brain->Think() : kv_ReturnCodeType::S_OK_CONTINUE; }

// The actor behind the uid may have left, so this can be null while m_lockOn is still set.
vs_ActorEntity* vs_ActorEntity::GetLockOnTargetObject() const { return m_lockOn ? vs_FindActor(m_lockOn) : nullptr; }

void vs_ActorEntity::SetLockOnTarget(std::uint32_t uid) {
  // A uid that finds no actor clears the lock-on. Setting the same uid again does not check
  // whether it still exists.
  if (uid != m_lockOn) m_lockOn = vs_FindActor(uid) ? uid : 0;
}

// A client in this process has shown that death.
void vs_ActorEntity::OnNotifyDieEntity(std::uint32_t uid, int) {
  if (IsAlive() && uid == m_lockOn) SetLockOnTarget(0);
}

// --- Its points ---

void vs_ActorEntity::Heal(int amount, int reason, std::uint32_t uidReasoner, int actionKey) {
  if (amount <= 0) return;
  // Capped at the maximum, while the message carries the whole amount, negated: 100 points at 950
  // of 1000 give 1000 and send -100.
  Stats().Set(Stat::HP, kv_ToInt(std::min(Stats().Get(Stat::HP) + amount, Stats().Get(Stat::MAXHP))));
  SendUpdateStatus(UpdateStatusType::HP, reason, uidReasoner, -amount, actionKey);
}

void vs_ActorEntity::SetLp(int points, int reason, int reasonCid, std::uint32_t uidReasoner, int itemGroup,
                           int restoreData) {
  // Actors whose stats have no slot for these points are left alone; writing would go past their
  // end.
  if (Stats().count() <= kv_EStatsUser::LIMIT_POINT) return;
  Stats().Set(kv_EStatsUser::LIMIT_POINT,
              vs_Vars::FeverUnlimited ? Stats().Get(kv_EStatsUser::MAX_LIMIT_POINT) : points);
  SendUpdateStatus(UpdateStatusType::LimitPoint, reason, uidReasoner, reasonCid, itemGroup, restoreData);
}

// --- What spares it ---

bool vs_ActorEntity::IsInvicible() const {
  return Stats().Get(Stat::INVINCIBLE_A) > 0 || Stats().Get(Stat::INVINCIBLE_B) > 0;
}

bool vs_ActorEntity::IsImmuneElemental_A(int element) const {
  // An actor without immunity data is immune to nothing; the same holds for the two questions
  // below.
  return immunity() && IsImmuneElemental_B(*immunity(), element);
}

bool vs_ActorEntity::IsImmuneRestriction_A(int kind) const {
  return immunity() && IsImmuneRestriction_B(*immunity(), kind);
}

bool vs_ActorEntity::IsImmuneEffect_A(int effectCid) const {
  return immunity() && IsImmuneEffect_B(*immunity(), effectCid);
}

bool vs_ActorEntity::IsImmuneElemental_B(const kv_ImmuneType& immunity, int element) {
  // The validity check comes first, so an invalid element does not count as immune just because
  // the data holds the same value.
  return IsValidElemental(element) && immunity.m_eImmune_Element_Type == element;
}

// Both ends are excluded: 0 and MAX are no restrictions.
bool vs_ActorEntity::IsValidImmuneRestriction(int type) { return 0 < type && type < ImmuneRestrictionType::MAX; }

bool vs_ActorEntity::IsImmuneRestriction_B(const kv_ImmuneType& immunity, int kind) {
  using Type = ImmuneRestrictionType;
  // The data names one type, which may cover several kinds: Action covers all three, Attack covers
  // skills and normal attacks but not movement. An actor with Attack can thus still be rooted.
  const int type = immunity.m_eImmune_Restriction_Type;
  switch (kind) {
    case IMMUNE_RIT_MOVE:
      return type == Type::Move || type == Type::Action;
    case IMMUNE_RIT_SKILL:
      return type == Type::Skill || type == Type::Attack || type == Type::Action;
    case IMMUNE_RIT_NORMALATTACK:
      return type == Type::NormalAttack || type == Type::Attack || type == Type::Action;
    default:
      return false;
  }
}

bool vs_ActorEntity::IsImmuneEffect_B(const kv_ImmuneType& immunity, int effectCid) {
  // Unlike element and restriction, which are single values, effects are a list, and one match is
  // enough.
  return std::ranges::any_of(immunity.m_vecImmune_Effect_Type,
                             [&](const auto& entry) { return entry.m_cidEffect_CID == effectCid; });
}

// --- Telling the clients ---

void vs_ActorEntity::SendUpdateStatus(int type, int reason, std::uint32_t uidReasoner, int custom1, int custom2, int) {
  // Stats are read when the message is sent, so callers have to store the new value first.
  const auto stat = [this](int slot) { return Stats().GetInt(slot); };
  const auto send = [&](int first, int second, int third, int actionKey) {
    qdvs_NetworkHelper::SendS2CUpdateStatus(*this, type, reason, uidReasoner, first, second, third, actionKey);
  };
  // What custom1 and custom2 mean depends on the type: for HP they are the change and the action
  // key. A type without a case here, such as LimitPoint, sends nothing from this function.
  switch (type) {
    case UpdateStatusType::HP:
      return send(stat(Stat::HP), stat(Stat::MAXHP), custom1, custom2);
    case UpdateStatusType::MAXHP:
      return send(stat(Stat::HP), stat(Stat::MAXHP), 0, custom2);
    case UpdateStatusType::MP:
      return send(0, 0, 0, 0);
    case UpdateStatusType::MoveSpeed:
      // Sends the speed kept in m_toldSpeed, not the stat as it stands now.
      return send(m_toldSpeed, 0, 0, custom2);
    case UpdateStatusType::AttackRunTime:
      return send(stat(Stat::NORMAL_ATTACK_RUNTIME), stat(Stat::CRITICAL_ATTACK_RUNTIME), 0, custom2);
  }
}
