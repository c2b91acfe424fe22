/*
 * Measures what it costs to hand quads to the renderer, and how that changes with what differs
 * between neighbours: nothing, the texture, the colour, a mixture as on a usual screen, or a deep
 * nesting. Each of these benchmarks makes a Screen and its textures first; the measured call then
 * pushes place and colour on the stacks, draws, and ends with a Flush, so that the work put off by
 * the renderer is counted too. The last benchmark times the return of the textures after a lost
 * context instead.
 */
#include "measure.h"
#include "render/camera.h"
#include "render/render_stacks.h"
#include "render/renderer2d.h"
#include "support/stages/offscreen.h"

// What a frame's drawing costs this thread. Mesa's null driver takes every call and draws nothing; GALLIUM_NOOP=false
// brings the drawing back. Nothing here may allocate: "allocations" must be 0.

namespace {

constexpr int WIDTH = 1136, HEIGHT = 640;

struct Screen {
  // The body runs after all members below have been initialised, so the proxy, the camera and the
  // renderer exist by now.
  Screen() { renderer->Create(offscreen.proxy, camera, WIDTH, HEIGHT); }
  // Runs before the members are destroyed, so the renderer is disposed of while its context is
  // still there.
  ~Screen() { renderer->dispose(); }

  kv_Ref<kv_TextureProxy> texture(int side) const {
    return offscreen.manager->CreateFromExistBitmapData(kv_Make<platform::Bitmap>(side, side));
  }
  void quad(const kv_Ref<kv_TextureProxy>& texture, int i, const kv_ColorMatrix& color = {}) const {
    // Spreads the quads over the screen: quad 40 goes to 1480 % 1136 = 344 and 680 % 640 = 40. The
    // entry on the stacks is gone when the function returns, so calls leave nothing behind.
    const kv_Pushed pushed(kv_Matrix3D::translation(i * 37 % WIDTH, i * 17 % HEIGHT), color);
    renderer->RenderUV(texture.get(), 0, 0, 1, 1);
  }

  // A member only for the sake of order: members are initialised as they are declared, so the
  // variables are set before offscreen starts the driver. It must stay above offscreen.
  const int isNull = setenv("GALLIUM_NOOP", "true", 0) + setenv("GALLIUM_THREAD", "0", 0);
  Offscreen offscreen{WIDTH, HEIGHT};
  kv_Ref<kv_Camera> camera = kv_Make<kv_Camera>(kv_Vector3D{0, 0, -1000}, kv_Vector3D{}, kv_Vector3D{0, 1, 0});
  kv_Ref<kv_Renderer2D> renderer = kv_Make<kv_Renderer2D>();
};

const kv_ColorMatrix HALF = kv_ColorMatrix::tint(1, 1, 1, 0.5), FADED = kv_ColorMatrix::tint(1, 1, 1, 0.9);

void oneTexture(benchmark::State& state) {
  const Screen screen;
  const auto texture = screen.texture(4);
  measure(state, [&] {
    for (int i = 0; i < state.range(); ++i) screen.quad(texture, i);
    screen.renderer->Flush();
  });
}
BENCHMARK(oneTexture)->Arg(1000)->Arg(5120)->Arg(16000)->Unit(benchmark::kMicrosecond);

void otherTextureAtEveryQuad(benchmark::State& state) {
  const Screen screen;
  // Two textures of the same size, so that only the change between them sets this apart from
  // oneTexture with 5120 quads.
  const kv_Ref<kv_TextureProxy> textures[] = {screen.texture(4), screen.texture(4)};
  measure(state, [&] {
    for (int i = 0; i < 5120; ++i) screen.quad(textures[i % 2], i);
    screen.renderer->Flush();
  });
}
BENCHMARK(otherTextureAtEveryQuad)->Unit(benchmark::kMicrosecond);

// 0: tints, 1: colours that go to the program as constants.
void otherColourAtEveryQuad(benchmark::State& state) {
  const Screen screen;
  const auto texture = screen.texture(4);
  kv_ColorMatrix colors[2];
  // With 0 the first colour stays plain and the second halves the alpha. With 1 both get a
  // brightness, and a different one, so that neighbours never agree.
  if (state.range() == 0) colors[1] = HALF;
  else colors[0].setBrightness(0.1), colors[1].setBrightness(0.2);
  measure(state, [&] {
    for (int i = 0; i < 5120; ++i) screen.quad(texture, i, colors[i % 2]);
    screen.renderer->Flush();
  });
}
BENCHMARK(otherColourAtEveryQuad)->Arg(0)->Arg(1)->Unit(benchmark::kMicrosecond);

// 600 quads with 60 changes of state over three layers as large as the screen.
void typicalScreen(benchmark::State& state) {
  const Screen screen;
  const auto layer = screen.texture(32);
  const kv_Ref<kv_TextureProxy> textures[] = {screen.texture(64), screen.texture(64), screen.texture(64)};
  measure(state, [&] {
    for (int i = 0; i < 3; ++i) {
      // Stretches the texture of 32 by 32 to the whole screen: 1136 / 32 = 35.5 across and 640 /
      // 32 = 20 down.
      const kv_Pushed pushed(kv_Matrix3D::scale(WIDTH / 32.0, HEIGHT / 32.0), HALF);
      screen.renderer->RenderUV(layer.get(), 0, 0, 1, 1);
    }
    // The texture changes after every ten quads, so 600 quads make 60 groups: 0 to 9 use the
    // first, 10 to 19 the second, and 30 to 39 the first again. Every seventh quad is half
    // transparent, which changes the colour within the groups as well.
    for (int i = 0; i < 600; ++i) screen.quad(textures[i / 10 % 3], i, i % 7 ? kv_ColorMatrix() : HALF);
    screen.renderer->Flush();
  });
}
BENCHMARK(typicalScreen)->Unit(benchmark::kMicrosecond);

// Draws a chain of parents and children, each parent before its child. The child is drawn between
// the parent's Push and Pop, so it builds on the parent's place and colour: at the tenth level
// place has been applied ten times and the alpha is 0.9 to the tenth power, about 0.35. A depth
// below 1 still draws one quad.
void drawNested(const Screen& screen, const kv_Ref<kv_TextureProxy>& texture, const kv_Matrix3D& place, int depth) {
  kv_MatrixStack::Push();
  kv_ColorStack::Push();
  kv_MatrixStack::Current().prepend(place);
  kv_ColorStack::Current().concat(FADED);
  screen.renderer->RenderUV(texture.get(), 0, 0, 1, 1);
  if (depth > 1) drawNested(screen, texture, place, depth - 1);
  // Every Push needs its Pop on the way back, or the next chain would start from the place and
  // colour of this one.
  kv_ColorStack::Pop();
  kv_MatrixStack::Pop();
}

void nestedTenDeep(benchmark::State& state) {
  const Screen screen;
  const auto texture = screen.texture(4);
  kv_Matrix3D place = kv_Matrix3D::rotation(3, qd_Vector3DHelper::Z_AXIS);
  place.appendTranslation(5, 5);
  measure(state, [&] {
    // 1000 chains of ten make 10,000 quads for each measured call.
    for (int i = 0; i < 1000; ++i) drawNested(screen, texture, place, 10);
    screen.renderer->Flush();
  });
}
BENCHMARK(nestedTenDeep)->Unit(benchmark::kMicrosecond);

void recoveryOf300Textures(benchmark::State& state) {
  const Screen screen;
  std::vector<kv_Ref<kv_TextureProxy>> textures;
  // The vector holds the references through the whole loop, so every loss of the context finds all
  // 300 textures in use.
  for (int i = 0; i < 300; ++i) textures.push_back(screen.texture(256));
  for (auto _ : state)
    if (!screen.offscreen.loseContext()) return state.SkipWithError("the textures did not come back");
}
BENCHMARK(recoveryOf300Textures)->Unit(benchmark::kMillisecond);

}  // namespace
