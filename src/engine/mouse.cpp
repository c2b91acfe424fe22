/*
 * Queues mouse events as they arrive and replays them one by one within the frame. Begin() opens
 * the replay, each NextBuffer() applies one event to position, press places and button histories,
 * and End() empties the queue. So the state that layers query belongs to the event just read,
 * while m_held follows the real buttons at arrival. Where the two disagree at the end of a frame,
 * End() settles it. A left press may be held back as a mere move until its release, duration or
 * distance decides what it was.
 */
#include "engine/mouse.h"

#include <algorithm>

#include "base/maths/numbers.h"
#include "base/time/time_helper.h"

namespace {

constexpr kv_Point NOWHERE{4294967295.0, 4294967295.0};

int typeOf(platform::MouseInput::Kind kind) {
  switch (kind) {
    case platform::MouseInput::Release:
      return kv_EMouseEventType::BUTTON_UP;
    case platform::MouseInput::Press:
      return kv_EMouseEventType::BUTTON_DOWN;
    case platform::MouseInput::Move:
      return kv_EMouseEventType::MOVE;
    case platform::MouseInput::Wheel:
      return kv_EMouseEventType::WHEEL;
    case platform::MouseInput::Leave:
      return kv_EMouseEventType::LEAVE_OUT;
  }
  return kv_EMouseEventType::NONE;
}

}  // namespace

kv_Mouse::kv_Mouse(kv_Ref<platform::Notifier> stage, platform::DisplayContainer* target, Convert convert)
    : m_stage(std::move(stage)), m_target(target), m_convert(std::move(convert)), m_ptCurPos(NOWHERE) {
  m_listDownPos.fill(NOWHERE);
  // Each history carries its own button number from the start, so a release copied from it in
  // End() goes back to the right one. clear() then sets type and time.
  for (int button = 0; button < 4; ++button)
    m_stackHistory[std::size_t(button)].fill({.m_buttonType = button, .m_hasPosition = true, .m_position = NOWHERE});
  clear();
}

void kv_Mouse::dispose() {
  Stop();
  m_stage = nullptr;
  m_convert = nullptr;
  m_look = nullptr;
  kv_IBase::dispose();
}

// Every button reads as released; places stay.
void kv_Mouse::clear() {
  m_queue.clear();
  m_held.fill(false);
  // A press that was held back must not turn into a real one after the clearing.
  m_passedOverAt = 0;
  for (History& history : m_stackHistory)
    for (kv_MouseEventBuffer& event : history) {
      event.m_eventType = kv_EMouseEventType::BUTTON_UP;
      event.m_occurTime = qd_TimeHelper::GetTickCount();
      event.m_delta = 0;
    }
}

bool kv_Mouse::Start() {
  if (!m_stage) return false;
  m_stage->add<&kv_Mouse::onMouse>(platform::MOUSE, this);
  return true;
}

void kv_Mouse::Stop() {
  if (m_stage) m_stage->remove<&kv_Mouse::onMouse>(platform::MOUSE, this);
}

void kv_Mouse::setPause(bool pause) {
  if (std::exchange(m_pausing, pause) != pause) clear();
}

// A button that went down in the game is let go whatever lies under the pointer then.
void kv_Mouse::onMouse(const platform::MouseInput& input) {
  const int type = typeOf(input.kind);
  const auto button = std::size_t(input.button);
  const bool ending = type == kv_EMouseEventType::BUTTON_UP && m_held[button];
  const bool placed = type != kv_EMouseEventType::LEAVE_OUT;
  // Leaving the window has no target, so it is exempt from the test. While paused even releases
  // are dropped, which leaves no button stuck because setPause() has cleared them.
  if (m_pausing || (placed && !ending && !kv_IsGameInput(*m_target, input.target))) return;
  if (type == kv_EMouseEventType::BUTTON_DOWN) m_held[button] = true;
  if (type == kv_EMouseEventType::BUTTON_UP) m_held[button] = false;

  kv_MouseEventBuffer event{.m_eventType = type,
                            .m_buttonType = int(input.button),
                            .m_occurTime = qd_TimeHelper::GetTickCount(),
                            .m_realTime = qd_TimeHelper::GetRealTickCount(),
                            .m_hasPosition = placed,
                            .m_position = {input.x, input.y},
                            .m_delta = input.delta};
  kv_MouseEventBuffer* last = m_queue.last();
  // A repeat of the last type and button is merged into it: the newer place and time win and the
  // deltas add up, so wheel steps of 3, 3 and 3 become 9. A full queue does not merge but leaves
  // the choice to push().
  if (m_queue.full() || !last || last->m_eventType != type || last->m_buttonType != event.m_buttonType) {
    m_queue.push(event);
    return;
  }
  event.m_delta += last->m_delta;
  *last = event;
}

int kv_Mouse::Begin() {
  kv_SecondTap::setActing(false);
  // The start of the previous frame, against which passOver() has a tap judged.
  m_frameBefore = std::exchange(m_frameAt, qd_TimeHelper::GetRealTickCount());
  // A frame without input still gets one event. Through it a finger that rests without moving can
  // become a press in passOver().
  if (!m_queue.last()) m_queue.push({.m_occurTime = qd_TimeHelper::GetTickCount()});
  return m_queue.begin();
}

const kv_MouseEventBuffer* kv_Mouse::NextBuffer() {
  const kv_MouseEventBuffer* event = m_queue.next();
  // Works on a copy. The returned event keeps its window coordinates and its original type, even
  // where apply() converts or reinterprets them.
  if (event) apply(*event);
  return event;
}

// A release that no layer saw, because input was locked or the queue full, still ends the press.
void kv_Mouse::End() {
  m_queue.clear();
  if (!m_held[kv_MouseType::LBUTTON]) m_passedOverAt = 0;
  for (int button = kv_MouseType::LBUTTON; button <= kv_MouseType::RBUTTON; ++button) {
    // Released in fact, but still down in the history that the queries read.
    if (m_held[std::size_t(button)] || !IsKeyDown(button)) continue;
    kv_MouseEventBuffer release = latest(button);
    release.m_eventType = kv_EMouseEventType::BUTTON_UP;
    release.m_occurTime = qd_TimeHelper::GetTickCount();
    // Not a number drawn from apply(), since this release was never replayed.
    release.m_iFrameCtr = 0;
    remember(release);
  }
}

void kv_Mouse::apply(kv_MouseEventBuffer event) {
  // Counts applied events, not frames: several in one frame get different numbers.
  event.m_iFrameCtr = ++m_iFrameCtr;
  if (event.m_hasPosition) {
    if (m_convert) event.m_position = m_convert(event.m_position);
    m_ptCurPos = event.m_position;
  }
  // Before passOver(), which measures the distance from here. A press that is held back is
  // recorded too, so a later drag starts where the finger came down.
  if (event.m_eventType == kv_EMouseEventType::BUTTON_DOWN)
    m_listDownPos[std::size_t(event.m_buttonType)] = event.m_position;
  passOver(event);
  // Tested after passOver(), which takes the button from an event that it holds back.
  if (event.m_buttonType == kv_MouseType::LBUTTON) kv_SecondTap::setActing(true);
  if (event.m_eventType == kv_EMouseEventType::BUTTON_UP && IsDrag(kv_MouseType::LBUTTON))
    m_secondTap.forget();  // a drag was no first tap
  // The filler event of a quiet frame says nothing about where the pointer is.
  if (event.m_eventType != kv_EMouseEventType::NONE) m_isOutStage = event.m_eventType == kv_EMouseEventType::LEAVE_OUT;
  remember(event);
}

// A press that was meant for something else is only a move. One that lasts or leads away is no tap, and begins then.
void kv_Mouse::passOver(kv_MouseEventBuffer& event) {
  using Type = kv_EMouseEventType;
  const std::int64_t now = qd_TimeHelper::GetRealTickCount();
  const bool isLeft = event.m_buttonType == kv_MouseType::LBUTTON;
  // 0 means that no press is held back. Otherwise this keeps the real time at which the holding
  // back began.
  if (isLeft && event.m_eventType == Type::BUTTON_DOWN && m_look)
    m_passedOverAt = m_secondTap.isMeant(m_look(event.m_position), event.m_realTime, m_frameBefore) ? 0 : now;
  if (m_passedOverAt == 0) return;
  const double moved = qd_PointHelper::Dist(GetDownPos(kv_MouseType::LBUTTON), m_ptCurPos);
  const bool lasts = m_held[kv_MouseType::LBUTTON] && now - m_passedOverAt >= kv_SecondTap::HOLD_MS;
  // Press and release both become moves, so a quick tap that was not meant never shows as a click.
  if (isLeft) {
    if (event.m_eventType == Type::BUTTON_UP) m_passedOverAt = 0;
    event.m_buttonType = kv_MouseType::NONE, event.m_eventType = Type::MOVE;
  } else if ((lasts || moved > kv_SecondTap::FINGER_WIDTH) &&
             (event.m_eventType == Type::NONE || event.m_eventType == Type::MOVE)) {
    event.m_buttonType = kv_MouseType::LBUTTON, event.m_eventType = Type::BUTTON_DOWN;
    // Where the finger came down, and the move follows: it would press what lies at the end of a quick flick.
    if (moved > kv_SecondTap::FINGER_WIDTH) m_ptCurPos = GetDownPos(kv_MouseType::LBUTTON), m_queue.again();
    // The reset also keeps an event that again() brings back from becoming a second press: it
    // passes as the move that follows.
    event.m_position = m_ptCurPos, m_passedOverAt = 0;
  }
}

void kv_Mouse::remember(const kv_MouseEventBuffer& event) {
  History& history = m_stackHistory[std::size_t(event.m_buttonType)];
  // The newest event is in front and the oldest falls out, which limits how far back isDouble()
  // can look.
  std::shift_right(history.begin(), history.end(), 1);
  history.front() = event;
}

bool kv_Mouse::IsDrag(int button) const {
  const kv_Point from = GetDownPos(button);
  // Compared in whole units; a distance of exactly DIST_STARTDRAG is not yet a drag.
  const double dx = kv_ToInt(m_ptCurPos.x - from.x), dy = kv_ToInt(m_ptCurPos.y - from.y);
  return dx * dx + dy * dy > DIST_STARTDRAG * DIST_STARTDRAG;
}

int kv_Mouse::KeyDownDelay(int button) const {
  // Game time, unlike the keyboard's delay, which uses the real clock.
  return IsKeyDown(button) ? int(qd_TimeHelper::GetTickCount() - latest(button).m_occurTime) : 0;
}

bool kv_Mouse::IsDblKeyDownOnce(int button) const {
  return IsKeyDownOnce(button) && isDouble(button, kv_EMouseEventType::BUTTON_DOWN);
}

bool kv_Mouse::IsDblKeyUpOnce(int button) const {
  return IsKeyUpOnce(button) && isDouble(button, kv_EMouseEventType::BUTTON_UP);
}

bool kv_Mouse::isDouble(int button, int type) const {
  const History& history = m_stackHistory[std::size_t(button)];
  // Starts behind the newest event and skips other types: in press, release, press it compares the
  // two presses. Both limits are inclusive.
  const auto before = std::find_if(history.begin() + 1, history.end(), [&](auto& e) { return e.m_eventType == type; });
  return before != history.end() && latest(button).m_occurTime - before->m_occurTime <= DBL_CLICK_SPEED &&
         std::floor(qd_PointHelper::DistSQ(latest(button).m_position, before->m_position)) <= DBL_CLICK_RADIUS_SQ;
}

bool kv_Mouse::Exist() const {
  // The first event stays readable after End() has emptied the queue, so the answer holds until
  // another event takes its place. A frame with just the filler event gives false.
  const kv_MouseEventBuffer& first = m_queue.first();
  return first.m_buttonType != kv_MouseType::NONE || first.m_eventType != kv_EMouseEventType::NONE;
}
