#pragma once

#include <vector>

#include "base/events/event_dispatcher.h"
#include "objects/call.h"

struct kv_SoundFxEvent {
  static inline const kv_EventType<> EFFECT_COMPLETE{"EffectComplete"};  // raised at once
};

// Something done to one sound, handed over with its start or its stop. Callers make one and let go of it: it is held
// until it completes or its sound is gone.
class kv_ISoundFX : public kv_EventDispatcher {
 public:
  virtual void Active(int activeId) = 0;
  virtual bool IsComplete(double elapsed) const = 0;
  virtual const kv_Call<int>& OnComplete() const = 0;  // gets the active id
  virtual void CallAfterwards(kv_Call<> call) = 0;     // after that and the event; at once if it has completed
};

struct kv_SfxFadeBase {
  double m_nDestVol = 0;
  double m_nFadeTime = 0;  // seconds
};

// A straight fade to a volume, at most that of the sound's category. It takes over from a fade that runs, waits for a
// file that loads, and completes at once when it cannot start.
//   kv_PlayerSe::Stop(voice, kv_Make<kv_SfxFade>(0, 500));
class kv_SfxFade final : public kv_ISoundFX {
 public:
  kv_SfxFade(double destVolume, double fadeMs, kv_Call<int> onComplete = nullptr)
      : m_base{destVolume, fadeMs * 0.001}, m_onComplete(std::move(onComplete)) {}
  void dispose() override;  // completes it first

  void Active(int activeId) override;
  bool IsComplete(double) const override { return m_isComplete; }
  const kv_Call<int>& OnComplete() const override { return m_onComplete; }
  void CallAfterwards(kv_Call<> call) override;

 private:
  bool start();
  void OnFadeComplete();

  kv_SfxFadeBase m_base;
  kv_Call<int> m_onComplete;
  std::vector<kv_Call<>> m_afterwards;
  int m_activeId = 0;
  bool m_isRunning = false, m_isComplete = false;
};
