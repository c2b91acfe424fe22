#pragma once

#include <string_view>

#include "base/event_dispatcher.h"

class kv_CoreControl;

struct kv_AnimationEvent {
  static inline const kv_EventType<> OVER{"animation_over"};
};

// Plays the animations of one control. It has none yet.
class kv_Animator final : public kv_EventDispatcher {
 public:
  explicit kv_Animator(kv_CoreControl* /*owner*/ = nullptr) {}

  double AnimationSpeed = 1;

  void Update(double /*elapsed*/) {}
  bool BindAnimationByID(int) { return false; }
  bool BindAnimationByName(std::string_view) { return false; }
  bool GoToFrameStop(double /*frame*/) { return false; }
  bool PlayAnimation(double /*delay*/ = 0, int /*loop*/ = 0, bool /*isIncludeLoopDelay*/ = false) { return false; }
  bool PlayReverseAnimation(double = 0, int = 0, bool = false) { return false; }
  void StopAnimation(bool /*needSendEvent*/ = false) {}
  bool IsPlayedAnimation() const { return false; }
};
