/*
 * Checks what the program derives from its surroundings: platform and version texts, the exit
 * code, how a picture is scaled to a screen, and where the stage and its objects are. The inputs
 * are set by hand, through the platform's facts and through small display trees, before the
 * helpers are asked.
 */
#include "base/stage_helper.h"

#include <gtest/gtest.h>

#include "base/capabilities_helper.h"
#include "platform/display/display.h"
#include "platform/loop.h"
#include "platform/system/facts.h"

namespace {

// The name comes from the runtime's prefix, the number and the win flag from the system's name, so
// an AND runtime on Windows is "android 1 win". Version parts are padded to three digits but not
// cut: "x.1234.5b.9" gives 0 for x, 1234, 005 for 5b, and drops the fourth part.
TEST(Capabilities, FollowTheRuntimeAndTheSystem) {
  const struct {
    const char *runtime, *os, *version;
    const char* expected;
  } cases[] = {
      {"AND 51,1", "Linux 5.10", "1.2.3", "android 3 mobile android 1.002.003"},
      {"IOS 51,1", "iPhone3,1", "2.10.0", "ios 4 mobile ios 2.010.000"},
      {"WIN 51,1", "Windows 11", "3", "pc 1 win 3.000.000"},
      {"LNX 51,1", "Linux", "x.1234.5b.9", "pc 3 0.1234.005"},
      {"MAC 51,1", "Mac OS 10", "", "pc 2 0.000.000"},
      {"ETC", "MacOS", "1.0.1", "etc 0 1.000.001"},
      {"lnx", "", "1.0.1", "none 0 1.000.001"},
      {"AND 51,1", "Windows 11", "1.0.1", "android 1 win 1.000.001"},
  };
  using namespace qd_CapabilitiesHelper;
  for (auto& c : cases) {
    // Starts from the present facts, so that the fields not set here keep their values.
    auto facts = platform::facts();
    facts.runtimeVersion = c.runtime;
    facts.osName = c.os;
    facts.versionNumber = c.version;
    platform::setFacts(facts);
    const std::string text = platformTypeString() + ' ' + std::to_string(osType()) + (IsWin() ? " win" : "") +
                             (IsMobile() ? " mobile" : "") + (IsIOS() ? " ios" : "") + (IsAndroid() ? " android" : "") +
                             ' ' + GetAppVersion();
    EXPECT_EQ(text, c.expected);
    EXPECT_EQ(IsCanLostContext(), !IsIOS());
  }
}

TEST(StageHelper, WhoeverStartedTheClientLearnsOfItsFailure) {
  // The exit is asked for before the loop runs, and run must still end and return the code.
  qd_Helper::exit(3);
  EXPECT_EQ(platform::run(), 3);
}

// The ratios for 1920 by 1080 are 1920 / 1136 = 1.6901 and 1080 / 640 = 1.6875. noBorder takes the
// larger and showAll the smaller, and half of the difference centres the picture: (1920 - 1136 *
// 1.6875) / 2 = 1.5. exactFit scales both axes apart and keeps the given offset. Other modes,
// including one in the wrong case, return the passed default.
TEST(StageHelper, PicturesFitScreens) {
  const struct {
    const char* mode;
    double width, height;
    kv_ScaleModeReturnType expected;
  } cases[] = {{"noBorder", 1920, 1080, {1.6901408450704225, 1.6901408450704225, 0, -0.8450704225351728}},
               {"noBorder", 1024, 768, {1.2, 1.2, -169.60000000000002, 0}},
               {"showAll", 1920, 1080, {1.6875, 1.6875, 1.5, 0}},
               {"showAll", 1024, 768, {0.9014084507042254, 0.9014084507042254, 0, 95.54929577464787}},
               {"exactFit", 2272, 320, {2, 0.5, 5, 5}},
               {"noScale", 1024, 768, {2, 2, 5, 5}},
               {"SHOWALL", 1024, 768, {2, 2, 5, 5}}};
  for (auto& c : cases)
    EXPECT_EQ(qd_EtcHelper::GetScaleFit(c.mode, 1136, 640, c.width, c.height, {2, 2, 5, 5}), c.expected) << c.mode;

  const auto picture = kv_Make<platform::DisplayContainer>();
  picture->x = 7;
  qd_EtcHelper::ApplyScaleFit("noScale", 1136, 640, 1024, 768, picture.get());
  // The offset is written even when nothing is scaled, so the old 7 is replaced.
  EXPECT_EQ(picture->x, 0);
}

TEST(StageHelper, FindsTheStageAndPositionsBelowIt) {
  const auto stage = kv_Make<platform::Stage>(1136, 640);
  const auto root = kv_Make<platform::DisplayContainer>(), panel = kv_Make<platform::DisplayContainer>(),
             button = kv_Make<platform::DisplayContainer>();
  root->addChild(panel);
  panel->addChild(button);
  qd_Helper::setRoot(root);
  // The root is known but not yet on a stage.
  EXPECT_EQ(qd_Helper::stage(), nullptr);
  stage->addChild(root);
  EXPECT_EQ(qd_Helper::stage(), stage.get());
  EXPECT_EQ(qd_EtcHelper::FindStage(button.get()), stage.get());

  root->x = 10;
  panel->y = 20;
  panel->scaleX = 3;
  button->x = 500;
  kv_Point pos{100, 100};
  qd_EtcHelper::ConvStagePos(button.get(), pos);
  // The offsets of the parents are subtracted, 100 - 10 and 100 - 20. The button's own 500 and the
  // panel's scale of 3 do not count.
  EXPECT_EQ(pos, (kv_Point{90, 80}));

  kv_Rectangle view{1, 2, 3, 4};
  qd_EtcHelper::GetScreenViewPort(*stage, view);
  // Just the size is filled in; the position passed in stays.
  EXPECT_EQ(view, (kv_Rectangle{1, 2, 1136, 640}));
  qd_Helper::setRoot(nullptr);
  EXPECT_FALSE(qd_Helper::validateObject(qd_Helper::root()));
  EXPECT_TRUE(qd_Helper::validateObject(root));
  root->dispose();
  // A disposed object is invalid although a reference still holds it.
  EXPECT_FALSE(qd_Helper::validateObject(root));
}

}  // namespace
