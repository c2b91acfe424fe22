#pragma once

#include "base/time/tween.h"
#include "objects/result.h"

// The one tween that moves a value. The juggler may be cleared under it, as on a change of place, and tells nobody.
class kv_TweenSlot {
 public:
  // In place of the one before. Its onComplete must call forget().
  void start(const kv_Ref<kv_Tween>& tween) {
    stop();
    m_tween = tween.get(), m_isStarted = true;
    if (kv_Juggler::INST) kv_Juggler::INST->add(tween);
  }
  void stop() {  // where it is, and without its onComplete
    kv_SafeDispose(m_tween.lock().get());
    forget();
  }
  void forget() { m_tween = {}, m_isStarted = false; }

  bool isRunning() const { return bool(m_tween.lock()); }
  bool isLost() const { return m_isStarted && !isRunning(); }  // it is gone without having completed

 private:
  kv_Weak<kv_Tween> m_tween;
  bool m_isStarted = false;
};
