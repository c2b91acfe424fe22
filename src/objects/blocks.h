#pragma once

#include <cstddef>

// Memory for what comes and goes thousands of times a frame: callbacks, waiting events. Freed blocks are kept by size
// and handed out again. Main thread only.
namespace kv_Blocks {

void* take(std::size_t size);
void give(void* block, std::size_t size) noexcept;

// Derive from it, and new and delete use the blocks.
struct Pooled {
  static void* operator new(std::size_t size) { return take(size); }
  static void operator delete(void* block, std::size_t size) noexcept { give(block, size); }
};

}  // namespace kv_Blocks
