#pragma once

#include <cstdint>
#include <string>

#include "platform/pictures/bitmap.h"

struct GlyphOutline {
  std::uint32_t argb = 0xFF4B3A4E;  // the figures' plum; 0 for none
  double width = 2;                 // pixels
};

// Draws a picture over its own silhouette, which is stamped all around it.
void drawOutlined(platform::Bitmap& picture, const platform::Bitmap& face, double x, double y, GlyphOutline outline);

// A picture of the font Noto Color Emoji, outlined like the figures, filling a square of that side. With the defaults
// it is an icon. Throws std::runtime_error for a text that is not one picture of that font.
kv_Ref<platform::Bitmap> outlinedGlyph(const std::string& glyph, int side = 64, GlyphOutline outline = {});
