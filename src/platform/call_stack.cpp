/*
 * Turns stacks of return addresses into readable text. The __cxa_throw defined here records the
 * stack of a throw before the runtime unwinds it, and errorText() later appends that to the
 * error's type and message, while callStack() takes the stack of its own caller.
 */
#include "platform/call_stack.h"

#include <cxxabi.h>
#include <dlfcn.h>
#include <execinfo.h>

#include <cstdio>
#include <cstdlib>
#include <string_view>
#include <typeinfo>

namespace {

constexpr int DEPTH = 32;
struct Frames {
  void* address[DEPTH];
  int count = 0;
};
// Holds just the latest throw of each thread: another throw before errorText() replaces the stack.
thread_local Frames lastThrow;

std::string demangled(const char* name) {
  int status = 0;
  // Gives malloc'ed memory, hence the free(), or null for a name it cannot decode, which is then
  // used raw.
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
  // Without a slash, npos + 1 wraps to 0 and the whole name stays. Base 0x1000 and address 0x1234
  // give "+0x234".
  return std::string(file.substr(file.rfind('/') + 1)) + offset;
}

std::string textOf(const Frames& frames, int skip) {
  std::string text;
  // Callers skip 1, since frame 0 is the function that called backtrace().
  for (int i = skip; i < frames.count; ++i) {
    Dl_info info{};
    if (!dladdr(frames.address[i], &info)) continue;
    const std::string name = info.dli_sname ? demangled(info.dli_sname) : placeIn(info, frames.address[i]);
    if (name != "__cxa_throw") text += "\n\tat " + name;
  }
  return text;
}

}  // namespace

// Stands before the runtime's own function, keeps the stack, and goes on there.
extern "C" [[noreturn]] void __cxa_throw(void* error, std::type_info* type, void (*destroy)(void*)) {
  lastThrow.count = backtrace(lastThrow.address, DEPTH);
  using Throw = void (*)(void*, std::type_info*, void (*)(void*));
  // RTLD_NEXT finds the next definition after this one; a plain lookup could return this function
  // and recurse.
  static const auto real = reinterpret_cast<Throw>(dlsym(RTLD_NEXT, "__cxa_throw"));
  real(error, type, destroy);
  std::abort();
}

std::string platform::callStack() {
  Frames here;
  here.count = backtrace(here.address, DEPTH);
  return textOf(here, 1);
}

std::string platform::errorText(const std::exception& error) {
  return demangled(typeid(error).name()) + ": " + error.what() + textOf(lastThrow, 1);
}
