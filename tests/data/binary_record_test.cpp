#include "data/records/binary_record.h"

#include <gtest/gtest.h>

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
  EXPECT_EQ(bytes.bytes.size(), 2u + 4 + 2 + 4 + 1 + 4 + 2 * (2 + 4 + 4 + 2));

  Answer answer;
  kv_ByteReader in(bytes.bytes);
  kv_BinaryIn(in, kv_BinaryForm::Message).read(answer);
  EXPECT_TRUE(in.ok());
  EXPECT_EQ(in.left(), 0u);
  EXPECT_EQ(answer.m_sErrorCode, -2);
  EXPECT_EQ(answer.m_name, "höh");
  EXPECT_EQ(answer.m_GoodsList.size(), 2u);
  EXPECT_EQ(answer.m_GoodsList[0].m_sorder, 40000 - 65536);
  EXPECT_EQ(answer.m_GoodsList[0].m_usCount, 65535u);
}

TEST(BinaryRecord, ACountThatCannotBeTrueMakesNoRecords) {
  kv_ByteWriter bytes;
  kv_BinaryOut(bytes).write(Answer{});
  bytes.bytes.resize(bytes.bytes.size() - 4);
  bytes.u32(0xFFFFFFFF);
  Answer answer;
  kv_ByteReader in(bytes.bytes);
  kv_BinaryIn(in).read(answer);
  EXPECT_FALSE(in.ok());
  EXPECT_TRUE(answer.m_GoodsList.empty());
}

}  // namespace
