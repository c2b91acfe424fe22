#pragma once

#include <string>

#include "platform/clock.h"

// What happened, in order, each with its time on the test clock: most of what goes wrong in an engine is order, so
// tests compare the whole text. "late@120 event@130"
class Timeline {
 public:
  void operator()(std::string_view what) {
    if (!m_text.empty()) m_text += ' ';
    m_text += std::string(what) + '@' + std::to_string(platform::nowMs() - m_start);
  }
  std::string take() { return std::exchange(m_text, {}); }

 private:
  std::int64_t m_start = platform::nowMs();
  std::string m_text;
};
