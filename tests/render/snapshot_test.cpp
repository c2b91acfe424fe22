/*
 * Draws objects into pictures and textures through the snapshot factory, and places pictures on
 * texture pages and the back buffer. A request waits in the factory until Process runs and the
 * ready condition allows it; then the object renders itself with its position moved by the bounds.
 * Tests read the pixels back to see what landed where.
 */
#include <gtest/gtest.h>

#include "render/camera.h"
#include "render/render_stacks.h"
#include "render/renderer2d.h"
#include "render/snapshot_factory.h"
#include "render/texture_helper.h"
#include "support/stages/offscreen.h"

using platform::Bitmap;

namespace {

constexpr std::uint32_t RED = 0xFFFF0000, HALF_GREEN = 0x8000FF00, BLUE = 0xFF0000FF;

// Draws its texture at (100, 50).
struct Figure : kv_IBase, kv_IRenderable {
  explicit Figure(kv_Ref<kv_TextureProxy> texture) : texture(std::move(texture)) {}
  void Render(kv_IRenderer& renderer, const kv_IRenderableArgs*) override {
    const kv_Pushed pushed;
    kv_MatrixStack::Current().prependTranslation(100, 50);
    renderer.RenderUV(texture.get(), 0, 0, 1, 1);
  }
  kv_Ref<kv_TextureProxy> texture;
};

struct Snapshot : testing::Test {
  Snapshot() {
    const auto camera = kv_Make<kv_Camera>(kv_Vector3D{0, 0, -1000}, kv_Vector3D{}, kv_Vector3D{0, 1, 0});
    renderer->Create(screen.proxy, camera, 64, 48);
    factory = kv_Make<kv_SnapshotFactory>(screen.proxy, *renderer);
  }
  ~Snapshot() override {
    // The factory was given the renderer, so it goes first.
    factory->dispose();
    renderer->dispose();
  }
  kv_Ref<kv_TextureProxy> texture(std::uint32_t argb, int side = 16) {
    return screen.manager->CreateFromExistBitmapData(kv_Make<Bitmap>(side, side, true, argb));
  }

  Offscreen screen{64, 48};
  kv_Ref<kv_Renderer2D> renderer = kv_Make<kv_Renderer2D>();
  kv_Ref<kv_SnapshotFactory> factory;
};

// The figure lies outside the 64 by 48 back buffer, and the bounds bring it in: 100 - 96 = 4 and
// 50 - 44 = 6, so it covers (4, 6) to (19, 21). The callback must clone the bitmap, which is
// disposed of once the call is over.
TEST_F(Snapshot, ShowsWhatIsDrawnInsideTheBounds) {
  kv_Ref<Bitmap> seen, kept;
  const auto figure = kv_Make<Figure>(texture(HALF_GREEN));
  const auto keep = [&](Bitmap& drawn) { seen = drawn.clone(), kept = &drawn; };
  ASSERT_TRUE(factory->TrySnapShot(figure, nullptr, {96, 44, 80, 32}, keep));
  bool isReady = false;
  factory->setReady([&] { return isReady; });
  factory->Process(BLUE);
  EXPECT_FALSE(seen);
  isReady = true;
  factory->Process(BLUE);
  ASSERT_TRUE(seen);
  EXPECT_TRUE(kept->IsGone());
  EXPECT_EQ(seen->width(), 80);
  EXPECT_EQ(seen->pixel(3, 6), 0u);
  EXPECT_EQ(seen->pixel(4, 5), 0u);
  EXPECT_EQ(seen->pixel(4, 6), HALF_GREEN);
  EXPECT_EQ(seen->pixel(19, 21), HALF_GREEN);
  EXPECT_EQ(seen->pixel(70, 6), 0u);  // beyond the back buffer
  EXPECT_EQ(screen.picture()->pixel(10, 10), BLUE);
}

TEST_F(Snapshot, TexturesOfThemComeBackWithoutHoldingUpTheRecovery) {
  int restored = 0;
  const kv_TextureFromSnapshot::Scene scene{kv_Make<Figure>(texture(RED)), nullptr, {100, 50, 16, 16}, nullptr};
  const auto portrait = screen.manager->CreateSnapshot(scene, {}, {[&](int) { ++restored; }, nullptr});
  EXPECT_FALSE(portrait->valid());
  factory->Process(BLUE);
  ASSERT_TRUE(portrait->valid());
  ASSERT_TRUE(screen.loseContext());
  // The context is back while the portrait is still missing: recovery does not wait for it,
  // because it takes another Process to draw the figure again.
  EXPECT_FALSE(portrait->valid());
  factory->Process(BLUE);
  ASSERT_TRUE(portrait->valid());
  EXPECT_EQ(portrait->base()->read()->pixel(8, 8), RED);
  EXPECT_EQ(restored, 2);
}

TEST_F(Snapshot, OneThatFoundNoPlaceAsksAgain) {
  const auto figure = kv_Make<Figure>(texture(RED));
  for (std::size_t i = 0; i < kv_SnapshotFactory::MOST_WAITING; ++i)
    EXPECT_TRUE(factory->TrySnapShot(figure, nullptr, {0, 0, 4, 4}, nullptr));
  EXPECT_FALSE(factory->TrySnapShot(figure, nullptr, {0, 0, 4, 4}, nullptr));
  // The queue is full, so this request finds no place. The long Process empties the queue but the
  // portrait stays invalid until it has asked again on a later turn.
  const auto portrait = screen.manager->CreateSnapshot({figure, nullptr, {100, 50, 16, 16}, nullptr});
  factory->Process(BLUE, 1000);
  EXPECT_FALSE(portrait->valid());
  EXPECT_TRUE(turnsUntil([&] { return factory->Process(BLUE), portrait->valid(); }));
}

TEST_F(Snapshot, PagesTakePicturesAndLoseThem) {
  const auto page = screen.manager->CreateTextureEmpty(40, 20, false);
  EXPECT_TRUE(qd_TextureHelper::Alloc(page.get(), 4, 2, texture(RED).get()));
  EXPECT_TRUE(qd_TextureHelper::Alloc(page.get(), 12, 2, texture(HALF_GREEN, 8).get()));
  const auto before = page->base()->read();
  EXPECT_EQ(before->pixel(3, 2), 0u);
  EXPECT_EQ(before->pixel(4, 2), RED);
  EXPECT_EQ(before->pixel(4, 18), 0u);
  // Row 2, column 12 of a page 40 wide, with four bytes to a texel. Red was there before, and
  // blending would have left an alpha of 255; premultiplied green would be about half.
  EXPECT_EQ(before->bytes()[(2 * 40 + 12) * 4 + 1], 0xFF);  // straight colours, replaced and not blended
  EXPECT_EQ(before->bytes()[(2 * 40 + 12) * 4 + 3], 0x88);

  // Clears columns 0 to 7 and rows 0 to 9, and the neighbours on both edges keep their red.
  EXPECT_TRUE(qd_TextureHelper::Free(page.get(), 0, 0, 8, 10));
  const auto after = page->base()->read();
  EXPECT_EQ(after->pixel(7, 9), 0u);
  EXPECT_EQ(after->pixel(8, 9), RED);
  EXPECT_EQ(after->pixel(7, 10), RED);

  const auto empty = kv_Make<kv_TextureProxy>();
  EXPECT_FALSE(qd_TextureHelper::Alloc(page.get(), 0, 0, empty.get()));
  EXPECT_FALSE(qd_TextureHelper::Alloc(nullptr, 0, 0, page.get()));
}

TEST_F(Snapshot, TheBackBufferTakesTheSameQuads) {
  screen.context().clear(0, 0, 1);
  const kv_Pushed pushed;
  // This fixture does not clear the stacks, so the matrix is reset here inside the push.
  kv_MatrixStack::Current().identity();
  EXPECT_TRUE(qd_TextureHelper::DbgRender(64, 48, texture(RED).get(), kv_BlendMode::ONE_and_ZERO));
  EXPECT_TRUE(qd_TextureHelper::FillRect(64, 48, 0, 0, 8, 4, RED, kv_BlendMode::ONE_and_ZERO));
  // A rectangle that starts at the right edge of the target is refused.
  EXPECT_FALSE(qd_TextureHelper::FillRect(64, 48, 64, 0, 8, 4, RED, kv_BlendMode::ONE_and_ZERO));
  const auto picture = screen.picture();
  EXPECT_EQ(picture->pixel(7, 3), 0u);
  EXPECT_EQ(picture->pixel(7, 4), RED);
  EXPECT_EQ(picture->pixel(16, 4), BLUE);
}

}  // namespace
