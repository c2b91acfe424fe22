/*
 * Shows the visible part of a page as a bitmap, with its input fields as live children above. Work
 * is put off until it is needed: arrange() brings layout, scroll range and fields up to date
 * before drawing, hit tests and boxOf(), and show() paints anew only if the page's revision or the
 * scroll position has changed. The mouse scrolls the page, or clicks it if the pointer has hardly
 * moved. The page counts from its own top, so positions lose m_scrolled on the way to the view and
 * gain it on the way back.
 */
#include "platform/web/page_view.h"

#include <algorithm>
#include <cmath>

#include "platform/display/edit_field.h"
#include "platform/input/input.h"
#include "platform/web/page.h"

namespace platform::web {

namespace {

constexpr int LARGEST_SIDE = 8192;
constexpr double WHEEL_STEP = 60, LONGEST_CLICK = 8;  // pixels
constexpr std::uint32_t WHITE = 0xFFFFFFFF, SCROLL_BAR = 0xFF999999;

}  // namespace

PageView::PageView() { addChild(m_picture); }
PageView::~PageView() = default;

void PageView::setPage(kv_Ref<Page> page) {
  // The fields belong to the page, so the old ones must leave the display list before the page is
  // replaced. Null leaves the view empty.
  if (m_page)
    for (const Page::Field& field : m_page->fields()) removeChild(field.editor.get());
  m_page = std::move(page);
  if (m_page)
    for (const Page::Field& field : m_page->fields()) addChild(field.editor);
  m_scrolled = 0;
  m_picture->bitmap = nullptr;
  // Without this, a new page with the same revision and scroll position as the last would not be
  // painted.
  m_painted.reset(), m_press.reset();
}

void PageView::setArea(const Area& area) {
  x = area.x, y = area.y;
  m_width = std::clamp(area.width, 0, LARGEST_SIDE), m_height = std::clamp(area.height, 0, LARGEST_SIDE);
  fillRect(m_width, m_height, WHITE);
}

void PageView::scrollTo(double top) {
  // A page of 1000 in a view of 600 scrolls to 400 at most. A shorter page gives a negative
  // number, which becomes 0 below.
  const double hidden = m_page ? double(m_page->height()) - m_height : 0;
  m_scrolled = int(std::clamp(top, 0.0, std::max(hidden, 0.0)));
}

void PageView::scrollToAnchor(const std::string& name) {
  // An empty name means the top, and an unknown one leaves the page where it is. With a name, a
  // page must be set.
  if (name.empty()) scrollTo(0);
  else if (const auto box = m_page->anchor(name)) scrollTo(box->y);
}

std::optional<Box> PageView::boxOf(const std::string& selector) {
  arrange();
  const auto box = m_page ? m_page->boxOf(selector) : std::nullopt;
  // With the view at y 50 and scrolled by 300, a box at 500 on the page is at 250.
  return box ? std::optional(box->moved(x, y - m_scrolled)) : std::nullopt;
}

// --- The pointer ---

void PageView::tellAddedToStage() {
  // Listens to the whole stage, so that a drag which leaves the view goes on and its release is
  // heard.
  stage()->add<&PageView::onMouse>(MOUSE, this);
  m_press.reset();
  DisplayContainer::tellAddedToStage();
}

DisplayObject* PageView::targetAt(double px, double py) {
  arrange();
  return Box{0, 0, double(m_width), double(m_height)}.holds(px, py) ? DisplayContainer::targetAt(px, py) : nullptr;
}

void PageView::onMouse(const MouseInput& input) {
  if (!m_page || !isShown()) return;
  const bool isLeft = input.button == MouseButton::Left;
  if (input.kind == MouseInput::Wheel && contains(input.target)) scrollTo(m_scrolled - input.delta * WHEEL_STEP);
  // A press on an input field has that field as its target and so starts no drag.
  if (input.kind == MouseInput::Press && isLeft && input.target == this) m_press = {input.x, input.y, m_scrolled};
  if (!m_press) return;
  if (input.kind == MouseInput::Move) drag(input);
  if (input.kind != MouseInput::Release || !isLeft) return;
  // The release may lie away from the last move, so it counts as a movement too before click and
  // drag are told apart.
  drag(input);
  // The press is cleared before the page hears of the click, which may lead to a change of page.
  const bool isClick = !std::exchange(m_press, {})->isDrag && input.target == this;
  if (isClick) m_page->click(int(input.x - x), int(input.y - y) + m_scrolled, m_scrolled);
}

void PageView::drag(const MouseInput& input) {
  // Once a drag, it stays one, even if the pointer comes back to where it began.
  m_press->isDrag |= std::hypot(input.x - m_press->x, input.y - m_press->y) > LONGEST_CLICK;
  // Measured from the press and not from the last move: pressed at y 400 while scrolled by 100, a
  // pointer at 350 scrolls to 150.
  if (m_press->isDrag) scrollTo(m_press->scrolled + m_press->y - input.y);
}

// --- The picture ---

// The display list cuts nothing off, so a field that the edge would cut is hidden, and painted with the page.
void PageView::arrange() {
  if (!m_page) return;
  // A page that has failed is not laid out again, so its failure is not reported at every later
  // call.
  if (m_page->failure().empty() && !m_page->layOut(m_width, m_height)) onFailure(m_page->failure());
  // The height may have changed, so the old position is put back into range.
  scrollTo(m_scrolled);
  for (const auto& [editor, box] : m_page->fields()) {
    editor->x = box.x, editor->y = box.y - m_scrolled;
    const Box place = box.moved(0, -m_scrolled);
    // One that is wider than the page would else never be typed into.
    editor->setSize(std::clamp(m_width - box.x, 0.0, std::max(box.width, 0.0)), box.height);
    // The right edge needs no test, because the width was cut to fit: at x 200 in a view of 300, a
    // field of 250 gets 100.
    editor->visible = !box.isEmpty() && place.x >= 0 && place.x < m_width && place.y >= 0 && place.bottom() <= m_height;
  }
}

void PageView::show(DisplayPainter& painter, const Transform2D& place) {
  arrange();
  if (m_page) {
    const Painted wanted{m_page->revision(), m_scrolled};
    // Noted before painting, so a painting that fails is not tried again at every frame.
    if (std::exchange(m_painted, wanted) != wanted) paint();
  }
  DisplayContainer::show(painter, place);
}

void PageView::paint() {
  // Dropped first, so that each early return leaves the white background and not an outdated
  // picture.
  m_picture->bitmap = nullptr;
  if (m_width == 0 || m_height == 0 || !m_page->failure().empty()) return;
  Pixels pixels{m_width, m_height, false, std::vector<std::uint8_t>(std::size_t(m_width) * std::size_t(m_height) * 4)};
  if (!m_page->draw(pixels, m_scrolled)) return onFailure(m_page->failure());
  const auto bitmap = kv_Make<Bitmap>(std::move(pixels));
  for (const auto& [editor, box] : m_page->fields()) {
    // Hidden by arrange() but partly in view. The box is in page coordinates, so the view's
    // rectangle starts at m_scrolled.
    const bool isCut =
        !editor->visible && !intersect(box, {0, double(m_scrolled), double(m_width), double(m_height)}).isEmpty();
    if (isCut) bitmap->draw(*editor->draw(), {.tx = editor->x, .ty = editor->y});
  }
  paintScrollBar(*bitmap);
  m_picture->bitmap = bitmap;
}

void PageView::paintScrollBar(Bitmap& bitmap) const {
  constexpr int WIDTH = 4, GAP = 2, SHORTEST = 24;
  const double whole = m_page->height();
  if (whole <= m_height) return;
  // For a page of 2400 in a view of 600 the bar is 150 long and moves from 0 to 450. The test
  // above also keeps the division below from being by zero.
  const int length = std::max(SHORTEST, int(m_height / whole * m_height));
  bitmap.fillRect({m_width - WIDTH - GAP, int(m_scrolled / (whole - m_height) * (m_height - length)), WIDTH, length},
                  SCROLL_BAR);
}

}  // namespace platform::web
