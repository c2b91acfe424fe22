#pragma once

#include <cstdint>
#include <string_view>

#include "base/maths/geometry.h"

class kv_Mouse;

// What the left button did in one event of the mouse.
struct ESceneMouseState {
  enum : int {
    NONE = 0,
    FIRST_DOWN = 0x100,
    FIRST_CLICK = 0x200,  // up without a drag
    WAIT_FOR_DRAG = 0x400,
    DRAG_MASK = 0x800,
    DRAG_START = 0x801,
    DRAG_DOING_HOLD = 0x802,
    DRAG_DOING_MOVE = 0x804,
    DRAG_END = 0x1000
  };
  static constexpr bool isHeld(int state) { return state == WAIT_FOR_DRAG || (state & DRAG_MASK); }
  static std::string_view toString(int state);
};

// Tells taps from holds and drags, event by event. A hold becomes a drag by time alone.
class MouseWorker {
 public:
  int OnMouseProcessed(kv_Point point, const kv_Mouse& mouse);
  int CurState() const { return m_state; }
  kv_Point TouchStartPt() const { return m_touchStart; }

  // What the place makes of this event. The next one clears both.
  void SetCanMove(bool can) { m_canMove = can; }
  bool IsCanMove() const { return m_canMove; }
  void SetStopMove(bool stop) { m_stopMove = stop; }
  bool IsStopMove() const { return m_stopMove; }

 private:
  int stateWhileHeld(kv_Point point);

  // Of the game clock. 0: the button has been seen up. It begins far ahead, so a button that was down before never
  // drags.
  std::int64_t m_touchStartTick = 0x7FFFFFFF;
  kv_Point m_touchStart, m_dragHold;
  int m_state = ESceneMouseState::NONE;
  bool m_isDragging = false, m_canMove = false, m_stopMove = false;
};
