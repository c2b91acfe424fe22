#pragma once

#include <array>
#include <span>
#include <vector>

#include "render/color_matrix.h"

// The colours of a frame that do more than tint, so that quads can name theirs by a number and share a draw call. The
// colours lie in pages, of which a draw call sees one. The first of each page changes nothing.
class kv_ColorPalette {
 public:
  static constexpr int PAGE = 32, PAGE_NUMBERS = PAGE * 12;

  kv_ColorPalette() { m_colors.reserve(PAGE); }

  // Its place, counted over all pages, whatever its alpha factor: that stays with the quad. -1 for a colour that makes
  // alpha from other channels, or the reverse.
  int find(const kv_ColorMatrix& color);
  void clear() { m_colors.clear(); }

  std::span<const float> page(int page) const;  // for premultiplied texels: rows for red, green, blue

 private:
  using Rows = std::array<float, PAGE_NUMBERS / PAGE>;
  std::vector<Rows> m_colors;
  kv_ColorMatrix m_last;
  int m_lastPlace = 0;
};
