#pragma once

#include <cstdint>

class kv_Renderer2D;

// Frames a second, draw calls and memory in the corner of the screen.
class kv_FrameRate {
 public:
  bool visible = false;

  double FPS() const { return m_current; }  // over the last second in which it was visible
  void Render(kv_Renderer2D& renderer, std::uint32_t frameCounter, int elapsedMs);

 private:
  void measure(std::uint32_t frameCounter, int elapsedMs);

  std::uint32_t m_countedFrom = 0;
  int m_gatheredMs = 0;
  double m_current = 0;
  int m_memPrivate = 0, m_memTotal = 0;  // MiB
};
