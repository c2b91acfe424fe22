#pragma once

#include "gallery/page.h"
#include "platform/window.h"
#include "render/context3d_manager.h"
#include "render/context3d_proxy.h"

// The window of the gallery with what the engine sets up to draw.
class Stage {
 public:
  static constexpr int WIDTH = 1136, HEIGHT = 640;

  Stage();  // throws when there is no way to draw
  ~Stage();
  Stage(const Stage&) = delete;
  Stage& operator=(const Stage&) = delete;

  void draw(Page& page, double seconds);
  int drawingCalls() const { return m_renderer->DrawingCall(); }
  void present();
  kv_Ref<platform::Bitmap> picture() const;  // of what was drawn last, opaque

  // Loses the context and waits until everything is back.
  void loseContext();

 private:
  kv_Ref<platform::GpuLayer> m_layer;
  kv_Ref<kv_Context3DProxy> m_context;
  kv_Ref<kv_Context3DManager> m_registry;
  kv_Ref<kv_Renderer2D> m_renderer;
};

// The page drawn three times, after a lost context and after a change of scene, too.
struct Proof {
  kv_Ref<platform::Bitmap> picture;
  int drawingCalls;
  bool isSameAfterLoss, isSameAfterChange;  // both
};
Proof prove(Stage& stage, Page& page);
