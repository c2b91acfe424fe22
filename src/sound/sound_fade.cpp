/*
 * Fades one sound to a volume and then runs what depends on its end. Active waits for a file that
 * still loads and then has the sound manager run the fade. However the fade ends, and also when it
 * cannot start, OnFadeComplete passes once through the callback, the event and the calls left for
 * afterwards, in this order.
 */
#include "sound/sound_fade.h"

#include <algorithm>
#include <cmath>

#include "base/events/event_helper.h"
#include "data/data_factory.h"
#include "resource/resource_factory.h"
#include "sound/sound_manager.h"

namespace {

// Ambience stands under music here, though it plays among the effects.
double ceilingOf(const kv_SoundListInfoType& row, const kv_SoundManager& manager) {
  switch (row.eCategory) {
    case SoundCategoryType::UI:
    case SoundCategoryType::Battle:
    case SoundCategoryType::Event:
      return manager.GetCategoryVolume(kv_SoundManager::SE);
    case SoundCategoryType::Ambient:
    case SoundCategoryType::BGM:
      return manager.GetCategoryVolume(kv_SoundManager::BGM);
    case SoundCategoryType::Voice:
      return manager.GetCategoryVolume(kv_SoundManager::VOICE);
    default:
      // Puts no limit on the volume, as the smaller of the two is taken.
      return INFINITY;
  }
}

}  // namespace

void kv_SfxFade::Active(int activeId) {
  if (m_isComplete) return;
  // Keeps the fade alive to the end of this call, even if a completion makes the last holder let
  // go.
  const kv_Ref<kv_SfxFade> self = this;
  m_activeId = activeId;
  if (kv_SoundManager::INST && kv_SoundManager::INST->IsWaitForReady(activeId))
    kv_ResourceFactory::ReserveEvent({kv_SoundManager::INST, [self, activeId] { self->Active(activeId); }});
  else if (!start()) OnFadeComplete();
}

bool kv_SfxFade::start() {
  kv_SoundManager* manager = kv_SoundManager::INST;
  if (!manager) return false;
  manager->StopFade(m_activeId);
  const auto* channel = manager->GetSoundChannelInfo(m_activeId);
  const auto* row = channel ? kv_DataFactory::SoundList().Get(std::uint32_t(channel->cid)) : nullptr;
  if (!row) return false;
  // A fade to 1 in a category at 0.6 ends at 0.6. The lowered value stays in the fade.
  m_base.m_nDestVol = std::min(m_base.m_nDestVol, ceilingOf(*row, *manager));
  // The callback holds a reference, which keeps the fade alive after its caller has let go.
  m_isRunning = manager->SetFade(m_activeId, m_base.m_nDestVol, m_base.m_nFadeTime, "linear",
                                 [self = kv_Ref(this)] { self->OnFadeComplete(); });
  return m_isRunning;
}

void kv_SfxFade::CallAfterwards(kv_Call<> call) {
  if (m_isComplete) call();
  else m_afterwards.push_back(std::move(call));
}

void kv_SfxFade::OnFadeComplete() {
  // Set before anything is called, so a callback that disposes the fade does not complete it
  // twice.
  if (std::exchange(m_isComplete, true)) return;
  m_isRunning = false;
  qd_EventHelper::Run(m_onComplete, m_activeId);
  dispatchEventNow(kv_SoundFxEvent::EFFECT_COMPLETE);
  // Taken out of the member first. A call added meanwhile runs at once, as the fade counts as
  // complete.
  for (const auto& call : std::exchange(m_afterwards, {})) call();
}

void kv_SfxFade::dispose() {
  const kv_Ref<kv_SfxFade> self = this;
  if (m_isRunning && kv_SoundManager::INST) kv_SoundManager::INST->StopFade(m_activeId);
  // Runs the waiting calls too, so a stop that kv_PlayerSe has hung on the fade still happens.
  OnFadeComplete();
  m_onComplete = nullptr;
  kv_ISoundFX::dispose();
}
