/*
 * Checks that packed data unpacks to the same bytes and that damaged or too large data gives no
 * value.
 */
#include "platform/deflate.h"

#include <gtest/gtest.h>

using namespace platform;

namespace {

TEST(Deflate, RoundTripOfAnySize) {
  for (const std::size_t size : {0, 1, 5000, 10000000}) {
    const std::string bytes(size, 'x');
    EXPECT_EQ(inflate(deflate(bytes)), bytes);
  }
  // Written by another compressor: "hello hello hello".
  EXPECT_EQ(inflate(std::string_view("\xcb\x48\xcd\xc9\xc9\x57\xc8\x40\x90\x00", 10)), "hello hello hello");
}

TEST(Deflate, RefusesDamagedAndOversizedData) {
  const std::string deflated = deflate(std::string(1000000, 'x'));
  // The limit is inclusive: a million bytes pass with a limit of 1000000 and fail with one less.
  EXPECT_EQ(inflate(deflated, 999999), std::nullopt);
  EXPECT_TRUE(inflate(deflated, 1000000));
  EXPECT_EQ(inflate(std::string_view(deflated).substr(0, deflated.size() / 2)), std::nullopt);
  EXPECT_EQ(inflate("\xff\xff"), std::nullopt);
  // Empty input is no packed data, although an empty text survives the round trip above.
  EXPECT_EQ(inflate(""), std::nullopt);
}

}  // namespace
