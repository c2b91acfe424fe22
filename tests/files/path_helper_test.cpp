/*
 * Feeds tables of paths to the path, domain and patch helpers and compares the keys, names and
 * refusals that come back. Conversion to keys, splitting into names and the making of absolute
 * paths are tried separately, then the patch folder, into which converted keys are placed. Some
 * tests set values that the helpers share, the application folder, patch folder and patch URL, and
 * leave them set when they end.
 */
#include "files/path_helper.h"

#include <gtest/gtest.h>

#include "files/domain.h"
#include "platform/files.h"

using namespace qd_PathHelper;

namespace {

TEST(PathHelper, OneFileHasOneKeyHoweverItIsSpelt) {
  const char* const cases[][2] = {
      {"\\Media\\UI\\Bin\\A.UI.XML", "media/ui/bin/a.ui.xml"},
      {"//l10n/jp/Text.csv", "l10n/jp/text.csv"},
      {"/CLB/a", "clb/a"},
      {"/data_csv/A.csv", "/data_csv/a.csv"},
      {"/", "/"},
      {"", ""},
      {"https://Host/Banner.PNG?sign=aB\\c", "https://Host/Banner.PNG?sign=aB\\c"},
      {"httpx/A.png", "httpx/a.png"},
  };
  for (const auto& [path, key] : cases) {
    EXPECT_EQ(ConvPathFormat(path), key);
    // A key put in again must come out unchanged, or a file could get a second key by being
    // converted twice.
    EXPECT_EQ(ConvPathFormat(key), key);
  }
}

TEST(PathHelper, TakesPathsApart) {
  // Either kind of slash ends the folder, and at most two extensions are taken off: c.ani.xml
  // gives c, but c.a.b.xml keeps c.a. A dot in front begins no extension.
  const char* const names[][2] = {{"media/map/Town01.map.xml", "Town01"},
                                  {"a\\c.ani.xml", "c"},
                                  {"c.a.b.xml", "c.a"},
                                  {"a.", "a"},
                                  {".hidden", ".hidden"},
                                  {"a/", ""}};
  for (const auto& [path, name] : names) EXPECT_EQ(FindFileName(path), name);
  EXPECT_EQ(FindFileNameExt("a/b\\c.ani.xml"), "c.ani.xml");
  for (const char* path : {"app:/config_local.xml", "app-storage:/ldb.dat", "c:/x", "http://host/a"})
    EXPECT_TRUE(IsAbsolutePath(path)) << path;
  for (const char* path : {":/x", "media/x", "/media/x", ""}) EXPECT_FALSE(IsAbsolutePath(path)) << path;
}

TEST(PathHelper, NamesAreCheckedByTheirExtension) {
  std::string name = "kept", ext = "kept";
  EXPECT_FALSE(kv_DOMAIN::PARSE("file.txt", name, ext));
  EXPECT_FALSE(kv_DOMAIN::PARSE("dir.x/file", name, ext));
  EXPECT_EQ(name + ext, "keptkept");
  EXPECT_TRUE(kv_DOMAIN::PARSE("dir/a.b.c", name, ext));
  EXPECT_EQ(name + " " + ext, "a.b.c c");
  EXPECT_TRUE(kv_DOMAIN::CHECK_FNAME("a.xml", "XML"));
  EXPECT_FALSE(kv_DOMAIN::CHECK_FNAME("b.cs", "cs"));
  EXPECT_FALSE(kv_DOMAIN::CHECK_FNAME("abcxml", "xml"));
  EXPECT_FALSE(kv_DOMAIN::CHECK_FNAME("a.xml", "longer.than.it"));
  EXPECT_EQ(kv_DOMAIN::Trim("//a") + kv_DOMAIN::Generate("A\\B"), "/aa/b");
}

TEST(PathHelper, LeadingStepsGoUpFromTheApplicationFolder) {
  platform::setAppFolder("/opt/Game/client");
  // Each leading step takes one folder off /opt/Game/client, so two leave /opt; steps beyond the
  // root are dropped.
  EXPECT_EQ(ConvAbsolutePath("../../asset/"), "/opt/asset/");
  EXPECT_EQ(ConvAbsolutePath("../../../../../asset/"), "/asset/");
  for (const char* path : {"app:/a/../b", "x/../y", "/asset/"}) EXPECT_EQ(ConvAbsolutePath(path), path);
}

TEST(PathHelper, InstalledFilesHaveTheirFolder) {
  EXPECT_TRUE(kv_DefPatch::setKEY_PATH(""));
  EXPECT_EQ(GetPatchLocalPath("Media/A.png", "._gz"), "app-storage:/media/a.png._gz");
  EXPECT_TRUE(kv_DefPatch::setKEY_PATH("pk_and"));
  kv_DefPatch::setPATCH_URL("http://patch");
  EXPECT_EQ(GetPatchLocalPath("Media/A.png", "._gz"), "app-storage:/pk_and/media/a.png._gz");
  EXPECT_EQ(GetPatchRemotePath("Version.dat._gz", ""), "http://patch/Version.dat._gz");
  for (const char* folder : {"../x", "a/../../x", "a\\..\\..", "c:/x"})
    EXPECT_FALSE(kv_DefPatch::setKEY_PATH(folder)) << folder;
  // A refused folder must not replace the one accepted before.
  EXPECT_EQ(kv_DefPatch::KEY_PATH(), "pk_and");
}

TEST(PathHelper, KeysFromOutsideStayInTheirFolder) {
  for (const char* key : {"media/a.png", "/data_csv/a.csv", "\\media\\a", "a..b/c...d", "sub/filehistory.lst",
                          "data/filehistory.lst.x", "version.dat", "media/a._gz"})
    EXPECT_TRUE(IsSafeKey(key)) << key;
  // The list file is refused at the top, also in capitals or after ./, while version.dat is
  // refused as a folder but passes above as a file.
  for (const char* key : {"../a", "a/../../b", "a\\..\\..\\b", "..", "a/..", "a/.. /b", "./filehistory.lst", "c:/a",
                          "a:b", "a\nb", "filehistory.lst", "/FileHistory.lst", "\\filehistory.LST",
                          "media/a.png._gz/b", "/Version.dat/a", "version.dat.4711.new/a"})
    EXPECT_FALSE(IsSafeKey(key)) << key;
  // The length is given because a plain literal would end at the zero byte and be tested as a.
  EXPECT_FALSE(IsSafeKey(std::string_view("a\0b", 3)));
}

}  // namespace
