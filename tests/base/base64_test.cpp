/*
 * Checks base64 both ways against known pairs with no, one and two padding signs.
 */
#include "base/text/base64.h"

#include <gtest/gtest.h>

namespace {

TEST(Base64, EncodesAndDecodes) {
  const struct {
    std::string_view bytes, text;
  } cases[] = {{"", ""}, {"f", "Zg=="}, {"fo", "Zm8="}, {"foo", "Zm9v"}, {"\xff\xfe\xfd", "//79"}, {"ü?>", "w7w/Pg=="}};
  for (auto& c : cases) {
    EXPECT_EQ(Base64::encode(c.bytes), c.text);
    EXPECT_EQ(Base64::decode(c.text), c.bytes);
  }
  EXPECT_EQ(Base64::decode("__79"), "\xff\xfe\xfd");
  EXPECT_EQ(Base64::decode("Zg"), "f");
  // One sign holds just 6 bits, too few for a byte; padding may only come last.
  for (auto text : {"Z", "Zg==Zg==", "Zm 9", "Zm9v\n"}) EXPECT_FALSE(Base64::decode(text)) << text;
}

}  // namespace
