#pragma once

#include <benchmark/benchmark.h>

#include "allocations.h"

// The frame once it is warm; "allocations" are those of all its rounds together.
template <class Frame>
void measure(benchmark::State& state, Frame frame) {
  for (int i = 0; i < 100; ++i) frame();
  const std::size_t before = allocations;
  for (auto _ : state) frame();
  state.counters["allocations"] = double(allocations - before);
}
