#pragma once

#include <array>
#include <cstdint>
#include <vector>

#include "platform/gpu/gpu.h"

struct kv_QuadVertex {
  float x, y, u, v;
  std::uint64_t paint;  // bytes: a tint's red, green, blue, alpha; then what programs of shared draw calls look at
};
static_assert(sizeof(kv_QuadVertex) == 24);

// Where the quads of a frame are written: straight into memory that the graphics processor reads, never to be read
// here. A block is full at the most quads that 16-bit indices reach. Three sets of blocks take turns, so that a frame
// is written while the ones before it are still being drawn.
class kv_QuadStream {
 public:
  static constexpr int BLOCK_QUADS = 65536 / 4;

  // Everything anew on this context; null: forget what was there, for the context was lost.
  void reset(platform::GpuContext* context);

  // A further block of the frame, null when there is none to be had.
  kv_QuadVertex* nextBlock();
  platform::GpuVertexBuffer* block() const { return m_blocks[m_set][m_used - 1].get(); }
  platform::GpuIndexBuffer* indices() const { return m_indices.get(); }

  void endWriting();  // before the frame's quads are drawn
  void endFrame();    // after

 private:
  static constexpr std::size_t SETS = 3;
  kv_Ref<platform::GpuContext> m_context;
  kv_Ref<platform::GpuIndexBuffer> m_indices;
  std::array<std::vector<kv_Ref<platform::GpuVertexBuffer>>, SETS> m_blocks;
  std::array<kv_Ref<platform::GpuFence>, SETS> m_drawn;
  std::size_t m_set = 0, m_used = 0;
};
