#pragma once

#include <array>
#include <cstdint>
#include <map>
#include <string_view>

#include "platform/gpu/gpu.h"
#include "render/buffer3d_proxy.h"
#include "render/draw_modes.h"

class kv_ColorMatrix;
class kv_Context3DProxy;

// How the quads of one program type get their colour. The fragment text has places to fill in that depend on the
// texture (kv_Context3DVars::ConvVars): "{sample_options}", and "{fixed_pre_multiplied_alpha}" or
// "{multiplied_by_alpha}" where the texture's colour must be straight or premultiplied.
class kv_IProgram3D {
 public:
  using SetConstants = void (*)(platform::GpuContext& context, const kv_ColorMatrix& color);

  constexpr kv_IProgram3D(std::string_view vertexText, std::string_view fragmentText, SetConstants setConstants)
      : m_strVS(vertexText), m_strFS(fragmentText), m_setConstants(setConstants) {}

  // The renderer's own, beyond those of kv_Shader2DType. All multiply by a colour of each vertex. The last two sample
  // one of several textures, which each quad names, and give a premultiplied colour; the very last first changes the
  // texture's colour by one of the palette (render/color_palette.h).
  enum : int { TINT = kv_Shader2DType::MAX, SHARED_TINT, SHARED_COLOR, COUNT };
  static const kv_IProgram3D& of(int program);

  std::string_view StrVS() const { return m_strVS; }
  std::string_view StrFS() const { return m_strFS; }
  // Whether the colour matrix arrives in constants, so that each colour needs a draw call of its own.
  bool UsingColorConstants() const { return m_setConstants; }
  void setColorConstants(platform::GpuContext& context, const kv_ColorMatrix& color) const {
    if (m_setConstants) m_setConstants(context, color);
  }

 private:
  std::string_view m_strVS, m_strFS;
  SetConstants m_setConstants;
};

// A program for one sampler state word. Its key is that word with the handle of its program in the low 8 bits.
struct kv_ShaderVariant {
  std::uint32_t programKey = 0;
  const kv_IProgram3D* program = nullptr;
  platform::Sampler sampler;
  kv_Ref<platform::GpuProgram> deviceProgram;  // empty after a loss, and when it did not compile
};

// A program of the registry with its variants, which stay where they are as long as it lives. They share what is
// compiled: one program for straight and one for premultiplied textures, both ready from the start, so that no frame
// waits for a compiler.
class kv_Program3DProxy final : public kv_Buffer3DProxy {
 public:
  kv_Program3DProxy(int handle, kv_Context3DProxy& contextProxy, const kv_IProgram3D& program);

  const kv_IProgram3D& Program() const { return m_program; }
  kv_ShaderVariant& DeviceProgram(std::uint32_t vars);

  // False until it was built for this context. One that does not compile was reported, and nobody waits for it.
  bool valid() const override { return m_built; }
  void restoreContext3D() override;
  void disposeContext3D() override;

 private:
  void _disposeBuffer() override;
  kv_Ref<platform::GpuProgram>& compiled(std::uint32_t vars);

  kv_Context3DProxy& m_contextProxy;
  const kv_IProgram3D& m_program;
  std::map<std::uint32_t, kv_ShaderVariant> m_dicVariants;
  std::array<kv_Ref<platform::GpuProgram>, 2> m_compiled;
  bool m_built = false;
};
