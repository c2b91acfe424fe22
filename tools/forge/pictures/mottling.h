#pragma once

#include <cstdint>

#include "platform/pictures/bitmap.h"

// Soft patches of one colour in another, as of grass or of clouds.
struct Mottling {
  std::uint32_t color = 0, second = 0;  // ARGB
  double grain = 128;                   // about the pixels from one patch to the next
  double share = 0.5;                   // the higher, the more there is of the second colour
  std::uint32_t seed = 0;

  // Its sides are multiples of 8. It can be repeated without a seam.
  kv_Ref<platform::Bitmap> picture(int width, int height) const;
};
