#pragma once

#include <cstdint>
#include <vector>

#include "platform/bitmap.h"
#include "platform/box.h"
#include "platform/gpu.h"

namespace platform {

// Makes one picture of what display objects show. They tell it in every frame, from the bottom up; it paints only when
// that differs from the last time, and only the part of the stage that they cover.
class DisplayPainter {
 public:
  DisplayPainter(int width, int height) : m_stage{0, 0, double(width), double(height)} {}

  // The place leads from the object's own space to the stage.
  void fill(const Transform2D& place, const Box& box, std::uint32_t argb);
  void draw(const Transform2D& place, const kv_Ref<Bitmap>& bitmap);

  const Overlay& finish();  // and the next frame begins

 private:
  struct Item {
    Transform2D place;
    Box box;
    std::uint32_t argb = 0;
    kv_Ref<Bitmap> bitmap;
    unsigned revision = 0;
    bool operator==(const Item&) const = default;
  };
  void add(Item item);
  Overlay paint() const;

  Box m_stage;
  std::vector<Item> m_items, m_painted;
  Overlay m_overlay;
};

}  // namespace platform
