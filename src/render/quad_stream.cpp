/*
 * Hands out mapped vertex blocks for one frame, unmaps them together before its draws and sets a
 * fence behind them. A set is written again once the fence of its last use has been passed. Blocks
 * are kept for later frames, and one index buffer serves them all.
 */
#include "render/quad_stream.h"

#include <cstddef>

namespace {

constexpr platform::VertexAttribute layout[] = {
    {0, 2, offsetof(kv_QuadVertex, x)},
    {1, 2, offsetof(kv_QuadVertex, u)},
    {2, 4, offsetof(kv_QuadVertex, paint), platform::VertexAttribute::ColorBytes},
    {3, 4, offsetof(kv_QuadVertex, paint) + 4, platform::VertexAttribute::Bytes},
};

kv_Ref<platform::GpuIndexBuffer> quadIndices(platform::GpuContext* context) {
  std::vector<std::uint16_t> indices;
  indices.reserve(kv_QuadStream::BLOCK_QUADS * 6);
  // Corners 0, 2, 1 and 0, 3, 2 make the two triangles, so the second quad gets 4, 6, 5, 4, 7, 6.
  // The last index is 65535, which still fits.
  for (int base = 0; base < kv_QuadStream::BLOCK_QUADS * 4; base += 4)
    for (const int corner : {0, 2, 1, 0, 3, 2}) indices.push_back(std::uint16_t(base + corner));
  auto buffer = kv_Make<platform::GpuIndexBuffer>(context, int(indices.size()));
  buffer->upload(std::as_bytes(std::span(indices)));
  return buffer;
}

}  // namespace

void kv_QuadStream::reset(platform::GpuContext* context) {
  m_context = context;
  m_set = m_used = 0;
  for (auto& blocks : m_blocks) blocks.clear();
  for (auto& drawn : m_drawn) drawn = context ? kv_Make<platform::GpuFence>(context) : nullptr;
  m_indices = context ? quadIndices(context) : nullptr;
}

kv_QuadVertex* kv_QuadStream::nextBlock() {
  if (!m_context || m_context->isDisposed()) return nullptr;
  auto& blocks = m_blocks[m_set];
  // One wait at the frame's first block covers the whole set.
  if (m_used == 0) m_drawn[m_set]->wait();
  if (m_used == blocks.size())
    blocks.push_back(
        kv_Make<platform::GpuVertexBuffer>(m_context.get(), BLOCK_QUADS * 4, int(sizeof(kv_QuadVertex)), layout));
  auto* begin = static_cast<kv_QuadVertex*>(blocks[m_used]->map());
  // A block that could not be mapped is not counted, so the next call tries it again.
  if (begin) ++m_used;
  return begin;
}

void kv_QuadStream::endWriting() {
  for (std::size_t i = 0; i < m_used; ++i) m_blocks[m_set][i]->unmap();
}

void kv_QuadStream::endFrame() {
  if (m_used == 0) return;
  m_drawn[m_set]->set();
  m_set = (m_set + 1) % SETS;
  m_used = 0;
}
