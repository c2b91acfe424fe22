/*
 * Pins the byte layout of the stored file, what survives damage to it, and when it is written.
 * Values are set in memory and marked as due; a timer, going into the background, leaving the
 * program or reset() writes them out. After reset() the next INST() reads the file again, which is
 * how the tests look at what was really saved. A test clock stands in for real time.
 */
#include "files/local_storage.h"

#include <gtest/gtest.h>

#include "fresh_folder.h"
#include "platform/clock.h"
#include "platform/files.h"
#include "platform/trace.h"

using namespace std::string_literals;

namespace {

const std::string PATH = "app-storage:/ldb.dat";

// Slot 2: a text. Slot 7: two flags. Slot 18: the number 50. Slot 26: one purchase.
const std::string FILE_BYTES = "6BDL\4\0\0\0"s +                                              //
                               "\2\0\0\0\1\0\0\0"s + "\0\0\0\0\0\0\2\0me"s +                  // until 26
                               "\7\0\0\0\2\0\0\0"s + "\5\0\0\0\3\0\0"s + "\6\0\0\0\3\0\1"s +  // 41, 48
                               "\22\0\0\0\1\0\0\0"s + "\0\0\0\0\1\0\0\0\0\0\0\0\x49\x40"s +   // 70
                               "\32\0\0\0\1\0\0\0"s + "\0\0\0\0\4\0\1\0\1\0s\0\0\2\0rr"s;     // 95
const kv_LocalStorage::Purchases PURCHASES{{"s", "", "rr"}};

struct LocalStorage : testing::Test {
  LocalStorage() { platform::setStorageFolder(folder.path()); }
  // Runs before the members are destroyed, so a last save still finds its folder and clock.
  ~LocalStorage() override { kv_LocalStorage::reset(); }
  static kv_LocalStorage& storage() { return kv_LocalStorage::INST(); }
  static void restartWith(const std::string& file) {
    // Reset comes first because it saves what is due and would overwrite the file planted below.
    kv_LocalStorage::reset();
    platform::writeFile(PATH, file);
  }
  // Also removes the file, so that a later call sees the next save and not the old one.
  static bool wasSaved() { return platform::fileExists(PATH) && platform::removeFile(PATH); }

  FreshFolder folder;
  platform::TestClock clock;
};

TEST_F(LocalStorage, TheFileHasItsBytesAndReadsBack) {
  // Slots and keys are set out of order on purpose; the file lists them ascending. Key 9 of slot 7
  // is set and freed again and leaves no trace.
  storage().Set(26, 0, PURCHASES), storage().Set(18, 0, 50), storage().Set(2, 0, "me");
  storage().Set(7, 6, true), storage().Set(7, 5, false), storage().Set(7, 9, true), storage().Free(7, 9);
  // Text lengths are stored in 16 bits, so 65536 does not fit. The refusal keeps the earlier "me",
  // and a text inside a purchase has the same bound.
  EXPECT_FALSE(storage().Set(2, 0, std::string(65536, 'x')));
  EXPECT_FALSE(storage().Set(26, 0, kv_LocalStorage::Purchases{{"", "", std::string(65536, 'x')}}));
  kv_LocalStorage::reset();
  EXPECT_EQ(platform::readFile(PATH), FILE_BYTES);
  EXPECT_EQ(storage().GetText(2), "me");
  EXPECT_EQ(storage().GetBoolean(7, 5), false);
  EXPECT_EQ(std::get<double>(*storage().Get(18, 0)), 50);
  EXPECT_EQ(std::get<kv_LocalStorage::Purchases>(*storage().Get(26, 0)), PURCHASES);
  // Kinds are not converted: asking for the text of slot 2 as a number gives nothing.
  EXPECT_FALSE(storage().GetNumber(2) || storage().Has(7, 9) || storage().Has(3, 0));
}

TEST_F(LocalStorage, OfADamagedFileWhatStandsBeforeTheDamageIsKept) {
  const struct {
    std::uint32_t slot, key;
    std::size_t end;
  } values[] = {{2, 0, 26}, {7, 5, 41}, {7, 6, 48}, {18, 0, 70}, {26, 0, 95}};
  for (std::size_t length = 0; length <= FILE_BYTES.size(); ++length) {
    restartWith(FILE_BYTES.substr(0, length));
    // A value must be there exactly when the cut leaves its last byte. With 47 bytes, flag 5 of
    // slot 7 (end 41) is kept and flag 6 (end 48) is lost.
    for (const auto& value : values) EXPECT_EQ(storage().Has(value.slot, value.key), length >= value.end) << length;
  }
  // With another mark at the front nothing of the file is taken, however complete the rest is.
  restartWith("5" + FILE_BYTES.substr(1));
  EXPECT_FALSE(storage().Has(2, 0));

  restartWith("6BDL\1\0\0\0\22\0\0\0\1\0\0\0"s + "\0\0\0\0\1\0\0\0\0\0\0\0\xF8\x7F"s);  // not a number
  EXPECT_FALSE(storage().Has(18, 0));

  // Counts that cannot be true, an unknown kind, an integer, and a list of less than nothing.
  restartWith("6BDL\xFF\xFF\xFF\xFF\1\0\0\0\xFF\xFF\xFF\xFF"s + "\1\0\0\0\x09\0"s + "\2\0\0\0\2\0\xFE\xFF\xFF\xFF"s +
              "\3\0\0\0\4\0\xFF\xFF"s);
  // The entry of unknown kind 9 is dropped and reading goes on right behind its kind, which is why
  // keys 2 and 3 are still found. The list count FF FF means -1 and gives an empty list. The huge
  // counts simply end with the data.
  EXPECT_FALSE(storage().Has(1, 1));
  EXPECT_EQ(std::get<std::int32_t>(*storage().Get(1, 2)), -2);
  EXPECT_TRUE(std::get<kv_LocalStorage::Purchases>(*storage().Get(1, 3)).empty());
}

TEST_F(LocalStorage, ABurstIsSavedOnceASecondAfterItsBeginning) {
  std::string saves;
  for (int time = 0; time < 4000; time += 100, clock.advance(100)) {
    // The first change, at 0, sets the save for 1000, and the changes up to 800 do not push it
    // back. The Free at 1500 brings one more at 2500, although there was nothing to free.
    if (wasSaved()) saves += std::to_string(time) + ' ';
    if (time <= 800) storage().Set(12, 0, time / 1000.0);
    if (time == 1500) storage().Free(3, 3);
  }
  EXPECT_EQ(saves, "1000 2500 ");
}

struct LateWriter : kv_IBase {
  void write() { kv_LocalStorage::INST().Set(23, 0, 7); }
};

TEST_F(LocalStorage, WhatIsDueIsSavedInTheBackgroundAndLastOfAllAtExit) {
  storage().Set(12, 0, 0.5);
  // No time has passed on the clock, so the save comes from losing the foreground and not from the
  // timer.
  platform::setActive(false);
  EXPECT_TRUE(wasSaved());
  const auto writer = kv_Make<LateWriter>();
  // This listener changes a value while the program is already exiting. Its 7 must still be found
  // after dispose().
  platform::application().add<&LateWriter::write>(platform::EXITING, writer.get());
  platform::exit(0), platform::run();
  storage().dispose();
  EXPECT_EQ(storage().GetNumber(23), 7);
}

TEST_F(LocalStorage, AFailedSaveIsToldAndStaysDue) {
  static int traced;
  platform::setTrace([](std::string_view) { ++traced; });
  restartWith(FILE_BYTES);
  storage().Set(18, 0, 60);
  // The new folder would lie below ldb.dat, which is a file, so writing there must fail.
  platform::setStorageFolder(folder.path() + "/ldb.dat/below");
  clock.advance(5000);
  platform::setTrace(nullptr);
  // Five seconds with an unwritable folder bring one message, not a stream of them.
  EXPECT_EQ(traced, 1);
  platform::setStorageFolder(folder.path());
  // The failed change was still due, so this reset writes it once the folder is usable again,
  // together with the text loaded earlier.
  kv_LocalStorage::reset();
  EXPECT_EQ(storage().GetNumber(18), 60);
  EXPECT_EQ(storage().GetText(2), "me");
}

}  // namespace
