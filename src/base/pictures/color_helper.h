#pragma once

#include <cstdint>

// Colours as 0xAARRGGBB. A channel is cut to its low 8 bits.
namespace qd_ColorHelper {

constexpr std::uint32_t Make(int r, int g, int b, int a = 255) {
  return std::uint32_t(a & 0xFF) << 24 | std::uint32_t(r & 0xFF) << 16 | std::uint32_t(g & 0xFF) << 8 |
         std::uint32_t(b & 0xFF);
}
constexpr int A(std::uint32_t color) { return int(color >> 24); }
constexpr int R(std::uint32_t color) { return int(color >> 16 & 0xFF); }
constexpr int G(std::uint32_t color) { return int(color >> 8 & 0xFF); }
constexpr int B(std::uint32_t color) { return int(color & 0xFF); }

}  // namespace qd_ColorHelper
