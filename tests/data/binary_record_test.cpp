/*
 * Writes small records with kv_BinaryOut, reads them back with kv_BinaryIn and checks what the
 * message form does to numbers, reals, points and texts on the way. The writer and the reader must
 * be given the same form, since the bytes carry no mark of it. One test spoils the bytes in
 * between to see that a false count is refused.
 */
#include "data/records/binary_record.h"

#include <gtest/gtest.h>

#include "base/maths/geometry.h"

namespace {

struct Goods {
  int m_sorder = 0, m_cid = 0;
  std::uint32_t m_uid = 0, m_usCount = 0;
};
struct Answer {
  int m_sErrorCode = 0, m_nKey = 0;
  std::string m_name;
  bool m_open = false;
  kv_List<Goods> m_GoodsList;
};

TEST(BinaryRecord, MessagesHaveShortNumbersByTheirNames) {
  const Answer sent{.m_sErrorCode = -2,
                    .m_nKey = 70000,
                    .m_name = "höh",
                    .m_open = true,
                    .m_GoodsList = {{.m_sorder = 40000, .m_uid = 7, .m_usCount = 65535}, {}}};
  kv_ByteWriter bytes;
  kv_BinaryOut(bytes, kv_BinaryForm::Message).write(sent);
  // The error code takes 2 bytes, the key 4, the text 2 for its length and 4 for "höh" in UTF-8,
  // the flag 1, the list's count 4 and each of the two goods 12: 41 in all.
  EXPECT_EQ(bytes.bytes.size(), 2u + 4 + 2 + 4 + 1 + 4 + 2 * (2 + 4 + 4 + 2));

  Answer answer;
  kv_ByteReader in(bytes.bytes);
  kv_BinaryIn(in, kv_BinaryForm::Message).read(answer);
  EXPECT_TRUE(in.ok());
  EXPECT_EQ(in.left(), 0u);
  EXPECT_EQ(answer.m_sErrorCode, -2);
  EXPECT_EQ(answer.m_name, "höh");
  EXPECT_EQ(answer.m_GoodsList.size(), 2u);
  // Only the low 16 bits travel and come back signed, so 40000 turns into -25536, while the
  // unsigned 65535 below survives.
  EXPECT_EQ(answer.m_GoodsList[0].m_sorder, 40000 - 65536);
  EXPECT_EQ(answer.m_GoodsList[0].m_usCount, 65535u);
}

TEST(BinaryRecord, ACountThatCannotBeTrueMakesNoRecords) {
  kv_ByteWriter bytes;
  kv_BinaryOut(bytes).write(Answer{});
  // The list is the last field and empty, so the final 4 bytes are its count.
  bytes.bytes.resize(bytes.bytes.size() - 4);
  bytes.u32(0xFFFFFFFF);
  Answer answer;
  kv_ByteReader in(bytes.bytes);
  kv_BinaryIn(in).read(answer);
  EXPECT_FALSE(in.ok());
  EXPECT_TRUE(answer.m_GoodsList.empty());
}

struct Blow {
  double m_fValue = 0;
  kv_Point m_vPos;
};

TEST(BinaryRecord, MessagesHaveRealsInTenThousandthsAndWholePoints) {
  kv_ByteWriter bytes;
  kv_BinaryOut(bytes, kv_BinaryForm::Message).write(Blow{0.57, {std::nan(""), -2.9}});  // 0.57 * 10000 is 5699.99…
  kv_ByteReader in(bytes.bytes);
  // Braces read the three numbers from left to right. The real is rounded, but the point's -2.9 is
  // cut to -2 and its NaN becomes 0.
  EXPECT_EQ((std::array{in.i32(), in.i32(), in.i32()}), (std::array{5700, 0, -2}));
  EXPECT_EQ(kv_SmallestSize(kv_TypeOf<Blow>()), bytes.bytes.size());
}

TEST(BinaryRecord, MessagesMendTheirTexts) {
  // A stray byte or a sequence cut short gives one U+FFFD, C0 AF gives one for each byte, and a
  // U+FFFD that was sent stays.
  const std::pair<const char*, const char*> cases[] = {
      {"a\xFFz", "a\uFFFDz"}, {"竜\xE7", "竜\uFFFD"}, {"\xC0\xAF", "\uFFFD\uFFFD"}, {"\uFFFD竜", "\uFFFD竜"}};
  for (const auto& [sent, expected] : cases) {
    kv_ByteWriter bytes;
    kv_BinaryOut(bytes, kv_BinaryForm::Message).write(Answer{.m_name = sent});
    Answer answer;
    kv_ByteReader in(bytes.bytes);
    kv_BinaryIn(in, kv_BinaryForm::Message).read(answer);
    EXPECT_EQ(answer.m_name, expected);
  }
}

}  // namespace
