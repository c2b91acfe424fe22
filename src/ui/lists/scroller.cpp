// The scroller's positions, and the movements that it makes by itself.

#include "ui/lists/scroller.h"

#include <algorithm>

#include "base/maths/numbers.h"
#include "ui/core/control_factory.h"
#include "ui/core/property.h"
#include "ui/documents/ui_record.h"

// --- Life ---

void kv_Scroller::InitializedCall() {
  // A bar that one of the skin setters has already made is kept; after this both axes have one.
  for (Axis* axis : axes())
    if (!axis->bar) replaceBar(*axis, "");
}

void kv_Scroller::replaceBar(Axis& axis, std::string path) {
  // Read before the exchange puts the new bar in its place. Without an old bar the new one starts
  // hidden.
  const bool isShown = axis.bar && axis.bar->visible();
  const auto before = std::exchange(axis.bar, kv_ControlFactory::Create<kv_Scrollbar>());
  axis.bar->setSkinres(std::move(path));
  axis.bar->Initialize();
  axis.bar->SetVisible_NoAnim(isShown);
  if (!before) return;
  axis.bar->setLocalColor(before->LocalColor());
  axis.bar->MoveTo(before->local_x(), before->local_y());
  before->dispose();
}

void kv_Scroller::dispose() {
  // The movements go first, because their callbacks write to the axes and could start a snap.
  stopScrolling();
  m_request.reset();
  m_invalid = {};
  for (Axis* axis : axes()) kv_SafeDispose(std::exchange(axis->bar, nullptr).get());
  kv_CoreControl::dispose();
}

const kv_PropertyTable& kv_Scroller::properties() const {
  using S = kv_Scroller;
  using P = kv_Property;
  static const kv_PropertyTable table(
      kv_CoreControl::properties(),
      {
          P::of<&S::horizontalScrollPolicy>("horizontalScrollPolicy"),
          P::of<&S::verticalScrollPolicy>("verticalScrollPolicy"),
          P::of<&S::scrollBarDisplayMode>("scrollBarDisplayMode"),
          P::of<&S::clipContent>("clipContent"),
          P::of<&S::hasElasticEdges>("hasElasticEdges"),
          P::of<&S::elasticity>("elasticity"),
          P::of<&S::hasElasticItemEdge>("hasElasticItemEdge"),
          P::of<&S::perScroll>("perScroll"),
          P::of<&S::minimumDragDistance>("minimumDragDistance"),
          P::of<&S::elasticSnapDuration>("elasticSnapDuration"),
          P::of<&S::throwEase>("throwEase"),
          P::of<&S::hideScrollBarAnimationDuration>("hideScrollBarAnimationDuration"),
          P::of<&S::hideScrollBarAnimationEase>("hideScrollBarAnimationEase"),
          P::of<&S::snapScrollPositionToPixels, &S::setSnapScrollPositionToPixels>("snapScrollPositionToPixels"),
          P::of<&S::pageWidth>("pageWidth"),
          P::of<&S::pageHeight>("pageHeight"),
          P::of<&S::horizontalScrollPosition, &S::setHorizontalScrollPosition>("horizontalScrollPosition"),
          P::of<&S::verticalScrollPosition, &S::setVerticalScrollPosition>("verticalScrollPosition"),
          P::method<&S::setHorizontalScrollBarSkin>("horizontalScrollBarSkin"),
          P::method<&S::setVerticalScrollBarSkin>("verticalScrollBarSkin"),
      });
  return table;
}

void kv_Scroller::describeBody(kv_UIRecord& record) {
  kv_CoreControl::describeBody(record);
  record.field("clipcontent", clipContent);
  record.field("elasticitem", hasElasticItemEdge);
}

// Reasons are compared whole, not as bits, so one call notes one reason; setPosition therefore
// calls it twice.
void kv_Scroller::Invalidate(int reason) {
  m_invalid.layout |= reason == INVALIDATE_FLAG_LAYOUT;
  m_invalid.scroll |= reason == INVALIDATE_FLAG_SCROLL;
  m_invalid.data |= reason == INVALIDATE_FLAG_DATA;
  m_invalid.selected |= reason == INVALIDATE_FLAG_SELECTED;
  m_invalid.styles |= reason == INVALIDATE_FLAG_STYLES;
}

void kv_Scroller::Update(double elapsed) {
  kv_CoreControl::Update(elapsed);
  // While the control is gone, a request stays in m_request and runs at the first update after
  // that.
  if (IsGone()) return;
  for (Axis* axis : axes())
    if (axis->movement.isLost()) axis->movement.forget(), finish(*axis);
  // Taken out before it runs, so that a request which a listener makes meanwhile is kept for the
  // next update.
  if (const auto request = std::exchange(m_request, std::nullopt)) runRequest(*request);
  updateWheel();
  // The drag reckons in milliseconds, as the velocities do; elapsed is in seconds.
  if (m_hasTouchMoved && !m_isStopped) updateDrag(elapsed * 1000);
}

// --- Positions ---

void kv_Scroller::setPosition(Axis& axis, double position) {
  // Rounding comes before the comparison, so with snapping on, a move from 10 to 10.3 is no change
  // and invalidates nothing.
  position = kv_FiniteOrZero(m_snapsToPixels ? kv_Round(position) : position);
  if (position == axis.position) return;
  // Changes only together with the position, so that restingPlace can tell from the two which way
  // the content last went.
  axis.previous = std::exchange(axis.position, position);
  Invalidate(INVALIDATE_FLAG_SCROLL);
  Invalidate(INVALIDATE_FLAG_DATA);
}

void kv_Scroller::setSnapScrollPositionToPixels(bool snaps) {
  m_snapsToPixels = snaps;
  for (Axis* axis : axes()) setPosition(*axis, axis->position);
}

void kv_Scroller::stopScrolling() {
  for (Axis* axis : axes()) axis->movement.stop(), axis->velocities = {};
  m_isStopped = true;
}

void kv_Scroller::scrollToPosition(double horizontal, double vertical, double duration) {
  // Dropped also for an immediate jump, which an older request would otherwise undo at the next
  // update.
  m_request.reset();
  if (duration > 0) return void(m_request = Request{false, horizontal, vertical, duration});
  if (!std::isnan(horizontal)) setPosition(m_horizontal, horizontal);
  if (!std::isnan(vertical)) setPosition(m_vertical, vertical);
  stopScrolling();
}

void kv_Scroller::scrollToPageIndex(int horizontal, int vertical, double duration) {
  // Asking for the page that is current already calls off a waiting page request, but leaves a
  // waiting position request alone.
  const bool changes =
      (horizontal >= 0 && horizontal != m_horizontal.page) || (vertical >= 0 && vertical != m_vertical.page);
  if (changes) m_request = Request{true, double(horizontal), double(vertical), duration};
  else if (m_request && m_request->isForPages) m_request.reset();
}

int kv_Scroller::verticalPageIndex() const {
  return m_request && m_request->isForPages && m_request->vertical >= 0 ? int(m_request->vertical) : m_vertical.page;
}

void kv_Scroller::runRequest(const Request& request) {
  if (request.isForPages) throwToPage(int(request.horizontal), int(request.vertical), request.duration);
  else throwTo(request.horizontal, request.vertical, request.duration);
}

// --- Movements ---

void kv_Scroller::scrollThrowTo(int steps) {
  constexpr double DURATION = 0.24;
  // Counted from the target and not the position, so quick calls add up: with a step of 100, a
  // second call made while the first is at 40 on its way to 100 goes on to 200. Before the first
  // movement the target is NaN and counts as 0.
  throwTo(kv_FiniteOrZero(m_horizontal.throwTarget) + double(m_horizontal.step) * steps, NAN, DURATION);
}

void kv_Scroller::throwToPage(int horizontal, int vertical, double duration) {
  const auto turn = [](Axis& axis, int page, double size) {
    if (page >= 0) axis.page = page;
    // Only the position is clamped, not the page: with a size of 300 and a range up to 1000, page
    // 4 stops at 1000 and is still noted as 4. A negative page keeps the axis where it is, within
    // its range.
    return std::clamp(page >= 0 ? size * page : axis.position, axis.range.min, axis.range.max);
  };
  const double x = turn(m_horizontal, horizontal, pageWidth), y = turn(m_vertical, vertical, pageHeight);
  if (duration > 0) return throwTo(x, y, duration);
  setPosition(m_horizontal, x);
  setPosition(m_vertical, y);
}

void kv_Scroller::throwTo(double horizontal, double vertical, double duration) {
  if (!std::isnan(horizontal)) moveAxis(m_horizontal, kv_FiniteOrZero(horizontal), duration);
  if (!std::isnan(vertical)) moveAxis(m_vertical, kv_FiniteOrZero(vertical), duration);
  // Without a tween there is no onComplete to end the scroll that moveAxis began. If none began,
  // this does nothing.
  if (duration == 0) completeScroll();
}

void kv_Scroller::moveAxis(Axis& axis, double target, double duration) {
  // Stopped first, or the old tween and the new one would both set the position.
  axis.movement.stop();
  if (IsGone()) return;
  if (axis.position == target) return finish(axis);
  startScroll();
  if (duration == 0) return setPosition(axis, target);

  axis.throwTarget = target;
  const auto tween = kv_Tween::fromPool(duration, throwEase);
  tween->animate({this, [&axis](double& position) { position = axis.position; }},
                 {this, [this, &axis](double position) { setPosition(axis, position); }}, target);
  // The slot is cleared before finish, which may start a snap in it and which cannot complete the
  // scroll while a movement counts as running.
  tween->onComplete = {this, [this, &axis, target] {
                         axis.movement.forget();
                         setPosition(axis, target);  // its last step may be off by a rounding
                         finish(axis);
                       }};
  axis.movement.start(tween);
}

void kv_Scroller::throwAxis(Axis& axis, double velocity) {
  // A release this slow is no throw, but the axis still has to settle, on an item or back inside
  // its range.
  if (!kv_Throw::isFastEnough(velocity)) return finish(axis);
  const kv_Throw thrown = kv_Throw::from(axis.position, velocity, axis.range, hasElasticEdges);
  moveAxis(axis, thrown.target, thrown.seconds);
}

// The step after every drag, throw and snap.
void kv_Scroller::finish(Axis& axis) {
  const double target = restingPlace(axis);
  // Sideways, less than one point off is near enough: at 199.4 with a target of 200 the scroll
  // ends, whereas a vertical axis still moves the last 0.6.
  const bool isThere = &axis == &m_horizontal ? std::abs(target - axis.position) < 1 : target == axis.position;
  axis.isDragging = false;
  axis.throwTarget = target;
  if (!isThere) moveAxis(axis, target, elasticSnapDuration);
  // A snap with a duration comes back to finish through its onComplete and ends the scroll then;
  // one without has already jumped, so it ends here.
  if (isThere || elasticSnapDuration == 0) completeScroll();
}

double kv_Scroller::restingPlace(const Axis& axis) const {
  // An edge itself does not count as inside, so the content can rest there even between two items:
  // with a range up to 250 and a step of 100, position 250 stays 250. A step of 0 must not reach
  // the division below.
  const bool isInside = axis.position > axis.range.min && axis.position < axis.range.max;
  if (!isInside || !hasElasticItemEdge || axis.step == 0)
    return std::clamp(axis.position, axis.range.min, axis.range.max);

  const double lower = std::floor(axis.position / axis.step) * axis.step;
  // Sideways, a threshold other than the half counts only on the way forwards.
  const bool mayAdvance = &axis == &m_vertical || perScroll == 0.5 || axis.previous < axis.position;
  // With a step of 100 and perScroll 0.3, a horizontal position of 240 goes on to 300 if it was
  // 230 before, and back to 200 if it was 245.
  return mayAdvance && axis.position - lower > perScroll * axis.step ? lower + axis.step : lower;
}

void kv_Scroller::startScroll() {
  // Every moveAxis that sets off calls this, but only the first one in a gesture sends the event.
  if (!std::exchange(m_isScrolling, true)) dispatchEventWith(kv_EventType_UIEvent::SCROLL_START);
}

void kv_Scroller::completeScroll() {
  // An axis that settles while the other still moves or is dragged does not end the scroll; the
  // last one to settle does.
  if (!m_isScrolling || isMoving() || m_horizontal.isDragging || m_vertical.isDragging) return;
  // Cleared before the event, so that a listener can begin a new scroll with its own SCROLL_START.
  m_isScrolling = false;
  dispatchEventWith(kv_EventType_UIEvent::SCROLL_COMPLETE);
}
