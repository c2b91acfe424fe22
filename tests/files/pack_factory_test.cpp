/*
 * Exercises the lookup that turns a key into content from installed patch files or from the asset
 * and work folders. The mode decides which source is asked first, the installed records tell how a
 * stored file is packed and parsed, and for folder files the ending decides. Names are matched
 * without regard to case and remembered, so the tests also pin when that memory is renewed. The
 * factory is shared by all tests, so the fixture sets the mode and folders anew.
 */
#include "files/pack_factory.h"

#include <gtest/gtest.h>

#include <fstream>
#include <pugixml.hpp>

#include "base/debugger.h"
#include "files/domain.h"
#include "files/installed_files.h"
#include "files/path_helper.h"
#include "fresh_folder.h"
#include "platform/deflate.h"
#include "platform/files.h"
#include "support/reports.h"
#include "support/turns.h"

namespace {

using namespace std::string_literals;

class PackFactoryTest : public testing::Test {
 protected:
  PackFactoryTest() {
    platform::setStorageFolder(temp.path() + "/storage");
    kv_DefPatch::setKEY_PATH("patch");
    pack.setMode(kv_PackFactory::ACCESS_PATCH_TO_FILE);
    // Work takes precedence over Asset when both have the file. One path ends in a slash and the
    // other does not; both forms must do.
    kv_DOMAIN::SetFolders(temp.path() + "/Asset", temp.path() + "/Work/");
  }

  void file(const std::string& path, std::string_view content) {
    platform::writeFile(temp.path() + "/" + path, content);
  }

  // Stores the file and adds its record. Reset replaces the whole set of records, hence the list
  // that grows with each call. The flag is used twice, for packing the content and for the
  // record's compressType, so the two agree unless a test changes one of them.
  void install(const std::string& key, std::string_view content, int fileType, bool deflated = true) {
    const std::string stored = deflated ? platform::deflate(content) : std::string(content);
    ASSERT_TRUE(kv_InstalledFiles::Install({.m_Key = key, .content = stored}));
    installed.push_back({.key = key, .compressType = deflated, .fileType = std::uint16_t(fileType)});
    pack.Reset(installed);
  }

  // What comes out for a key, in a word.
  std::string opened(std::string_view key) { return word(pack.OpenFile(key)); }
  // Parsed forms are named before raw bytes. An empty file gives "bytes " with nothing behind it,
  // which keeps it apart from "none".
  static std::string word(const kv_Content& content) {
    if (content.xml) return "xml "s + content.xml->document_element().name();
    if (content.csv) return "csv " + content.csv->toString();
    return content.bytes ? "bytes " + *content.bytes : "none";
  }

  FreshFolder temp;
  kv_PackFactory& pack = kv_PackFactory::INST();
  std::vector<kv_FileHistoryInfo> installed;
  Reports reports;
};

TEST_F(PackFactoryTest, ModesChooseBetweenInstalledAndFolderFiles) {
  file("Asset/both.csv", "folder");
  file("Asset/folder.csv", "folder");
  install("both.csv", "patch", kv_EPatchFileType::CSV);
  install("patch.csv", "patch", kv_EPatchFileType::CSV);

  // The columns are the mode and the expected words for both.csv, folder.csv and patch.csv.
  const char* const cases[][4] = {{"ONLY_ACCESS_FILE", "csv folder", "csv folder", "none"},
                                  {"ONLY_ACCESS_PATCH", "csv patch", "none", "csv patch"},
                                  {"ACCESS_PATCH_TO_FILE", "csv patch", "csv folder", "csv patch"},
                                  {"ACCESS_FILE_TO_PATCH", "csv folder", "csv folder", "csv patch"}};
  for (const auto& [mode, both, folder, patch] : cases) {
    SCOPED_TRACE(mode);
    ASSERT_TRUE(pack.setMode(mode));
    EXPECT_EQ(opened("both.csv"), both);
    EXPECT_EQ(opened("folder.csv"), folder);
    EXPECT_EQ(opened("patch.csv"), patch);
    EXPECT_EQ(opened("neither.csv"), "none");
    // The existence check follows the mode too: under ONLY_ACCESS_PATCH a file that lies in the
    // folder does not exist.
    EXPECT_EQ(pack.IsExistFile("FOLDER.csv"), folder != "none"s);
  }
  EXPECT_FALSE(pack.setMode("ACCESS_ALL"));
  // A refused name leaves the mode of the last loop pass in force.
  EXPECT_EQ(pack.Mode(), kv_PackFactory::ACCESS_FILE_TO_PATCH);
}

TEST_F(PackFactoryTest, RecordsSayWhatInstalledFilesAreAndEndingsTheOthers) {
  // The record beats the ending: a name ending in .xml stays raw bytes as XMLBIN, and b.dat is
  // parsed because its record says XML.
  install("a.bin.xml", "<model/>", kv_EPatchFileType::XMLBIN);
  install("b.dat", "<table/>", kv_EPatchFileType::XML);
  install("c.png", "PNG", kv_EPatchFileType::IMAGE, false);
  // A byte order mark before the XML or the table is skipped; it would otherwise end up in the
  // first column name of e.csv.
  file("Asset/d.xsd", "\xEF\xBB\xBF<?xml version='1.0'?><schema/>");
  file("Asset/e.csv", "\xEF\xBB\xBFh1,h2");
  file("Asset/f.txt", "");
  EXPECT_EQ(opened("a.bin.xml"), "bytes <model/>");
  EXPECT_EQ(opened("b.dat"), "xml table");
  EXPECT_EQ(opened("c.png"), "bytes PNG");
  EXPECT_EQ(opened("d.xsd"), "xml schema");
  EXPECT_EQ(opened("e.csv"), "csv h1,h2");
  EXPECT_EQ(opened("f.txt"), "bytes ");
  EXPECT_EQ(pack.GetPatchFileType("B.dat"), kv_EPatchFileType::XML);
  EXPECT_EQ(pack.GetPatchFileType("missing.xml"), kv_EPatchFileType::NONE);
  EXPECT_TRUE(pack.hasPatchInfo("b.dat"));
  // hasPatchInfo compares the key exactly, unlike GetPatchFileType, which finds the same record
  // under "B.dat".
  EXPECT_FALSE(pack.hasPatchInfo("B.dat"));
}

TEST_F(PackFactoryTest, LeftOverInstalledFileDoesNotHideTheGoodOne) {
  file("Asset/a.csv", "folder");
  install("a.csv", "patch", kv_EPatchFileType::CSV, false);
  install("b.csv", "patch", kv_EPatchFileType::CSV, false);
  // Drops the records but not the stored files. Both were stored plain, since without a record
  // nothing says that they need inflating.
  pack.Reset();
  pack.setMode(kv_PackFactory::ACCESS_PATCH_TO_FILE);
  // The mode prefers patches, yet the folder copy wins over an installed file without a record.
  // b.csv has no such copy, so its leftover is used, as raw bytes because no record calls it a
  // table.
  EXPECT_EQ(opened("a.csv"), "csv folder");
  EXPECT_EQ(opened("b.csv"), "bytes patch");
  pack.setMode(kv_PackFactory::ONLY_ACCESS_PATCH);
  EXPECT_EQ(opened("a.csv"), "bytes patch");
}

TEST_F(PackFactoryTest, InstallingAndRemovingIsSeenAtOnce) {
  file("Asset/a.csv", "folder");
  install("a.csv", "patch", kv_EPatchFileType::CSV);
  EXPECT_EQ(opened("a.csv"), "csv patch");
  kv_InstalledFiles::Remove("a.csv");
  EXPECT_EQ(opened("a.csv"), "csv folder");
  // Stored under another case and found through the record for a.csv, which is still there and
  // makes it inflate and parse as a table.
  kv_InstalledFiles::Install({.m_Key = "A.csv", .content = platform::deflate("later")});
  EXPECT_EQ(opened("a.csv"), "csv later");
}

TEST_F(PackFactoryTest, NamesOnTheDiskMayHaveAnyCase) {
  // On a disk that tells case apart, Asset now holds both Media and media, and files from either
  // must be found.
  file("Asset/Media/Icons/64/Fishing.csv", "reference");
  file("Asset/media/icons/Cooking.csv", "reference");
  file("Work/MEDIA/icons/cooking.CSV", "working");
  pack.setMode(kv_PackFactory::ACCESS_PATCH_TO_FILE);
  for (const char* key : {"media/icons/64/Fishing.csv", "/Media\\icons\\64\\fishing.csv", "MEDIA/ICONS/64/FISHING.CSV"})
    EXPECT_EQ(opened(key), "csv reference") << key;
  EXPECT_EQ(opened("media/icons/cooking.csv"), "csv working");
  // A full path into one of the folders is accepted in place of a key.
  EXPECT_EQ(opened(temp.path() + "/Asset/Media/Icons/64/Fishing.csv"), "csv reference");
  // Dots and doubled slashes are resolved before the lookup.
  for (const char* detour :
       {"media/../media/icons/cooking.csv", "media//icons/./cooking.csv", "./media/icons/cooking.csv"})
    EXPECT_EQ(opened(detour), "csv working") << detour;

  // The native path has the spelling found on the disk; REDO turns it back into a key in small
  // letters.
  const std::string native = pack.GetNativePath("media/icons/64/fishing.csv");
  EXPECT_EQ(native, temp.path() + "/Asset/Media/Icons/64/Fishing.csv");
  EXPECT_EQ(kv_DOMAIN::REDO(native), "media/icons/64/fishing.csv");
  // With no such file on the disk, the path falls under Asset in small letters. Web addresses pass
  // through with their case.
  EXPECT_EQ(kv_DOMAIN::CONV("Media/New.png"), temp.path() + "/Asset/media/new.png");
  EXPECT_EQ(kv_DOMAIN::CONV("https://host/A.png"), "https://host/A.png");

  // This key has not been asked for before, so the miss below comes from remembered folder
  // contents and not from an earlier failed lookup. Reset makes the factory look again.
  std::ofstream(temp.path() + "/Asset/media/icons/late.csv") << "late";  // by another program
  EXPECT_EQ(opened("media/icons/late.csv"), "none");                     // misses are remembered
  pack.Reset();
  EXPECT_EQ(opened("media/icons/late.csv"), "csv late");
}

TEST_F(PackFactoryTest, DamagedContentIsReportedOnceAndGivesNone) {
  install("a.csv", "text", kv_EPatchFileType::CSV);
  // Replaces the stored bytes while the record still says deflated, so inflating fails and the
  // report names the key.
  kv_InstalledFiles::Install({.m_Key = "a.csv", .content = "not deflated"});
  EXPECT_EQ(opened("a.csv"), "none");
  EXPECT_NE(reports.take().find("a.csv"), std::string::npos);
  file("Asset/b.xml", "<a><b></a>");
  EXPECT_EQ(opened("b.xml"), "none");
  EXPECT_EQ(reports.take().find("failed to decompress stream \r\n"), 0u);
  file("Asset/c.xml", "");
  // An empty XML file, an empty key and the word "None" in either case are ordinary absences: they
  // give nothing and report nothing.
  for (const char* key : {"c.xml", "", "None", "none"}) EXPECT_EQ(opened(key), "none");
  EXPECT_EQ(reports.take(), "");
}

TEST_F(PackFactoryTest, OpensBesideTheMainThreadWithACodeForEachFailure) {
  file("Asset/Media/Folder.XML", "<folder/>");
  file("Asset/empty.csv", "");
  file("Asset/broken.xml", "<a>");
  file("outside.csv", "outside");
  install("patch.csv", "a,b", kv_EPatchFileType::CSV);
  // This file and outside.csv above sit just beyond the places that keys may reach, so that the
  // "../" cases have something to find if the bounds failed.
  file("storage/outside.csv._gz", "outside");
  install("damaged.png", "\xff\xff", kv_EPatchFileType::IMAGE, false);
  // The file was stored as two plain bytes. Changing its record to DEFLATED afterwards makes
  // opening it fail in the inflating step.
  installed.back().compressType = kv_ECompressType::DEFLATED;
  pack.Reset(installed);

  // 0 means opened, -2 that no file was found, and -1 that the key or the content is of no use.
  // Detours that stay inside are resolved, while those that climb out count as not found.
  const std::pair<std::string, std::string> cases[] = {{"media/folder.xml", "0 xml folder"},
                                                       {"patch.csv", "0 csv a,b"},
                                                       {"media/..//patch.csv", "0 csv a,b"},
                                                       {"none.png", "-2 none"},
                                                       {"../outside.csv", "-2 none"},
                                                       {"media/../../outside.csv", "-2 none"},
                                                       {"None", "-1 none"},
                                                       {"empty.csv", "-1 none"},
                                                       {"broken.xml", "-1 none"},
                                                       {"damaged.png", "-1 none"}};
  for (auto& [key, expected] : cases) {
    std::string answer;
    pack.OpenFileAsync(
        key, [&](int code, const kv_Content& content) { answer += std::to_string(code) + ' ' + word(content); });
    // "None" is answered within the call itself; the other keys answer in a later turn.
    EXPECT_EQ(answer.empty(), key != "None") << key;
    ASSERT_TRUE(turnsUntil([&] { return !answer.empty(); })) << key;
    EXPECT_EQ(answer, expected) << key;
  }
  EXPECT_NE(reports.take().find("broken.xml"), std::string::npos);
}

TEST_F(PackFactoryTest, WhatTheClientWritesIsFoundAtOnce) {
  file("Asset/media/a.csv", "reference");
  // Asks for b.csv before it exists, so that a remembered miss would show up below.
  EXPECT_EQ(opened("media/a.csv") + ", " + opened("media/new/b.csv"), "csv reference, none");
  // Files changed through the platform functions are seen without a Reset, unlike those of another
  // program. This covers a new work copy, a file in a new folder, and a removal that uncovers the
  // reference again.
  file("Work/media/a.csv", "working");
  platform::appendFile(temp.path() + "/Asset/media/new/b.csv", "new");
  EXPECT_EQ(opened("media/a.csv") + ", " + opened("media/new/b.csv"), "csv working, csv new");
  platform::removeFile(temp.path() + "/Work/media/a.csv");
  EXPECT_EQ(opened("media/a.csv"), "csv reference");
}

TEST_F(PackFactoryTest, EachKindOfContentHasItsLimit) {
  // 17 MiB of one letter deflate to very little, so the limit must apply to the inflated size. The
  // same content is refused as a table and accepted as a picture.
  const std::string large(17 << 20, 'x');
  std::string lines;
  // 300,000 lines of 4 bytes make 1.2 MB, far less than the other table. This one is refused for
  // its number of rows or cells, not its size.
  for (int i = 0; i < 300'000; ++i) lines += "1,\r\n";
  install("large.csv", large, kv_EPatchFileType::CSV);
  install("lines.csv", lines, kv_EPatchFileType::CSV);
  install("large.png", large, kv_EPatchFileType::IMAGE);
  for (const char* key : {"large.csv", "lines.csv"}) {
    EXPECT_FALSE(pack.OpenFile(key)) << key;
    EXPECT_NE(reports.take().find(key), std::string::npos);
  }
  EXPECT_TRUE(pack.OpenFile("large.png"));
}

TEST_F(PackFactoryTest, CopiesShareNothing) {
  file("Asset/a.xml", "<row/>");
  file("Asset/a.csv", "table");
  // The copy is made before the source is renamed, and must keep the old name.
  const kv_Content source = pack.OpenFile("a.xml"), copy = kv_PackFactory::CopySource(source);
  source.xml->document_element().set_name("changed");
  EXPECT_EQ(word(copy), "xml row");
  // Content that is a table and no XML gives an empty copy.
  EXPECT_FALSE(kv_PackFactory::CopySource(pack.OpenFile("a.csv")));
}

}  // namespace
