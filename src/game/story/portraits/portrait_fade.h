#pragma once

#include <algorithm>

// How much of a fade an update brings. One that takes no time ends at its first, even while the clock stands.
inline double fadeStep(double elapsed, double seconds) { return seconds > 0 ? elapsed / seconds : 1; }

// A strength that fades out from 1 to 0, or in from 0 to 1.
class PortraitFade {
 public:
  enum End { NONE, OUT = 1, IN = 2 };  // bits

  void setTime(double seconds) { m_time = seconds; }  // of both ways; 1 by itself
  void startOut() { m_value = 1, m_isOut = true; }
  void startIn() { m_value = 0, m_isIn = true; }

  bool isIn() const { return m_isIn; }
  double value() const { return m_value; }

  int update(double elapsed) {  // gives what has ended
    const double step = fadeStep(elapsed, m_time);
    int ended = NONE;
    if (m_isOut && (m_value = std::max(m_value - step, 0.0)) == 0) m_isOut = false, ended |= OUT;
    if (m_isIn && (m_value = std::min(m_value + step, 1.0)) == 1) m_isIn = false, ended |= IN;
    return ended;
  }

 private:
  double m_time = 1, m_value = 1;
  bool m_isOut = false, m_isIn = false;
};
