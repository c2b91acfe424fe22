#include "support/journeys/hostile_server.h"
#include "trials/trial.h"

// The sanitizers watch, and the robot fails on any report but those of rows that are missing. tests/fuzz/run goes on
// where this ends.
TEST(HostileAnswers, NoHookThrowsOrReachesAnAssertion) {
  Trial trial;
  for (const auto place : {HostileServer::TOWN, HostileServer::MISSION}) {
    HostileServer server(place);
    server.chance = [&](std::size_t limit) { return trial.dice() % limit; };
    for (int round = 0; round < trial.times(10); ++round) {
      server.openScreen();
      for (const kv_MessageType* type : server.answers())
        EXPECT_NO_THROW(server.say(*type)) << type->name << " in round " << round;
      server.step();
    }
  }
}
