#pragma once

#include <functional>

#include "platform/loop.h"

// The turn that a layer, a service, a screen or an entity has in each frame. An error in it is reported, and the others
// have theirs all the same: else one broken screen would freeze the game.
template <class Turn>
void kv_GuardedTurn(const Turn& turn) {
  platform::guarded(std::ref(turn));  // a copy could allocate
}
