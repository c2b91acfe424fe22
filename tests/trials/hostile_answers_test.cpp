#include "support/journeys/hostile_server.h"
#include "trials/trial.h"

// The sanitizers watch, and the robot fails on any report that bad words do not explain. tests/fuzz/run goes on where
// this ends.
TEST(HostileAnswers, NoHookThrowsOrReachesAnAssertion) {
  constexpr int ANSWERS_A_SCREEN = 20;
  Trial trial;
  for (const auto place : {HostileServer::TOWN, HostileServer::MISSION}) {
    HostileServer server(place);
    server.chance = [&](std::size_t limit) { return trial.dice() % limit; };
    for (int round = 0; round < trial.times(5); ++round) {
      for (const kv_MessageType* type : server.answers()) {
        if (trial.below(ANSWERS_A_SCREEN) == 0) server.openScreen();
        EXPECT_NO_THROW(server.say(*type)) << type->name << " in round " << round;
      }
      server.step();
    }
  }
}
