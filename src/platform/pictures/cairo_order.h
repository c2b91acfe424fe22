#pragma once

#include <utility>

#include "platform/pictures/bitmap.h"

struct _cairo_surface;

namespace platform {

// Cairo has blue where bitmaps have red, and glyphs bring colours of their own.
inline void exchangeRedAndBlue(Pixels& pixels) {
  std::uint8_t* const end = pixels.bytes.data() + pixels.bytes.size();
  for (std::uint8_t* pixel = pixels.bytes.data(); pixel != end; pixel += 4) std::swap(pixel[0], pixel[2]);
}

// A drawing surface in the memory of the pixels.
_cairo_surface* surfaceOf(const Pixels& pixels);

}  // namespace platform
