#pragma once

#include <cstdlib>
#include <new>

// Counts what is allocated. One program, one source file: so these may stand in a header.
// NOLINTBEGIN(misc-definitions-in-headers)
inline std::size_t allocations = 0;

[[gnu::noinline]] void* operator new(std::size_t size) {
  ++allocations;
  if (void* block = std::malloc(size)) return block;
  throw std::bad_alloc();
}
[[gnu::noinline]] void operator delete(void* block) noexcept { std::free(block); }
[[gnu::noinline]] void operator delete(void* block, std::size_t) noexcept { std::free(block); }
// NOLINTEND(misc-definitions-in-headers)
