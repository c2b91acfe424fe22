#include "effect/effect_owner.h"

#include "effect/effect_args.h"
#include "effect/effect_mgr.h"
#include "effect/signal_safety.h"

kv_EffectOwner::kv_EffectOwner() : m_ownerKey(kv_EffectMgr::NextOwnerKey()) {}

kv_EffectOwner::~kv_EffectOwner() { disposeEffects(); }  // it may have been let go of without dispose()

kv_EffectArgs& kv_EffectOwner::GetArgs(int depthType) {
  if (!m_args) m_args = std::make_unique<kv_EffectArgs>(this);
  m_args->m_depthType = depthType;
  return *m_args;
}

// The record stays: an effect that is being drawn with it may be what disposes its owner.
void kv_EffectOwner::disposeEffects() {
  if (!std::exchange(m_acceptsEffects, false)) return;
  if (kv_SignalSafety::INST) kv_SignalSafety::INST->forget(m_ownerKey);
  if (m_buffer != NO_BUFFER && kv_EffectMgr::INST) kv_EffectMgr::INST->StopOwner(this);
}

bool kv_EffectOwner::holds(int depthType) const {
  return kv_EffectMgr::INST && kv_EffectMgr::INST->IsHasDepthType(this, depthType);
}

void kv_EffectOwner::draw(kv_IRenderer& renderer, int depthType) {
  if (kv_EffectMgr::INST) kv_EffectMgr::INST->Render(renderer, this, depthType);
}
