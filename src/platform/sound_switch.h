#pragma once

#include <atomic>

namespace platform {

// Off, sounds are decoded to silence of the same length, unless a recorder listens: for tests that nobody hears.
inline std::atomic<bool> soundsAreHeard = true;

}  // namespace platform
