#include <fmt/format.h>
#include <signal.h>
#include <spawn.h>
#include <sys/wait.h>

#include <cstring>
#include <filesystem>

#include "base/string_helper.h"
#include "forged_sample.h"
#include "platform/deflate.h"
#include "platform/files.h"
#include "platform/loop.h"
#include "server/game_server.h"
#include "server/http_server.h"
#include "tables/game_data.h"

// Stands in for the servers of the game: starts them, tells the client where they are, and runs it.

namespace {

constexpr int POLL_MS = 10;

pid_t client = 0;

// The sample's files name the web server as {server} and the game server's port as {port}.
std::string readSample(const std::string& name, const HttpServer& web, const GameServer& game) {
  const auto text = platform::readFile("sample/server/" + name);
  if (!text) throw std::runtime_error("sample/server/" + name + " is missing; start it in the project's folder");
  return qd_StringHelper::ReplaceAll(qd_StringHelper::ReplaceAll(*text, "{server}", web.address()), "{port}",
                                     std::to_string(game.port()));
}

GameServer::Settings gameSettings() {
  const char* const password = std::getenv("SAMPLE_PASSWORD");
  return {.worldFile = platform::nativePath("app-storage:/sample_server/world.xml"),
          .password = password ? password : "",
          .failed = [](auto&) { platform::exit(1); }};
}

void addStartingAccounts(GameServer& game) {
  for (const char* name : {"new", "beginner", "veteran", "neighbour"})
    if (!game.world().find(name)) game.world().add(name, name);
}

int exitCodeOf(int status) {
  if (WIFEXITED(status)) return WEXITSTATUS(status);
  fmt::print(stderr, "sample_server: the client did not end by itself: {}\n", strsignal(WTERMSIG(status)));
  return 1;
}

// Until the client ends, or the game server fails and takes it along.
int serveClient(char** command, GameServer& game) {
  if (posix_spawn(&client, command[0], nullptr, nullptr, command, environ) != 0)
    throw std::runtime_error(fmt::format("{} cannot be started", command[0]));
  signal(SIGTERM, [](int) { kill(client, SIGTERM); });
  signal(SIGINT, [](int) {});  // from the keyboard, the client gets it as well

  bool ended = false;
  platform::Timer timer(POLL_MS);
  timer.onTimer = [&] {
    int status = 0;
    ended = waitpid(client, &status, WNOHANG) == client;
    if (ended) platform::exit(exitCodeOf(status));
    game.poll();
  };
  timer.start();
  const int code = platform::run();
  if (!ended) kill(client, SIGTERM), waitpid(client, nullptr, 0);
  return code;
}

int run(char** command) {
  const std::string folder = std::filesystem::absolute(command[0]).parent_path().string();
  if (!loadGameData(forgedSample())) throw std::runtime_error("the sample's tables cannot be loaded");
  GameServer game(gameSettings());
  addStartingAccounts(game);
  if (!game.save()) return 1;

  std::string remoteConfig;
  const HttpServer web([&](const HttpServer::Request& request) {
    // A crash report is only taken: the client has printed it already.
    if (request.method == "POST" && request.target == "/error/insert") return HttpServer::Reply{};
    const bool known = request.target.starts_with("/configs/");
    return known ? HttpServer::Reply{.body = remoteConfig} : HttpServer::Reply{.status = 404};
  });
  remoteConfig = platform::deflate(readSample("config_remote.xml", web, game));
  for (const std::string name : {"config_local.xml", "config_atlas.xml"}) {
    platform::IoError error;
    if (!platform::writeFile(folder + "/" + name, readSample(name, web, game), &error))
      throw std::runtime_error(error.text);
  }
  return serveClient(command, game);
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
