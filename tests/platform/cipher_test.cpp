/*
 * Checks sealing and unsealing against a known text, by round trips with keys of 16 and 32 bytes,
 * and with damaged input. A bad key length throws when sealing, while unsealing reports failure by
 * an empty optional.
 */
#include "platform/cipher.h"

#include <gtest/gtest.h>

#include <vector>

namespace {

// Turns each pair of digits into one byte, so the input needs an even number of digits.
std::string bytes(const std::string& hexadecimal) {
  std::string text;
  for (std::size_t i = 0; i < hexadecimal.size(); i += 2)
    text += char(std::stoi(hexadecimal.substr(i, 2), nullptr, 16));
  return text;
}

// The third test case of the mode's authors.
const std::string KEY = bytes("feffe9928665731c6d6a8f9467308308");
const std::string SEALED = bytes(
    "cafebabefacedbaddecaf888"
    "42831ec2217774244b7221b784d0d49ce3aa212f2c02a4e035c17e2329aca12e21d514b25466931c7d8f6a5aac84aa051ba30b396a0aac973d"
    "58e0"
    "91473f5985"
    "4d5c2af327cd64a62cf35abd2ba6fab4");
const std::string CLEAR = bytes(
    "d9313225f88406e5a55909c5aff5269a86a7a9531534f7da2e4c303d8a318a721c3c0c95956809532fcf0e2449a6b525b16aedf5aa0de657ba"
    "637b"
    "391aafd255");

TEST(Cipher, UnsealsAPublishedTextAndWhatItSealed) {
  EXPECT_EQ(platform::unseal(KEY, SEALED), CLEAR);
  for (const std::string& key : {KEY, KEY + KEY})
    for (const std::string& text : {std::string(), CLEAR, std::string(100000, 'a')})
      EXPECT_EQ(platform::unseal(key, platform::seal(key, text)), text);
  // Equal input must not give equal output, so sealed texts cannot be compared to find equal ones.
  EXPECT_NE(platform::seal(KEY, CLEAR), platform::seal(KEY, CLEAR));
  EXPECT_THROW(platform::seal("short", CLEAR), std::runtime_error);
}

TEST(Cipher, GivesNothingForADamagedTextOrAnotherKey) {
  // Besides the text, a sealed string has 12 bytes in front and 16 behind; 27 is one too few for
  // even an empty text.
  std::vector<std::string> damaged = {"", SEALED.substr(0, 27), SEALED.substr(0, SEALED.size() - 1), SEALED.substr(1)};
  // Changes one byte in the front part, in the text and in the closing part.
  for (const std::size_t at : {std::size_t(0), std::size_t(20), SEALED.size() - 1})
    ++(damaged.emplace_back(SEALED)[at]);
  for (const std::string& text : damaged) EXPECT_FALSE(platform::unseal(KEY, text)) << text.size();
  EXPECT_FALSE(platform::unseal(KEY + KEY, SEALED));
  EXPECT_FALSE(platform::unseal("", SEALED));
}

}  // namespace
