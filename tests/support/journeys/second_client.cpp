/*
 * Runs this same test program once more, for a single test of it, and tells the child by
 * environment variables where to find the server. While the parent awaits the child's end it goes
 * on with its own work, by its robot's turns or by serveUntil(). In the child, join() reads the
 * variables and ties its robot to the shared time, so that neither side runs ahead of the other.
 */
#include "support/journeys/second_client.h"

#include <filesystem>

#include "platform/loop.h"
#include "protocol/login_session.h"
#include "support/journeys/shared_time.h"

namespace {

constexpr const char *PORT = "SECOND_CLIENT_PORT", *WEB = "SECOND_CLIENT_WEB", *KEY = "SECOND_CLIENT_KEY";

// It throws when the variable is missing, as when the part runs without a SecondClient to start
// it.
std::string given(const char* name) {
  const char* const value = std::getenv(name);
  if (!value) throw std::runtime_error("this is the part of a second client");
  return value;
}

void shareTime(Robot& robot) {
  robot.rig().mayPass = [&time = SharedTime::INST()](int ms) { return time.mayPass(ms); };
}

// The function keeps references to both, so they must outlive it. The other is still being
// constructed at this point, and is asked for its end only later, when its process exists.
std::function<void(Where)> playing(SecondClient& other, Robot& robot) {
  shareTime(robot);
  return [&](Where where) { robot.until([&] { return other.hasEnded(); }, SecondClient::PATIENCE_MS, where); };
}

}  // namespace

SecondClient::SecondClient(const std::string& part, SigningRobot& robot)
    : SecondClient(part, robot.server, playing(*this, robot)) {}

SecondClient::SecondClient(const std::string& part, ChannelRobot& robot, const std::string& account)
    : SecondClient(part, robot.server, playing(*this, robot),
                   {{WEB, robot.rig().web().address()}, {KEY, robot.server->openSession(account)}}) {}

SecondClient::SecondClient(const std::string& part, SampleServer& server)
    : SecondClient(part, server, [&](Where where) {
        serveUntil(
            server, [this] { return hasEnded(); }, where);
      }) {}

SecondClient::SecondClient(const std::string& part, SampleServer& server, std::function<void(Where)> awaitEnd,
                           const std::map<const char*, std::string>& told)
    : m_awaitEnd(std::move(awaitEnd)) {
  setenv(PORT, std::to_string(server.port()).c_str(), 1);
  for (const auto& [name, value] : told) setenv(name, value.c_str(), 1);
  // This must come before the child starts: the first INST() makes the shared memory and puts its
  // descriptor into the environment that the child inherits.
  SharedTime& time = SharedTime::INST();
  for (const char* const share : {"GTEST_TOTAL_SHARDS", "GTEST_SHARD_INDEX"}) unsetenv(share);  // it runs its part
  m_process.emplace(std::vector<std::string>{std::filesystem::read_symlink("/proc/self/exe"), "--gtest_filter=" + part,
                                             "--gtest_also_run_disabled_tests"});
  time.add(m_process->id());
}

void SecondClient::join(SigningRobot& robot) {
  robot.rig().web().setGamePort(std::stoi(given(PORT)));
  shareTime(robot);
}

void SecondClient::join(ChannelRobot& robot) {
  robot.playAt(robot.rig().web(), given(WEB), std::stoi(given(PORT)));
  robot.rig().arguments = {"--from-browser", given(KEY), std::to_string(kv_LoginChannelType::PYX), "id"};
  shareTime(robot);
}

void SecondClient::serveUntil(SampleServer& server, const std::function<bool()>& condition, Where where) {
  // Ten minutes, counted by the length of the turns alone. What is spent below on waiting for a
  // player who is behind doesn't count.
  constexpr int LONGEST_MS = 5 * PATIENCE_MS;
  for (int waited = 0, turn = 0; !condition(); waited += turn) {
    if (waited > LONGEST_MS)
      throw std::runtime_error("line " + std::to_string(where.line()) + " has waited for too long");
    const std::int64_t before = platform::nowMs();
    server.turn();
    // The turn's own length is what passes in the shared time, so a slow turn of 30 ms moves this
    // process on by 30. Until that is allowed the server is still polled, since a player who is
    // behind may need its answers to catch up.
    turn = int(platform::nowMs() - before);
    while (!SharedTime::INST().mayPass(turn)) server->poll(), platform::turn(1);
  }
}

void SecondClient::awaitEnd(Where where) {
  m_awaitEnd(where);
  EXPECT_TRUE(m_process->hasSucceeded()) << "the second client has failed";
}
