/*
 * Compares single pixels of drawn pictures to tell whether buttons and skill shades change their
 * look with their state. The fixture opens one screen and lets it settle; a test then alters
 * controls, takes a picture and reads points measured from a control's corner.
 */
#include <numbers>

#include "data/enums/screen_ids.h"
#include "support/robot/robot.h"
#include "ui/controls/skinable.h"
#include "ui/controls/texture_mask.h"
#include "ui/screens/layer_ui.h"
#include "ui/ui_mgr.h"

namespace {

constexpr UIFileCID STATES = 1000;
constexpr ScreenDef SCREENS[] = {{STATES, "media/ui/bin/test/states.ui.xml", UILayerGroup::NORMAL}};

// What the skin makes of the states that only code and fingers bring about.
struct LooksJourney : testing::Test {
  LooksJourney() {
    robot.start();
    kv_UIMgr::INST->ckey_active(STATES);
    robot.until([&] { return robot.isOpen(STATES); });
    robot.wait(300);
  }

  // From a control's corner.
  std::uint32_t pixelOf(const platform::Bitmap& picture, const std::string& id, int x, int y) {
    const kv_Rectangle box = robot.box({STATES, id});
    return picture.pixel(int(box.x) + x, int(box.y) + y);
  }

  Robot robot{{.screens = SCREENS, .isSeen = true}};
};

TEST_F(LooksJourney, PressedAndDisabledButtonsDifferFromThoseAtRest) {
  const std::string looks[] = {"primary", "secondary", "accent", "danger", "simple", "tab"};
  for (const std::string& look : looks) robot.control({STATES, "off_" + look}).SetEnable(false);
  // One picture serves as the baseline for both comparisons, as it holds the disabled buttons and
  // the resting ones together.
  const auto resting = robot.picture("disabled");
  for (const std::string& look : looks) {
    const auto face = [&](const platform::Bitmap& picture, const char* line) {
      return pixelOf(picture, line + look, 10, 28);
    };
    EXPECT_NE(face(*resting, "off_"), face(*resting, "rest_")) << look;
    robot.press({STATES, "rest_" + look});
    EXPECT_NE(face(*robot.picture("pressed_" + look), "rest_"), face(*resting, "rest_")) << look;
    robot.release();
  }
}

// The battle's pie has six sides, which would leave the corners of a shade that fills its picture uncovered.
TEST_F(LooksJourney, TheShadeOfACoolingSkillReachesItsCorners) {
  constexpr int SKILLS = 7;
  for (int i = 0; i < SKILLS; ++i) {
    auto& skill = static_cast<kv_Skinable&>(robot.control({STATES, "skill_" + std::to_string(i)}));
    const auto mask = skill.Content()->FindCustomId<kv_TextureMask>("mask_cooldown");
    mask->SetVisible_NoAnim(true);
    // The shares are 0, 0.1, 2/6, 3/6 and so on up to 1; the 1.0 keeps the division from being cut
    // to whole numbers. At 0 the shade covers the whole skill, at 1 nothing is left of it, which
    // makes skill_6 the bare reference below.
    mask->DrawPieMask(i == 1 ? 0.1 : i / (SKILLS - 1.0), 60, 60, 60, -std::numbers::pi / 2);
  }
  robot.wait(100);
  const auto picture = robot.picture("cooling");
  for (const int y : {10, 73}) {
    const auto isShaded = [&](const char* id, int x) {
      return pixelOf(*picture, id, x, y) != pixelOf(*picture, "skill_6", x, y);
    };
    EXPECT_TRUE(isShaded("skill_0", 10) && isShaded("skill_0", 73));
    // The pie starts at the top, so at one half the right side is already clear and the left still
    // dark.
    EXPECT_TRUE(isShaded("skill_3", 10) && !isShaded("skill_3", 73)) << "half of the time has passed";
  }
}

}  // namespace
