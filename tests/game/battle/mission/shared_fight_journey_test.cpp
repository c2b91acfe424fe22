/*
 * Two tests make up one fight shared by two players. SharedFightJourney holds the server in its
 * own process, lets a scripted peer act on each server turn, and has SecondClient run the disabled
 * PartyMember test as the client. They keep in step through what the peer hears: two changes of
 * place bring on the player's fall, and two lit runes make the peer hold back until the dragon is
 * summoned. Both sides must therefore go through these phases in the same order.
 */
#include "data/enums/screen_ids.h"
#include "game/battle/hud/fellow_switch_row.h"
#include "game/multiplayer/multi_mission.h"
#include "protocol/messages/dragon_messages.h"
#include "protocol/messages/fellow_messages.h"
#include "server/game/missions/fight.h"
#include "support/fights/fight_peer.h"
#include "support/journeys/mission_robot.h"
#include "support/journeys/second_client.h"
#include "ui/ui_mgr.h"
#include "vserver/actors/user.h"
#include "vserver/virtual_server.h"

namespace {

using Id = UIFileCID;

// The client enters this mission and the server begins it, so both take the name from here.
// OTHER_UID names an environment variable and is not a uid itself.
constexpr const char *MISSION = "night_watch", *OTHER_UID = "OTHER_PLAYERS_UID";

struct PartyRobot : MissionRobot {
  PartyRobot() { SecondClient::join(*this); }

  void joinFight() {
    signIn("veteran");
    enterMultiMission(idOf(MISSION), [](MissionParty& party) {
      party.SetPlayerUserNumber(1);
      // std::stoul needs a real string, so the variable must be set before this runs. The server's
      // test does that, which is why this one cannot be started alone.
      party.SetOtherUser(std::uint32_t(std::stoul(std::getenv(OTHER_UID))), 2, {.m_wstrUserName = "bob"}, 0);
    });
    until([this] { return isPlayed() && sees(Id::MissionBrief, "btn_confirm"); }, SecondClient::PATIENCE_MS);
    confirmBrief();
  }

  // Works in either direction, because it waits for the turn to differ from what it was at the
  // start. Two calls lead back to the first fighter.
  void changePlaces() {
    const bool hadTurn = player().IsMyTurn();
    SkillButton_FellowSwitch& button = *findSwitch(*kv_OpenScreen<kv_CoreControl>(Id::Skill));
    until([&] {
      return button.IsInStateRange(SkillButtonEx::E_STATE_ENABLED, SkillButtonEx::E_STATE_CONDITION_READY02, true);
    });
    tap({button, "icon_skill"});
    until([&] { return player().IsMyTurn() != hadTurn; });
    wait(400);
    picture(hadTurn ? "the partner comes" : "the player comes back");
  }

  // Searches depth first by dynamic type and returns null if the tree holds no such button.
  static SkillButton_FellowSwitch* findSwitch(kv_CoreControl& within) {
    if (auto* const found = dynamic_cast<SkillButton_FellowSwitch*>(&within)) return found;
    for (const auto& child : within.Children())
      if (auto* const found = findSwitch(*child)) return found;
    return nullptr;
  }
};

TEST(PartyMember, DISABLED_FightsBesideBob) {
  PartyRobot robot;
  robot.joinFight();
  robot.changePlaces();
  robot.changePlaces();

  // The server brings about this fall after the second change of place, so both changes must come
  // first.
  robot.until([&] { return robot.isOpen(Id::Revive); }, SecondClient::PATIENCE_MS);
  robot.wait(500);
  robot.picture("fallen");
  robot.tap("Ask for help");
  robot.until([&] { return robot.player().IsAlive(); });
  robot.picture("helped up");

  // Gives up after 300 rounds; the condition is then asked once more, so a fight that never gets
  // there fails instead of hanging.
  const auto playUntil = [&](const std::function<bool()>& condition) {
    for (int turn = 0; !condition() && turn < 300; ++turn) robot.playOn();
    EXPECT_TRUE(condition());
  };
  playUntil([&] { return robot.sees(Id::MissionLPBar, "icon_summon"); });
  robot.picture("all runes are lit");
  robot.tap(Id::MissionLPBar, "btn_transform");
  robot.wait(3000);
  robot.picture("the dragon comes");
  playUntil(MissionRobot::isOver);
  EXPECT_EQ(robot.state(), MissionStateType::Success);
}

// The other player has no client, and this process is the server.
TEST(SharedFightJourney, AClientFightsBesideAnotherPlayer) {
  platform::TestClock clock;
  SampleServer server;
  server.add("veteran", "veteran");
  Account& veteran = server.account("veteran");
  veteran.m_unPartnerUID = veteran.m_vecFellow.at(0).m_FellowUID;
  const std::uint32_t uid = veteran.uid();
  FightPeer bob(server, "bob");
  bob.helps = true;
  // Has to be set before the client is started below, since joinFight reads it.
  setenv(OTHER_UID, std::to_string(bob.uid()).c_str(), 1);

  // Empty until the fight ends. From then on onTurn leaves early and begins no second fight, and
  // the last check fails for an empty value as well as for a defeat.
  std::optional<bool> won;
  bool hasFallen = false;
  server.onTurn = [&] {
    // Comes before the early return, so time also passes while nobody is signed in.
    clock.advance(Robot::FRAME_MS);
    if (!server->sessionOf("veteran") || won) return;
    if (!server->fight->isRunning()) {
      const MissionCID mission = MissionCID::names().value(MISSION);
      server->fight->begin({mission, {"veteran", "bob"}, [&](bool isWon) { won = isWon; }});
      bob.load(mission);
    }
    bob.hear();
    // The flag keeps OnDie to a single call.
    if (!hasFallen && bob.heard<CPacket_SWITCH_PARTNER_SHOW_NOTIFY>().size() == 2) {
      hasFallen = true;
      vs_VirtualServer::INST().findUser(uid)->OnDie(0, 0, true, true);
    }
    const auto runes = bob.heard<CPacket_SUMMON_DRAGON_INFO_NOTIFY>();
    // True from the notice that counts two runes until the first summon notice; meanwhile the peer
    // acts but does not fight.
    const bool waitsForDragon =
        !runes.empty() && runes.back().m_sRuneC == 2 && bob.heard<CPacket_SUMMON_DRAGON_NOTIFY>().empty();
    bob.fighter().fights = hasFallen && !waitsForDragon;
    bob.act();
  };
  SecondClient client("PartyMember.DISABLED_FightsBesideBob", server);
  client.awaitEnd();
  EXPECT_EQ(won, true);
  vs_VirtualServer::reset();
}

}  // namespace
