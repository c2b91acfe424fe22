#pragma once

#include <cstddef>
#include <memory_resource>

#include "platform/web/time_limit.h"

namespace platform::web {

// What a page may take, in time and memory, to be read, laid out or drawn: one such step lasts as long as this object.
// The layout library has no limits, and a few words can keep it busy for ever. So our copy of it calls us for memory,
// for much that it does with texts and for its parser (library_calls.txt), and whatever is too much throws. Where it
// takes time alone, the elements of page_document.cpp ask.
class PageLimits {
 public:
  static inline double longestStep = 2;  // seconds; tests have less

  PageLimits();
  ~PageLimits();
  PageLimits(const PageLimits&) = delete;
  PageLimits& operator=(const PageLimits&) = delete;

  static void ask(std::size_t bytes = 0);
  static void* take(std::size_t bytes);  // memory until the end of the step

 private:
  bool isExceeded(std::size_t bytes);

  TimeLimit m_time;
  long m_lastLook = 0;
  std::size_t m_bytes = 0;  // that it has asked for, also those that are free again
  std::pmr::monotonic_buffer_resource m_memory;
};

}  // namespace platform::web
