/*
 * Queues requests for pictures and serves them from the front: each target is drawn into the back
 * buffer, read back and passed to its callback. It borrows the renderer and the back buffer of the
 * frame, so Process must run before the frame's own quads are gathered, which it would throw away.
 */
#include "render/snapshot_factory.h"

#include "base/debugger.h"
#include "base/maths/numbers.h"
#include "platform/gpu/gpu_switch.h"
#include "render/context3d_manager.h"
#include "render/context3d_proxy.h"
#include "render/render_stacks.h"
#include "render/renderer2d.h"

kv_SnapshotFactory::kv_SnapshotFactory(kv_Ref<kv_Context3DProxy> contextProxy, kv_Renderer2D& renderer)
    : m_pContext3DProxy(std::move(contextProxy)), m_renderer(renderer) {
  INST = this;
}

// Waiting requests are dropped without a call to their callbacks. INST is cleared only if it still
// points here, so a factory made later stays registered.
void kv_SnapshotFactory::dispose() {
  m_buffer.clear();
  if (INST == this) INST = nullptr;
  kv_IBase::dispose();
}

bool kv_SnapshotFactory::TrySnapShot(kv_Ref<kv_IRenderable> target, std::shared_ptr<const kv_IRenderableArgs> args,
                                     const kv_Rectangle& bounds, Return func_return) {
  if (!target || m_buffer.size() >= MOST_WAITING) return false;
  m_buffer.push_back({std::move(target), std::move(args), bounds, std::move(func_return)});
  return true;
}

void kv_SnapshotFactory::Process(std::uint32_t backgroundArgb, int howMany) {
  if (m_buffer.empty() || !m_pContext3DProxy->isValid() || (m_isReady && !m_isReady())) return;
  for (; howMany > 0 && !m_buffer.empty(); --howMany) {
    // Taken off the queue before it is drawn, so a request that throws is not tried again, and a
    // callback may queue a new one.
    const Request request = std::move(m_buffer.front());
    m_buffer.pop_front();
    try {
      const kv_Ref<platform::Bitmap> picture = take(request);
      request.func_return(*picture);
      picture->dispose();
    } catch (...) {
      kv_Debugger::FatalCaught(kv_BugReportCategory::System, "failed to take a snapshot");
    }
  }
  // Also ends the exact alpha that take switched on, which would otherwise last into the frame.
  m_renderer.ClearScreen();
  const auto channel = [backgroundArgb](int shift) { return double(backgroundArgb >> shift & 0xFF) / 255; };
  // Asked again, since the context may have been lost meanwhile. The channels go in as red, green,
  // blue, alpha: 0x33 in bits 16 to 23 gives a red of 0.2.
  if (m_pContext3DProxy->isValid())
    m_pContext3DProxy->ActiveContext3D()->clear(channel(16), channel(8), channel(0), channel(24));
}

kv_Ref<platform::Bitmap> kv_SnapshotFactory::take(const Request& request) {
  platform::GpuContext& context = *m_pContext3DProxy->ActiveContext3D();
  const kv_Rectangle& bounds = request.bounds;
  const auto result = kv_Make<platform::Bitmap>(kv_ToInt(bounds.width), kv_ToInt(bounds.height), true, 0);

  const platform::WindowDrawing drawing(true);
  // Pixels that the target leaves untouched must end up transparent in the picture.
  context.clear(0, 0, 0, 0);
  m_renderer.ClearScreen();
  kv_Context3DManager::INST->ResetDrawingState();
  // Has to come after ClearScreen, which would switch it off again.
  m_renderer.setExactAlpha();
  {
    const kv_Pushed pushed;
    // Brings the corner of the bounds to pixel 0, 0, where the copy below starts. Bounds that
    // begin at x = -20 move the target 20 to the right.
    kv_MatrixStack::Current().prependTranslation(-bounds.x, -bounds.y);
    request.target->Render(m_renderer, request.args.get());
  }
  // Until here the quads are only gathered; the back buffer has to hold them before it is read.
  m_renderer.Flush();

  const auto drawn = kv_Make<platform::Bitmap>(context.backBufferWidth(), context.backBufferHeight(), true, 0);
  context.readBackBuffer(*drawn);
  result->copyPixels(*drawn, {0, 0, result->width(), result->height()}, 0, 0);
  return result;
}
