#pragma once

#include <map>
#include <optional>

#include "support/child_process.h"
#include "support/journeys/channel_robot.h"
#include "support/journeys/signing_robot.h"

// A second player: the real client in a process of its own, played by a robot of its own at this test's server. Its
// part is a test that ctest passes over:
//   TEST(OtherPlayer, DISABLED_WalksInTheCity) {
//     TownRobot robot;
//     SecondClient::join(robot);
//     robot.signIn("neighbour");
//     …
//   }
//   TEST(CityJourney, …) {
//     SecondClient other("OtherPlayer.DISABLED_WalksInTheCity", robot);
//     robot.until([&] { return …; }, SecondClient::PATIENCE_MS);
//     other.awaitEnd();
//   }
// Time passes for both alike (shared_time.h), and they wait for each other by what they see. Where the server fights
// (sample/server/README.md) it needs a process of its own: there the test only serves, by a clock that moves in the
// server's onTurn, and each player is such a part.
class SecondClient {
 public:
  static constexpr int PATIENCE_MS = 120000;  // for whatever the other does

  SecondClient(const std::string& part, SigningRobot& robot);
  SecondClient(const std::string& part, ChannelRobot& robot, const std::string& account);
  SecondClient(const std::string& part, SampleServer& server);
  SecondClient(const SecondClient&) = delete;

  static void join(SigningRobot& robot);          // before that one signs in
  static void join(ChannelRobot& robot);          // before that one starts
  void awaitEnd(Where where = Where::current());  // its failures are this test's
  bool hasEnded() { return m_process->hasEnded(); }

  static void serveUntil(SampleServer& server, const std::function<bool()>& condition, Where where = Where::current());

 private:
  SecondClient(const std::string& part, SampleServer& server, std::function<void(Where)> awaitEnd,
               const std::map<const char*, std::string>& told = {});
  const std::function<void(Where)> m_awaitEnd;
  std::optional<ChildProcess> m_process;
};
