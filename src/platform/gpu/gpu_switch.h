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

// A context that is made while one lives is blind: it takes everything and keeps nothing, without a driver. For tests
// that nobody watches: textures and their pictures are most of the memory that a client touches at its start.
class BlindGpu {
 public:
  BlindGpu() { ++s_count; }
  ~BlindGpu() { --s_count; }
  BlindGpu(const BlindGpu&) = delete;
  BlindGpu& operator=(const BlindGpu&) = delete;

  static bool isOn() { return s_count > 0; }

 private:
  static inline int s_count = 0;
};

}  // namespace platform
