#pragma once

#include <cstdint>

#include "platform/gpu/overlay.h"

namespace platform {

// Collects what display objects show, from the bottom up, and leaves out what would not be seen.
class DisplayPainter {
 public:
  DisplayPainter(const Box& stage, Overlay& overlay) : m_stage(stage), m_overlay(overlay) {}

  double alpha = 1;  // of all that follows

  // The place leads from the object's own space to the stage.
  void fill(const Transform2D& place, const Box& box, std::uint32_t argb);
  void draw(const Transform2D& place, const kv_Ref<Bitmap>& bitmap);
  void repeat(const Transform2D& place, const Box& box, const kv_Ref<Bitmap>& tile);

 private:
  void add(const Transform2D& place, OverlayPiece piece);

  Box m_stage;
  Overlay& m_overlay;
};

}  // namespace platform
