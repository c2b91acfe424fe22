/*
 * Reads back pixels of an offscreen window to check what the launcher draws: its gauges and
 * prompt, and the slideshow it plays from an XML list. A test clock and hand-turned frames take
 * the place of real time, and the slideshow tests wait for background loading before they look.
 * The shuffling of steps and the turning of keys into paths are checked without drawing.
 */
#include <gtest/gtest.h>

#include <limits>

#include "app/launcher/launcher_helper.h"
#include "app/launcher/progress_bars.h"
#include "app/launcher/story_script.h"
#include "base/pictures/bitmap_helper.h"
#include "files/domain.h"
#include "files/loader_manager.h"
#include "files/local_storage.h"
#include "files/pack_factory.h"
#include "fresh_folder.h"
#include "platform/clock.h"
#include "platform/deflate.h"
#include "platform/files.h"
#include "platform/input/input.h"
#include "platform/real_work.h"
#include "support/stages/offscreen.h"

namespace {

// Alpha comes first, then red, green and blue, as pixel() returns them.
constexpr std::uint32_t BLACK = 0xFF000000, RED = 0xFFFF0000, GREEN = 0xFF00FF00, BLUE = 0xFF0000FF;
// As large as the stage and at its origin, so a place in the view is the same place in the window.
constexpr kv_Rectangle VIEW{0, 0, 640, 200};

struct LauncherDisplay : testing::Test {
  // The storage lies inside the fresh folder, so "app:/" and "app-storage:/" lead to different
  // places that belong to this test alone.
  LauncherDisplay() {
    platform::setAppFolder(folder.path());
    platform::setStorageFolder(folder.path() + "/storage");
  }
  // The storage object outlives a test, and one test sets a flag in it; without the reset the next
  // slideshow would no longer count as a first start.
  ~LauncherDisplay() override { kv_LocalStorage::reset(), stage->gpuLayer()->dispose(); }

  // The condition draws a frame and then asks for the context, so each call draws at least once.
  // Animations that go by frames therefore move on with every pixel that is read.
  std::uint32_t pixel(int x, int y) {
    turnsUntil([this] { return stage->frame(), stage->gpuLayer()->context(); });
    return stage->gpuLayer()->context()->readWindow()->pixel(x, y);
  }

  const FreshFolder folder;
  platform::TestClock clock;
  kv_Ref<platform::Stage> stage =
      kv_Make<platform::Stage>(640, 200, kv_Make<platform::GpuLayer>(offscreenWindow(640, 200)));
};

struct Taps : kv_IBase {
  void onTap() { ++count; }
  int count = 0;
};

TEST_F(LauncherDisplay, GaugesFillByTheirFractionsAndThePromptPulsesUntilOneTap) {
  const auto bars = kv_Make<kv_ProgressBars>(VIEW);
  const auto taps = kv_Make<Taps>();
  bars->add<&Taps::onTap>(kv_ProgressBars::TOUCH_SCREEN, taps.get());
  stage->addChild(bars);
  platform::Input input(stage);
  const auto click = [&] {
    input.press(platform::MouseButton::Left, 60, 175), input.release(platform::MouseButton::Left, 60, 175);
  };

  // The colour of the empty strip, taken before any progress is set, as the measure for the next
  // checks.
  const std::uint32_t strip = pixel(5, 172);
  bars->SetMainProgress(0.5);
  // Not a number has to count as no progress: the lower check finds the start of the second gauge
  // still empty. The main gauge at one half ends exactly between x = 314 and x = 315.
  bars->SetSubProgress(std::numeric_limits<double>::quiet_NaN());
  EXPECT_NE(pixel(314, 171), strip);
  EXPECT_EQ(pixel(315, 171), strip);
  EXPECT_EQ(pixel(31, 155), strip);
  // A negative result must not open the prompt, so the click counts for nothing. Only the 0
  // further down makes the same spot react.
  bars->SetFinish(-3);
  click();
  EXPECT_EQ(taps->count, 0);

  bars->SetFinish(0);
  for (int frame = 1; frame <= 93; ++frame) {
    stage->frame();
    if (frame == 33) {
      EXPECT_DOUBLE_EQ(bars->prompt()->glow->strength, 2.9);
    }
  }
  // Two clicks without a frame between them: the first is the tap, and the second must find the
  // prompt no longer listening.
  click(), click();
  EXPECT_EQ(taps->count, 1);
  for (int frame = 0; frame < 5; ++frame) EXPECT_EQ(pixel(60, 175), BLACK);
  EXPECT_DOUBLE_EQ(bars->prompt()->glow->strength, 1.1);
}

// Each picture has one plain colour, so a single pixel tells which one is on show, or that two are
// being mixed.
struct Slideshow : LauncherDisplay {
  Slideshow() {
    for (const auto& [name, argb] : {std::pair("r", RED), {"g", GREEN}, {"b", BLUE}})
      qd_BitmapHelper::SaveToFile(*kv_Make<platform::Bitmap>(8, 8, false, argb), folder.path() + "/install/" + name);
  }
  // The list is written before the show is made, so it is there whenever the show first looks for
  // it.
  void begin(const std::string& scenes) {
    platform::writeFile(folder.path() + "/install/downloading_scene.xml", "<scenes>" + scenes + "</scenes>");
    stage->addChild(show = kv_Make<kv_StoryScript>(VIEW));
  }
  // Moves the clock, lets the show act on it, and then waits until the background work is done.
  // What the pixel shows so depends on the test's time and not on how fast a picture loads.
  std::uint32_t after(int ms) {
    clock.advance(ms);
    stage->frame();
    show->Run();
    turnsUntil([this] { return platform::turn(0), clock.advance(0), !platform::RealWork::isUnderWay(); });
    return pixel(2, 2);
  }

  kv_Ref<kv_StoryScript> show;
};

TEST_F(Slideshow, FadesInOrderPassesOverWhatIsMissingAndLoops) {
  begin(R"(<scene sequence_order="true"><step delayMs="5"/><step delayMs="1000" resource="install/r"/>
           <step delayMs="10" resource="install/g"/><step delayMs="10" resource="install/missing"/></scene>
           <scene><step resource="install/b"/></scene>)");
  EXPECT_EQ(after(999), RED);
  EXPECT_EQ(after(1), RED);
  const std::uint32_t between = after(2800);  // the step's time is up, but the fade runs
  // A mixture such as 0xFF807F00 passes, since 0x800000 is below 0xFF0000 and 0x7F00 is above 0.
  // Pure red fails both halves.
  EXPECT_TRUE((between & 0xFF0000) < 0xFF0000 && (between & 0xFF00) > 0) << std::hex << between;
  EXPECT_EQ(after(5200), GREEN);
  EXPECT_EQ(after(9000), GREEN);
  EXPECT_EQ(after(9000), GREEN);
  show->ForceStop();
  EXPECT_EQ(after(9000), RED);  // the fade had begun
  after(9000);
  // Red through three waits of nine seconds each: after the stop the fade may end, but no further
  // step follows.
  EXPECT_EQ(after(9000), RED);
}

// Whoever publishes the scenes must not keep the workers from installing the game.
TEST_F(Slideshow, AwaitsEachPictureAndPassesOverAHugeOne) {
  qd_BitmapHelper::SaveToFile(*kv_Make<platform::Bitmap>(2049, 2048, false, BLUE), folder.path() + "/install/huge");
  begin(R"(<scene sequence_order="true"><step resource="install/r"/><step resource="install/huge"/>
           <step resource="install/g"/></scene>)");
  // A hundred runs while the clock stands still must not pile up loads for the same picture; the
  // loader's queue has to stay empty.
  for (int frame = 0; frame < 100; ++frame) show->Run();
  EXPECT_EQ(kv_LoaderManager::INST().readyToLoadCount(), 0);
  EXPECT_EQ(after(0), RED);
  for (int step = 0; step < 2; ++step) after(0);
  EXPECT_EQ(after(9000), GREEN);
}

TEST_F(Slideshow, LaterStartsAlsoPlayTheInstalledScenes) {
  platform::writeFile("app-storage:/media/launcher/downloading_scene.xml._gz",
                      platform::deflate(R"(<s><s><s delayMs="9" resource="Media/B"/></s></s>)"));
  platform::copyFile("app:/install/b", "app-storage:/media/b._gz");
  // Set before begin(), so that the show is made as on a later start. The list in the app folder
  // is damaged, so blue can come only from the installed one, whose "Media/B" is found under its
  // lower-case name.
  kv_LocalStorage::INST().Set(kv_StorageType::E_STORAGE_TYPE_IS_NOT_FIRST_LAUNCHER, 0, 1.0);
  begin("<damaged");
  EXPECT_EQ(after(0), BLUE);
}

// Without sequence_order the steps are shuffled. Each round of four must have every letter once,
// and thirty rounds must give more than two different orders, which one fixed order or a simple to
// and fro would not.
TEST_F(Slideshow, AShuffledSceneShowsEveryStepOnceARound) {
  platform::writeFile("app:/s",
                      R"(<s><s><s resource="a"/><s resource="b"/><s resource="c"/><s resource="d"/></s></s>)");
  _storyMgr story;
  story.load("app:/s");
  story.start(0);
  std::set<std::string> orders;
  for (int round = 0; round < 30; ++round) {
    std::string order;
    for (int step = 0; step < 4; ++step, story.Next()) order += story.current()->m_resource;
    EXPECT_TRUE(std::ranges::is_permutation(order, std::string("abcd"))) << order;
    orders.insert(order);
  }
  EXPECT_GT(orders.size(), 2);
}

TEST_F(LauncherDisplay, KeysBecomePathsByThePackMode) {
  using qd_LauncherHelper::ConvKeyToNativePath;
  kv_DOMAIN::SetFolders("app:/content/", "");
  platform::writeFile("app:/content/both", ""), platform::writeFile("app-storage:/both._gz", "");
  // One entry a mode, from 1 to 5: app folder, storage, storage if the file is there and else app,
  // app if it is there and else storage, and the bare key. "both" exists in both places and "none"
  // in neither, which tells the middle two apart.
  const std::string paths[] = {"app:/content/both app:/content/none", "app-storage:/both._gz app-storage:/none._gz",
                               "app-storage:/both._gz app:/content/none", "app:/content/both app-storage:/none._gz",
                               "both none"};
  for (int mode = 1; mode <= 5; ++mode) {
    kv_PackFactory::INST().setMode(mode);
    EXPECT_EQ(ConvKeyToNativePath("both") + ' ' + ConvKeyToNativePath("none"), paths[mode - 1]);
    // Keys under "/install/" lead to the app folder in every mode, and keep their capitals.
    EXPECT_EQ(ConvKeyToNativePath("/install/A"), "app:/install/A");
  }
}

}  // namespace
