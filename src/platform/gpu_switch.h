#pragma once

#include <utility>

namespace platform {

// While one lives it says whether the window is drawn. Off, the draw calls aimed at the back buffer and the swap are
// dropped, and all else goes on: tests run thousands of frames on a software renderer that nobody looks at. Whoever
// reads the back buffer turns it on for the while.
class WindowDrawing {
 public:
  explicit WindowDrawing(bool on) : m_before(std::exchange(s_isOn, on)) {}
  ~WindowDrawing() { s_isOn = m_before; }
  WindowDrawing(const WindowDrawing&) = delete;
  WindowDrawing& operator=(const WindowDrawing&) = delete;

  static bool isOn() { return s_isOn; }

 private:
  static inline bool s_isOn = true;
  bool m_before;
};

}  // namespace platform
