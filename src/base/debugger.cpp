#include "base/debugger.h"

#include <map>
#include <utility>

#include "base/capabilities_helper.h"
#include "base/time/time_helper.h"
#include "platform/clock.h"
#include "platform/connections/http.h"
#include "platform/files.h"
#include "platform/system/call_stack.h"
#include "platform/system/facts.h"
#include "platform/trace.h"

namespace kv_Debugger {

namespace {

constexpr std::uint64_t DEBUG_LOG_MAX = 524288;
constexpr int MOST_REPORTS = 16;   // a run
constexpr int MOST_ENTRIES = 100;  // a second: a server or a file could ask for any number, and each takes its time
const std::string LOG = "app-storage:/errdb.dat";

struct State {
  std::string server;
  std::map<std::string, std::string> extraInfo;
  int nation = 1;
  int platform = 3;
  int sent = 0;
  std::int64_t second = 0;
  int entries = 0;  // in that second
  kv_Cycle cycle{1000, true};
  kv_Ref<platform::Notifier> notices = kv_Make<platform::Notifier>();
};
State* state = new State;

void writeLog(const std::string& title, const std::string& callStack) {
  const std::string entry = "\r\n\r\n" + std::string(127, '-') + "\r\n" + platform::dateText() + "\r\n[ fatal ]\r\n" +
                            title + "\r\n" + callStack;
  const bool full = platform::fileSize(LOG).value_or(0) > DEBUG_LOG_MAX;
  platform::IoError error;
  if (!(full ? platform::writeFile(LOG, entry, &error) : platform::appendFile(LOG, entry, &error)))
    platform::trace("[ErrorLog] cannot write " + error.text);
}

std::string deviceInfo() {
  const auto& facts = platform::facts();
  const auto screens = platform::screens();
  const auto screen = screens.empty() ? platform::Area{} : screens[0];
  std::string text;
  for (const std::string& fact :
       {facts.osName, facts.runtimeKind, facts.maker,
        std::to_string(screen.width) + "x" + std::to_string(screen.height), facts.runtimeVersion})
    text += "[ " + fact + " ] ";
  return text + "<br>";
}

void sendReport(int category, const std::string& title, const std::string& callStack) {
  if (state->server.empty() || state->sent >= MOST_REPORTS || !state->cycle.CanCycle()) return;
  ++state->sent;
  platform::httpPost(state->server + "/error/insert",
                     {{"category", std::to_string(category)},
                      {"platform", std::to_string(state->platform)},
                      {"nation_code", std::to_string(state->nation)},
                      {"title", title},
                      {"version", qd_CapabilitiesHelper::GetAppVersion()},
                      {"desc", callStack},
                      {"device_info", deviceInfo()}},
                     [](platform::HttpAnswer& answer) {
                       if (!answer.ok()) platform::trace("[CrashReport] not sent: " + answer.error.text);
                     });
}

void report(int category, const std::string& title, const std::string& callStack) {
  try {
    platform::trace("[ fatal ] " + title + "\n" + callStack);
    writeLog(title, callStack);
    sendReport(category, title, callStack);
    state->notices->dispatch(PRINT_MESSAGE, title);
  } catch (...) {
    platform::trace("[ fatal ] and reporting it failed");
  }
}

// Whether this entry is one too many for its second. The first of those says so in the log.
bool isFlooded() {
  const std::int64_t second = qd_TimeHelper::GetRealTickCount() / 1000;
  if (std::exchange(state->second, second) != second) state->entries = 0;
  if (++state->entries == MOST_ENTRIES + 1)
    report(kv_BugReportCategory::System, "too many entries: those of the rest of this second are left out", "");
  return state->entries > MOST_ENTRIES;
}

}  // namespace

void FatalPrint(int category, std::string_view title, const std::exception* error) {
  if (isFlooded()) return;
  report(category, std::string(title), error ? platform::errorText(*error) : "[CallStack] None");
}

void FatalAssert(bool condition, std::string_view message, const std::exception* error) {
  if (condition || isFlooded()) return;
  const std::string title(message);
  report(kv_BugReportCategory::Crash, title, error ? platform::errorText(*error) : title + platform::callStack());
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

void SetExtra_Info(std::string key, std::string value) { state->extraInfo[std::move(key)] = std::move(value); }

// The report server's figures rest on one nation code for every nation.
void SetInit() {
  state->nation = 2;
  state->platform = qd_CapabilitiesHelper::IsIOS() ? 1 : qd_CapabilitiesHelper::IsAndroid() ? 2 : 3;
}
void SetServer(std::string address) { state->server = std::move(address); }

platform::Notifier& notices() { return *state->notices; }

void reset() {
  State* old = std::exchange(state, new State);
  delete old;
}

}  // namespace kv_Debugger
