#include "objects/blocks.h"

#include <new>

namespace kv_Blocks {

#ifndef __SANITIZE_ADDRESS__  // the sanitizer finds stale pointers only in memory that really was freed

namespace {
constexpr std::size_t STEP = 32, SIZES = 16;
struct Free {
  Free* next;
};
Free* kept[SIZES + 1];
}  // namespace

void* take(std::size_t size) {
  const std::size_t kind = (size + STEP - 1) / STEP;
  if (kind > SIZES) return ::operator new(size);
  Free* block = kept[kind];
  if (!block) return ::operator new(kind* STEP);
  kept[kind] = block->next;
  return block;
}

void give(void* block, std::size_t size) noexcept {
  const std::size_t kind = (size + STEP - 1) / STEP;
  if (kind > SIZES) return ::operator delete(block);
  kept[kind] = new (block) Free{kept[kind]};
}

#else

void* take(std::size_t size) { return ::operator new(size); }
void give(void* block, std::size_t) noexcept { ::operator delete(block); }

#endif

}  // namespace kv_Blocks
