/*
 * Checks the plain calculations behind drawing: texture sizes and scales, projections, camera
 * matrices and clipping.
 */
#include "render/shader_helper.h"

#include <gtest/gtest.h>

namespace {

using namespace qd_ShaderHelper;

// BEST_QUALITY rounds up and BEST_FIT goes to the nearer power, with the middle going up: 95 gives
// 64, 96 gives 128. The normal way rounds 40 up to 64 but takes 700 down to 512.
TEST(ShaderHelper, TextureSidesArePowersOfTwo) {
  const struct {
    int size, bestQuality, bestFit, normal;
  } cases[] = {{0, 0, 0, 0},
               {3, 4, 4, 4},
               {5, 8, 4, 8},
               {6, 8, 8, 8},
               {40, 64, 32, 64},
               {95, 128, 64, 64},
               {96, 128, 128, 128},
               {700, 1024, 512, 512},
               {64, 64, 64, 64},
               {1500, 2048, 1024, 1024},
               {3000, 2048, 2048, 2048}};
  for (auto& c : cases) {
    EXPECT_EQ(ConvTextureSize(c.size, BEST_QUALITY), c.bestQuality) << c.size;
    EXPECT_EQ(ConvTextureSize(c.size, BEST_FIT), c.bestFit) << c.size;
    EXPECT_EQ(ConvTextureSize(c.size), c.normal) << c.size;
  }
  EXPECT_EQ(ConvTextureSize(700, 0x24, 1024), 1024);
  // A higher limit does not lift the bound of 2048.
  EXPECT_EQ(ConvTextureSize(4000, BEST_QUALITY, 4096), 2048);

  EXPECT_EQ(GetTextureScale(100, 60, 128, 64), (kv_Point{1, 1}));
  // Once one side has to shrink, both axes fill their texture: 2048 / 3000 and 128 / 100.
  EXPECT_EQ(GetTextureScale(3000, 100, 2048, 128), (kv_Point{2048.0 / 3000, 1.28}));
  EXPECT_EQ(GetTextureScale(100, 60, 128, 64, SCALE), (kv_Point{1.28, 64.0 / 60}));
  EXPECT_EQ(GetTextureScale(3000, 100, 2048, 128, NO_SCALE | SCALE), (kv_Point{1, 1}));
}

TEST(ShaderHelper, Projections) {
  EXPECT_EQ(Matrix3DOrthoLH(640, 1136, 0, 2000).transformVector({320, 568, 1000}), (kv_Vector3D{1, 1, 0.5}));
  const kv_Matrix3D offCenter = Matrix3DOrthoOffCenterLH(10, 30, 100, 20, 0, 10);
  EXPECT_EQ(offCenter.transformVector({10, 20, 0}), (kv_Vector3D{-1, 1, 0}));
  EXPECT_EQ(Matrix3DLookAtLH({0, 0, -1000}, {}, {0, 1, 0}), kv_Matrix3D::translation(0, 0, 1000));
  // Looking along negative x, the camera has z to its right, so (0, 2, 3) is seen at 3, 2 and a
  // depth of 10.
  const kv_Vector3D seen = Matrix3DLookAtLH({10, 0, 0}, {0, 0, 0}, {0, 1, 0}).transformVector({0, 2, 3});
  EXPECT_EQ(seen, (kv_Vector3D{3, 2, 10}));
}

TEST(ShaderHelper, ClippingStaysOnTheScreen) {
  const kv_Rectangle screen{0, 0, 640, 480};
  const kv_Matrix3D moved = kv_Matrix3D::translation(600, 10);
  EXPECT_EQ(ConvScissorRectangle({0, 0, 100, 50}, moved, screen), (kv_Rectangle{600, 10, 40, 50}));
  // 40 + 600 is the right edge itself, so nothing remains.
  EXPECT_EQ(ConvScissorRectangle({40, 0, 100, 50}, moved, screen), std::nullopt);
}

}  // namespace
