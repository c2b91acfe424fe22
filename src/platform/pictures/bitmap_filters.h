#pragma once

#include <cstdint>
#include <optional>

#include "platform/display/box.h"
#include "platform/pictures/bitmap.h"

namespace platform {

// A blurred silhouette behind a picture, or inside its edge. With much strength it is an outline.
struct Glow {
  std::uint32_t color = 0xFF0000;  // RGB
  double alpha = 1;
  double blurX = 6, blurY = 6;  // pixels
  double strength = 2;
  int quality = 1;  // how often it is blurred
  bool inner = false;
  std::optional<std::uint32_t> faintColor;  // a gradient glow: it turns into this colour as it fades out
  bool operator==(const Glow&) const = default;
};

// A picture may have several pixels for each of those that the glow speaks of: `scale`.
int reachOf(const Glow& glow, double scale);  // beyond the silhouette; the picture must keep so many pixels free
void addGlow(Pixels& picture, const Glow& glow, double scale);

struct Gradient {
  std::uint32_t from = 0, to = 0;  // RGB
  double angle = 90;               // degrees: 0 runs to the right, 90 down
  bool operator==(const Gradient&) const = default;
};

void colorize(Pixels& picture, const Gradient& gradient, const Box& across);  // every pixel keeps its alpha

}  // namespace platform
