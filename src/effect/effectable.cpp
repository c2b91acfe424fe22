/*
 * Implements the two kinds of effect that the manager drives through Enter(), Update(), Render(),
 * IsEnd() and Leave(). One forwards to a borrowed file instance, starting at once or when its file
 * is ready; the other forwards to its caller's functions until a tick is reached.
 */
#include "effect/effectable.h"

#include <algorithm>
#include <cmath>

#include "base/events/event_helper.h"
#include "base/time/time_helper.h"
#include "effect/effect_args.h"
#include "effect/seq_resource.h"
#include "resource/resource_factory.h"
#include "resource/resource_helper.h"

namespace {

// What changes its owner's drawing comes last, or it would change the other effects too.
constexpr int OWNER_CHANGING_PRIORITY = -1000;

}  // namespace

// clamp() would let a NaN through, hence the test. A time scale of 0 becomes 0.1 and one of 8
// becomes 5.
kv_SeqEff::kv_SeqEff(int id, kv_IEffectOwner* owner, kv_Ref<kv_Resource_SeqEffect2> instance, kv_EffectPlay how)
    : kv_IEffectable(id, owner),
      m_instance(std::move(instance)),
      m_attachParts(how.attachParts),
      m_repeat(how.repeat),
      m_timeScale(std::isnan(how.timeScale) ? 1 : std::clamp(how.timeScale, 0.1, 5.0)),
      m_leaving(std::move(how.leaving)) {
  if (how.matrix) m_matrix = *how.matrix;
  if (how.color) m_color = *how.color;
}

// Drops the callback without running it, so Leave() has to come first where it should run.
void kv_SeqEff::dispose() {
  m_instance = nullptr;
  m_leaving = nullptr;
  kv_IBase::dispose();
}

bool kv_SeqEff::Enter() {
  if (!qd_ResourceHelper::IsValid(m_instance.get())) return false;
  if (m_instance->isReady()) return start(0), true;
  kv_ResourceFactory::ReserveEvent(
      {this, [this, entered = qd_TimeHelper::GetTickCount()] { start(qd_TimeHelper::GetTickCount() - entered); }});
  return true;
}

void kv_SeqEff::start(std::int64_t waitedMs) {
  // Set even if the file has failed: IsEnd() then turns true, and the next update ends the effect
  // and runs its callback.
  m_isLoaded = true;
  if (!qd_ResourceHelper::IsValid(m_instance.get())) return;
  const kv_Resource_CoreSeqEffect2& core = *m_instance->Core();
  const bool changesOwner = std::ranges::count(core.Layers(), kv_SeqEff_Layer::OWNER, &kv_SeqEff_Layer::type) > 0;
  setPriority(changesOwner ? OWNER_CHANGING_PRIORITY : 0);
  m_instance->Reset(m_repeat);
  // After a wait of 1000 ms, a repeating effect of 400 ms starts at 200 ms, while one that plays
  // once is advanced by the whole second. The test of EndMs() also keeps the remainder from
  // dividing by zero.
  if (waitedMs > 0 && core.EndMs() > 0)
    m_instance->Update(double(m_repeat ? waitedMs % core.EndMs() : waitedMs) / 1000);
}

bool kv_SeqEff::IsEnd() const {
  return m_isLoaded && (!qd_ResourceHelper::IsValid(m_instance.get()) || m_instance->IsEnd());
}

void kv_SeqEff::Update(double elapsed) {
  if (m_instance) m_instance->Update(elapsed * m_timeScale);
}

void kv_SeqEff::Render(kv_IRenderer& renderer, kv_EffectArgs& args) {
  if (!m_instance) return;
  args.m_bAttachParts = m_attachParts;
  args.m_TempMatrix = LocalMatrix();
  args.m_TempColor = LocalColor();
  m_instance->Render(renderer, args);
  args.m_bAttachParts = false;  // the owner's record outlives this effect
  args.m_TempMatrix = nullptr;
  args.m_TempColor = nullptr;
}

void kv_SeqEff::Leave() { qd_EventHelper::Run(std::exchange(m_leaving, nullptr)); }

// With a duration of 0 the updater still runs once, since the manager updates an effect before it
// asks IsEnd().
void kv_ProgramableEffect::Reset(kv_Call<double> updater, kv_Call<kv_IRenderer&, kv_EffectArgs&> renderer,
                                 int durationMs) {
  m_updater = std::move(updater);
  m_renderer = std::move(renderer);
  m_endTick = qd_TimeHelper::GetTickCount() + durationMs;
}

void kv_ProgramableEffect::Update(double elapsed) { qd_EventHelper::Run(m_updater, elapsed); }

void kv_ProgramableEffect::Render(kv_IRenderer& renderer, kv_EffectArgs& args) {
  args.m_TempMatrix = nullptr;
  args.m_TempColor = nullptr;
  m_renderer(renderer, args);
}

bool kv_ProgramableEffect::IsEnd() const { return qd_TimeHelper::GetTickCount() >= m_endTick; }
