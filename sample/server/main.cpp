/*
 * Loads the tables, sets up a game server and a web server in this process, and runs the client as
 * a child process that talks to them. main() checks the arguments and turns exceptions into exit
 * code 1, run() does the setup in order, and serveClient() then gives the thread to the platform
 * loop. One timer there both polls the game server and watches for the client's end. The exit code
 * is the client's own, unless something else ends the loop first.
 */
#include <fmt/format.h>
#include <signal.h>
#include <spawn.h>
#include <sys/wait.h>

#include <cstring>
#include <filesystem>

#include "forged_sample.h"
#include "platform/files.h"
#include "platform/loop.h"
#include "server/billing.h"
#include "server/game_server.h"
#include "server/operator_routes.h"
#include "server/social/social_service.h"
#include "server/web_login.h"
#include "server/web_server.h"
#include "tables/game_data.h"

// Stands in for the servers of the game: starts them, tells the client where they are, and runs it.

namespace {

constexpr int POLL_MS = 10;
constexpr int WEB_PORT = 28845;  // the tables name a page there (ConstantInfo.csv)

// Global because a signal handler can capture nothing. It is set before the SIGTERM handler is
// installed: kill() with pid 0 would signal the whole process group.
pid_t client = 0;

GameServer::Settings gameSettings() {
  const char* const password = std::getenv("SAMPLE_PASSWORD");
  if (!password || !*password)
    fmt::print(stderr, "sample_server: no password is set, so nobody can log in. Try: SAMPLE_PASSWORD=sesame ./run\n");
  return {.worldFile = platform::nativePath("app-storage:/sample_server/world.xml"),
          .password = password ? password : "",
          .failed = [](auto&) { platform::exit(1); }};
}

void addStartingAccounts(GameServer& game) {
  // Accounts found in the world are kept, so another start neither doubles nor resets them.
  for (const char* name : {"new", "beginner", "veteran", "neighbour", "trainer", "shopper"})
    if (!game.world().find(name)) game.world().add(name, name);
}

// For a week from each start on.
void announceEvents(GameServer& game) {
  constexpr int WEEK = 7 * 24 * 60 * 60;
  // Assigns the whole list, so events of earlier starts do not pile up.
  game.world().m_vecGameEvent = {{.m_unEventDBID = 1,
                                  .m_sEventType = GameEventType::MULTI_MISSION,
                                  .m_EventCID = MissionCID::names().value("long_drought"),
                                  .m_nExpiredDate = game.settings().date() + WEEK,
                                  .m_wstrImageURL = "L10N/resource/jpn/imagefont/mission/banner_long_drought.png",
                                  .m_wstrTitle = "Week of the dragon"}};
}

// An exit with 3 gives 3. An end by a signal gives 1, and a line that names the signal.
int exitCodeOf(int status) {
  if (WIFEXITED(status)) return WEXITSTATUS(status);
  fmt::print(stderr, "sample_server: the client did not end by itself: {}\n", strsignal(WTERMSIG(status)));
  return 1;
}

// Until the client ends, or the game server fails and takes it along.
int serveClient(char** command, GameServer& game) {
  // posix_spawn() does not search PATH, so command[0] must be a path. It returns the error instead
  // of setting errno.
  if (posix_spawn(&client, command[0], nullptr, nullptr, command, environ) != 0)
    throw std::runtime_error(fmt::format("{} cannot be started", command[0]));
  // Only passes the signal on. The loop runs until the client has ended, so its exit code still
  // gets through.
  signal(SIGTERM, [](int) { kill(client, SIGTERM); });
  signal(SIGINT, [](int) {});  // from the keyboard, the client gets it as well

  bool ended = false;
  platform::Timer timer(POLL_MS);
  timer.onTimer = [&] {
    int status = 0;
    // WNOHANG returns 0 while the client runs, so the tick does not block and the game is polled.
    ended = waitpid(client, &status, WNOHANG) == client;
    if (ended) platform::exit(exitCodeOf(status));
    game.poll();
  };
  timer.start();
  const int code = platform::run();
  // Runs when the loop was ended by something else, such as the failed callback in gameSettings().
  // Once ended is true the pid has been reaped and may belong to another process, so it must not
  // be signalled.
  if (!ended) kill(client, SIGTERM), waitpid(client, nullptr, 0);
  return code;
}

int run(const std::string& folder, char** command) {
  if (!loadGameData(forgedSample())) throw std::runtime_error("the sample's tables cannot be loaded");
  // Declared before web, so it is destroyed after it: the routes hold references to the game.
  GameServer game(gameSettings());
  addStartingAccounts(game);
  announceEvents(game);
  if (!game.save()) return 1;

  const LoginSettings logins;
  WebServer web(folder + "/patch", WEB_PORT);
  web.setGamePort(game.port());
  game.webAddress = web.address();
  serveBilling(web, game);
  serveWebLogin(web, game, logins);
  const SocialService social(web, game, serveOperator(web, game));
  servePages(web);
  web.prepareClient(folder + "/app");
  // Has to come before the spawn, which hands environ to the client.
  setenv("CLIENT_APP_FOLDER", (folder + "/app").c_str(), 1);
  setenv("CLIENT_STORAGE_FOLDER", (folder + "/storage").c_str(), 1);
  return serveClient(command, game);
}

}  // namespace

int main(int argc, char** argv) {
  if (argc < 3) {
    fmt::print(stderr,
               "sample_server FOLDER CLIENT [ARGUMENTS]\n"
               "It serves FOLDER/patch, and gives the client FOLDER/app and FOLDER/storage.\n");
    return 2;
  }
  try {
    // The folder is made absolute so that it holds in any working directory. argv + 2 starts at
    // the client's path and keeps the closing null that posix_spawn() needs.
    return run(std::filesystem::absolute(argv[1]).string(), argv + 2);
  } catch (const std::exception& error) {
    fmt::print(stderr, "sample_server: {}\n", error.what());
    return 1;
  }
}
