#pragma once

#include <span>
#include <string>
#include <string_view>
#include <vector>

// Everything that reads bytes from outside, each by itself: files, frames, answers and pages. None may crash, hang or
// take much memory, whatever the bytes are. For tests, and for the fuzzer in tests/fuzz.
struct OutsideReader {
  std::string_view name;
  void (*read)(const std::string& bytes);
  std::vector<std::string> (*examples)();  // sound ones, small if there are any
};
std::span<const OutsideReader> outsideReaders();
