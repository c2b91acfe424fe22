/*
 * Checks that one object can keep the number material and its texture usable after the resource
 * factory is forcibly emptied. The test writes a small digit sheet and its material to the stage,
 * draws 1232 and compares the colours drawn.
 */
#include "model/shared_resource.h"

#include <gtest/gtest.h>

#include "base/pictures/bitmap_helper.h"
#include "engine/render_helper.h"
#include "platform/files.h"
#include "support/stages/resource_stage.h"

namespace {

TEST(SharedResource, OutlivesTheScene) {
  ResourceStage stage({{kv_ResourceType::TEXTURE, kv_KindOf<kv_Resource_CoreTexture, kv_Resource_Texture>()},
                       {kv_ResourceType::MATERIAL, kv_KindOf<kv_Resource_CoreMaterial, kv_Resource_Material>()}});
  kv_MaterialFile numbers;
  numbers.texture = "media/numbers.png";
  numbers.width = 32;
  numbers.height = 8;
  for (int digit = 0; digit < 4; ++digit) numbers.add(digit * 8, 0, 8, 8);
  const auto picture = kv_Make<platform::Bitmap>(32, 8, true, 0xFFFF0000);
  // Digit 2 has the cell at x = 16, the one green cell on a red sheet, so 1232 reads "rgrg".
  picture->fillRect({16, 0, 8, 8}, 0xFF00FF00);
  qd_BitmapHelper::SaveToFile(*picture, stage.path(numbers.texture));
  stage.write("media/ui/material/common_number.mat.xml", numbers.toXml());

  const auto shared = kv_Make<qd_SharedResource>();
  const auto number = [&] { return stage.drawn([&] { qd_RenderHelper::RenderNumber(*stage.renderer, 1232, 0, 0); }); };
  // The first draw comes before the load has finished, so it gives nothing.
  EXPECT_EQ(number(), "");
  ASSERT_TRUE(stage.loaded());
  kv_ResourceFactory::DestoryForce();
  EXPECT_EQ(number(), "rgrg");
  EXPECT_EQ(shared->UserShadow(), nullptr);  // there is no such file
  shared->dispose();
  EXPECT_EQ(number(), "");
}

}  // namespace
