#pragma once

#include "platform/gpu/gpu.h"
#include "render/buffer3d_proxy.h"
#include "render/context3d_vars.h"
#include "render/renderable.h"

// A texture as drawables use it. It may be empty for a while: before its picture has loaded, and after a lost context.
class kv_TextureProxy final : public kv_Buffer3DProxy, public kv_IRenderableObject {
 public:
  explicit kv_TextureProxy(int handle = -1) : kv_Buffer3DProxy(handle, kv_Buffer3DProxyType::TextureProxy) {}

  // Takes another texture and lets go of the one held so far. The size of the image is what was asked for, that of the
  // texture what became of it.
  void Reset(kv_Ref<platform::GpuTexture> texture, bool isPremultipliedAlpha, int imgWidth, int imgHeight);

  platform::GpuTexture* base() const { return m_TextureBase.get(); }
  platform::TextureFormat format() const { return m_format; }
  bool compressed() const { return m_format >= platform::TextureFormat::Compressed; }
  bool premultipliedAlpha() const { return m_isPremultiedAlpha; }
  // The compression and alpha-form fields that the sampler state needs for this texture.
  std::uint32_t formatVars() const { return m_formatVars; }

  int imageWidth() const { return m_imgWidth; }
  int imageHeight() const { return m_imgHeight; }
  int width() const override { return m_texWidth; }
  int height() const override { return m_texHeight; }
  double scaleX() const { return double(m_texWidth) / m_imgWidth; }
  double scaleY() const { return double(m_texHeight) / m_imgHeight; }

  bool valid() const override { return bool(m_TextureBase); }
  std::int64_t volume() const override { return valid() ? std::int64_t(m_texWidth) * m_texHeight : 0; }
  void disposeContext3D() override;

  void Render(kv_IRenderer& renderer, const kv_IRenderableArgs* args = nullptr) override;

 private:
  void _disposeBuffer() override;

  kv_Ref<platform::GpuTexture> m_TextureBase;
  platform::TextureFormat m_format = platform::TextureFormat::Rgba8;
  bool m_isPremultiedAlpha = false;
  std::uint32_t m_formatVars = kv_Context3DVars::atf_none | kv_Context3DVars::pre_multiplied_none;
  int m_imgWidth = 0, m_imgHeight = 0, m_texWidth = 0, m_texHeight = 0;
};
