#include "game/battle/players/metropolis/metro_user.h"
#include "support/mission_robot.h"
#include "support/second_client.h"

namespace {

using Id = UIFileCID;

struct PartyRobot : MissionRobot {
  PartyRobot() { SecondClient::join(*this); }
  void arrive(const std::string& account, const std::string& other) {
    signIn(account);
    goToCity();
    awaitUser(other);
    wait(500);
    picture("in the harbour");
  }
};

TEST(PartyMember, DISABLED_Leads) {
  PartyRobot robot;
  robot.arrive("veteran", "neighbour");
}

TEST(PartyMember, DISABLED_Follows) {
  PartyRobot robot;
  robot.arrive("neighbour", "veteran");
}

// The fight is the server's, so this process plays no client.
TEST(PartyJourney, TwoFriendsFightTogetherTwice) {
  SampleServer server;
  for (const char* const name : {"veteran", "neighbour"}) server.add(name, name);
  SecondClient leader("PartyMember.DISABLED_Leads", server), follower("PartyMember.DISABLED_Follows", server);
  leader.awaitEnd();
  follower.awaitEnd();
}

}  // namespace
