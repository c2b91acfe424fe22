/*
 * Runs the life of pooled entities that show effects. A reset fills in one use, a start registers
 * the entity in the running scene and makes it READY, and its updates count the time until it
 * ends. Ending marks it DEAD, stops the effects it owns, takes it out of the registry and frees it
 * to the pool. Effects are borrowed by key from that same pool and go back to it. The ground
 * emitter adds a delay and ends as soon as its one effect does.
 */
#include "world/bullets/entity_emitter.h"

#include <algorithm>

#include "data/enums/character_types.h"
#include "effect/effect_args.h"
#include "effect/effect_mgr.h"
#include "effect/seq_resource.h"
#include "render/render_stacks.h"
#include "world/action_events/battle_event_helper.h"
#include "world/bullets/entity_effect_pool.h"
#include "world/entities/entity_factory.h"
#include "world/entities/uid_range.h"
#include "world/maps/map.h"

kv_CoreEntityEmitter::kv_CoreEntityEmitter(kv_EntityEffectPool& pool, int emitterType)
    : kv_CoreEntity(kv_UID_RANGE::NewNextEmptyUID(EntityType::EFFECT), 0, EntityType::EFFECT, 0),
      m_pool(&pool),
      m_emitterType(emitterType) {}

kv_CoreEntityEmitter::~kv_CoreEntityEmitter() = default;

void kv_CoreEntityEmitter::dispose() {
  if (!m_pool) return;
  // Leaving the registry and the pool can drop the last other references, while the base class has
  // still to be disposed.
  const kv_Ref held(this);
  // Must come before m_pool is cleared, because giveBack() goes through it.
  giveBackEffects();
  leaveRegistry();
  // The pointer is null before the pool is called, so a nested dispose() returns at once.
  std::exchange(m_pool, nullptr)->dispose_emitter(*this);
  kv_CoreEntity::dispose();
}

void kv_CoreEntityEmitter::ResetEmitter(double scalingZ, const kv_Vector3D& position, int timeOutMs) {
  SetCreateTag();
  m_scalingZ = scalingZ;
  m_timeOutMs = timeOutMs;
  m_elapsedMs = 0;
  ResetPos(position);
  setDepthPriority(DEPTH_PRIORITY);
  // Whoever walks the registry may have changed these.
  setLocalMatrix({}), setLocalColor({}), setLocalScale({1, 1}), setLocalAlpha(1);
  setVisible(true), setVisibleEffect(true), setEnabled(true);
}

bool kv_CoreEntityEmitter::OnStartEmitter() {
  kv_EntityFactory* registry = kv_EntityFactory::Running();
  // On failure it stays in CREATE, where OnEndEmitter() does nothing and so does not free it to
  // the pool.
  if (!registry || !kv_RunningWorld() || !registry->Register(this, true)) return false;
  m_registry = registry;
  SetReadyTag();
  return true;
}

void kv_CoreEntityEmitter::OnEndEmitter() {
  if (!IsAlive()) return;
  const kv_Ref held(this);
  // DEAD is set before onEnd(), so that a call from there back into OnEndEmitter() stops at the
  // check above.
  SetDeadTag();
  onEnd();
  if (kv_EffectMgr::INST) kv_EffectMgr::INST->StopOwner(this);
  leaveRegistry();
  // onEnd() may have disposed of it, and then there is no pool to go back to.
  if (m_pool) m_pool->free_emitter(*this);
}

void kv_CoreEntityEmitter::leaveRegistry() {
  // Emptying the member first makes a second call do nothing, and the lock covers a registry that
  // has gone.
  if (const auto registry = std::exchange(m_registry, {}).lock()) registry->Remove(ID());
}

bool kv_CoreEntityEmitter::BeginUpdate(double elapsed) {
  if (!kv_CoreEntity::BeginUpdate(elapsed) || !IsAlive()) return false;
  // The cap keeps a huge step from overflowing the sum: with a time-out of 10000, a step of 60 s
  // adds 10000, not 60000.
  m_elapsedMs += kv_ToInt(std::min<double>(elapsed * 1000, m_timeOutMs));
  if (m_elapsedMs < m_timeOutMs) return true;
  OnEndEmitter();
  return false;
}

void kv_CoreEntityEmitter::releaseHit(int actionKey) const {
  kv_BattleEventHelper::DoInvokeForMissile(kv_EntityFactory::GetInRunning(hostUid), actionKey);
}

// --- Its effects ---

kv_CoreEntityEmitter::Effect kv_CoreEntityEmitter::borrow(int key, bool repeat) const {
  Effect effect = m_pool->_AllocResource(key);
  if (effect && effect->m_Resource) effect->m_Resource->Reset(repeat);
  return effect;
}

void kv_CoreEntityEmitter::giveBack(Effect& effect) const {
  if (effect) m_pool->free_resource(std::exchange(effect, nullptr));
}

bool kv_CoreEntityEmitter::isLoaded(const Effect& effect) {
  return effect && effect->m_Resource && effect->m_Resource->isReady();
}

void kv_CoreEntityEmitter::advance(const Effect& effect, double elapsed) {
  if (effect && effect->m_Resource) effect->m_Resource->Update(elapsed);
}

void kv_CoreEntityEmitter::draw(kv_IRenderer& renderer, const Effect& effect, int depthType,
                                const kv_ColorMatrix* color) {
  if (!effect || !effect->m_Resource) return;
  kv_EffectArgs& args = GetArgs(depthType);
  args.m_bAttachParts = false;
  args.m_TempMatrix = nullptr;
  args.m_TempColor = color;
  effect->m_Resource->Render(renderer, args);
}

// --- An effect on the ground ---

kv_GroundEmitter::kv_GroundEmitter(kv_EntityEffectPool& pool) : kv_CoreEntityEmitter(pool, TYPE) {}
kv_GroundEmitter::~kv_GroundEmitter() = default;

void kv_GroundEmitter::ResetStay(double delaySec, const kv_Vector3D& place, int effectKey, const kv_Matrix3D* matrix,
                                 const kv_ColorMatrix* color) {
  // The 20000 ms also run during the delay: after a delay of 3 s, 17 s are left for the effect.
  ResetEmitter(0, place, 2 * TIME_OUT_MS);
  m_delaySec = delaySec;
  m_effect = borrow(effectKey, false);
  m_matrix = matrix ? *matrix : kv_Matrix3D();
  m_color = color ? std::optional(*color) : std::nullopt;
}

bool kv_GroundEmitter::BeginUpdate(double elapsed) {
  if (!kv_CoreEntityEmitter::BeginUpdate(elapsed)) return false;
  // The step that ends the delay goes to the effect in full: with 0.02 s left, a step of 0.05 s
  // advances it by 0.05.
  if (m_delaySec > 0 && (m_delaySec -= elapsed) > 0) return false;
  advance(m_effect, elapsed);
  if (!isLoaded(m_effect) || m_effect->m_Resource->IsEnd()) OnEndEmitter();
  return IsAlive();
}

void kv_GroundEmitter::InRender(kv_IRenderer& renderer, const kv_IRenderableArgs*) {
  if (m_delaySec > 0) return;
  kv_MatrixStack::Current().prepend(m_matrix);
  // Colour and matrix were pushed by BeginRender(), so what changes here lasts only until
  // EndRender() pops them.
  if (m_color) kv_ColorStack::Current().Identity();
  draw(renderer, m_effect, DepthType::front, m_color ? &*m_color : nullptr);
}
