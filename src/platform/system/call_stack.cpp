#include "platform/system/call_stack.h"

#include <cxxabi.h>
#include <dlfcn.h>
#include <execinfo.h>

#include <array>
#include <cstdio>
#include <cstdlib>
#include <mutex>
#include <string_view>
#include <typeinfo>

namespace {

constexpr int DEPTH = 32;
struct Frames {
  void* address[DEPTH];
  int count = 0;
};

// The last throws of all threads. Until an error is reported others may have been thrown, and a worker's error is
// reported on the main thread.
struct Throw {
  const void* error = nullptr;
  Frames frames;
};
std::mutex mutex;
std::array<Throw, 16> lastThrows;
std::size_t newest = 0;

void remember(const Throw& made) {
  const std::lock_guard lock(mutex);
  newest = (newest + 1) % lastThrows.size();
  lastThrows[newest] = made;
}

Frames framesOf(const void* error) {
  const std::lock_guard lock(mutex);
  for (std::size_t back = 0; back < lastThrows.size(); ++back) {
    const Throw& made = lastThrows[(newest + lastThrows.size() - back) % lastThrows.size()];
    if (made.error == error) return made.frames;
  }
  return {};
}

std::string demangled(const char* name) {
  int status = 0;
  char* readable = abi::__cxa_demangle(name, nullptr, nullptr, &status);
  std::string text = readable ? readable : name;
  std::free(readable);
  return text;
}

// For addr2line: functions of one source file have no name at run time.
std::string placeIn(const Dl_info& info, const void* address) {
  char offset[32];
  std::snprintf(offset, sizeof offset, "+%#tx", static_cast<const char*>(address) - static_cast<char*>(info.dli_fbase));
  const std::string_view file = info.dli_fname;
  return std::string(file.substr(file.rfind('/') + 1)) + offset;
}

std::string textOf(const Frames& frames, int skip) {
  std::string text;
  for (int i = skip; i < frames.count; ++i) {
    Dl_info info{};
    if (!dladdr(frames.address[i], &info)) continue;
    const std::string name = info.dli_sname ? demangled(info.dli_sname) : placeIn(info, frames.address[i]);
    if (name != "__cxa_throw") text += "\n\tat " + name;
  }
  return text;
}

}  // namespace

// Stands before the runtime's own function, keeps the stack, and goes on there. Compilers declare that one
// themselves, each in its own way, so ours has its name only for the linker.
[[noreturn]] void throwWithStack(void* error, std::type_info* type, void (*destroy)(void*)) asm("__cxa_throw");
void throwWithStack(void* error, std::type_info* type, void (*destroy)(void*)) {
  Throw made{error, {}};
  made.frames.count = backtrace(made.frames.address, DEPTH);
  remember(made);
  static const auto real = reinterpret_cast<decltype(&throwWithStack)>(dlsym(RTLD_NEXT, "__cxa_throw"));
  real(error, type, destroy);
  std::abort();
}

std::string platform::callStack() {
  Frames here;
  here.count = backtrace(here.address, DEPTH);
  return textOf(here, 1);
}

std::string platform::errorText(const std::exception& error) {
  const Frames frames = framesOf(dynamic_cast<const void*>(&error));
  return demangled(typeid(error).name()) + ": " + error.what() + (frames.count ? textOf(frames, 1) : callStack());
}
