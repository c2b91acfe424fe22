/*
 * Finds or adds a colour in the last page begun and gives its place, so a colour may lie in
 * earlier pages as well. Repeating the last colour skips the search, except after clear(), when
 * the remembered place is gone.
 */
#include "render/color_palette.h"

#include <algorithm>

int kv_ColorPalette::find(const kv_ColorMatrix& color) {
  if (!m_colors.empty() && color.equalWithoutAlpha(m_last)) return m_lastPlace;
  const kv_ColorMatrix::Raw m = color.raw();
  for (const std::size_t mixed : {3, 7, 11, 12, 13, 14, 19})
    if (m[mixed] != 0) return -1;
  Rows rows;
  for (std::size_t row = 0; row < 3; ++row)
    for (std::size_t i = 0; i < 4; ++i) rows[row * 4 + i] = float(m[i < 3 ? row * 4 + i : 16 + row]);

  const auto page = m_colors.begin() + std::ptrdiff_t(m_colors.size() / PAGE * PAGE);
  auto found = std::find(page, m_colors.end(), rows);
  if (found == m_colors.end()) {
    // With 32 colours held, place 32 gets the one that changes nothing and the new colour gets 33.
    if (m_colors.size() % PAGE == 0) m_colors.push_back({1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0});
    found = m_colors.insert(m_colors.end(), rows);
  }
  m_last = color;
  return m_lastPlace = int(found - m_colors.begin());
}

std::span<const float> kv_ColorPalette::page(int page) const {
  const std::size_t first = std::size_t(page) * PAGE, count = std::min(m_colors.size() - first, std::size_t(PAGE));
  return {m_colors[first].data(), count * std::tuple_size_v<Rows>};
}
