#pragma once

#include <cstdint>
#include <string>
#include <vector>

struct Texels {
  int width, height;
  std::vector<std::uint32_t> argb;  // straight
};

// As ETC2 blocks of 4 x 4 texels, 8 bytes each, or 16 with alpha. The sides are multiples of 4.
std::string encodeEtc2(const Texels& picture, bool alpha);
