/*
 * Each journey here has two sides. The fixture owns the server and the clock and starts the
 * clients, and each client runs one of the disabled tests with a PartyRobot. A client reports by
 * overwriting a note in a shared folder, and the fixture keeps the server going while it waits for
 * these notes. The clients themselves follow each other by what their screens show. Names of tests
 * and texts of notes are agreed between the sides and have to be changed on both.
 */
#include <fmt/format.h>

#include "data/enums/screen_ids.h"
#include "data/enums/screen_types.h"
#include "game/actors/net_monster.h"
#include "game/actors/players/metropolis/metro_user.h"
#include "game/battle/hud/fellow_switch_row.h"
#include "game/scenes/loading/loading_bar_helper.h"
#include "platform/files.h"
#include "server/game/missions/fight.h"
#include "support/journeys/mission_robot.h"
#include "support/journeys/second_client.h"
#include "support/robot/list_hand.h"
#include "ui/controls/bitmap_button.h"
#include "ui/ui_mgr.h"
#include "vserver/actors/user.h"
#include "vserver/virtual_server.h"
#include "world/actors/stat_slots.h"
#include "world/entities/entity_factory.h"

// Two players meet for missions. Each plays a client of its own, and the server fights in this process.

namespace {

using Id = UIFileCID;
constexpr int OTHERS_MS = SecondClient::PATIENCE_MS;
constexpr const char* NOTES = "PARTY_NOTES";  // the folder in which each player keeps a note for the test

class PartyRobot : public MissionRobot {
 public:
  explicit PartyRobot(std::string account) : m_account(std::move(account)) {
    SecondClient::join(*this);
    signIn(m_account);
    goToCity();
    wait(500);
    // From here on the monsters are noted at every poll, so their last state is known even when
    // the fight has ended. The poll keeps a pointer to this robot, which therefore must not be
    // moved.
    rig().polls.push_back([this] { noteMonsters(); });
  }

  // --- From the city to the room ---

  void invite(const std::string& player) {
    openBrief();
    tap("Invite friends");
    until([&] { return isOpen(Id::MultiReady); });
    wait(1000);
    picture("places for friends");
    tap(Id::MultiReady, "ID_btnFriend_0");
    until([&] { return isOpen(Id::MultiFriend); });
    ListHand(*this, {Id::MultiFriend, "list_friend"}).tap(player);
    wait(200);
    picture("who may come along");
    tap(Id::MultiFriend, "btn_2");
  }
  void followInvitation() {
    until([&] { return isOpen(Id::MultiInvite); }, OTHERS_MS);
    wait(500);
    picture("an invitation");
    // Taken by its type: the first bitmap button found on the invitation.
    tap(*find<kv_BitmapButton>(*kv_OpenScreen<kv_CoreLayerUI>(Id::MultiInvite)));
    wait(500);
    picture("who invites");
    tap("I'm coming");
    until([&] { return isOpen(Id::MultiReady); });
  }
  void findCompany() {
    openBrief();
    tap("Find company");
    tap("On all");
    until([&] { return isOpen(Id::MultiReady); });
  }
  // Also tells when the lead passes on: a visitor who waits here for his own name learns that he
  // has become the leader.
  void awaitLeader(const std::string& player) {
    until([&] { return text(Id::MultiReady, "ID_UserName") == player; }, OTHERS_MS);
  }
  void awaitVisitor(const std::string& player) {
    until([&] { return text(Id::MultiReady, "ID_PlayerName_0") == player; }, OTHERS_MS);
  }
  // Both partners run this, and which of them leads is not settled beforehand. The notes tell the
  // fixture when it may end each fight.
  void playTwiceWith(const std::string& player) {  // up to the second fight
    findCompany();
    until([&] { return sees(player); }, OTHERS_MS);
    wait(500);
    // Only the leader has this button; the other goes straight on to wait for the fight.
    if (sees("Start")) startWithRoomLeft();
    awaitFight();
    note("fights");
    until(isOver, OTHERS_MS);
    awaitVote();
    tap("Play again");
    wait(500);
    picture("voted");
    awaitFight();
    note("fights again");
  }
  // Two of the places stay empty, so the game asks once more before the countdown begins.
  void startWithRoomLeft() {
    tap("Start");
    wait(500);
    picture("is that all?");
    tap(Target::inPopup("btn_2"));
    wait(1000);
    picture("the countdown");
  }

  // --- The fight ---

  static Net_User* other() {
    const auto id = scene().party().GetOtherUserInfoCount() > 0 ? scene().party().GetOtherID(0) : 0;
    return dynamic_cast<Net_User*>(Net_CoreEntity::GetInRunning(id));
  }
  void awaitFight() {
    until([&] { return sees(Id::MissionBrief, "btn_confirm"); }, OTHERS_MS);
    wait(500);
    picture("the mission's brief");
    confirmBrief();
  }
  // Asks for the condition before each move, so no move is made once it holds. Pictures are taken
  // on turns 5, 15, 25 and so on, and after 240 turns the fight counts as stuck.
  void fightUntil(const std::function<bool()>& condition, Where where = Where::current()) {
    for (int turn = 0; !condition(); ++turn) {
      if (turn == 240) fail("the fight takes too long", where);
      if (turn % 10 == 5) picture("fighting");
      playOn();
    }
  }
  // Sectors count from 0, so this is the second one. The note waits for the other player too,
  // since the fixture strikes him down as soon as both notes are there.
  void fightToNextSector() {
    fightUntil([] { return scene().DoingSectorIndex() == 1; });
    until([] { return other() && !qd_LoadingBarHelper::NowLoading(); }, OTHERS_MS);
    note("is in the next sector");
  }
  void changePlaces() {
    const auto* const partner = player().GetPartner();
    // Remembers who was acting and waits for the opposite, so the same call switches to the
    // partner and back again.
    const bool partnerActed = partner->IsMyTurn();
    auto* const button = find<SkillButton_FellowSwitch>(*kv_OpenScreen<kv_CoreLayerUI>(Id::Skill));
    until([&] { return button->GetState() == SkillButtonEx::E_STATE_ENABLED; }, OTHERS_MS);
    tap({*button, "icon_skill"});
    until([&] { return partner->IsMyTurn() != partnerActed; });
  }
  // The counterpart of getUpWithHelp() in the other client; each waits for what the other one
  // does.
  void helpOther() {
    until([] { return other() && other()->isReviveRequested(); }, OTHERS_MS);
    wait(500);
    picture("a friend asks for help");
    while (!scene().revival().GetResurrectState()) {
      // Worked out anew for each tap, as the view may move. The place is in units of the scene and
      // the tap in those of the screen: (200, 110) at a scale of 2 is tapped at (400, 200), 10
      // units above the place.
      const kv_Point place = other()->ScreenPosition();
      tapAt({place.x * scene().SceneScale(), (place.y - 10) * scene().SceneScale()});
      wait(300);
    }
    picture("helping");
    until([] { return other()->IsAlive(); });
    wait(300);
    picture("helped");
  }
  void getUpWithHelp() {
    until([&] { return isOpen(Id::Revive); }, OTHERS_MS);
    wait(500);
    picture("fallen");
    tap("Ask for help");
    wait(500);
    picture("waiting for help");
    until([] { return player().IsAlive(); }, OTHERS_MS);
    wait(300);
    picture("up again");
  }

  // --- Afterwards ---

  void awaitVote() {
    // The number of result pages varies, so it goes back once a second until the vote is open and
    // gives up after 40 pages.
    for (int page = 0; !isOpen(Id::ResultContinue); ++page) {
      if (page == 40) fail("the vote never comes");
      wait(1000);
      if (page % 3 == 0) picture("results");
      back();
    }
    wait(600);
    picture("the vote");
  }
  void leaveResults() {
    const auto isThere = [] { return Step_MissionPlay::running() && !qd_LoadingBarHelper::NowLoading(); };
    // Stops when loading begins, so that no step back reaches the city. If the 40 pages run out,
    // the wait for the city decides.
    for (int page = 0; isThere() && page < 40; ++page) {
      back();
      wait(1000);
    }
    awaitCity();
  }
  void awaitCity() {
    awaitSector(0);
    wait(800);
    picture("back in the harbour");
  }
  // One line for each monster, its id in hexadecimal: id 255 with 12 points gives "ff: 12". The
  // map is sorted by id, so two clients that saw the same fight write the same text.
  void tellOfMonsters() {
    std::string text;
    for (const auto& [monster, hp] : m_standing) text += fmt::format("{:x}: {}\n", monster, hp);
    note(text);
  }

  // A note replaces the one before, so the fixture sees only the latest. The variable must be set,
  // which the fixture does before it starts a client.
  void note(const std::string& text) { platform::writeFile(std::string(std::getenv(NOTES)) + '/' + m_account, text); }

 private:
  void openBrief() {
    open(Id::MultiMatch);
    wait(300);
    picture("missions for four");
    ListHand(*this, {Id::MultiMatch, "ID_list_mission"}).tapInSelected("The night watch", "ID_btn_challenge");
    until([&] { return isOpen(Id::MultiMissionBrief); });
    wait(500);
    picture("the brief");
  }
  // Searches depth first, beginning with the control itself, and returns null if nothing of this
  // type is there.
  template <class Control>
  static Control* find(kv_CoreControl& within) {
    if (auto* const found = dynamic_cast<Control*>(&within)) return found;
    for (const auto& child : within.Children())
      if (Control* const found = find<Control>(*child)) return found;
    return nullptr;
  }
  void noteMonsters() {
    if (!Step_MissionPlay::running() || !scene().EntityFactory()) return;
    scene().EntityFactory()->Find_All([this](kv_CoreEntity& entity) {
      if (auto* const monster = dynamic_cast<Net_Monster*>(&entity))
        m_standing[monster->ID()] = monster->IsAlive() ? monster->Stats().GetInt(kv_EStatsBasic::HP) : 0;
      return false;
    });
  }

  const std::string m_account;
  std::map<std::uint32_t, int> m_standing;  // each monster's hit points, as last seen
};

struct PartyJourney : testing::Test {
  PartyJourney() {
    // Time passes only with the server's turns, one frame for each, so the fight does not depend
    // on how fast this process runs.
    server.onTurn = [this] { clock.advance(Robot::FRAME_MS); };
    // The clients are processes of their own and inherit the environment, so this has to come
    // before the first of them starts.
    setenv(NOTES, notes.path().c_str(), 1);
    for (const auto& [name, other] : {std::pair("veteran", "neighbour"), std::pair("neighbour", "veteran")}) {
      Account& account = server.add(name, name);
      account.m_unPartnerUID = account.m_vecFellow.front().m_FellowUID;
      // Each is a friend of the other from the start, so that the one can be found in the other's
      // list and be invited.
      account.m_Contacts.m_vecFriend = {{other, FriendStatusType::Accept_Request}};
    }
  }
  // The virtual server is one for the whole process and would otherwise carry this fight into the
  // next test.
  ~PartyJourney() override { vs_VirtualServer::reset(); }

  // The order matters to those who drop a client later: the follower is the last in the list.
  void play(const std::string& leader, const std::string& follower) {
    clients.emplace_back(leader, server);
    clients.emplace_back(follower, server);
  }
  // Serves the clients while it waits, as they could not go on without the server. It also stops
  // when a client ends, and asks for the condition once more, so a client that met it just before
  // ending does not count as a failure.
  void await(const std::function<bool()>& condition, Where where = Where::current()) {
    const auto hasEnded = [&] { return std::ranges::any_of(clients, &SecondClient::hasEnded); };
    SecondClient::serveUntil(
        server, [&] { return hasEnded() || condition(); }, where);
    if (!condition()) throw std::runtime_error("a client has ended too early");
  }
  void awaitNote(const std::string& text, std::initializer_list<const char*> accounts = {"veteran", "neighbour"},
                 Where where = Where::current()) {
    await([&] { return std::ranges::all_of(accounts, [&](auto account) { return notesOf(account) == text; }); }, where);
  }
  void awaitEnd() {
    for (SecondClient& client : clients) client.awaitEnd();
  }

  // A client that has not written yet has no file, which reads as an empty note.
  std::string notesOf(const char* account) { return platform::readFile(notes.path() + '/' + account).value_or(""); }

  FreshFolder notes;
  platform::TestClock clock;
  SampleServer server;
  // Declared last and so destroyed first, while the server and the notes are still there. A list
  // leaves the clients in place when another is added.
  std::list<SecondClient> clients;
};

// --- Friends meet by invitation, and help each other ---

TEST(Friend, DISABLED_Invites) {
  PartyRobot robot("veteran");
  robot.awaitUser("neighbour");
  robot.wait(1000);
  robot.picture("a friend in the harbour");
  robot.invite("neighbour");
  robot.awaitVisitor("neighbour");
  // Starts only once the friend is choosing, so that his choice falls into the countdown.
  robot.until([&] { return robot.sees("Chooses a partner …"); }, OTHERS_MS);
  robot.picture("the friend is choosing");
  robot.startWithRoomLeft();

  robot.awaitFight();
  robot.changePlaces();
  robot.wait(700);
  robot.picture("the partner fights");
  robot.fightToNextSector();
  // Waits for the neighbour, whom the fixture strikes down in this sector.
  robot.helpOther();
  // Back to the player himself, since the summoning that follows is his.
  robot.changePlaces();  // partners summon nothing
  robot.fightUntil([&] { return robot.sees(Id::MissionLPBar, "icon_summon"); });
  robot.tap(Id::MissionLPBar, "btn_transform");
  for (int turn = 0; turn < 4; ++turn) robot.wait(800), robot.picture("the great dragon");
  robot.fightUntil(MissionRobot::isOver);
  // Lets the last hit points arrive before they are written down for the comparison.
  robot.wait(500);
  robot.tellOfMonsters();
}

TEST(Friend, DISABLED_Follows) {
  PartyRobot robot("neighbour");
  robot.awaitUser("veteran");
  robot.followInvitation();
  robot.awaitLeader("veteran");
  robot.wait(500);
  robot.picture("in the friend's room");
  robot.tap("Change partner");
  // The choice is opened before the leader starts and made with 5 seconds left, so the new partner
  // has to be accepted while the countdown runs.
  robot.until([&] { return robot.sees("The mission begins in 5 s"); }, OTHERS_MS);
  robot.tap("Odile");
  robot.wait(300);
  robot.picture("choosing in the countdown");
  robot.tap("Change");

  robot.awaitFight();
  robot.fightToNextSector();
  robot.getUpWithHelp();
  robot.fightUntil(MissionRobot::isOver);
  robot.wait(500);
  robot.tellOfMonsters();
}

TEST_F(PartyJourney, FriendsFightSideBySide) {
  play("Friend.DISABLED_Invites", "Friend.DISABLED_Follows");
  awaitNote("is in the next sector");
  // Done on the server, and only after both clients are in the second sector, so that the one can
  // ask for help and the other is there to give it.
  vs_VirtualServer::INST().findUser(server.account("neighbour").uid())->OnDie(0, 0, true, true);
  awaitEnd();
  // The last notes are the lists of monsters, and both clients must have seen the same end of each
  // one.
  EXPECT_EQ(notesOf("veteran"), notesOf("neighbour"));
  // At least seven lines, so that two empty notes cannot pass as equal.
  EXPECT_GT(std::ranges::count(notesOf("veteran"), '\n'), 6);
}

// --- Partners play again, until one is lost ---

TEST(Partner, DISABLED_FinishesAlone) {
  PartyRobot robot("veteran");
  robot.playTwiceWith("neighbour");
  // The other's figure vanishes when his process has ended; the fight goes on without him.
  robot.until([] { return !PartyRobot::other(); }, OTHERS_MS);
  robot.wait(300);
  robot.picture("the partner is lost");
  robot.note("is alone");
  robot.until(MissionRobot::isOver, OTHERS_MS);
  robot.leaveResults();
}

TEST(Partner, DISABLED_IsLost) {
  PartyRobot robot("neighbour");
  robot.playTwiceWith("veteran");
  robot.wait(OTHERS_MS);  // until its process ends
}

TEST_F(PartyJourney, APartyPlaysAgainAndTheLastOneFinishesAlone) {
  play("Partner.DISABLED_FinishesAlone", "Partner.DISABLED_IsLost");
  // Ends the fight on the server, however it stands, and waits until it has stopped, so that the
  // next step does not meet the old one.
  const auto win = [&] {
    vs_VirtualServer::INST().ForceClearMission();
    await([&] { return !server->fight->isRunning(); });
  };
  awaitNote("fights");
  win();
  awaitNote("fights again");
  // The last client is the partner to be lost; removing it ends its process in the middle of the
  // second fight.
  clients.pop_back();
  awaitNote("is alone", {"veteran"});
  win();
  awaitEnd();
}

// --- Strangers ---

TEST(Stranger, DISABLED_LeadsAndLeaves) {
  PartyRobot robot("veteran");
  robot.findCompany();
  robot.awaitLeader("veteran");
  robot.awaitVisitor("neighbour");
  robot.wait(500);
  robot.picture("somebody has come");
  // Leaves only after the visitor has been seen, so that there is somebody to take over the room.
  robot.tap("Leave");
  robot.until([&] { return !robot.isOpen(Id::MultiReady); });
  robot.wait(500);
  robot.picture("back at the list");
}

TEST(Stranger, DISABLED_StaysAndLeads) {
  PartyRobot robot("neighbour");
  robot.findCompany();
  robot.awaitLeader("veteran");
  robot.wait(500);
  robot.picture("as a visitor");
  // The same field first showed the veteran; his leaving makes the visitor the leader, who can
  // then start alone.
  robot.awaitLeader("neighbour");
  robot.wait(500);
  robot.picture("now the leader");
  robot.startWithRoomLeft();
  robot.awaitFight();
  robot.wait(500);
  robot.picture("alone in the wood");
  robot.tapHud(HudItemId::PAUSE);
  robot.wait(500);
  robot.tap("Give up");
  robot.wait(500);
  robot.picture("giving up");
  robot.tap(Target::inPopup("btn_2"));
  robot.awaitCity();
}

TEST_F(PartyJourney, StrangersAreMatchedAndTheNextOneLeads) {
  clients.emplace_back("Stranger.DISABLED_LeadsAndLeaves", server);
  // The second client starts only when the veteran has a room on the server. If both came at once,
  // either could become the leader, and the two scripts rely on the veteran being the first.
  await([&] {
    const Session* const veteran = server->sessionOf("veteran");
    return veteran && veteran->room;
  });
  clients.emplace_back("Stranger.DISABLED_StaysAndLeads", server);
  awaitEnd();
}

}  // namespace
