#include "platform/trace.h"

#include <fmt/format.h>

#include <cstdio>

namespace {

void (*taker)(std::string_view) = nullptr;

}  // namespace

void platform::setTrace(void (*other)(std::string_view)) { taker = other; }

void platform::trace(std::string_view line) {
  if (taker) return taker(line);
  fmt::memory_buffer text;
  text.append(line);
  text.push_back('\n');
  std::fwrite(text.data(), 1, text.size(), stderr);  // at once, that no other thread's line comes between
}

void platform::vtrace(fmt::string_view format, fmt::format_args values) {
  fmt::memory_buffer line;
  fmt::vformat_to(std::back_inserter(line), format, values);
  trace(std::string_view(line.data(), line.size()));
}

#ifdef SANITIZED
// What these keep for the whole run is no leak of ours.
extern "C" const char* __lsan_default_suppressions() { return "leak:libdbus-1\nleak:libfontconfig\nleak:libsrt"; }
// Memory that has never been touched is dear, so what was freed, and what functions left on the stack, comes back after
// a while.
extern "C" const char* __asan_default_options() {
  return "quarantine_size_mb=16:max_malloc_fill_size=256:max_uar_stack_size_log=16";
}
extern "C" const char* __lsan_default_options() { return "print_suppressions=0"; }
#endif
