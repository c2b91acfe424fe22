#pragma once

#include <cstdlib>
#include <string>

#include "platform/loop.h"
#include "platform/window.h"

// A small window that nobody sees, with a real GPU context behind it.
inline kv_Ref<platform::Window> offscreenWindow(int width, int height) {
  setenv("SDL_VIDEODRIVER", "offscreen", 1);
  return kv_Make<platform::Window>("test", width, height);
}

// Turns the loop until something has happened; false when it does not.
template <class Done>
bool turnUntil(Done done) {
  for (int i = 0; i < 1000 && !done(); ++i) platform::turn(1);
  return done();
}
