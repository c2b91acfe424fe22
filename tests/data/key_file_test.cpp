/*
 * Reads lists of names and ids from CSV, XML and binary into a kv_KeyParser, and checks which file
 * kv_KeyFile chooses as their source: the separate key file or the table itself. Bytes pass
 * through kv_Decode and then kv_ReadKeys. The choice depends on process-wide state, namely the
 * folders, the installed files and the patch records of kv_PackFactory, so the order of the steps
 * matters.
 */
#include "data/records/key_file.h"

#include <gtest/gtest.h>

#include <ctime>

#include "files/domain.h"
#include "files/installed_files.h"
#include "files/pack_factory.h"
#include "files/patch_records.h"
#include "fresh_folder.h"
#include "platform/files.h"

namespace {

using namespace std::string_literals;

constexpr int CSV = kv_EPatchFileType::CSV, XML = kv_EPatchFileType::XML;

std::string binaryKeys() {
  kv_KeyParser names;
  // Ice is added first, yet the bytes cut at 18 below still give Fire and not Ice, so writing does
  // not follow the order of adding.
  names.add("Ice", 8), names.add("Fire", 7);
  return kv_WriteKeys(names);
}

TEST(KeyFile, FormsOfNamesAndIds) {
  // An id may have letters behind it (8x is 8), and a row without a name is skipped. A repeated
  // name takes its last id. Without an id column the position counts: in the third case Fire is 0
  // and Ice 2. XML has the number behind the underscore of its id.
  const struct {
    std::string bytes;
    int fileType, kind;
    bool ok;
    int fire, ice;
  } cases[] = {
      {"INDEX,Key\r\n7,Fire,x\r\n8x,Ice\r\n9\r\n10,\r\n", CSV, CIDType::SkillCID, true, 7, 8},
      {",Key\r\n7,Fire\r\n8,Ice\r\n7,Ice\r\n", CSV, CIDType::SkillCID, true, 7, 7},
      {"Key\r\nFire\r\nNone\r\nIce,5\r\n", CSV, CIDType::SkillCID, true, 0, 2},
      {"Index\r\nFire,4\r\nIce,5\r\n", CSV, CIDType::FriendCodeRewardInfoCID, true, 0, 1},
      {"<s:schema xmlns:s='s'><s:simpleType name='SkillCID'><s:restriction><s:enumeration value='Fire' "
       "id='SkillCID_7'/>"
       "<s:enumeration value='Ice' id='SkillCID_8'/></s:restriction></s:simpleType></s:schema>",
       XML, CIDType::SkillCID, true, 7, 8},
      {"<schema/>", XML, CIDType::SkillCID, false, -1, -1},
      {binaryKeys(), 0, CIDType::SkillCID, true, 7, 8},
      {binaryKeys().substr(0, 18), 0, CIDType::SkillCID, false, 7, -1},
      {"\xff\xff\xff\xff"s, 0, CIDType::SkillCID, false, -1, -1},
  };
  for (const auto& c : cases) {
    std::string message;
    kv_KeyParser names;
    // The lookups below also run after a failure, since names read before a cut are kept.
    EXPECT_EQ(kv_ReadKeys(c.kind, kv_Decode(c.bytes, {.fileType = c.fileType}, message), names), c.ok) << c.bytes;
    EXPECT_EQ(names.FindCid("Fire"), c.fire) << c.bytes;
    EXPECT_EQ(names.FindCid("Ice"), c.ice) << c.bytes;
    // Holds even for a file that could not be read or that has None on its second row.
    EXPECT_EQ(names.FindCid("None"), 0);
    EXPECT_EQ(names.FindCid(""), -1);
  }
}

TEST(KeyFile, APatchedOneCountsUnlessTheTableLiesInTheFolders) {
  const FreshFolder temp;
  kv_PackFactory& pack = kv_PackFactory::INST();
  const kv_KeyFile file = kv_KeyFileOf(CIDType::FellowCID);
  EXPECT_EQ(file.keys, "data_csv/FellowNPCCID.csv");
  kv_DOMAIN::SetFolders(temp.path(), "");
  EXPECT_EQ(file.chosen(), file.info);
  // The record is in lower case and still matches the mixed case of file.keys.
  pack.Reset({{.key = "data_csv/fellownpccid.csv"}});
  EXPECT_EQ(file.chosen(), file.keys);
  platform::writeFile(temp.path() + "/data_csv/FellowNPCInfo.csv", "x");
  // The folders were set before the file was written, so they must be looked through again.
  kv_DOMAIN::Refresh();
  EXPECT_EQ(file.chosen(), file.info);

  // A patch that brings the table in bytes has its names in the key file alone.
  platform::setStorageFolder(temp.path() + "/storage");
  ASSERT_TRUE(kv_InstalledFiles::Install({.m_Key = "data_csv/fellownpcinfo.csv", .content = "x"}));
  pack.Reset({{.key = "data_csv/fellownpccid.csv"}, {.key = "data_csv/fellownpcinfo.csv"}});
  EXPECT_EQ(file.chosen(), file.keys);
  // As CSV the patched table carries its names itself, so it is chosen over the key file.
  pack.Reset({{.key = "data_csv/fellownpccid.csv"}, {.key = "data_csv/fellownpcinfo.csv", .fileType = CSV}});
  EXPECT_EQ(file.chosen(), file.info);

  pack.setMode(kv_PackFactory::ONLY_ACCESS_PATCH);
  EXPECT_EQ(file.chosen(), file.keys);
  // The pack is a singleton, so its mode and records are put back for later tests.
  pack.setMode(kv_PackFactory::ACCESS_PATCH_TO_FILE);
  pack.Reset();
}

TEST(KeyFile, AnyNumberOfNamesMayShareAnId) {
  std::string text = "Index,Key\r\n";
  // With one id for all, work per name that grows with the names before it would make the load
  // quadratic.
  for (int i = 0; i < 60'000; ++i) text += "7,Name" + std::to_string(i) + "\r\n";
  kv_KeyParser names;
  // Processor time, so waiting for other processes does not count against the limit.
  const std::clock_t begin = std::clock();
  // The last row moves Name0 from 7 to 8, and 7 must then find the next of its names.
  ASSERT_TRUE(kv_ReadKeys(CIDType::SkillCID, {.csv = kv_Make<kv_CSV>(text + "8,Name0")}, names));
  EXPECT_LT(std::clock() - begin, 3 * CLOCKS_PER_SEC);
  EXPECT_EQ(names.value("Name59999"), 7);
  EXPECT_EQ(names.name(7), "Name1");  // the first one has moved on
  EXPECT_EQ(names.name(8), "Name0");
}

}  // namespace
