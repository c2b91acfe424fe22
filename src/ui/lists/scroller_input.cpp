// How a finger and the wheel move the scroller.

#include <algorithm>

#include "engine/mouse.h"
#include "platform/system/facts.h"
#include "ui/lists/scroller.h"

namespace {

constexpr int WHEEL_STEP = 15;      // points for one unit of the wheel
constexpr int WHEEL_UPDATES = 100;  // after the last notch, until the scroll ends

}  // namespace

void kv_Scroller::ResetScroll() {
  for (Axis* axis : axes()) {
    axis->movement.stop();
    axis->velocities = {};
    if (!IsDragReady()) axis->touch = 0;  // lists are refilled under a finger that pulls past their end
    axis->touchStart = axis->touchBefore = axis->touch;
    axis->dragStart = axis->previous = axis->position;
  }
  m_isStopped = m_hasTouchMoved = false;
}

// --- What the input leaves ---

int kv_Scroller::OnMouseDown(kv_Point point, kv_Mouse& mouse) {
  const kv_Ref held(this);
  const int answer = kv_CoreControl::OnMouseDown(point, mouse);
  if (kv_ReturnCodeType::CONTINUE(answer)) return answer;
  ResetScroll();
  m_wheelCountdown.reset();
  m_horizontal.touchStart = m_horizontal.touchBefore = m_horizontal.touch = point.x;
  m_vertical.touchStart = m_vertical.touchBefore = m_vertical.touch = point.y;
  return answer;
}

void kv_Scroller::OnDrag(kv_Point point) {
  m_horizontal.touch = point.x, m_vertical.touch = point.y;
  m_hasTouchMoved = true;
}

// A notch is a drag from 0 that one update carries out. The first one only starts the drag.
int kv_Scroller::OnMouseWheeling(kv_Point point, kv_Mouse& mouse) {
  const kv_Ref held(this);
  const int answer = kv_CoreControl::OnMouseWheeling(point, mouse);
  if (kv_ReturnCodeType::CONTINUE(answer) || IsDragReady()) return answer;
  ResetScroll();
  m_vertical.touch = double(mouse.Wheeling()) * WHEEL_STEP;
  m_hasTouchMoved = true;
  m_wheelCountdown = WHEEL_UPDATES;
  return answer;
}

// --- What an update makes of it ---

void kv_Scroller::updateWheel() {
  if (!m_wheelCountdown || --*m_wheelCountdown >= 0) return;
  m_wheelCountdown.reset();
  if (!m_vertical.movement.isRunning()) finishScrollingVertically();
  if (m_isScrolling && !isMoving()) finishScrollingHorizontally();  // the wheel has stopped it on its way
}

void kv_Scroller::updateDrag(double ms) {
  // A notch of the wheel has no velocity, and neither has a move while the clock stands.
  for (Axis* axis : axes()) {
    const double moved = axis->touch - std::exchange(axis->touchBefore, axis->touch);
    if (ms > 0 && !m_wheelCountdown) axis->velocities.add(moved / ms);
  }
  startDragIfDue(m_horizontal, horizontalScrollPolicy);
  startDragIfDue(m_vertical, verticalScrollPolicy);
  for (Axis* axis : axes())
    if (axis->isDragging && !axis->movement.isRunning()) followTouch(*axis, axis->touch);
  if (m_wheelCountdown) m_hasTouchMoved = false;
}

void kv_Scroller::startDragIfDue(Axis& axis, const std::string& policy) {
  if (axis.isDragging) return;
  if (policy != SCROLL_POLICY_ON && (policy != SCROLL_POLICY_AUTO || axis.range.min == axis.range.max)) return;
  if (std::abs(axis.touch - axis.touchStart) / platform::facts().dotsPerInch < minimumDragDistance) return;

  const bool isFirst = !m_horizontal.isDragging && !m_vertical.isDragging;
  if (&axis == &m_horizontal && !m_wheelCountdown) m_vertical.touchStart = m_vertical.touch;
  axis.touchStart = axis.touch;
  axis.dragStart = axis.position;
  axis.isDragging = true;
  if (isFirst) startScroll();
}

void kv_Scroller::followTouch(Axis& axis, double touch) {
  const double wanted = axis.dragStart + axis.touchStart - touch;
  const double edge = std::clamp(wanted, axis.range.min, axis.range.max);
  const bool wasPastEdge = std::exchange(m_isPastEdge, wanted != edge);
  if (m_isPastEdge && !wasPastEdge)
    dispatchEventWith(wanted < edge ? kv_EventType_UIEvent::SCROLL_ON_BEGIN : kv_EventType_UIEvent::SCROLL_ON_END);
  const double limit = hasElasticEdges ? std::max(axis.step - 1, 0) : 0;
  setPosition(axis, edge + std::clamp((wanted - edge) * elasticity, -limit, limit));
}

// --- The release ---

// Every scroller hears every release, wherever its press was.
void kv_Scroller::OnEndDrag() {
  const kv_Ref held(this);
  kv_CoreControl::OnEndDrag();
  if (!IsGone()) endGesture();
}

void kv_Scroller::DeActivatingCall() {
  if (IsDragReady()) endGesture();  // its release will not come
}

void kv_Scroller::endGesture() {
  m_hasTouchMoved = false;
  for (Axis* axis : axes()) {
    if (axis->movement.isRunning()) continue;  // the press was elsewhere, or it would have stopped it
    if (!axis->isDragging && restingPlace(*axis) == axis->position) continue;
    if (!axis->range.contains(axis->position) || (hasElasticItemEdge && !restsOnItem(*axis))) finish(*axis);
    else if (axis->isDragging) throwAxis(*axis, axis->velocities.take());
  }
  if (m_isScrolling && !isMoving()) completeScroll();  // the press has stopped a movement that no drag began
}

bool kv_Scroller::restsOnItem(const Axis& axis) const {
  return axis.step != 0 && std::fmod(axis.position, axis.step) == 0;
}
