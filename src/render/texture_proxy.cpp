/*
 * Swaps, releases and draws the GPU texture behind a proxy. Letting go of it leaves the recorded
 * sizes and format in place, so valid tells whether there is a texture, not width or height.
 */
#include "render/texture_proxy.h"

#include "render/context3d_proxy.h"

void kv_TextureProxy::Reset(kv_Ref<platform::GpuTexture> texture, bool isPremultipliedAlpha, int imgWidth,
                            int imgHeight) {
  using namespace kv_Context3DVars;
  // The old texture is disposed of first, so the new one must be another, and not null, as its
  // format and size are read next.
  disposeContext3D();
  m_TextureBase = std::move(texture);
  m_format = m_TextureBase->format();
  m_isPremultiedAlpha = isPremultipliedAlpha;
  m_imgWidth = imgWidth;
  m_imgHeight = imgHeight;
  m_texWidth = m_TextureBase->width();
  m_texHeight = m_TextureBase->height();
  m_formatVars = (isPremultipliedAlpha ? pre_multiplied_alpha : pre_multiplied_none) |
                 (m_format == platform::TextureFormat::Compressed        ? atf_compressed
                  : m_format == platform::TextureFormat::CompressedAlpha ? atf_compressed_alpha
                                                                         : atf_none);
}

void kv_TextureProxy::disposeContext3D() {
  if (m_TextureBase) m_TextureBase->dispose();
  m_TextureBase = nullptr;
}

// The member is already null when texture_dispose gets the texture, so the proxy counts as empty
// from then on.
void kv_TextureProxy::_disposeBuffer() { kv_Context3DProxy::texture_dispose(std::exchange(m_TextureBase, nullptr)); }

void kv_TextureProxy::Render(kv_IRenderer& renderer, const kv_IRenderableArgs*) {
  if (m_TextureBase) renderer.RenderUV(this, 0, 0, 1, 1);
}
