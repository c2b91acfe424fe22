#pragma once

#include <chrono>

#include "platform/loop.h"

// Lets the loop turn until that is so, for what arrives from other threads. False after a minute without it.
template <class Condition>
bool turnsUntil(Condition condition) {
  const auto end = std::chrono::steady_clock::now() + std::chrono::minutes(1);
  while (!condition()) {
    if (std::chrono::steady_clock::now() > end) return false;
    platform::turn(5);
  }
  return true;
}
