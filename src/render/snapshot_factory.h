#pragma once

#include <cstdint>
#include <deque>
#include <functional>
#include <memory>

#include "base/maths/geometry.h"
#include "objects/call.h"
#include "platform/pictures/bitmap.h"
#include "render/renderable.h"

class kv_Context3DProxy;
class kv_Renderer2D;

// Draws things into bitmaps, one a frame, before the frame itself is drawn. The bitmap belongs to the factory: who
// needs it after the callback copies it.
class kv_SnapshotFactory final : public kv_IBase {
 public:
  using Return = kv_Call<platform::Bitmap&>;
  static constexpr std::size_t MOST_WAITING = 128;
  static inline kv_SnapshotFactory* INST = nullptr;

  kv_SnapshotFactory(kv_Ref<kv_Context3DProxy> contextProxy, kv_Renderer2D& renderer);
  void dispose() override;

  // While it answers false, requests wait: pictures in an atlas that is still to be uploaded would be missing.
  void setReady(std::function<bool()> isReady) { m_isReady = std::move(isReady); }

  // What the target draws inside these bounds, in its own coordinates. False when too many wait already.
  bool TrySnapShot(kv_Ref<kv_IRenderable> target, std::shared_ptr<const kv_IRenderableArgs> args,
                   const kv_Rectangle& bounds, Return func_return);

  // Leaves the back buffer cleared to this colour.
  void Process(std::uint32_t backgroundArgb, int howMany = 1);

 private:
  struct Request {
    kv_Ref<kv_IRenderable> target;
    std::shared_ptr<const kv_IRenderableArgs> args;
    kv_Rectangle bounds;
    Return func_return;
  };
  kv_Ref<platform::Bitmap> take(const Request& request);

  kv_Ref<kv_Context3DProxy> m_pContext3DProxy;
  kv_Renderer2D& m_renderer;
  std::function<bool()> m_isReady;
  std::deque<Request> m_buffer;
};
