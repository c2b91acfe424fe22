/*
 * Pins how magics and versions turn into numbers, and how file headers are written and read as
 * bytes and as XML. Headers from kv_WriteHeader go back through kv_ReadHeader, which answers 0
 * when it accepts and a negative code when it refuses. Foreign headers then show how the formats
 * differ in strictness.
 */
#include "files/engine_file.h"

#include <gtest/gtest.h>

#include <pugixml.hpp>

using namespace qd_ResourceHelper;

namespace {

// The order matters: the expected codes in ChecksOnlyWhatTheFormatChecks are looked up by position
// in this array.
constexpr const kv_EngineFormat* FORMATS[] = {&kv_EngineFormats::KBIN, &kv_EngineFormats::KANI, &kv_EngineFormats::KMAT,
                                              &kv_EngineFormats::KMST, &kv_EngineFormats::KEQB};

TEST(EngineFile, MagicsAndVersionsAreNumbers) {
  // The first character lands in the highest used byte, and a fifth is ignored, so "KBINX" equals
  // "KBIN".
  const std::pair<const char*, std::uint32_t> magics[] = {
      {"abc", 0x616263}, {"KBIN", 0x4B42494E}, {"KBINX", 0x4B42494E}, {"", 0}};
  for (const auto& [text, value] : magics) EXPECT_EQ(ConvMagicToUint(text), value);
  EXPECT_EQ(ConvMagicToString(0x61006263), "abc");
  // One byte per part: "1.1.1" is 0x010101 = 65793. Neither 256 nor "x" leaves anything in its
  // byte, so "1.256.x" is 0x010000.
  const std::pair<const char*, std::uint32_t> versions[] = {{"1.1.1", 65793}, {"3.0.0", 196608},  {"1.2.3.4", 16909060},
                                                            {"7", 7},         {"1.256.x", 65536}, {"", 0}};
  for (const auto& [text, value] : versions) EXPECT_EQ(ConvVerToUint(text), value) << text;
  // 16909060 is 0x01020304; the text form drops the top byte.
  EXPECT_EQ(ConvVerToString(16909060), "2.3.4");
}

TEST(EngineFile, HeadersComeBackInBothForms) {
  for (const auto* format : FORMATS) {
    SCOPED_TRACE(format->magic);
    std::uint32_t version = 0;
    kv_ByteWriter out;
    kv_WriteHeader(*format, out);
    out.u32(42);
    kv_ByteReader in(out.bytes);
    EXPECT_EQ(kv_ReadHeader(*format, in, version), 0);
    EXPECT_EQ(ConvVerToString(version), format->version);
    EXPECT_EQ(in.u32(), 42u);
    // Five bytes less takes away the four of the 42 and the last one of the header.
    kv_ByteReader cut(std::string_view(out.bytes).substr(0, out.bytes.size() - 5));
    EXPECT_LT(kv_ReadHeader(*format, cut, version), 0);

    pugi::xml_document file, empty;
    pugi::xml_node body;
    kv_WriteHeader(*format, file).append_child("part");
    EXPECT_EQ(kv_ReadHeader(*format, file, version, body), 0);
    EXPECT_EQ(ConvVerToString(version), format->version);
    EXPECT_TRUE(body.child("part"));
    EXPECT_EQ(kv_ReadHeader(*format, empty, version, body), -99799);
  }
}

// Each format looks at something else; files that load today must go on loading.
TEST(EngineFile, ChecksOnlyWhatTheFormatChecks) {
  // KANI accepts a strange magic in bytes, yet answers -1 to the XML versions 1.0.0 and 3.0.1.
  const int binary[] = {-99790, 0, 0, -99790, -99790}, xml[] = {-99790, -1, 0, 0, 0}, later[] = {0, -1, 0, 0, 0};
  for (int i = 0; i < 5; ++i) {
    SCOPED_TRACE(FORMATS[i]->magic);
    std::uint32_t version = 0;
    pugi::xml_node body;
    // The length is given because the literal contains zero bytes. 01 00 03 00 is read low byte
    // first, and the version is filled in even when the magic is refused.
    kv_ByteReader in(std::string_view("XXXX\x01\x00\x03\x00................", 24));
    EXPECT_EQ(kv_ReadHeader(*FORMATS[i], in, version), binary[i]);
    EXPECT_EQ(version, 0x030001u);

    pugi::xml_document file;
    file.load_string("<any><header><magiccode>1263358530</magiccode><version>1.0.0</version></header><body/></any>");
    EXPECT_EQ(kv_ReadHeader(*FORMATS[i], file, version, body), xml[i]);
    const std::string magic(FORMATS[i]->magic);
    file.load_string(
        ("<kv><header><magiccode>" + magic + "</magiccode><version>3.0.1</version></header><body/></kv>").c_str());
    EXPECT_EQ(kv_ReadHeader(*FORMATS[i], file, version, body), later[i]);
  }
}

TEST(EngineFile, BinaryFilesShowTheMagicBackwards) {
  kv_ByteWriter out;
  kv_WriteHeader(kv_EngineFormats::KBIN, out);
  EXPECT_EQ(out.bytes, std::string("NIBK\x01\x05\x02\x00", 8));
}

}  // namespace
