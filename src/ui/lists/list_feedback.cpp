// What tells that a list scrolls: its bar and the arrows.

#include <algorithm>

#include "render/render_stacks.h"
#include "ui/lists/list_control.h"

using namespace kv_ScrollArrows;

// --- The bar ---

kv_Scrollbar* kv_ListControl::bar() const {
  // Null without a direction or once the bar is gone, so its users ask again each time and don't
  // keep the pointer.
  kv_Scrollbar* own = hasLayout() ? axis().bar.get() : nullptr;
  return own && !own->IsGone() ? own : nullptr;
}

double kv_ListControl::scrollbaralpha() const { return bar() ? bar()->LocalColor().MA() : 0; }

void kv_ListControl::setScrollbaralpha(double alpha) {
  if (!bar()) return;
  bar()->LocalColor().setMA(alpha);
  // The mode may have changed since the last style step, so each alpha that a fade writes hides
  // the bar again.
  if (scrollBarDisplayMode == SCROLL_BAR_DISPLAY_MODE_NONE) bar()->setVisible(false);
}

void kv_ListControl::InvalidateStyle() {
  InvalidateScrollStyle();
  InvalidateScrollPos();
}

// The horizontal policy decides for a vertical bar too.
void kv_ListControl::InvalidateScrollStyle() {
  if (!bar()) return;
  bar()->setVisible(horizontalScrollPolicy == SCROLL_POLICY_ON || horizontalScrollPolicy == SCROLL_POLICY_AUTO);
  // The mode comes after the policy: FIXED shows the bar even where the policy hid it, while FLOAT
  // keeps the policy's choice and starts at alpha 0, until a scroll fades it in.
  if (scrollBarDisplayMode == SCROLL_BAR_DISPLAY_MODE_FLOAT) setScrollbaralpha(0);
  else if (scrollBarDisplayMode == SCROLL_BAR_DISPLAY_MODE_FIXED) bar()->setVisible(true), setScrollbaralpha(1);
  else if (scrollBarDisplayMode == SCROLL_BAR_DISPLAY_MODE_NONE) bar()->setVisible(false);
}

// Along the lower or the right edge, outside the box.
void kv_ListControl::InvalidateScrollPos() {
  if (!bar()) return;
  // Comes first, since the bar takes its size from the document and the offset below needs its
  // length.
  bar()->readOnce(m_isHorizontal ? SCROLLBAR_H_TEMPLATE : SCROLLBAR_V_TEMPLATE);
  // Past the end the position divides by itself, so the ratio stops at 1; at 0 or before the start
  // it is 0, which also avoids 0/0. With a range of 400, position 100, a list of 300 and a bar of
  // 60, the offset is 0.25 * 240 = 60.
  const double ratio = axis().position > 0 ? axis().position / std::max(axis().range.max, axis().position) : 0;
  const int offset = std::max(int(ratio * (lengthOf(*this) - lengthOf(*bar()))), 0);
  m_isHorizontal ? bar()->MoveTo(offset, height()) : bar()->MoveTo(width(), offset);
}

void kv_ListControl::startScroll() {
  kv_Scroller::startScroll();
  fadeBar(1, 0);
}

void kv_ListControl::completeScroll() {
  constexpr double LINGERS = 1;  // seconds
  kv_Scroller::completeScroll();
  fadeBar(scrollBarDisplayMode == SCROLL_BAR_DISPLAY_MODE_FIXED ? 1 : 0, LINGERS);
}

void kv_ListControl::fadeBar(double alpha, double delay) {
  const auto tween = kv_Tween::fromPool(hideScrollBarAnimationDuration, hideScrollBarAnimationEase);
  tween->animate<&kv_ListControl::scrollbaralpha, &kv_ListControl::setScrollbaralpha>(this, alpha);
  tween->setDelay(delay);
  tween->onComplete = {this, [this] { m_barFade.forget(); }};
  m_barFade.start(tween);
}

void kv_ListControl::Update(double elapsed) {
  kv_Scroller::Update(elapsed);
  // A fade that was lost won't bring the bar to its end value, so that is set here from the
  // present state.
  if (!m_barFade.isLost()) return;
  m_barFade.forget();
  setScrollbaralpha(isScrolling() || scrollBarDisplayMode == SCROLL_BAR_DISPLAY_MODE_FIXED ? 1 : 0);
}

// --- The arrows ---

void kv_ListControl::replaceArrow(Side side, std::string path) { placeArrow(side, replace(side, std::move(path))); }

// On the middle of its edge. Its document says where the picture lies from there.
void kv_ListControl::placeArrow(Side side, kv_ScrollArrow& arrow) const {
  if (side == TOP || side == BOTTOM) arrow.MoveTo(width() / 2, side == TOP ? 0 : height());
  else arrow.MoveTo(side == LEFT ? 0 : width(), height() / 2);
}

void kv_ListControl::renderFeedback(kv_IRenderer& renderer, const kv_IRenderableArgs* args) {
  const kv_Pushed pushed(LocalMatrix(), kv_ColorMatrix::IDENTITY);
  for (const Axis* each : {&m_horizontal, &m_vertical})
    if (each->bar && each->bar->LocalColor().MA() > 0) each->bar->Render(renderer, args);
  if (!scissorClipping) return;

  for (const Side side : {TOP, BOTTOM, LEFT, RIGHT}) {
    const Axis& along = side == TOP || side == BOTTOM ? m_vertical : m_horizontal;
    // At position 0 of a range from 0 to 400 only the bottom or right arrow has more on its side;
    // in between both have.
    const bool hasMore =
        side == TOP || side == LEFT ? along.position > along.range.min : along.position < along.range.max;
    if (!m_hasArrow[side] || !hasMore) continue;
    kv_ScrollArrow& arrow = at(side);
    arrow.setVisible(true);
    // The arrow is shared, so it may still stand where another list drew it.
    placeArrow(side, arrow);
    arrow.Render(renderer, args);
  }
}
