/*
 * Tests reading, writing, copying, listing and removing files by real paths and by the app: and
 * app-storage: prefixes. The fixture points the prefixes at two subfolders of a fresh folder, so
 * each test starts with nothing stored. The later tests check what a file and its folder hold
 * after writes that race, fail or were broken off.
 */
#include "platform/files.h"

#include <gtest/gtest.h>
#include <sys/resource.h>

#include <csignal>
#include <filesystem>
#include <fstream>
#include <thread>

#include "fresh_folder.h"

using namespace platform;

namespace {

class Files : public testing::Test {
 protected:
  Files() {
    setAppFolder(m_folder.path() + "/app");
    setStorageFolder(m_folder.path() + "/storage");
  }
  std::string names(const std::string& path) {
    std::string names;
    // The listing must come in a fixed order for the comparisons to hold: pk is created before b,
    // yet "b/ pk/ " is expected.
    for (auto& entry : listFolder(path)) names += entry.name + (entry.folder ? "/ " : " ");
    return names;
  }
  FreshFolder m_folder;
};

TEST_F(Files, AreWrittenAppendedCopiedAndRemoved) {
  const std::string path = "app-storage:/pk/media/a.png", copy = "app-storage:/b/c.txt";
  EXPECT_FALSE(fileExists(path));
  // The explicit length of 7 carries the zero byte, at which a plain literal would end. The
  // folders above the file do not exist yet, so the write has to make them.
  EXPECT_TRUE(writeFile(path, std::string_view("one\0two", 7)));
  EXPECT_TRUE(writeFile(path, "new"));
  EXPECT_TRUE(appendFile(path, " and more"));
  EXPECT_EQ(readFile(path), "new and more");
  EXPECT_EQ(fileSize(path), 12u);
  EXPECT_TRUE(copyFile(path, copy));
  EXPECT_EQ(readFile(m_folder.path() + "/storage/b/c.txt"), "new and more");
  EXPECT_EQ(names("app-storage:/"), "b/ pk/ ");
  EXPECT_EQ(names("app-storage:/pk/media"), "a.png ");
  EXPECT_TRUE(removeFile(path));
  // A file that is already gone counts as removed.
  EXPECT_TRUE(removeFile(path));
  EXPECT_FALSE(fileExists(path));
  EXPECT_GT(freeSpace("app-storage:/not/yet"), 0u);
}

TEST_F(Files, ContentIsFoundWhateverItsCase) {
  writeFile(m_folder.path() + "/app/Media/Icons/Fishing.PNG", "fish");
  EXPECT_EQ(readFile("app:/media/icons/fishing.png"), "fish");
  EXPECT_EQ(readFile(m_folder.path() + "/app/media/icons/fishing.png"), "fish");
  EXPECT_TRUE(fileExists("app:/media/ICONS"));
  EXPECT_EQ(names("app:/media/icons/"), "Fishing.PNG ");
  EXPECT_FALSE(fileExists("app:/media/icons/fishing"));
  EXPECT_FALSE(fileExists("app:/media/icons/fishing.png/"));
  // In the storage folder case does matter, unlike in the app folder: A exists and a does not.
  writeFile("app-storage:/A", "");
  EXPECT_FALSE(fileExists("app-storage:/a"));
}

TEST_F(Files, FailuresSayWhatAndWhy) {
  IoError error;
  EXPECT_EQ(readFile("app:/none.txt", &error), std::nullopt);
  EXPECT_EQ(error.id, ENOENT);
  EXPECT_EQ(error.text, "app:/none.txt: No such file or directory");
  EXPECT_EQ(readFile(m_folder.path(), &error), std::nullopt);
  EXPECT_EQ(error.id, EISDIR);
  writeFile("app-storage:/file", "");
  EXPECT_FALSE(writeFile("app-storage:/file/below", "", &error));
  EXPECT_EQ(error.id, ENOTDIR);
  EXPECT_FALSE(copyFile("app:/none.txt", "app-storage:/file", &error));
  EXPECT_EQ(readFile("app-storage:/file"), "");
  EXPECT_FALSE(writeFile("/sys/folder/file", "", &error));
  EXPECT_NE(error.id, ENOENT) << "it cannot be made, so that it is missing says nothing";
}

TEST_F(Files, TwoWritersOfOneFileLeaveItWhole) {
  // The lengths differ so that a mixture shows: the shorter content written over the longer in
  // place would leave a tail of a's.
  const std::string contents[] = {std::string(300000, 'a'), std::string(200000, 'b')};
  const auto write = [&](const std::string& content) {
    for (int i = 0; i < 50; ++i) EXPECT_TRUE(writeFile("app-storage:/save", content));
  };
  std::thread other(write, contents[0]);
  write(contents[1]);
  other.join();
  const auto left = readFile("app-storage:/save");
  EXPECT_TRUE(left == contents[0] || left == contents[1]);
  EXPECT_EQ(names("app-storage:/"), "save ");
}

TEST_F(Files, FullDiskLeavesTheOldContent) {
  ASSERT_TRUE(writeFile("app-storage:/save", "old"));
  // By default this signal ends the process when a write passes the size limit; ignored, it lets
  // the write fail with EFBIG.
  std::signal(SIGXFSZ, SIG_IGN);
  // Only the soft limit drops to 10 bytes, so it can be raised again afterwards. It holds for
  // every file of the process, which is why the results are kept and checked once it is lifted.
  const rlimit small{10, RLIM_INFINITY}, any{RLIM_INFINITY, RLIM_INFINITY};
  setrlimit(RLIMIT_FSIZE, &small);
  IoError error, appending;
  const bool written = writeFile("app-storage:/save", "new and too long", &error) ||
                       writeOneOfMany("app-storage:/save", "new and too long");
  // After "old", 7 of the 15 bytes still fit. The append must report a full disk and leave none of
  // them behind.
  const bool appended = appendFile("app-storage:/save", " entry too long", &appending);
  setrlimit(RLIMIT_FSIZE, &any);
  EXPECT_FALSE(written);
  EXPECT_EQ(error.id, EFBIG);
  EXPECT_FALSE(appended);
  EXPECT_EQ(appending.id, ENOSPC);
  EXPECT_EQ(readFile("app-storage:/save"), "old");
  EXPECT_EQ(names("app-storage:/"), "save ");
}

TEST_F(Files, WhatAKilledSaveLeftGoesAndWhatIsBeingWrittenStays) {
  const std::filesystem::path folder = m_folder.path() + "/storage";
  std::filesystem::create_directories(folder);
  // Only a number before ".new" marks a leftover of a save, so the last two names stay. An hour's
  // age is enough to remove a.1.new, though process 1 is running.
  for (const char* name : {"a.1.new", "b.dat.4711.new", "brand.new", "c.x1.new"}) {
    std::ofstream(folder / name) << "half";
    std::filesystem::last_write_time(folder / name,
                                     std::filesystem::file_time_type::clock::now() - std::chrono::hours(1));
  }
  std::ofstream(folder / "young.1.new") << "being written";  // by the one process that always runs
  // Linux gives out no process number this high, so its writer is gone and the file goes despite
  // being new.
  std::ofstream(folder / "young.99999999.new") << "half";
  // This write does the clearing up, for the other names in its folder as well as its own.
  EXPECT_TRUE(writeFile("app-storage:/a", "whole"));
  EXPECT_EQ(names("app-storage:/"), "a brand.new c.x1.new young.1.new ");
}

}  // namespace
