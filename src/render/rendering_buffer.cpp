/*
 * Gathers quads in a pair of vertex and index buffers, and issues single draw calls from such
 * buffers. Quads go in one by one, then Flush hands both buffers to the context. A
 * kv_RenderingBuffer refers to buffers like these and draws only when its program, texture and
 * both device buffers are there.
 */
#include "render/rendering_buffer.h"

#include "render/context3d_manager.h"

kv_UVRenderingBuffer::kv_UVRenderingBuffer(int data32pervertex, int maxQuads) : m_iMaxRendering(maxQuads) {
  kv_Context3DManager* registry = kv_Context3DManager::INST;
  // Without a registry both buffers stay null: quads are then refused, the count is 0 and Flush
  // does nothing.
  if (!registry) return;
  m_VB = registry->CreateVertexBuffer3D(data32pervertex);
  m_IB = registry->CreateIndexBuffer3D();
}

void kv_UVRenderingBuffer::dispose() {
  if (m_VB) m_VB->dispose();
  if (m_IB) m_IB->dispose();
  m_VB = nullptr;
  m_IB = nullptr;
}

void kv_UVRenderingBuffer::Clear() {
  if (m_VB) m_VB->Reset();
  if (m_IB) m_IB->Reset();
}

bool kv_UVRenderingBuffer::Render(const kv_TextureProxy& texture, double u0, double v0, double u1, double v1) {
  return m_VB && iRendering() < m_iMaxRendering && added(m_VB->Render(texture, u0, v0, u1, v1));
}

bool kv_UVRenderingBuffer::RenderTiling(const kv_TextureProxy& texture, int targetWidth, int targetHeight) {
  return m_VB && iRendering() < m_iMaxRendering && added(m_VB->RenderTiling(texture, targetWidth, targetHeight));
}

// Indices follow only when the vertices were taken, which keeps the two buffers in step. After
// three quads there are 12 vertices, so iRendering gives 3 and iFirstIB 18.
bool kv_UVRenderingBuffer::added(bool isTaken) {
  if (isTaken) m_IB->Render(1);
  return isTaken;
}

void kv_UVRenderingBuffer::Flush(kv_Context3DProxy& contextProxy) {
  if (iRendering() == 0) return;
  m_VB->Flush(contextProxy);
  m_IB->Flush(contextProxy);
}

bool kv_RenderingBuffer::isValid() const {
  return m_numTrianglesIB > 0 && m_VB && m_VB->deviceBuffer() && m_IB && m_IB->deviceBuffer() && m_Program3D &&
         m_Program3D->deviceProgram && m_Texture && m_Texture->base();
}

// Sets each state that the draw relies on, even the absence of a scissor, since the context keeps
// what an earlier draw left there.
void kv_RenderingBuffer::Render(platform::GpuContext& context) const {
  if (!isValid()) return;
  context.setProgram(m_Program3D->deviceProgram.get());
  context.setVertexConstants(kv_VertexConstants(m_MVP));
  m_Program3D->program->setColorConstants(context, m_ColorMatrix_FC0);
  context.setBlend(kv_BlendMode::factors(m_blend));
  context.setTexture(m_Texture->base(), m_Program3D->sampler);
  if (m_pScissorRectangle) context.setScissor(*m_pScissorRectangle);
  else context.setNoScissor();
  context.drawTriangles(*m_VB->deviceBuffer(), *m_IB->deviceBuffer(), m_firstIB, m_numTrianglesIB);
}

std::array<float, 16> kv_VertexConstants(const kv_Matrix3D& matrix) {
  const kv_Matrix3D::Raw m = matrix.raw();
  std::array<float, 16> rows;
  // Turns columns into rows: place 1 takes m[4] and place 4 takes m[1]. The translation, in m[12]
  // to m[14], lands in places 3, 7 and 11.
  for (std::size_t i = 0; i < 16; ++i) rows[i] = float(m[i % 4 * 4 + i / 4]);
  return rows;
}
