#pragma once

#include <cstdint>
#include <vector>

#include "platform/display/box.h"
#include "platform/pictures/bitmap.h"

namespace platform {

// A rectangle of the stage, filled with a colour or a bitmap.
struct OverlayPiece {
  Box box;                // a negative side mirrors the bitmap
  kv_Ref<Bitmap> bitmap;  // null: the colour alone
  double timesAcross = 1, timesDown = 1;
  bool isRepeated = false;
  std::uint32_t rgb = 0xFFFFFF;
  double alpha = 1;
};

// What lies over the back buffer in the window, from the bottom up. The graphics processor draws it, and keeps a
// bitmap for as long as that is shown unchanged: fading and scaling cost the main thread nothing.
using Overlay = std::vector<OverlayPiece>;

}  // namespace platform
