#pragma once

#include <benchmark/benchmark.h>

#include <cstdlib>
#include <new>

// Counts what is allocated. One program, one source file: so these may stand in a header.
inline std::size_t allocations = 0;

[[gnu::noinline]] void* operator new(std::size_t size) {
  ++allocations;
  if (void* block = std::malloc(size)) return block;
  throw std::bad_alloc();
}
[[gnu::noinline]] void operator delete(void* block) noexcept { std::free(block); }
[[gnu::noinline]] void operator delete(void* block, std::size_t) noexcept { std::free(block); }

// The frame once it is warm; "allocations" are those of all its rounds together.
template <class Frame>
void measure(benchmark::State& state, Frame frame) {
  for (int i = 0; i < 100; ++i) frame();
  const std::size_t before = allocations;
  for (auto _ : state) frame();
  state.counters["allocations"] = double(allocations - before);
}
