/*
 * Checks the shapes that a texture mask cuts out of its image, by reading back the pixels that
 * were really drawn. A test paints a plain image, waits until its texture has arrived, sets a
 * shape and then looks at twelve sample points or adds up the red area. The later tests are about
 * timing: when the texture is uploaded again, and what happens when the context or the image
 * changes under the shape.
 */
#include "ui/controls/texture_mask.h"

#include <numbers>

#include "control_stage.h"
#include "files/file_helper.h"

namespace {

constexpr double TURN = 2 * std::numbers::pi;

struct Mask : ControlStage {
  kv_Ref<kv_TextureMask> red(int side = 120) {
    paint("red.png", "r", side);
    const auto mask = show<kv_TextureMask>("type='TEXTUREMASK' image='red.png'");
    arrived(*mask);
    return mask;
  }
  // An ASSERT leaves just the function it stands in, so after a timeout the calling test still
  // goes on.
  static void arrived(const kv_TextureMask& mask) {
    ASSERT_TRUE(turnsUntil([&] { return mask.external_texture() && mask.external_texture()->valid(); }));
  }

  // One pixel of each of twelve sectors, clockwise from the top.
  std::string sectors(double centre = 60) {
    const auto shown = picture();
    std::string text;
    for (int sector = 0; sector < 12; ++sector) {
      // Samples the middle of a sector, away from its edges. For sector 0 and centre 60 the angle
      // is 15 degrees and the reach 42, which gives pixel (70, 19).
      const double angle = (sector + 0.5) / 12 * TURN, reach = centre * 0.7;
      const auto color = shown->pixel(int(centre + std::sin(angle) * reach), int(centre - std::cos(angle) * reach));
      text += color == 0xFFFF0000 ? '#' : color == 0xFF000000 ? '.' : '?';
    }
    return text;
  }

  // In pixels; a half red one counts half.
  double area() {
    const auto shown = picture();
    double sum = 0;
    for (int y = 0; y < HEIGHT; ++y)
      for (int x = 0; x < WIDTH; ++x) sum += (shown->pixel(x, y) >> 16 & 0xFF) / 255.0;
    return sum;
  }
};

TEST_F(Mask, APieCoversItsSectorsInBothSenses) {
  // A share of 0.25 fills 3 of 12 sectors, and inverse fills the others. 0.92 ends at sector
  // 11.04, before the last sample at 11.5, so one sector is left. Shares outside 0 to 1 count as
  // the nearer end, and NAN as 0.
  const struct {
    double percentage;
    bool inverse;
    const char* sectors;
  } cases[] = {{0.25, false, "###........."}, {0.25, true, "...#########"}, {0.5, true, "......######"},
               {0.92, true, "...........#"},  {0, false, "............"},   {1, false, "############"},
               {0, true, "############"},     {1, true, "............"},    {7, false, "############"},
               {-1, false, "............"},   {NAN, true, "############"},  {INFINITY, true, "............"}};
  for (const int side : {120, 180}) {  // the second is scaled down into its texture
    const auto mask = red(side);
    const double half = side / 2.0;
    EXPECT_EQ(sectors(half), "############") << "before any shape";
    for (const auto& [percentage, inverse, expected] : cases) {
      // Angle 0 points to the right, so a quarter turn back starts the pie at the top.
      mask->DrawPieMask(percentage, half, half, half, -TURN / 4, 6, inverse);
      EXPECT_EQ(sectors(half), expected) << side << ' ' << percentage << ' ' << inverse;
    }
  }
}

TEST_F(Mask, ShapesHaveTheirExactAreas) {
  const auto mask = red();
  mask->DrawPieMask(1, 40, 60.3, 60.7, 0.4, 6, false);
  // The radius reaches to the middle of a side, not to a corner: six sides around a circle of 40
  // make about 5543 pixels.
  EXPECT_NEAR(area(), 6 * 40 * 40 * std::tan(TURN / 12), 3);
  mask->DrawPieMask(1, 20, 60, 60, 0, 2, false);
  EXPECT_NEAR(area(), 3 * 20 * 20 * std::tan(TURN / 6), 3) << "three sides at least";
  // The centre lies outside the image, and the pie's straight edge runs along the diagonal of the
  // 120 by 120 square, leaving half of it: 7200.
  mask->DrawPieMask(0.5, 900, -30, -30, -TURN * 3 / 8, 4, false);
  EXPECT_NEAR(area(), 120 * 120 / 2, 3) << "from outside";
  mask->DrawPieMask(0.5, NAN, 60, 60, 0);
  EXPECT_EQ(area(), 0);
  mask->DrawCirCleMask(60, 60, 30);
  EXPECT_NEAR(area(), TURN / 2 * 30 * 30, 3);
  mask->DrawCirCleMask(60, 60, 30, {1, 0}, {0, 255});
  // Alpha falls evenly from 1 at the centre to 0 at the rim, which leaves a third of the disc,
  // like the volume of a cone.
  EXPECT_NEAR(area(), TURN / 2 * 30 * 30 / 3, 8) << "a cone";
}

TEST_F(Mask, OnlyAnEdgeThatHasMovedIsUploadedEvenWhileHidden) {
  const auto mask = red();
  const auto uploads = [&](double percentage) {
    platform::GpuTexture& texture = *mask->external_texture()->base();
    // Puts a blue patch over the texture behind the mask's back; if pixel (0, 0) is still blue
    // after a frame, nothing was uploaded.
    texture.upload(*kv_Make<platform::Bitmap>(2, 2, true, 0xFF0000FF));
    mask->DrawPieMask(percentage, 60, 60, 60, 0);
    picture();
    return texture.read()->pixel(0, 0) != 0xFF0000FF;
  };
  mask->setVisible(false);
  std::string seen;
  // 0.5008 is too small a step from 0.5, but 0.5016 counts, although it is no further from the
  // call before: small steps add up. The last step to 1.0 counts however small it is.
  for (const double percentage : {0.5, 0.5, 0.5008, 0.5016, 0.9999, 1.0, 1.0}) seen += uploads(percentage) ? '+' : '-';
  EXPECT_EQ(seen, "+--+++-");
}

TEST_F(Mask, TheShapeOutlivesALostContextAndANewPicture) {
  const auto mask = red();
  mask->DrawPieMask(0.5, 60, 60, 60, -TURN / 4);
  picture();
  engine->Context3DProxy()->ActiveContext3D()->lose();
  ASSERT_TRUE(turnsUntil([] { return !kv_Context3DManager::INST->IsRecoveringBuffer(); }));
  EXPECT_EQ(sectors(), "......######");

  mask->setImage("None");
  // Nothing is drawn until the new texture is there; then the same half shows without another
  // DrawPieMask.
  EXPECT_EQ(sectors(), "............");
  arrived(*mask);
  EXPECT_EQ(sectors(), "......######");
}

TEST_F(Mask, ADecodeThatComesTooLateIsDropped) {
  paint("slow.png", "b", 1500), paint("quick.png", "g");
  const auto mask = show<kv_TextureMask>("type='TEXTUREMASK' image='slow.png'");
  mask->setImage("quick.png");
  const auto gone = kv_ControlFactory::Create<kv_TextureMask>();
  gone->setImage("quick.png"), gone->dispose();
  int answers = 0;
  // These loads are asked for after those of the controls. Once both have answered, the slow
  // decode has had its chance to replace the quick image.
  for (const char* path : {"slow.png", "quick.png"})
    qd_FileHelper::Load_Image(path, [&](const kv_Ref<platform::Bitmap>&) { ++answers; });
  ASSERT_TRUE(turnsUntil([&] { return answers == 2 && mask->external_texture(); }));
  EXPECT_EQ(spotsNow(), "g");
  EXPECT_FALSE(gone->external_texture());
}

}  // namespace
