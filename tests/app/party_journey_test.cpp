#include <fmt/format.h>

#include "base/lookup.h"
#include "data/enums/screen_types.h"
#include "game/battle/actors/net_monster.h"
#include "game/battle/hud/fellow_switch_row.h"
#include "game/battle/players/metropolis/metro_user.h"
#include "game/town/step_metropolis.h"
#include "platform/files.h"
#include "server/game/fight.h"
#include "support/mission_robot.h"
#include "support/robot/list_hand.h"
#include "support/second_client.h"
#include "ui/controls/bitmap_button.h"
#include "ui/ui_mgr.h"
#include "vserver/actors/user.h"
#include "vserver/mission/mission_stage.h"
#include "vserver/mission/sector.h"
#include "vserver/virtual_server.h"
#include "world/entities/entity_factory.h"

// Two players meet for missions. Each plays a client of its own, and the server fights in this process.

namespace {

using Id = UIFileCID;
constexpr int OTHERS_MS = SecondClient::PATIENCE_MS;

class PartyRobot : public MissionRobot {
 public:
  PartyRobot() { SecondClient::join(*this); }

  void arrive(const std::string& account) {
    signIn(account);
    goToCity();
    wait(500);
  }

  // --- From the city to the room ---

  void openBrief() {
    open(Id::MultiMatch);
    wait(300);
    picture("missions for four");
    ListHand missions(*this, {Id::MultiMatch, "ID_list_mission"});
    for (int taps = 0; taps < 2; ++taps) missions.tap("The night watch", "ID_btn_challenge"), wait(200);
    until([&] { return isOpen(Id::MultiMissionBrief); });
    wait(500);
    picture("the brief");
  }
  void findCompany() {
    openBrief();
    tap("Find company");
    tap("On all");
    until([&] { return isOpen(Id::MultiReady); });
  }
  void invite(const std::string& player) {
    openBrief();
    tap("Invite friends");
    until([&] { return isOpen(Id::MultiReady); });
    wait(1500);
    picture("places for friends");
    tap(Id::MultiReady, "ID_btnFriend_0");
    until([&] { return isOpen(Id::MultiFriend); });
    wait(500);
    ListHand(*this, {Id::MultiFriend, "list_friend"}).tap(player);
    wait(200);
    picture("who may come along");
    tap(Id::MultiFriend, "btn_2");
    wait(500);
    picture("invited");
  }
  void followInvitation() {
    until([&] { return isOpen(Id::MultiInvite); }, OTHERS_MS);
    wait(500);
    picture("an invitation");
    tap(*find<kv_BitmapButton>(*kv_OpenScreen<kv_CoreLayerUI>(Id::MultiInvite)));
    wait(500);
    picture("who invites");
    tap("I'm coming");
    until([&] { return isOpen(Id::MultiReady); });
  }
  bool isLedBy(const std::string& player) { return text(Id::MultiReady, "ID_UserName") == player; }
  bool seesVisitor(const std::string& player) { return text(Id::MultiReady, "ID_PlayerName_0") == player; }

  // --- The fight ---

  void awaitFight(Where where = Where::current()) {
    until([&] { return sees(Id::MissionBrief, "btn_confirm"); }, OTHERS_MS, where);
    wait(600);
    picture("the mission's brief");
    confirmBrief();
  }
  void retire() {
    tapHud(HudItemId::PAUSE);
    wait(500);
    picture("pause");
    tap("Give up");
    wait(500);
    picture("giving up");
    tap(Target::inPopup("btn_2"));
    awaitCity();
  }
  void awaitCity(Where where = Where::current()) { awaitSector(0, where); }

  static Net_User* other() {
    const auto id = scene().GetOtherUserInfoCount() > 0 ? scene().GetOtherID(0) : 0;
    return dynamic_cast<Net_User*>(Net_CoreEntity::GetInRunning(id));
  }
  void fightUntil(const std::function<bool()>& condition, Where where = Where::current()) {
    for (int turn = 0; !condition(); ++turn) {
      if (turn == 240) fail("the fight takes too long", where);
      playOn();
    }
  }
  template <class Control>
  static Control* find(kv_CoreControl& within) {
    if (auto* const found = dynamic_cast<Control*>(&within)) return found;
    for (const auto& child : within.Children())
      if (Control* const found = find<Control>(*child)) return found;
    return nullptr;
  }
  void changePlaces() {
    const auto* const partner = player().GetPartner();
    const bool partnerActed = partner->IsMyTurn();
    auto* const button = find<SkillButton_FellowSwitch>(*kv_OpenScreen<kv_CoreLayerUI>(Id::Skill));
    until([&] { return button->GetState() == SkillButtonEx::E_STATE_ENABLED; }, OTHERS_MS);
    tap({*button, "icon_skill"});
    until([&] { return partner->IsMyTurn() != partnerActed; });
  }
  void helpOther() {
    until([] { return other() && other()->isReviveRequested(); }, OTHERS_MS);
    wait(500);
    picture("a friend asks for help");
    while (!scene().GetResurrectState()) {
      const kv_Point place = other()->ScreenPosition();
      tapAt({place.x * scene().SceneScale(), (place.y - 10) * scene().SceneScale()});
      wait(300);
    }
    picture("helping");
    until([] { return other()->IsAlive(); });
    wait(300);
    picture("helped");
  }
  void awaitVote() {
    for (int page = 0; !isOpen(Id::ResultContinue); ++page) {
      if (page == 40) fail("the vote never comes");
      wait(1500);
      picture("result");
      back();
    }
    wait(600);
    picture("vote");
  }
};

// --- Friends ---

TEST(Friend, DISABLED_Leads) {
  PartyRobot robot;
  robot.arrive("veteran");
  robot.awaitUser("neighbour");
  robot.wait(1000);
  robot.picture("a friend in the harbour");
  robot.invite("neighbour");
  robot.until([&] { return robot.seesVisitor("neighbour"); }, OTHERS_MS);
  robot.until([&] { return robot.sees("Chooses a partner …"); }, OTHERS_MS);
  robot.picture("the friend is choosing");
  robot.tap("Start");
  robot.wait(500);
  robot.tap(Target::inPopup("btn_2"));
  robot.wait(1500);
  robot.picture("the countdown");

  robot.awaitFight();
  robot.wait(500);
  robot.changePlaces();
  robot.wait(1000);
  robot.picture("the partner fights");
  robot.fightUntil([] { return PartyRobot::scene().DoingSectorIndex() == 1; });
  robot.helpOther();
  robot.fightUntil([&] { return robot.isOver() || robot.sees(Id::MissionLPBar, "icon_summon"); });
  if (!robot.isOver()) {
    robot.tap(Id::MissionLPBar, "btn_transform");
    for (int i = 0; i < 5; ++i) robot.wait(700), robot.picture("the great dragon");
  }
  robot.fightUntil([&] { return robot.isOver(); });
  robot.awaitVote();
  robot.tap("Play again");
  robot.wait(500);
  robot.picture("voted");
  robot.awaitFight();
  robot.until([] { return !PartyRobot::other(); }, OTHERS_MS);
  robot.picture("alone");
  robot.until([&] { return robot.isOver(); }, OTHERS_MS);
  for (int page = 0; !Step_MetroPolis::running() && page < 40; ++page) robot.wait(1000), robot.back();
  robot.awaitCity();
  robot.picture("home from the watch");
}

TEST(Friend, DISABLED_Follows) {
  PartyRobot robot;
  robot.arrive("neighbour");
  robot.awaitUser("veteran");
  robot.followInvitation();
  robot.until([&] { return robot.isLedBy("veteran"); }, OTHERS_MS);
  robot.wait(500);
  robot.picture("in the friend's room");
  robot.tap("Change partner");
  robot.wait(800);
  robot.picture("choosing a partner");
  robot.until([&] { return robot.sees("The mission begins in 5 s"); }, OTHERS_MS);
  robot.tap("Odile");
  robot.wait(300);
  robot.picture("choosing in the countdown");
  robot.tap("Change");
  robot.awaitFight();
  robot.fightUntil([] { return PartyRobot::scene().DoingSectorIndex() == 1; });
  robot.until([&] { return robot.isOpen(Id::Revive); }, OTHERS_MS);
  robot.wait(600);
  robot.picture("fallen");
  robot.tap("Ask for help");
  robot.wait(600);
  robot.picture("waiting for help");
  robot.until([] { return PartyRobot::player().IsAlive(); }, OTHERS_MS);
  robot.wait(300);
  robot.picture("up again");
  robot.fightUntil([&] { return robot.isOver(); });
  robot.awaitVote();
  robot.tap("Play again");
  robot.awaitFight();
  robot.fightUntil([] { return false; });  // until it is killed
}

// --- Strangers ---

TEST(Stranger, DISABLED_LeadsAndLeaves) {
  PartyRobot robot;
  robot.arrive("veteran");
  robot.findCompany();
  robot.until([&] { return robot.isLedBy("veteran"); });
  robot.wait(500);
  robot.picture("alone in the room");
  robot.until([&] { return robot.seesVisitor("neighbour"); }, OTHERS_MS);
  robot.wait(500);
  robot.picture("somebody has come");
  robot.tap("Leave");
  robot.until([&] { return !robot.isOpen(Id::MultiReady); });
  robot.wait(500);
  robot.picture("back at the list");
}

TEST(Stranger, DISABLED_StaysAndLeads) {
  PartyRobot robot;
  robot.arrive("neighbour");
  robot.findCompany();
  robot.until([&] { return robot.isLedBy("veteran"); });
  robot.wait(500);
  robot.picture("as a visitor");
  robot.until([&] { return robot.isLedBy("neighbour"); }, OTHERS_MS);
  robot.wait(500);
  robot.picture("now the leader");
  robot.tap("Start");
  robot.wait(500);
  robot.picture("alone?");
  robot.tap(Target::inPopup("btn_2"));
  robot.wait(1500);
  robot.picture("the countdown");
  robot.awaitFight();
  robot.wait(1000);
  robot.picture("alone in the wood");
  robot.retire();
  robot.wait(1000);
  robot.picture("back in the harbour");
}

struct PartyJourney : testing::Test {
  PartyJourney() {
    for (const char* const name : {"veteran", "neighbour"}) {
      Account& account = server.add(name, name);
      account.m_unPartnerUID = account.m_vecFellow.front().m_FellowUID;
      const char* const other = name == std::string_view("veteran") ? "neighbour" : "veteran";
      account.m_Contacts.m_vecFriend = {{other, FriendStatusType::Accept_Request}};
    }
  }
  bool isInRoom(const char* account) {
    const Session* const session = server->sessionOf(account);
    return session && session->room;
  }

  SampleServer server;
};

TEST_F(PartyJourney, StrangersAreMatchedAndTheNextOneLeads) {
  SecondClient leader("Stranger.DISABLED_LeadsAndLeaves", server);
  SecondClient::serveUntil(server, [&] { return isInRoom("veteran"); });
  SecondClient visitor("Stranger.DISABLED_StaysAndLeads", server);
  leader.awaitEnd();
  visitor.awaitEnd();
}

TEST_F(PartyJourney, FriendsFightTogetherTwice) {
  const auto& arena = vs_VirtualServer::INST();
  const auto areIn = [&](int sector) {
    return arena.MissionStage() && arena.users().size() == 2 && arena.MissionStage()->CurrentSector() &&
           int(arena.MissionStage()->CurrentSector()->GetID()) == sector;
  };
  SecondClient leader("Friend.DISABLED_Leads", server);
  std::optional<SecondClient> follower(std::in_place, "Friend.DISABLED_Follows", server);
  const auto await = [&](const std::function<bool()>& condition) {
    const auto isOver = [&] { return leader.hasEnded() || (follower && follower->hasEnded()); };
    SecondClient::serveUntil(server, [&] { return isOver() || condition(); });
    if (isOver()) throw std::runtime_error("a client has ended too early");
  };
  const auto pause = [&](int ms) { await([end = platform::nowMs() + ms] { return platform::nowMs() > end; }); };

  await([&] { return areIn(1); });
  pause(6000);
  arena.findUser(server.account("neighbour").uid())->OnDie(0, 0, true, true);
  await([&] { return !server->fight->isRunning(); });
  await([&] { return areIn(0); });
  pause(6000);
  follower.reset();
  pause(8000);
  vs_VirtualServer::INST().ForceClearMission();
  leader.awaitEnd();
}

}  // namespace
