#include <fmt/format.h>

#include <algorithm>
#include <csignal>

#include "app/code_tessel.h"
#include "base/debugger.h"
#include "engine/vars.h"
#include "platform/files.h"
#include "platform/input/input.h"
#include "platform/loop.h"
#include "platform/network.h"
#include "platform/system/browser_invocation.h"
#include "platform/system/memory.h"
#include "platform/window.h"

namespace {

constexpr double FRAMES_PER_SECOND = 60;

void onUncaught(const std::exception_ptr& error) {
  try {
    std::rethrow_exception(error);
  } catch (const std::exception& e) {
    kv_Debugger::FatalPrint(kv_BugReportCategory::Unknown, std::string("Uncaught errorExcept! ") + e.what(), &e);
  } catch (...) {
    kv_Debugger::FatalPrint(kv_BugReportCategory::Unknown, "Uncaught errorExcept!");
  }
}

// They may hold the keys of a session, and other users of the machine can read those of every program.
std::vector<std::string> takeArguments(int argc, char** argv) {
  std::vector<std::string> arguments(argv + 1, argv + argc);
  for (std::size_t i = 0; i < arguments.size(); ++i) std::fill_n(argv[i + 1], arguments[i].size(), '\0');
  return arguments;
}

int run(std::vector<std::string> arguments) {
  const auto window =
      kv_Make<platform::Window>("client", kv_Vars::NO_SCALE_SCREEN_WIDTH, kv_Vars::NO_SCALE_SCREEN_HEIGHT);
  const auto stage = kv_Make<platform::Stage>(window->width(), window->height(), kv_Make<platform::GpuLayer>(window));
  const platform::Input input(stage);
  const platform::NetworkWatch network;
  platform::setFrame(FRAMES_PER_SECOND, {stage.get(), [&] { stage->frame(); }});

  const auto client = kv_Make<code_tessel>();
  stage->addChild(client);
  platform::invoke(std::move(arguments));
  platform::setActive(true);
  const int code = platform::run();
  client->dispose();
  return code;
}

}  // namespace

int main(int argc, char** argv) {
  std::vector<std::string> arguments = takeArguments(argc, argv);  // before anything slow
  std::signal(SIGPIPE, SIG_IGN);  // the client goes on when whoever started it no longer reads its log
  platform::useLargePages();
  platform::setUncaughtHandler(onUncaught);
  if (const char* folder = std::getenv("CLIENT_APP_FOLDER")) platform::setAppFolder(folder);
  if (const char* folder = std::getenv("CLIENT_STORAGE_FOLDER")) platform::setStorageFolder(folder);
  try {
    return run(std::move(arguments));
  } catch (const std::exception& error) {
    fmt::print(stderr, "The client cannot start: {}\n", error.what());
    return 1;
  }
}
