#include "base/debugger.h"

#include "platform/call_stack.h"
#include "platform/trace.h"

namespace kv_Debugger {

namespace {
struct State {
  kv_Ref<platform::Notifier> notices = kv_Make<platform::Notifier>();
};
State* state = new State;

void report(int, std::string_view title, const std::string& callStack) {
  platform::trace("[ fatal ] " + std::string(title) + "\n" + callStack);
  state->notices->dispatch(PRINT_MESSAGE, std::string(title));
}
}  // namespace

void FatalPrint(int category, std::string_view title, const std::exception* error) {
  report(category, title, error ? platform::errorText(*error) : "[CallStack] None");
}

void FatalAssert(bool condition, std::string_view message, const std::exception* error) {
  if (condition) return;
  const std::string here = error ? platform::errorText(*error) : std::string(message) + platform::callStack();
  report(kv_BugReportCategory::Crash, message, here);
}

void FatalCaught(int category, std::string_view title) {
  try {
    throw;
  } catch (const std::exception& error) {
    FatalPrint(category, title, &error);
  } catch (...) {
    FatalPrint(category, title);
  }
}

void SetInit(std::string_view) {}
void SetServer(std::string) {}

platform::Notifier& notices() { return *state->notices; }

void reset() {
  State* old = std::exchange(state, new State);
  delete old;
}

}  // namespace kv_Debugger
