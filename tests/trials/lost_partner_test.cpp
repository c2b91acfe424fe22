/*
 * Starts a fight between two accounts, drops one at a random message and expects both to get on.
 * The long test is the parent: it holds the server, steers bob and runs the disabled test by its
 * name in a second process. The two share their settings through environment variables, and the
 * child reads the server's world from a file to compare it with its own models at the end.
 */
#include <fmt/format.h>

#include "data/enums/screen_ids.h"
#include "game/multiplayer/multi_mission.h"
#include "platform/loop.h"
#include "player/status_model.h"
#include "player/user_db.h"
#include "protocol/messages/mission_messages.h"
#include "server/game/missions/fight.h"
#include "support/fights/fight_peer.h"
#include "support/journeys/account_in_models.h"
#include "support/journeys/second_client.h"
#include "support/robot/reach.h"
#include "support/robot/sight.h"
#include "trials/monkey.h"
#include "vserver/virtual_server.h"

// Two players fight side by side, and the server drops one of them. That one has the real client, in a process of its
// own; this process is the server, and plays the other.

namespace {

// The last two are names of environment variables, not values.
constexpr const char *MISSION = "night_watch", *WORLD = "LOST_PARTNERS_WORLD", *PARTNER = "LOST_PARTNERS_PARTNER";

bool fights() { return MissionRobot::isPlayed() && !MissionRobot::isOver() && !platform::isExiting(); }

// Disabled because it cannot run alone: it needs the server and the variables of the test below,
// which starts it by name.
TEST(LostPartner, DISABLED_FightsAndComesHome) {
  Trial trial;
  MissionRobot robot({.phone = trial.below(2) == 0});
  SecondClient::join(robot);
  Monkey monkey(robot, trial, "veteran");
  robot.signIn("veteran");
  enterMultiMission(MissionRobot::idOf(MISSION), [](MissionParty& party) {
    party.SetPlayerUserNumber(1);
    party.SetOtherUser(std::uint32_t(std::stoul(std::getenv(PARTNER))), 2, {.m_wstrUserName = "bob"}, 0);
  });
  // Stops tapping as soon as the fight is on, or after 40 tries, about 20 seconds.
  for (int taps = 0; taps < 40 && !fights(); ++taps)
    monkey.poke({UIFileCID::MissionBrief, "btn_confirm"}), robot.wait(500);
  while (fights() && !sight::topPopup() && reach::whyNoInput().empty()) robot.playOn();
  monkey.goHome();
  robot.wait(1000);
  // Read only now, so that it holds what the server knows after the way home.
  const World world = readWorld(std::getenv(WORLD));
  Account account = *std::ranges::find(world.m_vecAccount, "veteran", &Account::m_strName);
  account.m_User.m_UserBasicInfo.m_ActorBasicInfo =  // their hit points are those of the fight
      kv_UserDB::UserStatusModel().userData().m_UserBasicInfo.m_ActorBasicInfo;
  EXPECT_EQ(differencesFromModels(world, account), "");
}

TEST(LostPartner, ComesHomeAndTheOtherFightsOn) {
  Trial trial;
  if (!trial.isLong()) GTEST_SKIP() << "each round takes a while";
  for (int round = trial.times(1); round > 0 && !HasFailure(); --round) {
    platform::TestClock clock;
    SampleServer server;
    server.add("veteran", "veteran");
    FightPeer bob(server, "bob");
    // Set before the client starts, because a process gets a copy of the environment at its birth.
    setenv(WORLD, server.worldFile().c_str(), 1);
    setenv(PARTNER, std::to_string(bob.uid()).c_str(), 1);
    // The child's dice follow from this trial's, so the same seed here gives the child the same
    // seed again.
    setenv("TRIAL_SEED", std::to_string(trial.below(1000000)).c_str(), 1);

    int left = trial.below(25);
    bool hasBegun = false;
    const bool isServed = trial.below(2) == 0;
    const auto usual = server->faults.received;
    server->faults.received = [&](Session& session, kv_MessageView request) {
      const bool isInFight = server->fight->has(session) && session.account().m_strName == "veteran";
      // Stays set once the start request has come, so the loading before it is not counted.
      hasBegun |= isInFight && request.as<CPacket_MISSION_START_REQ>();
      // The count goes down only for veteran's messages within the fight. With left at 0 the start
      // request itself is the one that breaks; afterwards the count is negative and the rest pass.
      if (!isInFight || !hasBegun || left-- != 0) return usual(session, request);
      fmt::print("It breaks at {}\n", request.type().name);
      session.drop();
      // Either the request is lost, or it takes effect and only the answer is.
      return isServed ? usual(session, request) : GameServer::Skip;
    };

    std::optional<bool> won;
    server.onTurn = [&] {
      clock.advance(Robot::FRAME_MS);
      // Waits for veteran to sign in. Once the fight runs, bob goes on even though the other's
      // session is gone.
      if (!server->sessionOf("veteran") && !server->fight->isRunning()) return;
      // Having won set keeps a second fight from starting after the first.
      if (!won && !server->fight->isRunning()) {
        const MissionCID mission = MissionCID::names().value(MISSION);
        server->fight->begin({mission, {"veteran", "bob"}, [&](bool isWon) { won = isWon; }});
        bob.load(mission);
      }
      bob.hear(), bob.act();
    };
    SecondClient client("LostPartner.DISABLED_FightsAndComesHome", server);
    client.awaitEnd();
    // Veteran is home by now, so the fight need not be played to its end: the mission is cleared
    // and the result awaited.
    if (!won) vs_VirtualServer::INST().ForceClearMission();
    SecondClient::serveUntil(server, [&] { return won.has_value(); });
    vs_VirtualServer::reset();
  }
}

}  // namespace
