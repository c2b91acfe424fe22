/*
 * Groups quads by texture in the order they come. RenderUV() and RenderTiling() ask bufferOf() for
 * the open buffer and add to it, Flush() uploads the buffers in use, and ClearScreen() starts over
 * with the same ones. Flush() does nothing once Finalize() has run, so it has to come before.
 */
#include "render/batch_renderer.h"

#include <stdexcept>

#include "render/context3d_proxy.h"

namespace {
[[noreturn]] void refuse() { throw std::logic_error("do not here!"); }
}  // namespace

kv_BatchRenderer::kv_BatchRenderer(kv_Ref<kv_Context3DProxy> contextProxy, int max)
    : m_pContext3DProxy(std::move(contextProxy)), m_iMax(max) {}

void kv_BatchRenderer::dispose() {
  m_pContext3DProxy = nullptr;
  m_lBuffer.clear();
  // Makes listBuffer() empty, while the finalized flag keeps bufferOf() and ClearScreen() off the
  // emptied list.
  m_iCurrent = -1;
  m_bFinalized = true;
  kv_IBase::dispose();
}

kv_UVRenderingBuffer* kv_BatchRenderer::bufferOf(kv_TextureProxy* texture) {
  if (m_bFinalized || !texture) return nullptr;
  Buffer* open = &m_lBuffer[std::size_t(m_iCurrent)];
  // Only the open buffer is compared, so textures A, B, A take three buffers.
  if (open->texture && open->texture.get() != texture) {
    // With a limit of 2 a third buffer is refused, but quads of the open texture still go in.
    if (m_iCurrent + 1 >= m_iMax) return nullptr;
    if (++m_iCurrent == int(m_lBuffer.size())) m_lBuffer.emplace_back();
    // emplace_back() may have moved the buffers, so the pointer is taken again.
    open = &m_lBuffer[std::size_t(m_iCurrent)];
  }
  open->texture = texture;
  return &open->quads;
}

bool kv_BatchRenderer::RenderUV(kv_TextureProxy* texture, double u0, double v0, double u1, double v1) {
  kv_UVRenderingBuffer* quads = bufferOf(texture);
  return quads && quads->Render(*texture, u0, v0, u1, v1);
}

bool kv_BatchRenderer::RenderTiling(kv_TextureProxy* texture, int targetWidth, int targetHeight) {
  kv_UVRenderingBuffer* quads = bufferOf(texture);
  return quads && quads->RenderTiling(*texture, targetWidth, targetHeight);
}

bool kv_BatchRenderer::Flush() {
  if (m_bFinalized) return false;
  for (int i = 0; i <= m_iCurrent; ++i) m_lBuffer[std::size_t(i)].quads.Flush(*m_pContext3DProxy);
  return true;
}

void kv_BatchRenderer::ClearScreen() {
  if (m_bFinalized) return;
  m_iCurrent = 0;
  for (Buffer& buffer : m_lBuffer) {
    buffer.quads.Clear();
    buffer.texture = nullptr;
  }
}

int kv_BatchRenderer::ScreenWidth() const { refuse(); }
int kv_BatchRenderer::ScreenHeight() const { refuse(); }
void kv_BatchRenderer::setScissorRectangle(const kv_Rectangle*) { refuse(); }
void kv_BatchRenderer::RenderSegment(kv_BatchRenderer*) { refuse(); }
void kv_BatchRenderer::RenderCustom(const kv_RenderingBuffer&) { refuse(); }
void kv_BatchRenderer::FillRect(int, int, int, int, std::uint32_t, bool) { refuse(); }
void kv_BatchRenderer::FillRectEx(int, int, int, int) { refuse(); }
void kv_BatchRenderer::RenderCircle(unsigned, std::uint32_t) { refuse(); }
