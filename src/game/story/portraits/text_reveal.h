#pragma once

#include <string>
#include <vector>

#include "game/story/portraits/portrait_commander.h"

// A text that appears character by character, at the speeds that its tags ask for.
class TextReveal {
 public:
  TextReveal() = default;
  TextReveal(std::string text, std::vector<PortraitTextSpeed> speeds);

  std::string shown() const;  // marks and all
  bool isComplete() const { return m_count == m_ends.size() && m_speeds.empty(); }
  void setSpeed(double secondsACharacter);  // 0 is the usual one

  bool update(double elapsed);  // true when more has appeared, or the last pause is over
  void complete();              // up to the next place that waits for a tap; at such a place it only goes on

 private:
  bool isAtChange() const;
  bool passChanges();

  std::string m_text;
  std::vector<std::size_t> m_ends;
  std::vector<PortraitTextSpeed> m_speeds;  // still to come
  std::size_t m_count = 0;
  double m_speed = 0, m_time = 0;
};
