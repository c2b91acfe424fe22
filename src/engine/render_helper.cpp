/*
 * Draws numbers, signs and screen-wide backgrounds from pictures that are handed in beforehand.
 * The number functions turn a character or index into a cell, ask the font for its glyph, shift it
 * by the alignment and draw it under the current matrix. The font and the pattern live in one
 * shared state; until they are set, whatever needs them draws nothing. The screen-wide functions
 * push their own program for as long as they run.
 */
#include "engine/render_helper.h"

#include <array>
#include <cctype>
#include <cstdlib>
#include <string>

#include "engine/core_engine.h"
#include "render/context3d_manager.h"
#include "render/render_stacks.h"
#include "resource/texture.h"

namespace qd_RenderHelper {

namespace {

struct State {
  NumberFont font;
  kv_Ref<kv_Resource_Texture> pattern;
  std::uint32_t dimmedFrameCount = 0;
};
// On the heap and never deleted, so the texture and the font callback are not released while
// static objects are destroyed at exit.
State& state = *new State;

// The row is the font type, the column the digit: type 1 and digit 7 give cell 21. The last row is
// not in sequence, so a cell cannot be computed from the first one of its row.
constexpr int digitCells[4][10] = {{0, 1, 2, 3, 4, 5, 6, 7, 8, 9},
                                   {14, 15, 16, 17, 18, 19, 20, 21, 22, 23},
                                   {27, 28, 29, 30, 31, 32, 33, 34, 35, 36},
                                   {43, 40, 45, 44, 42, 46, 48, 47, 39, 41}};
constexpr int indexCells[] = {0, 52, 55, 53, 49, 51, 56, 54, 58, 57, 50};

constexpr int LEVEL_CELL = 38;
// Characters in one string share a cell, so "/" draws the same picture as "%". The column is the
// type, which must be checked to be 0 to 2 before it is used here.
constexpr struct {
  std::string_view signs;
  int cells[3];  // of the font types
} signCells[] = {{"-", {10, 26, 10}}, {"%/", {11, 11, 11}}, {"+", {12, 25, 37}}, {"x*", {13, 13, 13}}};

struct Placed {
  Glyph glyph;
  int width, height;
};

// The size comes from the part of the texture that the glyph covers, cut to whole pixels: u from
// 0.25 to 0.5 of a texture 256 wide gives 64.
std::optional<Placed> glyphOf(int cell) {
  const auto glyph = state.font ? state.font(cell) : std::nullopt;
  if (!glyph || !glyph->texture) return std::nullopt;
  return Placed{*glyph, int((glyph->u1 - glyph->u0) * glyph->texture->width()),
                int((glyph->v1 - glyph->v0) * glyph->texture->height())};
}

// Flags add up: centre and right together shift by one and a half widths.
kv_Point shiftOf(int align, int width, int height) {
  // The origin is the anchor: a width of 30 starts at -15 when centred and at -30 when
  // right-aligned. With none of these flags the top left corner stays on the origin.
  int x = 0, y = 0;
  if (align & kv_EAlignType::CENTER) x -= width / 2;
  if (align & kv_EAlignType::RIGHT) x -= width;
  if (align & kv_EAlignType::MIDDLE) y -= height / 2;
  if (align & kv_EAlignType::BOTTOM) y -= height;
  return {double(x), double(y)};
}

void draw(kv_IRenderer& dest, const Glyph& glyph, kv_Point at) {
  // Moves the current matrix and then moves it back, so the next glyph starts from the same origin
  // without a push and pop.
  kv_MatrixStack::Current().prependTranslation(at.x, at.y, 0);
  dest.RenderUV(glyph.texture, glyph.u0, glyph.v0, glyph.u1, glyph.v1);
  kv_MatrixStack::Current().prependTranslation(-at.x, -at.y, 0);
}

void drawAligned(kv_IRenderer& dest, int cell, int align) {
  if (const auto placed = glyphOf(cell)) draw(dest, placed->glyph, shiftOf(align, placed->width, placed->height));
}

}  // namespace

void RenderOptimizedShading(kv_IRenderer& dest, kv_IRenderable& target, const kv_IRenderableArgs* args) {
  const kv_ColorMatrix& color = kv_ColorStack::Current();
  int type = kv_Shader2DType::BASIC;
  // An untinted colour needs no colour matrix: alpha 1 takes SIMPLEST, alpha 0.5 SIMPLE_ALPHA. Any
  // tint falls back to BASIC.
  if (color.equalWithoutAlpha(kv_ColorMatrix::IDENTITY))
    type = color.getAlpha() == 1 ? kv_Shader2DType::SIMPLEST : kv_Shader2DType::SIMPLE_ALPHA;
  const kv_PushedProgram program(type);
  target.Render(dest, args);
}

void RenderDimmedScreen(kv_IRenderer& dest, std::uint32_t argb) {
  const std::uint32_t frame = kv_EngineINST->FrameCounter();
  // Stores this frame's number and compares the previous one in one step. A second call in the
  // same frame returns here, so the darkening does not add up and the first caller's colour
  // stands.
  if (std::exchange(state.dimmedFrameCount, frame) == frame) return;
  const kv_PushedProgram program(kv_Shader2DType::BASIC);
  const kv_Rectangle screen = kv_EngineINST->GetOriginalViewPort();
  dest.FillRect(int(screen.x), int(screen.y), int(screen.width), int(screen.height), argb);
}

void RenderPatternBG(kv_IRenderer& dest) {
  if (!state.pattern || !state.pattern->IsReady()) return;
  const kv_PushedProgram program(kv_Shader2DType::BASIC);
  const kv_Rectangle screen = kv_EngineINST->GetViewPort();
  // The wrap mode outlasts the call, so it is set to clamp again after the tiling; whatever was
  // set before is not remembered.
  kv_Context3DManager::INST->SetContext3DVar(kv_Context3DVars::repeat_repeat);
  dest.RenderTiling(state.pattern->Core()->DeviceTexture(), int(screen.width), int(screen.height));
  kv_Context3DManager::INST->SetContext3DVar(kv_Context3DVars::repeat_clamp);
}

void RenderScreenFit(kv_IRenderer& dest, kv_TextureProxy& texture) {
  const kv_PushedProgram program(kv_Shader2DType::BASIC);
  const kv_Rectangle screen = kv_EngineINST->GetViewPort();
  // A texture can be larger than its image. With 512 for an image of 400, sx is 1.28: u ends at
  // 0.78125, and the scale becomes screen width / 400, so the image alone fills the screen.
  const double sx = std::max(1.0, double(texture.width()) / texture.imageWidth());
  const double sy = std::max(1.0, double(texture.height()) / texture.imageHeight());
  kv_MatrixStack::Current().prependScale(sx * screen.width / texture.width(), sy * screen.height / texture.height(), 1);
  dest.RenderUV(&texture, 0, 0, 1 / sx, 1 / sy);
}

int RenderNumber(kv_IRenderer& dest, int value, int align, int type) {
  if (type < 0 || type > 3) return 0;
  std::array<Placed, 10> glyphs;
  std::size_t count = 0;
  int width = 0;
  // Widened to 64 bits first, because the lowest int has no positive counterpart in 32. An int has
  // at most 10 digits, which is what the array holds.
  for (const char digit : std::to_string(std::abs(std::int64_t(value)))) {
    const auto placed = glyphOf(digitCells[type][digit - '0']);
    // A digit without a glyph is left out and takes no width.
    if (!placed) continue;
    glyphs[count++] = *placed;
    width += placed->width;
  }
  if (count == 0) return 0;

  // The number is aligned as a whole, by the height of its first glyph. Three digits of width 10,
  // centred, start at -15, -5 and 5.
  kv_Point at = shiftOf(align, width, glyphs[0].height);
  for (std::size_t i = 0; i < count; ++i) {
    draw(dest, glyphs[i].glyph, at);
    at.x += glyphs[i].width;
  }
  return width;
}

void RenderLv(kv_IRenderer& dest, int align, int type) {
  if (type >= 0 && type <= 2) drawAligned(dest, LEVEL_CELL, align);
}

void RenderSign(kv_IRenderer& dest, std::string_view sign, int align, int type) {
  if (type < 0 || type > 2 || sign.size() != 1) return;
  // Lower case, so that "X" finds the cell of "x".
  const char letter = char(std::tolower(static_cast<unsigned char>(sign[0])));
  for (const auto& known : signCells)
    if (known.signs.find(letter) != known.signs.npos) drawAligned(dest, known.cells[type], align);
}

void RenderNumberOfIndex(kv_IRenderer& dest, int index, int align, int type) {
  if (type == 0 && index >= 0 && index < int(std::size(indexCells))) drawAligned(dest, indexCells[index], align);
}

void SetPatternBG(kv_Ref<kv_Resource_Texture> pattern) { state.pattern = std::move(pattern); }
void SetNumberFont(NumberFont font) { state.font = std::move(font); }

}  // namespace qd_RenderHelper
