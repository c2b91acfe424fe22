#include "game/places/running/mouse_worker.h"

#include <utility>

#include "base/time/time_helper.h"
#include "engine/mouse.h"

namespace {

using State = ESceneMouseState;

constexpr std::int64_t DRAG_AFTER_MS = 500;
constexpr double FAR_MOVE = 100;

}  // namespace

std::string_view ESceneMouseState::toString(int state) {
  switch (state) {
    case FIRST_DOWN:
      return "FIRST_DOWN";
    case FIRST_CLICK:
      return "FIRST_CLICK";
    case DRAG_START:
      return "DRAG_START";
    case DRAG_DOING_HOLD:
      return "DRAG_DOING_HOLD";
    case DRAG_DOING_MOVE:
      return "DRAG_DOING_MOVE";
    case DRAG_END:
      return "DRAG_END";
    default:
      return "";
  }
}

int MouseWorker::OnMouseProcessed(kv_Point point, const kv_Mouse& mouse, bool isSomebodyThere) {
  constexpr int LEFT = kv_MouseType::LBUTTON;
  m_state = State::NONE;
  m_canMove = m_stopMove = false;
  if (mouse.IsKeyDownOnce(LEFT)) {
    m_isRepeat = std::exchange(m_hasPicked, false) && isSecondTap(point, isSomebodyThere);
    m_state = m_isRepeat ? State::NONE : State::FIRST_DOWN;
    m_touchStartTick = m_lastTouchTick = qd_TimeHelper::GetTickCount();
    m_touchStart = point;
  } else if (m_isRepeat) {
    const bool isTap = !mouse.IsDrag(LEFT) && mouse.KeyDownDelay(LEFT) < kv_SecondTap::MOST_MS;
    m_isRepeat = isTap && mouse.IsKeyDown(LEFT);
    if (!isTap) m_state = State::FIRST_DOWN;
  } else if (mouse.IsKeyUpOnce(LEFT)) {
    m_state = std::exchange(m_isDragging, false) ? State::DRAG_END : State::FIRST_CLICK;
  } else if (mouse.IsKeyDown(LEFT)) {
    if (m_touchStartTick > 0) m_state = stateWhileHeld(point);
  } else {
    m_isDragging = false;
    m_touchStartTick = 0;
  }
  return m_state;
}

bool MouseWorker::isSecondTap(kv_Point point, bool isSomebodyThere) const {
  const double reach = isSomebodyThere ? kv_Mouse::DIST_STARTDRAG : kv_SecondTap::FINGER_WIDTH;
  return qd_TimeHelper::GetTickCount() - m_lastTouchTick < kv_SecondTap::MOST_MS &&
         qd_PointHelper::Dist(point, m_touchStart) <= reach;
}

int MouseWorker::stateWhileHeld(kv_Point point) {
  if (!m_isDragging && qd_TimeHelper::GetTickCount() - m_touchStartTick <= DRAG_AFTER_MS) return State::WAIT_FOR_DRAG;
  const kv_Point before = std::exchange(m_dragHold, point);
  if (!std::exchange(m_isDragging, true)) return State::DRAG_START;
  return qd_PointHelper::DistSQ(before, point) > FAR_MOVE * FAR_MOVE ? State::DRAG_DOING_MOVE : State::DRAG_DOING_HOLD;
}
