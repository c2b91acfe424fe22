/*
 * Checks the records that describe patches: the file list, the installed history, the list of
 * packs and the packs themselves. Round trips show that nothing is lost, and literal bytes fix the
 * layouts that others rely on. The damage tests then cut, stretch and falsify written files; a
 * reader must give an error text and not part of the content. An empty error means success.
 */
#include "files/patch_records.h"

#include <gtest/gtest.h>

#include "platform/deflate.h"

namespace {

// The size 4000000000 lies above 2147483647 and would turn negative in a signed field. The second
// key has characters outside ASCII.
const std::vector<kv_FileHistoryInfo> FILES = {
    {"data_csv/items.csv", 7, kv_EPatchMode::Add, kv_EPatchCategory::COMMON, 1, kv_EPatchFileType::CSV, 4000000000u},
    {"media/日本.png", 9, kv_EPatchMode::Delete, kv_EPatchCategory::AND, 0, kv_EPatchFileType::IMAGE, 12},
};

// value() throws when inflating fails, so a bad stream ends the test at once.
std::string inflated(const std::string& bytes) { return platform::inflate(bytes).value(); }

TEST(PatchRecords, ListsComeBackAsTheyWereWritten) {
  const kv_FileList files = kv_FileList::read(kv_FileList{.version = 9, .files = FILES}.write());
  EXPECT_EQ(files.error, "");
  EXPECT_EQ(files.version, 9u);
  EXPECT_EQ(files.files, FILES);

  const kv_FileHistory history = kv_FileHistory::read(kv_FileHistory{.files = FILES}.write());
  EXPECT_EQ(history.error, "");
  EXPECT_EQ(history.files, FILES);

  const std::vector<kv_PackHistoryInfo> packs = {{"pack_1", "5eb63bbb", kv_EPatchCategory::IOS, 0, 3, 12, 90000}};
  const kv_PackList list = kv_PackList::read(kv_PackList{.version = 3, .packs = packs}.write());
  EXPECT_EQ(list.error, "");
  EXPECT_EQ(list.version, 3);
  EXPECT_EQ(list.packs, packs);
}

// The layouts that the patch server and installed clients have agreed on.
TEST(PatchRecords, LayoutsAreThoseOfStoredFiles) {
  using namespace std::string_view_literals;
  // The fields mostly differ in value, so swapped neighbours show up in the bytes.
  const kv_FileHistoryInfo file{"a", 2, 1, 3, 1, 6, 5};
  constexpr auto LIST =
      "\x09\0\0\0"
      "\x01\0\0\0"
      "\x01\0"
      "a"
      "\x02\0\0\0"
      "\x01\0\0\0"
      "\x03\0\0\0"
      "\x01\0\0\0"
      "\x06\0\0\0"
      "\0\0\0\0"
      "\x05\0\0\0"
      "\0\0"
      "\0\0"sv;
  // The history keeps the same fields as the list but high byte first, and starts with the count,
  // without a version.
  constexpr auto HISTORY =
      "\0\0\0\x01"
      "\0\x01"
      "a"
      "\0\0\0\x02"
      "\0\0\0\x01"
      "\0\0\0\x03"
      "\0\0\0\x01"
      "\0\0\0\x06"
      "\0\0\0\0"
      "\0\0\0\x05"
      "\0\0"
      "\0\0"sv;
  EXPECT_EQ(inflated(kv_FileList{.version = 9, .files = {file}}.write()), LIST);
  EXPECT_EQ(inflated(kv_FileHistory{.files = {file}}.write()), HISTORY);

  // Foreign writers fill what is ignored here: the reserved word, the two texts and the upper halves of the types.
  constexpr auto FOREIGN =
      "\x09\0\0\0"
      "\x01\0\0\0"
      "\x01\0"
      "a"
      "\x02\0\0\0"
      "\x01\0\0\0"
      "\x03\0\0\0"
      "\x01\0\x01\0"
      "\x06\0\x01\0"
      "\x07\0\0\0"
      "\x05\0\0\0"
      "\x02\0xy"
      "\x01\0z"sv;
  // The types are stored in 32 bits of which the lower 16 count: 01 00 01 00 is read as 1 and 06
  // 00 01 00 as 6, the same record as before.
  EXPECT_EQ(kv_FileList::read(platform::deflate(FOREIGN)).files, std::vector{file});

  constexpr auto PACKS =
      "\x03\0\0\0"
      "\x01\0\0\0"
      "\x01\0p"
      "\0\0"
      "\x03\0ios"
      "\0\0\0\0"
      "\x03\0\0\0"
      "\x01\0\0\0"
      "\x20\0\0\0"sv;
  // "ios" in small letters matches no category, and the entry falls back to PC instead of making
  // the list fail.
  const kv_PackList list = kv_PackList::read(platform::deflate(PACKS));
  ASSERT_EQ(list.packs.size(), 1u);
  EXPECT_EQ(list.packs[0].ePatchCategory, kv_EPatchCategory::PC);  // names count with their case
}

TEST(PatchRecords, DeletedEntriesOfPacksHaveNoBytes) {
  using namespace std::string_view_literals;
  const kv_PackFile written{.header = {1, 4},
                            .chunks = {{.m_Key = "a", .m_ePatchMode = kv_EPatchMode::Add, .content = "AAA"},
                                       {.m_Key = "b", .m_ePatchMode = kv_EPatchMode::Delete},
                                       {.m_Key = "c", .m_ePatchMode = kv_EPatchMode::Edit, .content = "C"}}};
  std::string bytes = written.write();
  // Skips the two length bytes and the key "b", then four 32-bit numbers, to reach the size of b's
  // content.
  const std::size_t sizeOfB = bytes.find("\x01\0b"sv) + 3 + 4 * 4;
  // The deleted entry now claims 100 bytes. The reader must ignore that, or it would swallow entry
  // c.
  bytes[sizeOfB] = 100;
  const kv_PackFile pack = kv_PackFile::read(bytes);
  EXPECT_EQ(pack.error, "");
  EXPECT_EQ(pack.header.dwEndVersion, 4);
  ASSERT_EQ(pack.chunks.size(), 3u);
  EXPECT_EQ(pack.chunks[0].content, "AAA");
  EXPECT_EQ(pack.chunks[1].content, "");
  EXPECT_EQ(pack.chunks[2].m_Key, "c");
  EXPECT_EQ(pack.chunks[2].content, "C");

  // The total of 3 includes the deleted entry.
  const kv_PackHistoryInfo listed{
      .dwBeginVersion = 1, .dwEndVersion = 4, .dwTotalCount = 3, .dwPackSize = int(bytes.size())};
  EXPECT_EQ(pack.mismatch(listed, bytes.size()), "");
  EXPECT_NE(pack.mismatch(listed, bytes.size() - 1), "");
  // Raises one number at a time; a single wrong one is enough for a mismatch.
  for (auto wrong :
       {&kv_PackHistoryInfo::dwBeginVersion, &kv_PackHistoryInfo::dwEndVersion, &kv_PackHistoryInfo::dwTotalCount}) {
    kv_PackHistoryInfo other = listed;
    other.*wrong += 1;
    EXPECT_NE(pack.mismatch(other, bytes.size()), "");
  }
}

TEST(PatchRecords, DamageRefusesTheWholeFile) {
  const std::string list = inflated(kv_FileList{.version = 9, .files = FILES}.write());
  const std::string pack =
      kv_PackFile{.chunks = {{.m_Key = "a", .content = "AAA"}, {.m_Key = "b", .content = "B"}}}.write();
  for (std::size_t size = 0; size < list.size(); ++size) {
    // The cut is made before deflating, so that the stream itself is sound and the record reader
    // meets the missing bytes.
    const kv_FileList cut = kv_FileList::read(platform::deflate(list.substr(0, size)));
    EXPECT_NE(cut.error, "") << size;
    EXPECT_TRUE(cut.files.empty());
  }
  // Packs are not deflated as a whole and can be cut directly.
  for (std::size_t size = 0; size < pack.size(); ++size)
    EXPECT_NE(kv_PackFile::read(pack.substr(0, size)).error, "") << size;
  EXPECT_EQ(kv_PackFile::read(pack + "x").error, "1 bytes follow the last of its 2 entries");

  std::string counts = list;
  for (const char* count : {"\xff\xff\xff\xff", "\xff\xff\xff\x7f"}) {
    // The count sits at offset 4, behind the version. The two values are -1 and the largest number
    // when read as signed, and neither may lead to reading past the end.
    counts.replace(4, 4, count, 4);
    EXPECT_NE(kv_FileList::read(platform::deflate(counts)).error, "");
  }
  EXPECT_EQ(kv_FileList::read("not deflated").error, "it cannot be inflated");

  kv_FileList bad{.files = FILES};
  // write() does not check keys; the refusal comes from read(), which counts entries from 1.
  bad.files[1].key = "../../evil";
  EXPECT_EQ(kv_FileList::read(bad.write()).error, "entry 2 has the forbidden key \"../../evil\"");
  // This key has no "../" in it and is refused all the same.
  EXPECT_NE(kv_PackFile::read(kv_PackFile{.chunks = {{.m_Key = "filehistory.lst"}}}.write()).error, "");
}

}  // namespace
