#pragma once

#include <chrono>
#include <stdexcept>

#include "platform/loop.h"

// Lets the loop turn until that is so. Throws the complaint after half a minute without it.
template <class Condition>
void waitUntil(Condition condition, const char* complaint) {
  const auto end = std::chrono::steady_clock::now() + std::chrono::seconds(30);
  while (!condition()) {
    if (std::chrono::steady_clock::now() > end) throw std::runtime_error(complaint);
    platform::turn(5);
  }
}
