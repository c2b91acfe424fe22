#pragma once

class kv_Renderer2D;

// Frames a second, draw calls and memory in the corner of the screen.
class kv_FrameRate {
 public:
  bool visible = false;

  double FPS() const { return m_current; }  // over the last second in which it was visible
  void Render(kv_Renderer2D& renderer, int elapsedMs);

 private:
  void measure(int elapsedMs);

  int m_frames = 0, m_gatheredMs = 0;  // since the last measurement
  double m_current = 0;
  int m_memPrivate = 0, m_memTotal = 0;  // MiB
};
