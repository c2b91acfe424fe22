/*
 * Turns fills, bitmaps and repeated tiles into overlay pieces in stage coordinates. Each entry
 * point describes its piece in the object's own space, and add then maps it, applies the shared
 * alpha and keeps it only if some of it can show.
 */
#include "platform/display/display_painter.h"

namespace platform {

void DisplayPainter::fill(const Transform2D& place, const Box& box, std::uint32_t argb) {
  add(place, {.box = box, .rgb = argb & 0xFFFFFF, .alpha = (argb >> 24) / 255.0});
}

void DisplayPainter::draw(const Transform2D& place, const kv_Ref<Bitmap>& bitmap) {
  if (bitmap && !bitmap->IsGone()) add(place, {{0, 0, double(bitmap->width()), double(bitmap->height())}, bitmap});
}

void DisplayPainter::repeat(const Transform2D& place, const Box& box, const kv_Ref<Bitmap>& tile) {
  if (!tile->IsGone()) add(place, {box, tile, box.width / tile->width(), box.height / tile->height(), true});
}

// Display objects move and scale, and never turn.
void DisplayPainter::add(const Transform2D& place, OverlayPiece piece) {
  Box& box = piece.box;
  if (box.isEmpty()) return;
  box = {box.x * place.a + place.tx, box.y * place.d + place.ty, box.width * place.a, box.height * place.d};
  piece.alpha *= alpha;
  // A mirroring place leaves the piece a negative width or height, but this test needs positive
  // sides: x 50 with width -10 becomes x 40 with width 10.
  const Box upright{std::min(box.x, box.right()), std::min(box.y, box.bottom()), std::abs(box.width),
                    std::abs(box.height)};
  if (piece.alpha > 0 && !upright.isEmpty() && !intersect(upright, m_stage).isEmpty())
    m_overlay.push_back(std::move(piece));
}

}  // namespace platform
