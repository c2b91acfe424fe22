/*
 * Draws small pictures with a real GL context in offscreen windows and compares single pixels with
 * the expected colours. Pen draws textured quads, flag() gives a picture whose halves show at once
 * if a target is upside down, and scene() takes it through the back buffer, a render target and a
 * scissor. The same scene is drawn again after each loss of the context, which must change
 * nothing. Other tests read the window itself to check where the back buffer ends up.
 */
#include "platform/gpu/gpu.h"

#include <GLES3/gl3.h>
#include <SDL2/SDL.h>
#include <gtest/gtest.h>

#include <array>

#include "support/stages/offscreen.h"

using namespace platform;

namespace {

constexpr int WIDTH = 64, HEIGHT = 32;

// With vc[0] as 2 / width and 2 / height, x 32 of 64 becomes 0, the middle. y is not flipped: the
// top row goes to -1, where GL has its first row, and reading back relies on that.
const char* const VERTEX_TEXT = R"(#version 300 es
layout(location=0) in highp vec2 place; layout(location=1) in highp vec2 uv; layout(location=2) in highp vec4 tint;
uniform highp vec4 vc[1]; out highp vec2 v0; flat out highp vec4 v1;
void main(){ gl_Position = vec4(place.x * vc[0].x - 1.0, place.y * vc[0].y - 1.0, 0, 1); v0 = uv; v1 = tint; })";
const char* const FRAGMENT_TEXT = R"(#version 300 es
precision highp float;
uniform sampler2D s0; uniform vec4 fc[1]; in vec2 v0; flat in vec4 v1; out vec4 oc;
void main(){ oc = texture(s0, v0) * v1 * fc[0]; })";

struct Vertex {
  float x, y, u, v;
  std::array<std::uint8_t, 4> tint;
};

// Draws textured quads with the top-left corner as the origin.
struct Pen {
  explicit Pen(GpuContext& context)
      : context(context),
        program(kv_Make<GpuProgram>(&context, VERTEX_TEXT, FRAGMENT_TEXT)),
        vertices(kv_Make<GpuVertexBuffer>(&context, 4, int(sizeof(Vertex)), layout)),
        indices(kv_Make<GpuIndexBuffer>(&context, 6)) {
    // The corners run from the top left by way of the top right, so the two triangles share the
    // diagonal from 0 to 2. The indices fit every quad and are uploaded just once.
    constexpr std::uint16_t quad[] = {0, 1, 2, 0, 2, 3};
    indices->upload(std::as_bytes(std::span(quad)));
  }
  void draw(GpuTexture& texture, const Area& at, int targetWidth, int targetHeight, const Sampler& sampler = {},
            float repeats = 1) {
    // The far edges get repeats as their texture coordinate, so 2 runs through the picture twice
    // in each direction.
    const float l = float(at.x), t = float(at.y), r = l + float(at.width), b = t + float(at.height);
    const std::array<std::uint8_t, 4> white{255, 255, 255, 255};
    const Vertex quad[] = {
        {l, t, 0, 0, white}, {r, t, repeats, 0, white}, {r, b, repeats, repeats, white}, {l, b, 0, repeats, white}};
    // Needs a live context, as map() gives null once it is lost. All four vertices are written
    // anew for each quad.
    std::copy_n(quad, 4, static_cast<Vertex*>(vertices->map()));
    vertices->unmap();
    context.setProgram(program.get());
    context.setVertexConstants(std::array{2 / float(targetWidth), 2 / float(targetHeight), 0.f, 0.f});
    context.setFragmentConstants(std::array{1.f, 1.f, 1.f, 1.f});
    context.setTexture(&texture, sampler);
    context.drawTriangles(*vertices, *indices, 0, 2);
  }
  // Location, number of components and byte offset, matching Vertex: place at 0, uv at 8, tint at
  // 16, 20 bytes in all. Change the two together.
  static constexpr VertexAttribute layout[] = {{0, 2, 0}, {1, 2, 8}, {2, 4, 16, VertexAttribute::ColorBytes}};
  GpuContext& context;
  kv_Ref<GpuProgram> program;
  kv_Ref<GpuVertexBuffer> vertices;
  kv_Ref<GpuIndexBuffer> indices;
};

kv_Ref<GpuTexture> textureOf(GpuContext& context, const Bitmap& bitmap, TextureFormat format = TextureFormat::Rgba8) {
  auto texture = kv_Make<GpuTexture>(&context, bitmap.width(), bitmap.height(), format);
  texture->upload(bitmap);
  return texture;
}

// Red above, green below.
kv_Ref<Bitmap> flag() {
  auto bitmap = kv_Make<Bitmap>(2, 2, true, 0xFFFF0000);
  bitmap->fillRect({0, 1, 2, 1}, 0xFF00FF00);
  return bitmap;
}

kv_Ref<Bitmap> backBuffer(GpuContext& context) {
  auto bitmap = kv_Make<Bitmap>(context.backBufferWidth(), context.backBufferHeight());
  context.readBackBuffer(*bitmap);
  return bitmap;
}

// The flag directly, through a render target, and cut by a scissor.
kv_Ref<Bitmap> scene(GpuContext& context) {
  Pen pen(context);
  const Sampler nearest{.linear = false};
  const auto picture = textureOf(context, *flag());
  // Four bits a channel are enough here: the scene's colours are 0 or full in each channel and
  // come back exactly.
  const auto page = kv_Make<GpuTexture>(&context, 16, 8, TextureFormat::Rgba4);
  context.renderTo(*page);
  // The clear must ignore this one-pixel scissor, as blue is expected all over the page, for
  // example at 28, 0 in the back buffer.
  context.setScissor({0, 0, 1, 1});
  context.clear(0, 0, 1, 1);
  context.setNoScissor();
  // Fills the top left quarter of the page, two rows red and two green, so the page tells left
  // from right as well as top from bottom.
  pen.draw(*picture, {0, 0, 8, 4}, 16, 8, nearest);
  context.renderToBackBuffer();
  context.clear(1, 1, 1, 1);
  pen.draw(*picture, {4, 2, 8, 8}, WIDTH, HEIGHT, nearest);
  pen.draw(*page, {20, 0, 16, 8}, WIDTH, HEIGHT, nearest);
  // Reaches past the right edge of the target, to 140 of 64. Of the quad it leaves columns 40 to
  // 49 and rows 4 to 7, all in the red half.
  context.setScissor({40, 4, 100, 4});
  pen.draw(*picture, {38, 0, 12, 16}, WIDTH, HEIGHT, nearest);
  context.setNoScissor();
  return backBuffer(context);
}

void expectScene(const Bitmap& picture) {
  const std::uint32_t white = 0xFFFFFFFF, red = 0xFFFF0000, green = 0xFF00FF00, blue = 0xFF0000FF;
  // The points lie on both sides of the edges, so a shift by one pixel fails. The first flag
  // covers columns 4 to 11, red in rows 2 to 5 and green in 6 to 9.
  const struct {
    int x, y;
    std::uint32_t color;
  } expected[] = {{0, 0, white},  {4, 2, red},    {11, 5, red},   {4, 6, green}, {11, 9, green}, {12, 9, white},
                  {20, 0, red},   {20, 3, green}, {28, 0, blue},  {20, 4, blue}, {35, 7, blue},  {35, 8, white},
                  {40, 3, white}, {40, 4, red},   {39, 4, white}, {49, 7, red},  {49, 8, white}, {63, 31, white}};
  for (const auto& [x, y, color] : expected) EXPECT_EQ(picture.pixel(x, y), color) << x << ", " << y;
}

TEST(Gpu, EveryTargetHasItsFirstRowAtTheTop) {
  const auto window = offscreenWindow(WIDTH, HEIGHT);
  const auto context = kv_Make<GpuContext>(window);
  context->configureBackBuffer(WIDTH, HEIGHT, 0);
  expectScene(*scene(*context));
  context->present();
  // The same context changes to four samples after a present. One pixel from each half is enough
  // to show that resolving them keeps the picture upright.
  context->configureBackBuffer(WIDTH, HEIGHT, 4);
  const auto smooth = scene(*context);
  EXPECT_EQ(smooth->pixel(4, 2), 0xFFFF0000u);
  EXPECT_EQ(smooth->pixel(4, 9), 0xFF00FF00u);
}

// The window's framebuffer, which stays bound after a flip.
std::uint32_t shownPixel(const Window& window, int x, int y) {
  std::array<std::uint8_t, 4> rgba{};
  // GL counts rows from the bottom: in a window 32 high, y 8 is row 23. Alpha is left out of the
  // result.
  glReadPixels(x, window.height() - 1 - y, 1, 1, GL_RGBA, GL_UNSIGNED_BYTE, rgba.data());
  return std::uint32_t(rgba[0] << 16 | rgba[1] << 8 | rgba[2]);
}

TEST(Gpu, ShowsTheBackBufferUprightAtItsPlaceInTheWindow) {
  const auto window = offscreenWindow(WIDTH, HEIGHT);
  const auto layer = kv_Make<GpuLayer>(window);
  layer->moveTo(16, 8);
  layer->requestContext([] {});
  // The context arrives in a later turn of the loop, so there is nothing to draw with before this.
  ASSERT_TRUE(turnsUntil([&] { return bool(layer->context()); }));
  for (const int antiAlias : {0, 4}) {
    GpuContext& context = *layer->context();
    context.configureBackBuffer(32, 16, antiAlias);
    Pen pen(context);
    const auto picture = textureOf(context, *flag());
    for (int frame = 0; frame < 2; ++frame) {  // the second one finds everything as the first left it
      // The alpha of 0 must not matter in the window, where this blue is expected in full.
      context.clear(0, 0, 1, 0);
      pen.draw(*picture, {0, 0, 16, 16}, 32, 16, {.linear = false});
      context.flip();
      EXPECT_EQ(shownPixel(*window, 16, 8), 0xFF0000u);
      EXPECT_EQ(shownPixel(*window, 31, 23), 0x00FF00u);
      EXPECT_EQ(shownPixel(*window, 47, 8), 0x0000FFu);
      // One pixel beyond each side of the layer, which covers columns 16 to 47 and rows 8 to 23.
      for (const auto& [x, y] : {std::pair(15, 8), {16, 7}, {48, 8}, {16, 24}})
        EXPECT_EQ(shownPixel(*window, x, y), 0u);
    }
  }
  layer->dispose();
}

TEST(Gpu, APictureKeepsItsShapeInAResizedWindow) {
  const Offscreen gpu(WIDTH, HEIGHT);
  SDL_SetWindowSize(static_cast<SDL_Window*>(gpu.window->handle()), WIDTH, HEIGHT / 2);
  gpu.context().clear(0, 0, 1, 0);
  gpu.context().flip();
  // The 64 by 32 picture has to halve to fit the height of 16, which makes it 32 wide and puts it
  // in columns 16 to 47, with black on both sides.
  for (const int inside : {WIDTH / 4, WIDTH * 3 / 4 - 1}) EXPECT_EQ(shownPixel(*gpu.window, inside, 8), 0x0000FFu);
  for (const int beside : {WIDTH / 4 - 1, WIDTH * 3 / 4}) EXPECT_EQ(shownPixel(*gpu.window, beside, 8), 0u);
}

TEST(Gpu, LostContextComesBackInALaterTurnAndDrawsTheSame) {
  const auto window = offscreenWindow(WIDTH, HEIGHT);
  const auto layer = kv_Make<GpuLayer>(window);
  int created = 0;
  layer->requestContext([&] { ++created; });
  EXPECT_EQ(created, 0);
  ASSERT_TRUE(turnsUntil([&] { return created == 1; }));

  for (int losses = 1; losses <= 3; ++losses) {
    // Holding the reference keeps the lost context alive, so that the calls below can still be
    // made on it.
    const kv_Ref<GpuContext> context = layer->context();
    context->configureBackBuffer(WIDTH, HEIGHT, 0);
    expectScene(*scene(*context));
    Pen pen(*context);
    const auto texture = textureOf(*context, *flag());
    // Mapped before the loss and written after it: the memory has to stay valid until unmap().
    auto* mapped = static_cast<char*>(pen.vertices->map());
    const auto fence = kv_Make<GpuFence>(context.get());
    fence->set();

    context->lose();
    // The loss itself creates nothing. The count starts at 1 and grows by one per loss, but only
    // in a later turn.
    EXPECT_EQ(created, losses);
    EXPECT_TRUE(context->isDisposed());
    EXPECT_FALSE(texture->isLive());
    std::fill_n(mapped, 4 * sizeof(Vertex), 'x');  // a frame was being recorded
    pen.vertices->unmap();
    // On a lost context, drawing and presenting must do nothing, and waiting for the fence must
    // return instead of hanging.
    context->drawTriangles(*pen.vertices, *pen.indices, 0, 2);
    context->present();
    fence->wait();
    EXPECT_FALSE(texture->read());
    EXPECT_EQ(pen.vertices->map(), nullptr);

    ASSERT_TRUE(turnsUntil([&] { return created == losses + 1; }));
    // The replacement is a new object, so buffers, textures and programs have to be made again for
    // it, as each round does.
    EXPECT_FALSE(layer->context() == context);
  }
  layer->dispose();
}

TEST(Gpu, TexturesTakeEveryFormat) {
  const auto window = offscreenWindow(WIDTH, HEIGHT);
  const auto context = kv_Make<GpuContext>(window);
  context->configureBackBuffer(WIDTH, HEIGHT, 0);
  const auto gray = kv_Make<Bitmap>(4, 4, true, 0x80FF8811);
  EXPECT_EQ(textureOf(*context, *gray)->read()->pixel(3, 3), gray->pixel(3, 3));
  // Byte 3 is alpha. In four bits 0x80 becomes 128 * 15 / 255 = 7.5, rounded to 8, and widens
  // again to 8 * 17 = 0x88.
  EXPECT_EQ(textureOf(*context, *gray, TextureFormat::Rgba4)->read()->bytes()[3], 0x88);

  // A picture that is smaller than its texture: the rest is blank, also where something stood before.
  const auto texture = textureOf(*context, *gray);
  texture->upload(*kv_Make<Bitmap>(2, 2, true, 0xFF123456));
  EXPECT_EQ(texture->read()->pixel(1, 1), 0xFF123456u);
  EXPECT_EQ(texture->read()->pixel(2, 1), 0u);

  // An ETC2 block of one colour: base (0x88, 0x44, 0xCC) in differential mode, all indices the smallest step.
  const std::uint8_t block[] = {0x88, 0x40, 0xC8, 0x02, 0, 0, 0, 0};
  const auto compressed = kv_Make<GpuTexture>(context.get(), 4, 4, TextureFormat::Compressed);
  compressed->upload(block);
  Pen(*context).draw(*compressed, {0, 0, 8, 8}, WIDTH, HEIGHT);
  // The base keeps five bits a channel, 17, 8 and 25, which widen to 0x8C, 0x42 and 0xCE. The
  // smallest step adds 2 to each.
  EXPECT_EQ(backBuffer(*context)->pixel(4, 4), 0xFF8E44D0u);
  // A 4 by 4 block takes 8 bytes, so 7 are refused.
  EXPECT_THROW(compressed->upload(std::span(block, 7)), std::runtime_error);
  EXPECT_THROW(kv_Make<GpuTexture>(context.get(), 1 << 20, 4, TextureFormat::Rgba8), std::runtime_error);
  EXPECT_THROW(kv_Make<GpuProgram>(context.get(), VERTEX_TEXT, "nonsense"), std::runtime_error);
}

TEST(Gpu, RepeatsTexturesWhenAsked) {
  const auto window = offscreenWindow(WIDTH, HEIGHT);
  const auto context = kv_Make<GpuContext>(window);
  context->configureBackBuffer(WIDTH, HEIGHT, 0);
  Pen pen(*context);
  const auto picture = textureOf(*context, *flag());
  // Twice over 8 rows gives each copy 4 rows. Row 5 is at 5.5 / 8 * 2 = 1.375, in the red upper
  // half of the second copy; without repeat it stays at the last row, which is green.
  pen.draw(*picture, {0, 0, 4, 8}, WIDTH, HEIGHT, {.linear = false, .repeat = true}, 2);
  pen.draw(*picture, {8, 0, 4, 8}, WIDTH, HEIGHT, {.linear = false, .repeat = false}, 2);
  const auto drawn = backBuffer(*context);
  EXPECT_EQ(drawn->pixel(0, 5), 0xFFFF0000u);
  EXPECT_EQ(drawn->pixel(8, 5), 0xFF00FF00u);
}

}  // namespace
