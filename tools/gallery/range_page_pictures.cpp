/*
 * Films every deed as a strip of six moments in two rows, attacking to the left in the upper one
 * and to the right in the lower, then writes the effect sheets. Each row opens the sector again,
 * so no wounds or bullets carry over. Time moves only through the test clock, in fixed steps.
 */
#include <fmt/format.h>

#include "gallery/effect_sheet.h"
#include "gallery/range_page.h"
#include "gallery/small_game.h"
#include "picture_file.h"
#include "platform/clock.h"

namespace {

constexpr int FRAME_MS = 10, CELL_WIDTH = 400, CELL_HEIGHT = 250, BELOW_THE_FEET = 44;
constexpr kv_Vector3D MIDDLE{1380, 400};

struct Strip {
  const char* name;
  double distance;
  std::array<int, 6> moments;  // ms
};
// In the order of the deeds.
constexpr Strip STRIPS[] = {
    {"blow", 110, {150, 250, 300, 350, 450, 590}},        {"leap", 260, {150, 350, 500, 700, 900, 1200}},
    {"missile", 240, {120, 200, 300, 400, 500, 600}},     {"guided", 240, {200, 350, 500, 600, 700, 850}},
    {"shell", 240, {220, 350, 550, 800, 1000, 1150}},     {"ground", 240, {200, 320, 440, 560, 720, 900}},
    {"blizzard", 240, {400, 650, 850, 1000, 1300, 1650}},
};

}  // namespace

void RangePage::savePictures(SmallGame& game, platform::TestClock& clock, const std::string& stem) {
  // The counter serves as the Deed and as the index into STRIPS, so both must keep the same order.
  for (int deed = 0; const Strip& strip : STRIPS) {
    const auto picture = kv_Make<platform::Bitmap>(int(strip.moments.size()) * CELL_WIDTH, 2 * CELL_HEIGHT, false);
    for (const int row : {0, 1}) film(game, clock, Deed(deed), row == 1, *picture, row);
    writePictureOrThrow(*picture, fmt::format("{}_{}.png", stem, strip.name));
    ++deed;
  }
  // Ends at the first page for which no sheet comes back.
  for (int page = 0; const auto sheet = effectSheet(game, page); ++page)
    writePictureOrThrow(*sheet, fmt::format("{}_effects_{}.png", stem, page + 1));
}

void RangePage::film(SmallGame& game, platform::TestClock& clock, Deed deed, bool toTheRight, platform::Bitmap& strips,
                     int row) {
  const Strip& strip = STRIPS[deed];
  open();
  setSceneScale(1);
  // Leaves one wolf as the target; the next open() brings the others back.
  m_wolves[1]->dispose(), m_wolves[2]->dispose();
  // Negative for the left. A blow to the right puts the hero at x = 1325 and the wolf at 1435; to
  // the left they swap.
  const kv_Vector3D half{strip.distance / (toTheRight ? 2 : -2)};
  m_hero->ResetPos(MIDDLE - half);
  m_wolves[0]->ResetPos(MIDDLE + half);
  m_wolves[0]->setDIR(toTheRight ? kv_eDIR::LEFTDOWN : kv_eDIR::RIGHTDOWN);
  game.settle();

  attack(*m_wolves[0], deed);
  int ms = 0;
  for (int column = 0; const int moment : strip.moments) {
    // ms runs on from column to column, so the moments must ascend, and they should be multiples
    // of FRAME_MS to be met exactly.
    for (game.update(); ms < moment; ms += FRAME_MS) clock.advance(FRAME_MS), game.update();
    const kv_Point feet = *World()->ConvLogicToScreen(MIDDLE);
    // Projected anew for each cell because the camera follows the hero. The 2 pixels left off make
    // a gap between cells.
    const platform::Area cell{int(feet.x) - CELL_WIDTH / 2, int(feet.y) + BELOW_THE_FEET - CELL_HEIGHT, CELL_WIDTH - 2,
                              CELL_HEIGHT - 2};
    strips.copyPixels(*game.picture(), cell, column++ * CELL_WIDTH, row * CELL_HEIGHT);
  }
}
