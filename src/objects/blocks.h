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

// For containers.
template <class T>
struct Allocator {
  using value_type = T;
  Allocator() = default;
  template <class U>
  Allocator(const Allocator<U>&) {}
  T* allocate(std::size_t count) { return static_cast<T*>(take(count * sizeof(T))); }
  void deallocate(T* block, std::size_t count) noexcept { give(block, count * sizeof(T)); }
  bool operator==(const Allocator&) const { return true; }
};

}  // namespace kv_Blocks
