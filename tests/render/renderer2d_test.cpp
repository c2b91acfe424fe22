/*
 * Records quads through the renderer, flushes them and compares the pixels or the number of runs.
 * A quad takes its matrix, colour, blend mode, scissor and program type when it is recorded, so
 * tests may change or restore these before Flush. The fixture's draw records one textured quad,
 * flush clears and shows what was recorded, and calls counts runs instead. Later tests add shapes,
 * a prepared batch and the loss of the context between two quads.
 */
#include "render/renderer2d.h"

#include <gtest/gtest.h>

#include "render/batch_renderer.h"
#include "render/camera.h"
#include "render/render_stacks.h"
#include "support/stages/offscreen.h"

namespace {

constexpr std::uint32_t BACKGROUND = 0xFF333333;
constexpr int WIDTH = 64, HEIGHT = 48;

class Renderer2D : public testing::Test {
 protected:
  // The stacks are static, so whatever an earlier test left there has to go first.
  Renderer2D() {
    kv_MatrixStack::Clear();
    kv_ColorStack::Clear();
    kv_BlendStack::Clear();
    renderer->Create(screen.proxy, kv_Make<kv_Camera>(kv_Vector3D{0, 0, -1000}, kv_Vector3D{}, kv_Vector3D{0, 1, 0}),
                     WIDTH, HEIGHT);
  }
  ~Renderer2D() override { renderer->dispose(); }

  // All texels alike, in bytes as the texture holds them.
  kv_Ref<kv_TextureProxy> texture(std::array<std::uint8_t, 4> texel, bool isPremultiplied, int side = 8) {
    // The record is built around a device texture without the manager, which lets a test choose
    // freely whether the same bytes count as premultiplied or straight.
    std::vector<std::uint8_t> bytes;
    for (int i = 0; i < side * side; ++i) bytes.insert(bytes.end(), texel.begin(), texel.end());
    auto device = kv_Make<platform::GpuTexture>(&screen.context(), side, side, platform::TextureFormat::Rgba8);
    device->upload(bytes);
    auto record = kv_Make<kv_TextureProxy>();
    record->Reset(device, isPremultiplied, side, side);
    return record;
  }
  kv_Ref<kv_TextureProxy> white() { return texture({255, 255, 255, 255}, true); }

  bool draw(const kv_Ref<kv_TextureProxy>& from, double x = 0, double y = 0) {
    // The empty colour leaves the current one in force, because a push combines the two. That is
    // why colours set by a test still reach the quad.
    const kv_Pushed pushed(kv_Matrix3D::translation(x, y), {});
    return renderer->RenderUV(from.get(), 0, 0, 1, 1);
  }
  kv_Ref<platform::Bitmap> flush() {
    // 0.2 of 255 is 51, or 0x33, the channels of BACKGROUND. Clearing now is early enough, since
    // recorded quads reach the screen in Flush.
    screen.context().clear(0.2, 0.2, 0.2);
    renderer->Flush();
    return screen.picture();
  }
  // The runs that the quads of this function are drawn in.
  template <class Draw>
  int calls(Draw quads) {
    // DrawingCall tells the runs of the last Flush, so quads left waiting from before would be
    // counted too.
    quads();
    renderer->Flush();
    return renderer->DrawingCall();
  }

  Offscreen screen{WIDTH, HEIGHT};
  kv_Context3DManager& registry = *screen.manager;
  kv_Ref<kv_Renderer2D> renderer = kv_Make<kv_Renderer2D>();
};

void expectColor(std::uint32_t actual, std::array<int, 4> rgba, const std::string& what) {
  const std::array<int, 4> channels{int(actual >> 16 & 255), int(actual >> 8 & 255), int(actual & 255),
                                    int(actual >> 24)};
  for (std::size_t i = 0; i < 4; ++i) EXPECT_NEAR(channels[i], rgba[i], 1) << what << " channel " << i;
}

// Take BASIC with the premultiplied texture: red is 1 after dividing by alpha, the matrix makes it
// 0.6 and alpha 0.25, and over a ground of 51 that gives 38 + 38 = 76. SIMPLE_ALPHA uses just the
// alpha factor, SIMPLEST ignores the matrix, and COLOR takes the offsets as its colour and ignores
// the texture, so both columns agree there.
TEST_F(Renderer2D, EachProgramColoursStraightAndPremultipliedTextures) {
  const struct {
    int program;
    std::array<int, 4> premultiplied, straight;
  } cases[] = {{kv_Shader2DType::BASIC, {76, 70, 54, 255}, {60, 54, 54, 255}},
               {kv_Shader2DType::EMBEDED_COLOR, {76, 70, 54, 255}, {60, 54, 54, 255}},
               {kv_Shader2DType::SIMPLE_ALPHA, {102, 70, 38, 255}, {70, 54, 38, 255}},
               {kv_Shader2DType::SIMPLEST, {153, 89, 25, 255}, {89, 57, 25, 255}},
               {kv_Shader2DType::COLOR, {38, 25, 57, 255}, {38, 25, 57, 255}}};
  const auto premultiplied = texture({128, 64, 0, 128}, true), straight = texture({128, 64, 0, 128}, false);
  // Sixteen factors in rows of four come first, then the offsets: red is halved and raised by 0.1,
  // blue raised by 0.25, alpha halved.
  kv_ColorStack::setCurrent(kv_ColorMatrix({0.5, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 0.5, 0.1, 0, 0.25, 0}));
  for (auto& c : cases) {
    registry.SetProgramType(c.program);
    draw(premultiplied);
    draw(straight, 20);
    registry.SetProgramBefore();
    const auto picture = flush();
    const std::string name = "program " + std::to_string(c.program);
    expectColor(picture->pixel(4, 4), c.premultiplied, name + " premultiplied");
    expectColor(picture->pixel(24, 4), c.straight, name + " straight");
    EXPECT_EQ(picture->pixel(12, 4), BACKGROUND);
  }
}

// Tints go another way than other colours. Both must give the same.
TEST_F(Renderer2D, TintsLookLikeTheirColourMatrix) {
  for (const bool isPremultiplied : {false, true})
    for (const int blend : {1, 2, 3, 4, 5, 7, 8}) {
      const auto from = texture({100, 60, 20, 160}, isPremultiplied);
      const kv_PushedBlend pushed(blend);
      kv_ColorMatrix color = kv_ColorMatrix::tint(0.75, 0.5, 1, 0.6);
      kv_ColorStack::setCurrent(color);
      draw(from);
      // An offset this small cannot change a pixel, but the colour is no longer a pure tint and
      // has to go the way of the full matrix.
      color.setOR(1e-9);
      kv_ColorStack::setCurrent(color);
      draw(from, 20);
      const auto picture = flush();
      const std::uint32_t expected = picture->pixel(24, 4);
      expectColor(picture->pixel(4, 4),
                  {int(expected >> 16 & 255), int(expected >> 8 & 255), int(expected & 255), int(expected >> 24)},
                  "blend mode " + std::to_string(blend));
    }
}

// More textures and colours than one call of the graphics processor can see, now covering and now glowing.
TEST_F(Renderer2D, EachQuadHasItsOwnTextureAndColour) {
  constexpr int TEXTURES = 11, QUADS = 100;
  std::vector<kv_Ref<kv_TextureProxy>> textures;
  for (int i = 0; i < TEXTURES; ++i) textures.push_back(texture({0, std::uint8_t(i * 20), 0, 255}, true, 2));
  for (int i = 0; i < QUADS; ++i) {
    const kv_PushedBlend blend(i % 3 ? kv_BlendMode::Normal : kv_BlendMode::AlphaAdditive);
    kv_ColorStack::setCurrent(
        i % 2 ? kv_ColorMatrix({0, i / 100.0, 0, 0, 0, 0, 0, 0, 0, 1, 0, 0, 0, 0, 0, 0.5, 0, 0, 0, 0})
              : kv_ColorMatrix::tint(1, 0.5, 1, 1));
    draw(textures[std::size_t(i % TEXTURES)], i % 20 * 3, i / 20 * 3);
  }
  kv_ColorStack::Clear();
  const auto picture = flush();
  for (int i = 0; i < QUADS; ++i) {
    // The ground is what remains of 51: all of it when glowing, half under an odd quad with alpha
    // 0.5, nothing under an opaque even one. Quad 7 has green 140 on a ground of 26, so red is 26
    // + 140 * 7 / 200 = 30 and blue is 26 + 70 = 96.
    const int green = i % TEXTURES * 20, ground = i % 3 ? i % 2 ? 26 : 0 : 51;
    const std::array<int, 4> expected = i % 2 ? std::array{ground + green * i / 200, ground, ground + green / 2, 255}
                                              : std::array{ground, ground + green / 2, ground, 255};
    expectColor(picture->pixel(i % 20 * 3, i / 20 * 3), expected, "quad " + std::to_string(i));
  }
}

TEST_F(Renderer2D, QuadsLieWhereTheirMatrixPutsThem) {
  const auto from = white();
  kv_MatrixStack::Push();
  // What is prepended last acts first: scale, then rotation, then translation. Half the height of
  // an 8 by 8 texture gives 8 by 4, scaled to 16 by 4. Turned, it reaches 4 to the left of 30 and
  // 16 down from 10.
  kv_MatrixStack::Current().prependTranslation(30, 10);
  kv_MatrixStack::Current().prependRotation(90, qd_Vector3DHelper::Z_AXIS);  // x now points down, y to the left
  kv_MatrixStack::Current().prependScale(2, 1);
  EXPECT_TRUE(renderer->RenderUV(from.get(), 0, 0, 1, 0.5));
  kv_MatrixStack::Pop();
  const auto picture = flush();
  for (int y = 0; y < HEIGHT; ++y)
    for (int x = 0; x < WIDTH; ++x) {
      const bool isInside = x >= 26 && x < 30 && y >= 10 && y < 26;
      ASSERT_EQ(picture->pixel(x, y), isInside ? 0xFFFFFFFF : BACKGROUND) << x << ", " << y;
    }
}

TEST_F(Renderer2D, RunsEndWhereTheStateChanges) {
  const auto a = white(), b = white();
  const auto tinted = [&](const kv_ColorMatrix& color) {
    const kv_Pushed pushed({}, color);
    return renderer->RenderUV(a.get(), 0, 0, 1, 1);
  };
  kv_ColorMatrix gray;
  gray.setGrayScale(0.3);
  const kv_ColorMatrix red = kv_ColorMatrix::tint(1, 0, 0, 1);
  const kv_Rectangle left{0, 0, 20, 20}, sameLeft = left, right{20, 0, 20, 20};

  EXPECT_EQ(calls([&] { draw(a), draw(a, 9), draw(a, 18); }), 1);
  // Quads keep their order, so a texture that returns after another one starts a new run.
  EXPECT_EQ(calls([&] { draw(a), draw(b), draw(a); }), 3);
  EXPECT_EQ(calls([&] { tinted({}), tinted(red), tinted(red), tinted({}); }), 3);
  EXPECT_EQ(calls([&] { tinted(gray), tinted(gray), tinted(red), tinted(gray); }), 3);
  EXPECT_EQ(calls([&] {
              draw(a);
              const kv_PushedBlend additive(kv_BlendMode::Additive);
              draw(a);
            }),
            2);
  EXPECT_EQ(calls([&] {
              renderer->setScissorRectangle(&left), draw(a);
              renderer->setScissorRectangle(nullptr);
              // Scissors are compared by value, not by address, and the reset in between had no
              // quad. So this quad joins the run before it, and the three runs are left, right and
              // none.
              renderer->setScissorRectangle(&sameLeft), draw(a);
              renderer->setScissorRectangle(&right), draw(a);
              renderer->setScissorRectangle(nullptr), draw(a);
            }),
            3);
  EXPECT_EQ(calls([&] {
              draw(a);
              registry.SetContext3DVar(kv_Context3DVars::repeat_repeat), draw(a);
              registry.SetContext3DVar(kv_Context3DVars::repeat_clamp);
            }),
            2);
  // With these two programs the colour does not end a run. SIMPLEST ignores it, and EMBEDED_COLOR
  // still applies it to each quad, as the colour test above shows.
  for (const int program : {kv_Shader2DType::SIMPLEST, kv_Shader2DType::EMBEDED_COLOR}) {
    registry.SetProgramType(program);
    EXPECT_EQ(calls([&] { tinted({}), tinted(red); }), 1) << program;
    registry.SetProgramBefore();
  }
  EXPECT_EQ(calls([] {}), 0);
}

// Refused quads return false. A fully transparent one returns true although it is not recorded, as
// there was nothing wrong with it; with culling off it counts.
TEST_F(Renderer2D, RefusedAndCulledQuadsLeaveNoTrace) {
  const auto from = white();
  EXPECT_TRUE(draw(from));
  EXPECT_FALSE(renderer->RenderUV(nullptr, 0, 0, 1, 1));
  EXPECT_FALSE(renderer->RenderUV(kv_Make<kv_TextureProxy>().get(), 0, 0, 1, 1));
  // The four numbers are two corners, so 0.5 to 0.5 is a strip without width.
  EXPECT_FALSE(renderer->RenderUV(from.get(), 0.5, 0, 0.5, 1));
  EXPECT_FALSE(renderer->RenderTiling(from.get(), 0, 5));
  kv_ColorStack::setCurrent(kv_ColorMatrix::tint(1, 1, 1, 0));
  EXPECT_TRUE(draw(from, 20));
  EXPECT_EQ(renderer->RenderCount(), 1);
  renderer->setAlphaCulling(false);
  EXPECT_TRUE(draw(from, 20));
  EXPECT_EQ(renderer->RenderCount(), 2);
  EXPECT_TRUE(renderer->Flush());
  EXPECT_EQ(renderer->RenderCount(), 0);
  EXPECT_FALSE(renderer->Flush());
}

TEST_F(Renderer2D, MoreQuadsThanABlockHoldsAreAllDrawn) {
  const auto from = white(), last = texture({255, 0, 0, 255}, true);
  // Ten more than two blocks hold, so a third block is needed. Odd quads go to x = 8, where pixel
  // 12 is read.
  for (int i = 0; i < 2 * kv_QuadStream::BLOCK_QUADS + 10; ++i) draw(from, i % 2 * 8);
  EXPECT_EQ(renderer->RenderCount(), 2 * kv_QuadStream::BLOCK_QUADS + 10);
  draw(last, 40);
  const auto picture = flush();
  EXPECT_EQ(picture->pixel(12, 4), 0xFFFFFFFF);
  EXPECT_EQ(picture->pixel(44, 4), 0xFFFF0000);
}

TEST_F(Renderer2D, ScissorsTilesAndShapes) {
  // The part left of the screen is cut off and 4.4 ends at row 4, so columns 0 to 9 and rows 0 to
  // 3 are filled.
  const kv_Rectangle half{-10, 0, 20, 4.4};
  renderer->setScissorRectangle(&half);
  renderer->FillRect(0, 0, WIDTH, HEIGHT, 0xFFFF0000);
  renderer->setScissorRectangle(nullptr);
  renderer->FillRect(10, 10, 0, 5, 0xFFFFFFFF);
  renderer->FillRect(WIDTH, 0, 5, 5, 0xFFFFFFFF);
  kv_ColorStack::setCurrent(kv_ColorMatrix::tint(1, 1, 1, 0.5));
  // Half alpha under a half tint is a quarter: 51 * 0.75 + 255 * 0.25 = 102.
  renderer->FillRect(20, 20, 3, 5, 0x80FFFFFF);
  kv_ColorStack::Clear();
  kv_MatrixStack::Push(kv_Matrix3D::translation(50, 30));
  renderer->RenderCircle(10, 0xFF00FF00);
  kv_MatrixStack::Pop();
  const auto picture = flush();
  EXPECT_EQ(picture->pixel(9, 3), 0xFFFF0000);
  EXPECT_EQ(picture->pixel(10, 3), BACKGROUND);
  EXPECT_EQ(picture->pixel(9, 4), BACKGROUND);
  expectColor(picture->pixel(21, 22), {102, 102, 102, 255}, "a quarter of white");
  EXPECT_EQ(picture->pixel(50, 30), 0xFF00FF00);
  EXPECT_EQ(picture->pixel(58, 30), 0xFF00FF00);
  // This point is about 11.3 from the centre, outside the radius of 10 but inside the square
  // around it.
  EXPECT_EQ(picture->pixel(58, 38), BACKGROUND);
}

TEST_F(Renderer2D, ABatchIsDrawnAtTwoPlaces) {
  const auto a = white(), b = texture({0, 0, 255, 255}, true);
  const auto batch = kv_Make<kv_BatchRenderer>(screen.proxy, 2);
  EXPECT_TRUE(batch->IsEmpty());
  EXPECT_TRUE(batch->RenderUV(a.get(), 0, 0, 1, 1));
  EXPECT_TRUE(batch->RenderUV(b.get(), 0, 0, 0.5, 0.5));
  // The texture changes back, which needs another buffer, and the batch was made for two.
  EXPECT_FALSE(batch->RenderUV(a.get(), 0, 0, 1, 1)) << "a third buffer";
  EXPECT_TRUE(batch->Flush());
  batch->Finalize();
  EXPECT_FALSE(batch->Flush());
  EXPECT_THROW(batch->FillRectEx(0, 0, 1, 1), std::logic_error);

  draw(b, 30);
  for (const double x : {0, 20}) {
    const kv_Pushed pushed(kv_Matrix3D::translation(x, 10), {});
    renderer->RenderSegment(batch.get());
  }
  draw(b, 40);
  const auto picture = flush();
  // One run for the quad before, two for the batch at each of its two places, and one for the quad
  // after.
  EXPECT_EQ(renderer->DrawingCall(), 6);
  for (const int x : {0, 20}) {
    EXPECT_EQ(picture->pixel(x + 2, 12), 0xFF0000FF);
    EXPECT_EQ(picture->pixel(x + 6, 12), 0xFFFFFFFF);
  }
  EXPECT_EQ(picture->pixel(32, 2), 0xFF0000FF);
  EXPECT_EQ(picture->pixel(42, 2), 0xFF0000FF);
  batch->dispose();
}

// What was mapped goes with the context, and drawables know nothing of it.
TEST_F(Renderer2D, DrawsOnThroughALossInTheMiddleOfAFrame) {
  for (int loss = 0; loss < 2; ++loss) {
    renderer->FillRect(0, 0, 10, 10, 0xFFFF0000);
    screen.context().lose();
    for (int i = 0; i < 10; ++i) {
      renderer->FillRect(0, 0, 10, 10, 0xFFFF0000);
      // Drawing may go on unaware for the first five quads, but from the sixth the proxy must no
      // longer call itself valid.
      EXPECT_EQ(i >= 5 && screen.proxy->isValid(), false);
    }
    EXPECT_FALSE(renderer->Flush());
    EXPECT_TRUE(turnsUntil([this] { return !registry.IsRecoveringBuffer(); }));
    renderer->FillRect(0, 0, 10, 10, 0xFF00FF00);
    EXPECT_EQ(flush()->pixel(5, 5), 0xFF00FF00);
  }
}

}  // namespace
