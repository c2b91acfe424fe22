#pragma once

#include <vector>

#include "render/renderable.h"
#include "render/rendering_buffer.h"

class kv_Context3DProxy;

// Records quads once, so that a renderer can draw the whole group again and again at other places: see RenderSegment.
// Each change of the texture begins a further buffer, up to a limit.
class kv_BatchRenderer final : public kv_IBase, public kv_IRenderer {
 public:
  struct Buffer {
    kv_Ref<kv_TextureProxy> texture;
    kv_UVRenderingBuffer quads;
  };

  kv_BatchRenderer(kv_Ref<kv_Context3DProxy> contextProxy, int max);
  void dispose() override;

  void Finalize() { m_bFinalized = true; }  // from here on it can only be drawn
  bool IsFinalized() const { return m_bFinalized; }
  bool IsEmpty() const { return m_iCurrent == 0 && m_lBuffer[0].quads.iRendering() == 0; }
  std::span<const Buffer> listBuffer() const { return std::span(m_lBuffer).first(std::size_t(m_iCurrent + 1)); }

  // All give false when it is finalized.
  bool RenderUV(kv_TextureProxy* texture, double u0, double v0, double u1, double v1) override;
  bool RenderTiling(kv_TextureProxy* texture, int targetWidth, int targetHeight) override;
  bool Flush() override;  // to the graphics processor, before it is drawn
  void ClearScreen() override;

  // A group has neither a size nor a state of its own: all of these throw.
  int ScreenWidth() const override;
  int ScreenHeight() const override;
  void setScissorRectangle(const kv_Rectangle*) override;
  void RenderSegment(kv_BatchRenderer*) override;
  void RenderCustom(const kv_RenderingBuffer&) override;
  void FillRect(int, int, int, int, std::uint32_t, bool) override;
  void FillRectEx(int, int, int, int) override;
  void RenderCircle(unsigned, std::uint32_t) override;

 private:
  kv_UVRenderingBuffer* bufferOf(kv_TextureProxy* texture);

  kv_Ref<kv_Context3DProxy> m_pContext3DProxy;
  std::vector<Buffer> m_lBuffer{1};
  int m_iCurrent = 0;
  const int m_iMax;
  bool m_bFinalized = false;
};
