#pragma once

#include "base/events/event_dispatcher.h"
#include "platform/gpu/gpu.h"

class kv_TextureProxy;

// Raised at once: whoever listens rebuilds before anything is drawn.
struct kv_Context3DEvent {
  static inline const kv_EventType<> CONTEXT3D_CREATED{"context3d_created"};  // the first one is ready
  static inline const kv_EventType<> CONTEXT3D_DISPOSED{"context3d_disposed"};
  static inline const kv_EventType<> CONTEXT3D_RECREATED{"context3d_recreated"};  // a new one after a loss
  static inline const kv_EventType<> CONTEXT3D_FAILED{"context3d_failed"};        // there is none that can be used
};

// The program's one GPU context: asks for it, gives it its back buffer, notices when it was lost and says so.
class kv_Context3DProxy final : public kv_EventDispatcher {
 public:
  kv_Context3DProxy(kv_Ref<platform::GpuLayer> stage, int backBufferWidth, int backBufferHeight, int antiAlias = 0);
  void dispose() override;

  bool isValid();  // looks whether the context was lost meanwhile
  // Counts the contexts, from 1. Who keeps something on the GPU sees by it whether that was made for this one.
  int identity() const { return m_identity; }
  platform::GpuLayer* ActiveStage3D() const { return m_Stage.get(); }
  platform::GpuContext* ActiveContext3D() const { return m_bLostContext ? nullptr : m_context3D.get(); }
  int BackBufferWidth() const { return m_backBufferWidth; }
  int BackBufferHeight() const { return m_backBufferHeight; }
  int AntiAlias() const { return m_antiAlias; }

  kv_Ref<platform::Bitmap> DbgTextureToBitmapData(const kv_TextureProxy& texture) const;

  // iOS forbids GPU calls in the background: textures that are disposed of meanwhile wait for the end of the pause.
  static bool isPause();
  static void setPause(bool isPause);
  static void texture_dispose(kv_Ref<platform::GpuTexture> texture);

 private:
  void OnContextCreated();
  void checkLoss();
  void markLost();
  bool configure(platform::GpuContext& context) const;

  int m_identity = 0;
  bool m_bLostContext = false;
  kv_Ref<platform::GpuLayer> m_Stage;
  kv_Ref<platform::GpuContext> m_context3D;
  const int m_backBufferWidth, m_backBufferHeight, m_antiAlias;
};
