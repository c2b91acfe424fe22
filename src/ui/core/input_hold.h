#pragma once

#include "objects/ref.h"

class kv_CoreControl;

// Keeps a control from taking input until it is released, or ends. Others may hold the same control meanwhile: what it
// had before comes back when the last of them has let go. So nobody else writes the inputenable or inputchildren of a
// control that may be held: the release would undo it.
//   m_hold = kv_InputHold(screen);
//   …
//   m_hold.release();
class kv_InputHold {
 public:
  // The first: presses still end where the control or its children lie. The second: they go through to what is below.
  enum Extent { CHILDREN, WHOLE };

  kv_InputHold() = default;
  explicit kv_InputHold(kv_CoreControl& control, Extent extent = CHILDREN);
  kv_InputHold(kv_InputHold&& other) noexcept = default;
  kv_InputHold& operator=(kv_InputHold&& other) noexcept;
  ~kv_InputHold() { release(); }

  void release();

  static bool covers(const kv_CoreControl& control);  // whether it is held, and by none as a whole

 private:
  kv_Weak<kv_CoreControl> m_control;
  Extent m_extent = CHILDREN;
};
