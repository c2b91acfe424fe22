/*
 * Collects the visible fills and bitmaps of a frame and paints them into one picture for the
 * overlay. Callers add items from the bottom up and then call finish, which repaints only if the
 * list differs from the last painted one, and empties it for the next frame.
 */
#include "platform/display_painter.h"

#include "platform/shape.h"

namespace platform {

namespace {

// Display objects move and scale, and never turn.
Box placed(const Box& box, const Transform2D& place) {
  // A negative scale gives a negative size, and adding it moves the corner to the left or top: x
  // 50 with width -10 becomes 40 with width 10.
  const double width = box.width * place.a, height = box.height * place.d;
  return {box.x * place.a + place.tx + std::min(width, 0.0), box.y * place.d + place.ty + std::min(height, 0.0),
          std::abs(width), std::abs(height)};
}

}  // namespace

void DisplayPainter::fill(const Transform2D& place, const Box& box, std::uint32_t argb) {
  if (argb >> 24) add({place, box, argb});
}

void DisplayPainter::draw(const Transform2D& place, const kv_Ref<Bitmap>& bitmap) {
  if (!bitmap || bitmap->IsGone()) return;
  // The revision makes a redrawn bitmap count as a change although the reference is the same.
  add({place, {0, 0, double(bitmap->width()), double(bitmap->height())}, 0, bitmap, bitmap->revision()});
}

void DisplayPainter::add(Item item) {
  if (!intersect(placed(item.box, item.place), m_stage).isEmpty()) m_items.push_back(std::move(item));
}

const Overlay& DisplayPainter::finish() {
  if (m_items != m_painted) {
    m_overlay = paint();
    // Swapping keeps the painted list for the next comparison and leaves the old one to be cleared
    // below.
    m_painted.swap(m_items);
  }
  m_items.clear();
  return m_overlay;
}

Overlay DisplayPainter::paint() const {
  Box covered;
  // The picture spans only the visible parts of the items, not the whole stage.
  for (const Item& item : m_items) covered = unite(covered, intersect(placed(item.box, item.place), m_stage));
  if (covered.isEmpty()) return {};
  covered = covered.whole();
  const int width = int(covered.width), height = int(covered.height);
  const auto picture = kv_Make<Bitmap>(
      Pixels{width, height, true, std::vector<std::uint8_t>(std::size_t(width) * std::size_t(height) * 4)});
  for (const Item& item : m_items) {
    Transform2D place = item.place;
    // From stage coordinates to those of the picture, whose corner is at covered.
    place.tx -= covered.x, place.ty -= covered.y;
    if (item.bitmap) {
      picture->drawQuickly(*item.bitmap, place);
      continue;
    }
    const Box box = intersect(placed(item.box, place), {0, 0, covered.width, covered.height});
    const auto shape = kv_Make<Shape>();
    shape->rectangle(box.x, box.y, box.width, box.height);
    shape->fill(item.argb);
    picture->draw(*shape);
  }
  return {picture, int(covered.x), int(covered.y)};
}

}  // namespace platform
