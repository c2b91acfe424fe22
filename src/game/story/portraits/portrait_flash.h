#pragma once

#include <cstdint>
#include <vector>

class kv_IRenderer;

// A colour that flashes over the whole screen.
class PortraitFlash {
 public:
  enum : int { ARMED, FLASH_FADEIN, FLASH_FADEDURATION, FLASH_FADEOUT, FLASH_FADEEND };

  // Colour, seconds to fade in, to stay and to fade out, greatest alpha. What is missing is 0, and none is no flash.
  void start(const std::vector<double>& values);
  void update(double elapsed);
  void render(kv_IRenderer& renderer) const;

  int state() const { return m_state; }
  double alpha() const { return m_alpha; }

 private:
  void enter(int state);

  bool m_isOn = false;
  std::uint32_t m_colour = 0;
  double m_fadeInTime = 0, m_holdTime = 0, m_fadeOutTime = 0, m_peak = 0;
  int m_state = ARMED;
  double m_elapsed = 0, m_alpha = 0;
};
