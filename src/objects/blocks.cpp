#include "objects/blocks.h"

#include <new>

#ifdef SANITIZED
#include <sanitizer/common_interface_defs.h>

#include <cstdlib>
#include <thread>
#endif

namespace kv_Blocks {

#ifndef SANITIZED

namespace {
constexpr std::size_t STEP = 32, SIZES = 64;
struct Free {
  Free* next;
};
Free* kept[SIZES + 1];

// Half more than there are, so that a frame which needs more of them than ever before rarely takes memory.
void addBlocks(std::size_t kind) {
  static std::size_t made[SIZES + 1];
  const std::size_t size = kind * STEP;
  for (std::size_t count = 1 + made[kind] / 2; count > 0; --count, ++made[kind]) give(::operator new(size), size);
}
}  // namespace

void* take(std::size_t size) {
  const std::size_t kind = (size + STEP - 1) / STEP;
  if (kind > SIZES) return ::operator new(size);
  if (!kept[kind]) addBlocks(kind);
  Free* const block = kept[kind];
  kept[kind] = block->next;
  return block;
}

void give(void* block, std::size_t size) noexcept {
  const std::size_t kind = (size + STEP - 1) / STEP;
  if (kind > SIZES) return ::operator delete(block);
  kept[kind] = new (block) Free{kept[kind]};
}

#else  // sanitizers find stale pointers only in memory that really was freed

namespace {
// A worker that makes, copies or drops a callback or a listener touches the game: that ends the test.
void checkThread() {
  static const std::thread::id first = std::this_thread::get_id();
  if (std::this_thread::get_id() == first) return;
  __sanitizer_print_stack_trace();
  std::abort();
}
}  // namespace

void* take(std::size_t size) {
  checkThread();
  return ::operator new(size);
}
void give(void* block, std::size_t) noexcept {
  checkThread();
  ::operator delete(block);
}

#endif

}  // namespace kv_Blocks
