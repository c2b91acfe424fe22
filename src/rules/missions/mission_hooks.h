#pragma once

#include <functional>

// What the rules of missions want of the features, which replace it at start-up.
struct kv_MissionHooks {
  static kv_MissionHooks& INST();

  std::function<bool(int interactionCid)> isInteractionComplete = [](int) { return false; };
};

inline kv_MissionHooks& kv_MissionHooks::INST() {
  static auto& hooks = *new kv_MissionHooks;
  return hooks;
}
