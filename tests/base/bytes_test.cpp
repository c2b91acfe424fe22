/*
 * Writes one fixed sequence of values in both byte orders and reads it back in the same sequence
 * of types, then tries input that ends early and a text too long for its length field.
 */
#include "base/bytes.h"

#include <gtest/gtest.h>

namespace {

std::string written(std::endian order) {
  kv_ByteWriter out(order);
  out.u8(200), out.i16(-2), out.u32(0x01020304), out.i64(-5), out.f32(1.5F), out.f64(-0.25), out.text("höh");
  return out.bytes;
}

TEST(Bytes, ComeBackInEitherOrder) {
  for (const std::endian order : {std::endian::little, std::endian::big}) {
    const std::string bytes = written(order);
    // The u8 and the i16 fill bytes 0 to 2, so byte 3 is the first of 0x01020304: 4 in little
    // endian, 1 in big.
    EXPECT_EQ(bytes[3], order == std::endian::little ? 4 : 1);
    kv_ByteReader in(bytes, order);
    EXPECT_EQ(in.u8(), 200);
    EXPECT_EQ(in.i16(), -2);
    EXPECT_EQ(in.u32(), 0x01020304U);
    EXPECT_EQ(in.i64(), -5);
    EXPECT_EQ(in.f32(), 1.5F);
    EXPECT_EQ(in.f64(), -0.25);
    EXPECT_EQ(in.text(), "höh");
    EXPECT_TRUE(in.ok());
    EXPECT_EQ(in.left(), 0U);
  }
}

TEST(Bytes, PastTheEndEverythingIsEmptyForGood) {
  kv_ByteReader in(std::string_view("\x09\x00z", 3));
  EXPECT_EQ(in.text(), "");
  EXPECT_FALSE(in.ok());
  in.seek(0);
  EXPECT_EQ(in.u8(), 0);
  EXPECT_FALSE(in.ok());
}

TEST(Bytes, ACountMustFitIntoWhatIsLeft) {
  kv_ByteReader in(std::string_view("12345678"));
  // Two elements of 4 bytes fit the 8 bytes exactly.
  EXPECT_EQ(in.count(2, 4), 2U);
  EXPECT_EQ(in.count(0xFFFFFFFF, 0), 0U);
  EXPECT_FALSE(in.ok());
}

TEST(Bytes, ATooLongTextIsCutBetweenTwoCharacters) {
  kv_ByteWriter out;
  // "ö" takes two bytes in UTF-8, so the text has 0x10000 bytes, one more than a 16-bit length can
  // hold. Cutting at 0xFFFF would leave half a character, so the whole of it goes.
  out.text(std::string(0xFFFE, 'x') + "ö");
  EXPECT_EQ(kv_ByteReader(out.bytes).text().size(), 0xFFFEU);
}

}  // namespace
