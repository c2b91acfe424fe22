#pragma once

#include <string>

// Which of its animations a control plays on a trigger, and how. Times are milliseconds.
struct kv_AnimationPlayInfo {
  int TargetID = -1;  // -1: by its name
  std::string TargetName = {};
  std::string Trigger = {};
  double DelayTime = 0;
  int LoopCount = -1;  // further passes; -1: without end
  bool IsIncludeLoopDelay = false;
  bool IsPlayReverse = false;
  double GoToFrame = 0;  // shown at once, and while the delay runs
  double PlaySpeed = 1;
};
