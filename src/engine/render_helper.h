#pragma once

#include <cstdint>
#include <functional>
#include <optional>
#include <string_view>

#include "base/align_type.h"
#include "render/renderable.h"

class kv_Resource_Texture;

// Drawing that several parts of the game share, all under the current matrix and colour.
namespace qd_RenderHelper {

// Draws with the cheapest program that the current colour allows.
void RenderOptimizedShading(kv_IRenderer& dest, kv_IRenderable& target, const kv_IRenderableArgs* args = nullptr);

// Fills the screen with an ARGB colour, once a frame, however many popups ask for it.
void RenderDimmedScreen(kv_IRenderer& dest, std::uint32_t argb = 0xB2000000);

void RenderPatternBG(kv_IRenderer& dest);  // tiles the pattern over the screen, once it has loaded
// Stretches the texture's image over the screen. Changes the current matrix: push and pop around it.
void RenderScreenFit(kv_IRenderer& dest, kv_TextureProxy& texture);

// --- The number font. Types 0 to 3 are its digit sets; signs and the level mark exist in the first three. ---

// Gives the drawn width, 0 for a wrong type. A negative value loses its sign.
int RenderNumber(kv_IRenderer& dest, int value, int align, int type = 1);
void RenderLv(kv_IRenderer& dest, int align, int type = 1);
void RenderSign(kv_IRenderer& dest, std::string_view sign, int align, int type = 1);  // - + % / x *
void RenderNumberOfIndex(kv_IRenderer& dest, int index, int align, int type = 0);     // 0 to 10

// --- Where its pictures come from ---

void SetPatternBG(kv_Ref<kv_Resource_Texture> pattern);

struct Glyph {
  kv_TextureProxy* texture;
  double u0, v0, u1, v1;
};
using NumberFont = std::function<std::optional<Glyph>(int cell)>;  // nothing for a cell that it lacks, or not yet has
void SetNumberFont(NumberFont font);

}  // namespace qd_RenderHelper
