/*
 * Wraps one looping effect whose instance may be missing, loading or disposed of at any time;
 * update and render therefore pass through isReady and do nothing until it can play.
 */
#include "game/actors/players/looping_effect.h"

#include "effect/seq_resource.h"
#include "objects/result.h"
#include "resource/resource_factory.h"

LoopingEffect::LoopingEffect(std::string path) : m_path(std::move(path)) {}
// Defined here because the header only declares kv_Resource_SeqEffect2, whose full type releasing
// the reference may need.
LoopingEffect::~LoopingEffect() = default;

void LoopingEffect::load() {
  if (m_instance && m_instance->VitalTag() != kv_VitalType::DELETE) return;
  m_instance = kv_ResourceFactory::Create<kv_Resource_SeqEffect2>(m_path, kv_ResourceType::SEQ_EFF2);
  rewind(true);
}

// Emptied before disposal, so a second unload finds nothing.
void LoopingEffect::unload() { kv_SafeDispose(std::exchange(m_instance, nullptr).get()); }

void LoopingEffect::rewind(bool repeat) {
  if (m_instance) m_instance->Reset(repeat);
}

bool LoopingEffect::isReady() const { return m_instance && !m_instance->IsGone() && m_instance->isReady(); }

void LoopingEffect::update(double elapsed) {
  if (isReady()) m_instance->Update(elapsed);
}

void LoopingEffect::render(kv_IRenderer& renderer, kv_EffectArgs& args) const {
  if (isReady()) m_instance->Render(renderer, args);
}
