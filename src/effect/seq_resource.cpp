/*
 * Loads the layers and materials of a sequence effect into a core, and plays it through instances
 * that have clocks of their own. Update moves the clock and picks a new variant at each repeat;
 * Render then passes time, variant and round to the layers through the effect args, and each layer
 * decides from these whether it shows. A table row is paired with one such instance and disposes
 * of it.
 */
#include "effect/seq_resource.h"

#include <algorithm>
#include <map>

#include "base/maths/math_helper.h"
#include "data/tables/combat/hit_tables.h"
#include "effect/effect_args.h"
#include "model/material.h"
#include "resource/resource_factory.h"

namespace {

constexpr double LONGEST_STEP = 1e7;  // seconds; more than any file can last

int randomVariant() { return qd_MathHelper::RandomRangeInt(0, kv_SeqEff_Layer::VARIANTS - 1); }

}  // namespace

void kv_Resource_CoreSeqEffect2::dispose() {
  m_file = {};
  kv_Resource_Core::dispose();
}

bool kv_Resource_CoreSeqEffect2::Deserialize(const kv_Content& content) {
  if (m_file.read(content) < 0) return false;
  // Layers that name the same path share one material. The keys are views into the layers' own
  // strings, so the layers must not move while the map is in use.
  std::map<std::string_view, kv_Ref<kv_Resource_Material>> materials;
  for (kv_SeqEff_Layer& layer : m_file.layers) {
    m_endMs = std::max(m_endMs, layer.EndMs());
    if (layer.materialPath.empty()) continue;
    auto& material = materials[layer.materialPath];
    if (!material)
      material = kv_ResourceFactory::Create<kv_Resource_Material>(layer.materialPath, kv_ResourceType::MATERIAL,
                                                                  {.dontDestoryForce = LinkedDontDestoryForce()});
    if (!material) return false;
    layer.material = material;
  }
  OnDecorded(0);
  return true;
}

bool kv_Resource_CoreSeqEffect2::SimpleBlending() const {
  return std::ranges::all_of(Layers(), [](auto& layer) { return layer.BlendMode() == kv_BlendMode::Normal; });
}

void kv_Resource_SeqEffect2::Reset(bool repeat) {
  m_micros = m_rounds = 0;
  m_repeats = repeat;
  m_variant = randomVariant();
}

void kv_Resource_SeqEffect2::Update(double elapsed) {
  if (!isReady() || IsEnd()) return;
  // The cap keeps the cast in range even for an infinite step: 1e7 seconds are 1e13 microseconds.
  // Adding 0.5 rounds to the nearest one. Zero, negative and NaN steps add nothing.
  if (elapsed > 0) m_micros += std::int64_t(std::min(elapsed, LONGEST_STEP) * 1e6 + 0.5);
  const std::int64_t end = std::int64_t(Core()->EndMs()) * 1000;
  if (m_micros < end) return;
  // Resting exactly on the end makes IsEnd true and still shows the layers that last until then.
  if (!m_repeats) return void(m_micros = end);
  // The overshoot carries over, so a loop keeps its pace: with an end of 300 ms, a clock at 310
  // goes on from 10. A step over several rounds counts as one round. The test for 0 avoids a
  // division by zero.
  m_micros = end > 0 ? m_micros % end : 0;
  m_variant = randomVariant();
  ++m_rounds;
}

void kv_Resource_SeqEffect2::Render(kv_IRenderer& renderer, kv_EffectArgs& args) const {
  if (!isReady()) return;
  args.m_CurrentMs = CurrentMs();
  args.m_iRandomize = m_variant;
  args.m_iRepeated = m_rounds;
  for (int index = 0; const kv_SeqEff_Layer& layer : Core()->Layers()) {
    // Counts layers that do not show as well, so the index is the place in the file.
    args.m_iLayer = index++;
    layer.Render(renderer, args);
  }
}

void kv_Resource_SeqEffect2::Render(kv_IRenderer& renderer, const kv_IRenderableArgs* args) {
  // Args of another type draw nothing. The cast is needed because the time and variant are written
  // into the caller's args.
  if (const auto* own = dynamic_cast<const kv_EffectArgs*>(args)) Render(renderer, const_cast<kv_EffectArgs&>(*own));
}

kv_ResourceMetaEffect::kv_ResourceMetaEffect(const kv_EffectMetaType& row)
    : m_pMetaInfo(&row),
      m_Resource(kv_ResourceFactory::Create<kv_Resource_SeqEffect2>(row.m_Resource, kv_ResourceType::SEQ_EFF2)) {}

void kv_ResourceMetaEffect::dispose() {
  if (m_Resource) m_Resource->dispose();
  m_Resource = nullptr;
  m_pMetaInfo = nullptr;
  kv_IBase::dispose();
}
