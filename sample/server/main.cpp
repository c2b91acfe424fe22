#include <fmt/format.h>
#include <signal.h>
#include <spawn.h>
#include <sys/wait.h>

#include <cstring>
#include <filesystem>

#include "base/string_helper.h"
#include "platform/deflate.h"
#include "platform/files.h"
#include "server/http_server.h"

// Stands in for the servers of the game: starts them, tells the client where they are, and runs it.

namespace {

pid_t client = 0;

// The sample's files name this machine's server as {server}.
std::string readSample(const std::string& name, const std::string& server) {
  const auto text = platform::readFile("sample/server/" + name);
  if (!text) throw std::runtime_error("sample/server/" + name + " is missing; start it in the project's folder");
  return qd_StringHelper::ReplaceAll(*text, "{server}", server);
}

int run(char** command) {
  std::string remoteConfig;
  const HttpServer server([&](const HttpServer::Request& request) {
    // A crash report is only taken: the client has printed it already.
    if (request.method == "POST" && request.target == "/error/insert") return HttpServer::Reply{};
    const bool known = request.target.starts_with("/configs/");
    return known ? HttpServer::Reply{.body = remoteConfig} : HttpServer::Reply{.status = 404};
  });
  remoteConfig = platform::deflate(readSample("config_remote.xml", server.address()));
  const std::string folder = std::filesystem::path(command[0]).parent_path().string();
  for (const std::string name : {"config_local.xml", "config_atlas.xml"}) {
    platform::IoError error;
    if (!platform::writeFile(folder + "/" + name, readSample(name, server.address()), &error))
      throw std::runtime_error(error.text);
  }

  if (posix_spawn(&client, command[0], nullptr, nullptr, command, environ) != 0)
    throw std::runtime_error(fmt::format("{} cannot be started", command[0]));
  signal(SIGTERM, [](int) { kill(client, SIGTERM); });
  signal(SIGINT, [](int) {});  // from the keyboard, the client gets it as well
  int status = 0;
  while (waitpid(client, &status, 0) < 0 && errno == EINTR) {
  }
  if (WIFEXITED(status)) return WEXITSTATUS(status);
  fmt::print(stderr, "sample_server: the client did not end by itself: {}\n", strsignal(WTERMSIG(status)));
  return 1;
}

}  // namespace

int main(int argc, char** argv) {
  if (argc < 2) {
    fmt::print(stderr, "sample_server CLIENT [ARGUMENTS]\n");
    return 2;
  }
  try {
    return run(argv + 1);
  } catch (const std::exception& error) {
    fmt::print(stderr, "sample_server: {}\n", error.what());
    return 1;
  }
}
