/*
 * Turns the left button's raw state into one ESceneMouseState per event. A press notes time and
 * place, holding is judged by stateWhileHeld, and a release ends in a click or a drag's end,
 * depending on whether a drag had begun.
 */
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

int MouseWorker::OnMouseProcessed(kv_Point point, const kv_Mouse& mouse) {
  m_state = State::NONE;
  m_canMove = m_stopMove = false;
  if (mouse.IsKeyDownOnce(kv_MouseType::LBUTTON)) {
    m_state = State::FIRST_DOWN;
    m_touchStartTick = qd_TimeHelper::GetTickCount();
    m_touchStart = point;
  } else if (mouse.IsKeyUpOnce(kv_MouseType::LBUTTON)) {
    // The exchange reads the drag flag and clears it in one step, so the next press starts without
    // a drag.
    m_state = std::exchange(m_isDragging, false) ? State::DRAG_END : State::FIRST_CLICK;
  } else if (mouse.IsKeyDown(kv_MouseType::LBUTTON)) {
    if (m_touchStartTick > 0) m_state = stateWhileHeld(point);
  } else {
    m_isDragging = false;
    m_touchStartTick = 0;
  }
  return m_state;
}

int MouseWorker::stateWhileHeld(kv_Point point) {
  // At exactly 500 ms it still waits; from 501 on the drag starts, even if the pointer has not
  // moved.
  if (!m_isDragging && qd_TimeHelper::GetTickCount() - m_touchStartTick <= DRAG_AFTER_MS) return State::WAIT_FOR_DRAG;
  const kv_Point before = std::exchange(m_dragHold, point);
  if (!std::exchange(m_isDragging, true)) return State::DRAG_START;
  // Measured from the previous held event, not from the press, and squared to spare a root: a step
  // of (60, 80) is exactly 100 long and still a hold.
  return qd_PointHelper::DistSQ(before, point) > FAR_MOVE * FAR_MOVE ? State::DRAG_DOING_MOVE : State::DRAG_DOING_HOLD;
}
