#pragma once

#include <array>
#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include <unordered_map>
#include <vector>

#include "platform/bitmap.h"
#include "render/program3d.h"
#include "render/quad_buffers.h"
#include "render/renderable.h"
#include "render/texture_proxy.h"

class kv_AtfFormat;
class kv_Context3DProxy;

// Every GPU object that must survive a lost context is made here. Its record goes to the caller, who draws with it and
// disposes it; the registry drops its device part when the context is lost and builds it again when there is a new one.
// It also holds the state that drawing code sets for the quads to come: the program and how textures are sampled.
class kv_Context3DManager final : public kv_IBase {
 public:
  static inline kv_Context3DManager* INST = nullptr;

  explicit kv_Context3DManager(kv_Ref<kv_Context3DProxy> contextProxy);
  void dispose() override;

  kv_Context3DProxy* CurrentContext3D() const { return m_pContext3DProxy.get(); }
  // While it is true, textures and buffers are still coming back, and nothing should be drawn.
  bool IsRecoveringBuffer();

  void Release(int handle);
  bool Has(int handle) const { return m_key.contains(handle); }
  kv_TextureProxy* GetTexture(int handle) const;
  std::string GetTextureURL(int handle) const;  // where its picture comes from, "" for one that is not from a file
  kv_VertexBuffer3DProxy* GetVertexBuffer(int handle) const;
  kv_IndexBuffer3DProxy* GetIndexBuffer(int handle) const;
  kv_Program3DProxy* GetProgram3D(int handle) const;

  // All of these give nothing when there is no context proxy.
  kv_Ref<kv_VertexBuffer3DProxy> CreateVertexBuffer3D(int data32pervertex);
  kv_Ref<kv_IndexBuffer3DProxy> CreateIndexBuffer3D();
  kv_Ref<kv_Program3DProxy> CreateProgram3D(const kv_IProgram3D& program);

  // --- The current program ---

  // Those of kv_Shader2DType and the renderer's own.
  const std::array<kv_Ref<kv_Program3DProxy>, kv_IProgram3D::COUNT>& Programs() const { return m_listProgram; }
  int CurrentProgramType() const { return m_programType; }
  kv_Program3DProxy* CurrentProgram() const { return m_listProgram[std::size_t(m_programType)].get(); }
  // Each call is paired with one of SetProgramBefore, whatever it answers: true when the program changed.
  bool SetProgramType(int shader2DType);
  void SetProgramBefore();
  void ResetProgramType();  // back to BASIC alone, at the start of a render pass

  // --- How textures are sampled: a word of kv_Context3DVars ---

  void SetContext3DVar(std::uint32_t context3DVar) {
    m_currentVars = kv_Context3DVars::SetVar(m_currentVars, context3DVar);
  }
  std::uint32_t CurrentVars() const { return m_currentVars; }
  std::uint32_t TextureFilter() const { return kv_Context3DVars::GetFilter(m_currentVars); }
  std::uint32_t TextureRepeat() const { return kv_Context3DVars::GetRepeat(m_currentVars); }
  std::uint32_t TextureMipmap() const { return kv_Context3DVars::GetMipmap(m_currentVars); }
  void SetTextureFormat(const kv_TextureProxy& texture) {
    constexpr std::uint32_t format = kv_Context3DVars::COMPRESSED_MASK | kv_Context3DVars::PRE_MULTIPLIED_MASK;
    m_currentVars = (m_currentVars & ~format) | texture.formatVars();
  }

 private:
  kv_Ref<kv_Context3DProxy> m_pContext3DProxy;
  std::unordered_map<int, std::size_t> m_key;
  std::uint32_t m_currentVars = kv_Context3DVars::DefaultVars;
  int m_programType = 0;
  std::vector<int> m_programTypesBelow;
  std::array<kv_Ref<kv_Program3DProxy>, kv_IProgram3D::COUNT> m_listProgram;
};
