#pragma once

// The buttons of the mouse.
struct kv_MouseType {
  enum : int { NONE, LBUTTON, MBUTTON, RBUTTON, BUFFER_SIZE };
};
