#pragma once

#include <cstdlib>

#include "platform/window.h"
#include "render/context3d_manager.h"
#include "render/context3d_proxy.h"
#include "support/turns.h"

// A small window that nobody sees, with a real GPU context behind it.
inline kv_Ref<platform::Window> offscreenWindow(int width, int height) {
  setenv("SDL_VIDEODRIVER", "offscreen", 1);
  return kv_Make<platform::Window>("test", width, height);
}

// What the engine sets up before anything can be drawn.
struct Offscreen {
  Offscreen(int width, int height)
      : window(offscreenWindow(width, height)),
        layer(kv_Make<platform::GpuLayer>(window)),
        proxy(kv_Make<kv_Context3DProxy>(layer, width, height)) {
    turnsUntil([this] { return proxy->isValid(); });
    manager = kv_Make<kv_Context3DManager>(proxy);
  }
  ~Offscreen() {
    manager->dispose();
    proxy->dispose();
    layer->dispose();
  }
  platform::GpuContext& context() const { return *proxy->ActiveContext3D(); }
  // True when a new context is there and everything is back.
  bool loseContext() const {
    context().lose();
    return turnsUntil([this] { return !manager->IsRecoveringBuffer(); });
  }
  kv_Ref<platform::Bitmap> picture() const {
    auto bitmap = kv_Make<platform::Bitmap>(proxy->BackBufferWidth(), proxy->BackBufferHeight());
    context().readBackBuffer(*bitmap);
    return bitmap;
  }

  kv_Ref<platform::Window> window;
  kv_Ref<platform::GpuLayer> layer;
  kv_Ref<kv_Context3DProxy> proxy;
  kv_Ref<kv_Context3DManager> manager;
};
