#include <gtest/gtest.h>

#include <random>

#include "support/outside_readers.h"

namespace {

// What happens to bytes on their way, and what somebody does who knows that counts are worth a try.
std::string damaged(std::string bytes, std::mt19937& dice) {
  const auto below = [&](std::size_t limit) { return std::size_t(dice()) % limit; };
  for (std::size_t times = 1 + below(4); times > 0 && !bytes.empty(); --times) {
    const std::size_t at = below(bytes.size());
    switch (below(5)) {
      case 0:
        bytes[at] = char(dice());
        break;
      case 1:
        bytes.resize(at);
        break;
      case 2:
        bytes.replace(at, 4, "\xFF\xFF\xFF\x7F", 4);
        break;
      case 3:
        bytes.insert(at, bytes.substr(below(bytes.size()), 1 + below(64)));
        break;
      default:
        bytes.erase(at, 1 + below(8));
    }
  }
  return bytes;
}

}  // namespace

// The sanitizers watch. tests/fuzz/run goes on where this ends.
TEST(HostileBytes, NoReaderMindsThem) {
  std::mt19937 dice{7};
  for (const OutsideReader& reader : outsideReaders()) {
    SCOPED_TRACE(reader.name);
    const auto examples = reader.examples();
    EXPECT_FALSE(examples.empty());
    for (const std::string& example : examples) reader.read(example);
    const auto end = std::chrono::steady_clock::now() + std::chrono::milliseconds(150);
    while (!examples.empty() && std::chrono::steady_clock::now() < end)
      reader.read(damaged(examples[dice() % examples.size()], dice));
  }
}
