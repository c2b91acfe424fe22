#pragma once

#include <optional>

#include "base/maths/matrix3d.h"
#include "render/color_matrix.h"
#include "render/program3d.h"
#include "render/quad_buffers.h"
#include "render/texture_proxy.h"

// Quads that are written once and drawn from these buffers, with a limit to how many.
class kv_UVRenderingBuffer {
 public:
  explicit kv_UVRenderingBuffer(int data32pervertex = 6, int maxQuads = kv_VertexBuffer3DProxy::MAX_QUADS);
  ~kv_UVRenderingBuffer() { dispose(); }
  kv_UVRenderingBuffer(kv_UVRenderingBuffer&&) = default;
  kv_UVRenderingBuffer& operator=(kv_UVRenderingBuffer&&) = default;
  void dispose();

  int iRendering() const { return m_VB ? m_VB->count() / 4 : 0; }
  int iFirstIB() const { return iRendering() * 6; }  // where the indices of the next quad begin
  const kv_Ref<kv_VertexBuffer3DProxy>& VB() const { return m_VB; }
  const kv_Ref<kv_IndexBuffer3DProxy>& IB() const { return m_IB; }

  void Clear();
  // False when the buffer is full or there is nothing to show.
  bool Render(const kv_TextureProxy& texture, double u0, double v0, double u1, double v1);
  bool RenderTiling(const kv_TextureProxy& texture, int targetWidth, int targetHeight);
  void Flush(kv_Context3DProxy& contextProxy);

 private:
  bool added(bool isTaken);
  kv_Ref<kv_VertexBuffer3DProxy> m_VB;
  kv_Ref<kv_IndexBuffer3DProxy> m_IB;
  int m_iMaxRendering;
};

// One draw call with all that it needs.
struct kv_RenderingBuffer {
  const kv_ShaderVariant* m_Program3D = nullptr;
  kv_Ref<kv_TextureProxy> m_Texture;
  kv_Ref<kv_VertexBuffer3DProxy> m_VB;
  kv_Ref<kv_IndexBuffer3DProxy> m_IB;
  int m_firstIB = 0, m_numTrianglesIB = 0;
  int m_blend = kv_BlendMode::Normal;
  kv_Matrix3D m_MVP;                 // from the places of the vertices to clip space
  kv_ColorMatrix m_ColorMatrix_FC0;  // for programs that read it
  std::optional<platform::Area> m_pScissorRectangle;

  bool isValid() const;
  // Nothing when it is not valid.
  void Render(platform::GpuContext& context) const;
};

// The rows of a matrix, as programs take it.
std::array<float, 16> kv_VertexConstants(const kv_Matrix3D& matrix);
