#include "vserver/actors/actor_entity.h"

#include "objects/result.h"
#include "vserver/actors/combat_status.h"
#include "vserver/ai/components.h"
#include "vserver/ai/core_ai.h"
#include "vserver/entities/entity_factory.h"
#include "vserver/entities/model_head.h"
#include "vserver/mission/mission_stage.h"
#include "vserver/network/notices.h"
#include "vserver/skills/skill_manager.h"
#include "vserver/states/actor_fsm_mgr.h"
#include "vserver/virtual_server.h"

vs_ActorEntity::vs_ActorEntity(std::uint32_t uid, int cid, int entityType, int alliance, int parentAI, int selfAI)
    : vs_ServerEntity(uid, cid, entityType, alliance),
      m_parentAI(parentAI),
      m_selfAI(selfAI),
      m_skills(kv_Make<vs_SkillManager>(*this)) {}

vs_ActorEntity::~vs_ActorEntity() = default;

bool vs_ActorEntity::Create() {
  if (!createMachine()) return false;
  m_status = CreateStats();
  m_combatStatus = CreateCombatStatus();
  m_brain = CreateBrainAI(m_parentAI, m_selfAI);
  m_components.push_back(std::make_unique<kv_BehaviorTreeComponent>(*this));
  m_components.push_back(std::make_unique<kv_BlackboardComponent>(*this));
  for (const auto& component : m_components) component->InitializeComponent();
  return true;
}

void vs_ActorEntity::dispose() {
  kv_SafeDispose(m_brain.get());
  m_skills->dispose();
  vs_ServerEntity::dispose();
}

kv_Ref<fsm_CoreFsmMgr> vs_ActorEntity::CreateFsmManager() { return fsm_MakeMachine<vs_ActorFsmManager>(*this); }

std::unique_ptr<kv_StatusBase> vs_ActorEntity::CreateStats() {
  return std::make_unique<kv_StatusBase>(*this, emptyStats(EType()).count());
}

std::unique_ptr<vs_CombatStatus> vs_ActorEntity::CreateCombatStatus() {
  return std::make_unique<vs_CombatStatus>(*this);
}

kv_Ref<vs_CoreAI> vs_ActorEntity::CreateBrainAI(int parentAI, int selfAI) {
  return kv_Make<vs_CoreAI>(this, parentAI, selfAI);
}

void vs_ActorEntity::Loop(double elapsed) {
  for (const auto& component : m_components) component->TickComponent(elapsed);
  vs_ServerEntity::Loop(elapsed);
  m_skills->OnHeartBeat();
}

int vs_ActorEntity::Think() { return m_brain ? m_brain->Think() : kv_ReturnCodeType::S_OK_CONTINUE; }

void vs_ActorEntity::OnNofity_LeaveOut() { qdvs_NetworkHelper::BroadCastDeleteObject(*this, true); }

void vs_ActorEntity::takeModelTimes(const vs_ModelHead& model, int category) {
  for (const kv_ModelTimeData& time : model.times)
    m_modelTimes.AddTimeData(category, time.modelStateType, time.stateKey, time);
}

void vs_ActorEntity::setCollisionRadius(std::uint32_t radius) {
  vs_ServerEntity::setCollisionRadius(radius);
  m_territory = kv_Territory::of(radius);
}

bool vs_ActorEntity::IsInCombat() const { return m_combatStatus->IsInCombat(); }
bool vs_ActorEntity::IsEnableUseSkill(int skillCid) const { return m_skills->IsEnableUseSkill(skillCid); }
bool vs_ActorEntity::IsPreemptiveDash(int skillCid) const { return m_skills->IsPreemptiveDash(skillCid); }
bool vs_ActorEntity::IsExistStateEffectGroup(int groupCid) const { return m_skills->IsExistStateEffectGroup(groupCid); }
bool vs_ActorEntity::IsExistStateEffect(int effectCid) const { return m_skills->IsExistStateEffect(effectCid); }

bool vs_ActorEntity::IsInvicible() const {
  return Stats().Get(kv_EStatsBasic::INVINCIBLE_A) > 0 || Stats().Get(kv_EStatsBasic::INVINCIBLE_B) > 0;
}

std::optional<kv_SkillChain> vs_ActorEntity::skillChain() const {
  const vs_MissionStage* const stage = vs_VirtualServer::INST().MissionStage();
  return stage ? kv_SkillChain{stage->SkillConnect_IsConnected(), stage->SkillConnect_GetCount()} : kv_SkillChain{};
}

vs_ActorEntity* vs_ActorEntity::GetLockOnTargetObject() const { return m_lockOn ? vs_FindActor(m_lockOn) : nullptr; }

void vs_ActorEntity::SetLockOnTarget(std::uint32_t uid) {
  if (uid != m_lockOn) m_lockOn = vs_FindActor(uid) ? uid : 0;
}

void vs_ActorEntity::SendUpdateStatus(int, int, std::uint32_t, int, int, int) {}
