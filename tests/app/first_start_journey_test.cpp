/*
 * Starts the game on an empty folder against a patch folder published from the forged sample, and
 * follows it through logos, download and loading to the login screen. Then it starts twice more,
 * once with unchanged content and once with changed content, and compares the exact list of files
 * fetched from the server.
 */
#include <filesystem>

#include "files/pack_factory.h"
#include "forge/io.h"
#include "forge/publishing/publish.h"
#include "forged_sample.h"
#include "game/scenes/loading/loading_bar_helper.h"
#include "support/robot/robot.h"

namespace {

namespace fs = std::filesystem;
using Paths = std::vector<std::string>;

constexpr std::uint32_t BLACK = 0xFF000000;

struct FirstStart : testing::Test {
  static std::string publishIn(const std::string& folder) {
    fs::copy(forgedSample(), folder + "/content", fs::copy_options::recursive);
    // An extra file is published from the start so that its later removal can be tested.
    writeOrThrow(folder + "/content/media/old_news.xml", "<news/>");
    publishContent(folder + "/content", folder + "/patch");
    return folder + "/patch";
  }

  Paths startAgain() {
    robot.end();
    publishContent(content, server);
    // Forgets the requests made so far, so that the returned list covers the new start alone.
    robot.rig().web().takePaths("");
    robot.startAtLogin();
    return robot.rig().web().takePaths("/patch/");
  }

  const FreshFolder folder;
  // Members are initialised in the order of their declaration: the folder, then the published
  // server in it, then the robot that uses it.
  const std::string content = folder.path() + "/content", server = publishIn(folder.path());
  Robot robot{{.isSeen = true, .patchFolder = server}};
};

TEST_F(FirstStart, InstallsTheWholeSampleAndLaterOnlyWhatHasChanged) {
  robot.rig().launch();
  robot.wait(1000);
  EXPECT_NE(robot.picture("first logo")->pixel(355, 320), BLACK);
  robot.wait(2400);
  EXPECT_NE(robot.picture("second logo")->pixel(568, 200), BLACK);

  robot.until([&] { return robot.tree().find("pack_2_3") != std::string::npos; });
  const auto village = robot.picture("slideshow and gauges");
  EXPECT_NE(village->pixel(40, 620), village->pixel(1080, 620));  // the main gauge is partly full
  robot.until([&] { return robot.rig().awaitsTap(); });
  robot.picture("tap prompt");
  robot.wait(5000);
  robot.picture("fading");
  robot.wait(6000);
  EXPECT_NE(robot.picture("second slide")->pixel(568, 10), village->pixel(568, 10));

  robot.tapAt({568, 320});
  robot.until([&] { return robot.client().initialized(); });
  robot.picture("loading screen");
  robot.until([&] { return robot.rig().hasStarted(); });
  robot.wait(1000);
  robot.picture("login screen");
  EXPECT_TRUE(robot.sees("Start") && robot.sees("Account"));
  robot.rig().input().key(platform::KEY_BACK, true);
  EXPECT_FALSE(robot.sees("アプリを終了しますか？"));  // the launcher is gone

  // Files under "install/" must not be both listed and present; the others must be.
  for (const auto& [key, path] : filesIn(content))
    EXPECT_EQ(kv_PackFactory::INST().hasPatchInfo(key) && kv_PackFactory::INST().IsExistFile(key),
              !key.starts_with("install/"))
        << key;

  // With nothing changed, the version file is enough to end the check.
  EXPECT_EQ(startAgain(), Paths{"version.dat._gz"});

  const std::string changed = "media/launcher/downloading_scene.xml";
  writeOrThrow(content + "/" + changed, "<other_scenes/>");
  fs::remove(content + "/media/old_news.xml");
  // A change costs the version, both lists and the one changed file. The removed file causes no
  // download but disappears from storage.
  EXPECT_EQ(startAgain(), (Paths{"version.dat._gz", "packlist.lst._gz", "patchfiles.lst._gz", changed + "._gz"}));
  EXPECT_TRUE(kv_PackFactory::INST().OpenFile(changed).xml->child("other_scenes"));
  EXPECT_FALSE(platform::fileExists("app-storage:/sample/media/old_news.xml._gz"));
}

}  // namespace
