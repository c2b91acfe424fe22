/*
 * Draws eight small scenes from two textures that are painted in code, a ball and a tile. The
 * constructor uploads both, every scene borrows them, and the destructor disposes them. Time
 * enters as a number of seconds and nothing is remembered between frames, so a picture depends on
 * that number alone. Matrices, tints and blend modes are pushed for a scope and nest, while the
 * program, the scissor and the repeat mode are set and then put back by hand.
 */
#include "gallery/quads_page.h"

#include <cmath>

#include "platform/bitmap.h"
#include "render/render_stacks.h"

namespace {

constexpr int SIDE = 64;

// A ball in four colours with a soft edge and a light at the top left: one sees which way up it is.
kv_Ref<platform::Bitmap> ball() {
  constexpr std::uint32_t quarters[2][2] = {{0xE04040, 0x40B040}, {0x4060E0, 0xE0C030}};
  auto bitmap = kv_Make<platform::Bitmap>(SIDE, SIDE, true, 0);
  for (int y = 0; y < SIDE; ++y)
    for (int x = 0; x < SIDE; ++x) {
      const double dx = x - 31.5, dy = y - 31.5;
      // Solid up to 27 pixels from the centre and gone at 31, with a linear fall between: at 29 it
      // is (31 - 29) / 4 = 0.5, which is stored as 127.
      const double alpha = std::clamp((31 - std::hypot(dx, dy)) / 4, 0.0, 1.0);
      const bool isLight = std::hypot(dx + 12, dy + 12) < 6;
      const std::uint32_t color = isLight ? 0xFFFFFF : quarters[y / 32][x / 32];
      bitmap->setPixel(x, y, std::uint32_t(alpha * 255) << 24 | color);
    }
  return bitmap;
}

kv_Ref<platform::Bitmap> tile() {
  auto bitmap = kv_Make<platform::Bitmap>(16, 16, true, 0xFF305070);
  bitmap->fillRect({0, 0, 8, 8}, 0xFF80A0C0);
  bitmap->fillRect({12, 12, 4, 4}, 0xFFFFFFFF);
  return bitmap;
}

void drawAt(kv_Renderer2D& renderer, const kv_Ref<kv_TextureProxy>& texture, double x, double y,
            const kv_ColorMatrix& color = {}) {
  const kv_Pushed pushed(kv_Matrix3D::translation(x, y), color);
  renderer.RenderUV(texture.get(), 0, 0, 1, 1);
}

// Prepended steps act on a point in reverse order: the ball is first shifted by half its side,
// then scaled, turned and moved. Its centre therefore lands on (x, y) and it turns about itself.
kv_Matrix3D turned(double x, double y, double degrees, double scale) {
  kv_Matrix3D place = kv_Matrix3D::translation(x, y);
  place.prependRotation(degrees, qd_Vector3DHelper::Z_AXIS);
  place.prependScale(scale, scale);
  place.prependTranslation(-SIDE / 2, -SIDE / 2);
  return place;
}

}  // namespace

QuadsPage::QuadsPage()
    : m_ball(kv_Context3DManager::INST->CreateFromExistBitmapData(ball())),
      m_tile(kv_Context3DManager::INST->CreateFromExistBitmapData(tile())) {}

QuadsPage::~QuadsPage() {
  m_ball->dispose();
  m_tile->dispose();
}

void QuadsPage::draw(kv_Renderer2D& renderer, double seconds) {
  drawSwarm(renderer, seconds);
  drawPrograms(renderer);
  drawBlendModes(renderer);
  drawColours(renderer);
  drawClipped(renderer, seconds);
  drawTiles(renderer);
  {
    // The braces end this push before drawShapes, which places itself from the screen's corner.
    const kv_Pushed pushed(kv_Matrix3D::translation(900, 520), {});
    drawBranch(renderer, seconds, 0);
  }
  drawShapes(renderer);
}

// 5,000 small balls, each turned on its own, in rings of one tint.
void QuadsPage::drawSwarm(kv_Renderer2D& renderer, double seconds) {
  for (int i = 0; i < 5000; ++i) {
    // The root keeps the balls evenly dense, because the area inside a distance grows in step with
    // i: ball 2500 lies 450 pixels out, ball 625 half as far.
    const double angle = i * 2.39996 + seconds * 0.2, distance = 9 * std::sqrt(i);
    const kv_Matrix3D place =
        turned(568 + distance * std::cos(angle), 320 + distance * std::sin(angle), i * 7 + seconds * 90, 0.15);
    // Integer division makes the rings: i = 1000 gives step 4 and shade 0.53, and i = 1250 starts
    // again at 0.25.
    const double shade = 0.25 + 0.35 * (i / 250 % 5) / 5;
    const kv_Pushed pushed(place, kv_ColorMatrix::tint(shade, shade, 0.6, 0.8));
    renderer.RenderUV(m_ball.get(), 0, 0, 1, 1);
  }
}

// From the left: the whole colour matrix, the same from the vertices, alpha alone, unchanged, one colour.
void QuadsPage::drawPrograms(kv_Renderer2D& renderer) {
  kv_ColorMatrix color;
  color.setHue(0.3);
  color.concatAdvanceColor(1, 1, 1, 0.7, 0, 40, 80, 0);
  for (int program = 0; program < kv_Shader2DType::MAX; ++program) {
    kv_Context3DManager::INST->SetProgramType(program);
    drawAt(renderer, m_ball, 20 + program * 72, 20, color);
    kv_Context3DManager::INST->SetProgramBefore();
  }
}

// The modes by their numbers, over a background that goes from dark to light. The first, none, leaves Normal on.
void QuadsPage::drawBlendModes(kv_Renderer2D& renderer) {
  for (int mode = 0; mode <= kv_BlendMode::ZERO_and_ONE_MINUS_SOURCE_COLOR; ++mode) {
    const int x = 20 + mode * 72;
    // The step never carries from one byte into the next, so alpha stays full: band 3 is 0xF0F0F0.
    for (int band = 0; band < 4; ++band) renderer.FillRect(x, 100 + band * 16, 64, 16, 0xFF000000 + band * 0x505050);
    // Pushed after the bands, so that the mode applies to the ball and not to its background.
    const kv_PushedBlend pushed(mode);
    drawAt(renderer, m_ball, x, 100, kv_ColorMatrix::tint(1, 1, 1, 0.8));
  }
}

void QuadsPage::drawColours(kv_Renderer2D& renderer) {
  // The first preset is left as constructed, as the ball to compare the others with.
  kv_ColorMatrix presets[13];
  presets[1].setGrayScale(0.33);
  presets[2].setHue(0.5);
  presets[3].setSaturation(1);
  presets[4].setSaturation(-1);
  presets[5].setContrast(0.6);
  presets[6].setBrightness(0.3);
  presets[7].concatSepia();
  presets[8].concatPolaroid();
  presets[9].concatWhiteToAlpha();
  presets[10].InvertColor();
  presets[11].concatToColor(0xFFFF8080);
  presets[12].concatAlpha(0.5);
  for (int i = 0; i < 13; ++i) drawAt(renderer, m_ball, 20 + i * 72, 180, presets[i]);
}

void QuadsPage::drawClipped(kv_Renderer2D& renderer, double seconds) {
  // The fill asks for the whole screen but only this window of it is painted. Without the reset at
  // the end, the scenes that follow would be cut to it too.
  const kv_Rectangle window{30, 270, 140, 100};
  renderer.setScissorRectangle(&window);
  renderer.FillRect(0, 0, 1136, 640, 0xFF203020);
  // The centre is that of the window, and the ball is 160 pixels wide at this scale, so it is cut
  // on all four sides.
  const kv_Pushed pushed(turned(100, 320, 30 + seconds * 45, 2.5), {});
  renderer.RenderUV(m_ball.get(), 0, 0, 1, 1);
  renderer.setScissorRectangle(nullptr);
}

void QuadsPage::drawTiles(kv_Renderer2D& renderer) {
  const kv_Pushed pushed(kv_Matrix3D::translation(200, 270), {});
  kv_Context3DManager::INST->SetContext3DVar(kv_Context3DVars::repeat_repeat);
  renderer.RenderTiling(m_tile.get(), 140, 100);
  kv_Context3DManager::INST->SetContext3DVar(kv_Context3DVars::repeat_clamp);
}

// Each branch stands on the one below, smaller, turned and paler.
void QuadsPage::drawBranch(kv_Renderer2D& renderer, double seconds, int depth) {
  drawAt(renderer, m_ball, -SIDE / 2, -SIDE / 2);
  // Ends the recursion: depths 0 to 6 draw 1 + 2 + 4 + ... + 64 = 127 balls.
  if (depth == 6) return;
  for (const double angle : {-35.0, 25.0}) {
    // The sway is the same at each level and adds up through the nested pushes, so the tips swing
    // up to 30 degrees. The shift follows the turn and precedes the scale: it runs along the
    // turned branch and is measured in the parent's size.
    kv_Matrix3D place = kv_Matrix3D::rotation(angle + 5 * std::sin(seconds), qd_Vector3DHelper::Z_AXIS);
    place.prependTranslation(0, -70);
    place.prependScale(0.78, 0.78);
    const kv_Pushed pushed(place, kv_ColorMatrix::tint(0.95, 0.9, 1, 0.9));
    drawBranch(renderer, seconds, depth + 1);
  }
}

void QuadsPage::drawShapes(kv_Renderer2D& renderer) {
  renderer.FillRect(30, 400, 140, 60, 0x80FF0000);
  const kv_Pushed pushed(kv_Matrix3D::translation(270, 430), {});
  renderer.RenderCircle(50, 0x8000FF00);
  renderer.FillRectEx(-10, -10, 20, 20);
}
