/*
 * Ties an actor's stats, worn items, battle events and model times to the life of the entity
 * beneath it. Create() makes the stats and items before the base class builds its own part, and
 * dispose() delivers pending events before it lets the items go. Once the model has loaded,
 * LoadedCall() dresses the actor, copies the model's action times and derives the attack run times
 * from those copies. In each frame the base class updates first, and the battle events are
 * collected after it.
 */
#include "world/actors/actor_entity.h"

#include "data/tables/combat/hit_tables.h"
#include "engine/core_engine.h"
#include "engine/vars.h"
#include "model/model.h"
#include "render/render_stacks.h"
#include "sound/effect_players.h"
#include "world/action_events/battle_event_factory.h"
#include "world/actions/action_setup.h"
#include "world/actions/state_ani_set_info.h"
#include "world/actors/equip_item_status.h"
#include "world/entities/entity_factory.h"
#include "world/states/core_fsm_mgr.h"

kv_ActorEntity* kv_ActorEntity::GetInRunning(std::uint32_t id) {
  return dynamic_cast<kv_ActorEntity*>(kv_EntityFactory::GetInRunning(id));
}

kv_ActorEntity::kv_ActorEntity(std::uint32_t id, int cid, int entityType, int alliance, std::string name)
    : kv_FsmEntity(id, cid, entityType, alliance),
      m_name(name.empty() ? "unknown" : std::move(name)),
      m_battleEvents(kv_Make<kv_BattleEventFactory>(this)) {}

// Defaulted here and not in the header, because deleting m_equipStatus needs the complete
// kv_EquipItemStatus, which the header only declares.
kv_ActorEntity::~kv_ActorEntity() = default;

// The state machine comes last: its states may ask for stats.
bool kv_ActorEntity::Create() {
  // Called here and not in the constructor, where a virtual call would not reach the override of a
  // derived kind.
  m_stats = CreateStats();
  m_equipStatus = CreateEquipItemStatus();
  setSpeed(m_stats.GetInt(kv_EStatsBasic::NORMAL_MOVE_SPEED));
  return kv_FsmEntity::Create();
}

// Null stands for an actor without worn items, and wearItems() then puts nothing on.
std::unique_ptr<kv_EquipItemStatus> kv_ActorEntity::CreateEquipItemStatus() { return nullptr; }

void kv_ActorEntity::dispose() {
  const kv_Ref held(this);  // a handler may take it out of the registry
  m_battleEvents->dispose();
  m_equipStatus = nullptr;
  kv_FsmEntity::dispose();
}

void kv_ActorEntity::setCollisionRadius(std::uint32_t radius) {
  kv_FsmEntity::setCollisionRadius(radius);
  // The territory is computed from CollisionRadius(), so it is remade after the base class has
  // taken the new radius.
  MakeTerritoryFactor();
}

void kv_ActorEntity::LoadedCall() {
  kv_FsmEntity::LoadedCall();
  dress();
  // Must precede fillAttackRunTimes(), which reads the records that this call stores under
  // E_NORMAL.
  keepModelTimes(kv_EModelTimeCategory::E_NORMAL);
  fillAttackRunTimes();
}

void kv_ActorEntity::keepModelTimes(int category) {
  if (!IsModelReady()) return;
  m_model->Core()->ForEachTimeData([&](const kv_ModelTimeData& data) {
    m_modelTimes.AddTimeData(category, data.modelStateType, data.stateKey, data);
    return true;
  });
}

// --- Fighting ---

void kv_ActorEntity::SetCurStateType(int stateType, std::uint32_t animationType, const kv_StateAniSetInfo* info) {
  kv_FsmEntity::SetCurStateType(stateType, animationType, info);
  const kv_ActorEntity* target = GetLockOnTargetObject();
  if (IsGone() || !target || !target->Visible()) return;
  // The guide position wins over the target's own, but the radius is the target's in both cases.
  qd_ResourceHelper::InitEntityMassData(*this, info ? info->AffectGuidePos : target->CurPos(),
                                        target->CollisionRadius());
}

kv_ActorEntity* kv_ActorEntity::GetLockOnTargetObject() const {
  return m_lockOnTarget != 0 ? GetInRunning(m_lockOnTarget) : nullptr;
}

void kv_ActorEntity::SetLockOnTarget(std::uint32_t targetId) {
  // The new target is stored before the event goes out, so a handler that asks GetLockOnTarget()
  // sees it already. Going from 5 to 5 raises the event with false, from 5 to 0 with true.
  const bool isChanged = std::exchange(m_lockOnTarget, targetId) != targetId;
  dispatchEventWith(kv_EventType_Selection::CHANGE_SELECTION, targetId, isChanged);
}

// Also while it finishes a blow first.
bool kv_ActorEntity::isCasting() const {
  const auto isIn = [this](int type) { return GetCurStateType() == type || (FSM() && FSM()->IsInPending(type)); };
  return isIn(kv_FsmType::SKILL_CASTING) || isIn(kv_FsmType::SKILL_LAUNCH);
}

void kv_ActorEntity::PlayHitSoundByMaterial(bool hit, bool critical) {
  // A miss outranks a critical: with hit false the kind is Miss, whatever critical says.
  const int kind = !hit ? HittingType::Miss : critical ? HittingType::Critical : HittingType::Normal;
  if (const int sound = kv_VhitSoundEffectTable::INST().Find(m_defType, kind))
    kv_PlayerWorldSe::Play(sound, false, CurPos());
}

void kv_ActorEntity::OnStop() {
  setCurPos(qd_Vector3DHelper::TrimINT(OrgPos(), OrgPos()));  // without what a lunge adds
  // Follows setCurPos(), so that the target is the trimmed point and not the old position.
  setTargetPos(CurPos());
}

// --- The frame ---

void kv_ActorEntity::InUpdate(double elapsed) {
  kv_FsmEntity::InUpdate(elapsed);
  m_battleEvents->GarbageInvokeCollect();
}

bool kv_ActorEntity::BeginRender(kv_IRenderer& renderer, const kv_IRenderableArgs* args) {
  if (!kv_FsmEntity::BeginRender(renderer, args)) return false;
  if (kv_Vars::ViewCollisionRadius) renderer.RenderCircle(CollisionRadius(), 0x80FFFFFF);
  // The range counts from the edge of the collision circle: a radius of 50 and a range of 150 draw
  // a circle of 200.
  if (kv_Vars::ViewAttackRadius)
    renderer.RenderCircle(kv_ToUint(CollisionRadius() + m_stats.GetFloat(kv_EStatsBasic::NORMAL_ATTACK_RANGE_MAX)),
                          0x80FF0000);
  return true;
}

void kv_ActorEntity::ApplyAmbientColor() {
  if (kv_EngineINST) kv_EngineINST->ApplyAmbientColor(kv_CoreEngine::AMBIENT_OTHER_ACTORS, kv_ColorStack::Current());
}
