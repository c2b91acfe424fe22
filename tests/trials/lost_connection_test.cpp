#include <fmt/format.h>

#include "support/journeys/account_in_models.h"
#include "support/robot/list_hand.h"
#include "support/robot/middle.h"
#include "support/sample_items.h"
#include "trials/monkey.h"
#include "vserver/virtual_server.h"

namespace {

using Id = UIFileCID;

constexpr int ROPE_PRICE = 15;

struct LostConnection : testing::Test {
  LostConnection() {
    robot.server.add("shopper", "shopper");
    robot.rig().polls.push_back([this] {
      if (std::exchange(m_restarts, false)) robot.server.restart();
    });
    robot.signIn("shopper");
  }

  // At one of the next messages the server drops the player, before or after it has served that, or starts anew.
  void breakSoon(int within) {
    enum { BEFORE, AFTER, RESTART, KINDS };
    const int kind = trial.below(KINDS);
    m_left = trial.below(within);
    const auto usual = robot.server->faults.received;
    robot.server->faults.received = [=, this](Session& session, kv_MessageView request) {
      if (m_left < 0 || m_left-- > 0) return usual(session, request);
      fmt::print("It breaks at {}\n", request.type().name);
      m_restarts = kind == RESTART;
      session.drop();
      return kind == BEFORE ? GameServer::Skip : usual(session, request);
    };
  }

  void breakNoMore() { m_left = -1; }

  // None of these minds what has become of the screens.
  void buyRope() {
    robot.open(Id::StoreBuy);
    breakSoon(6);
    const Target button = ListHand(robot, {Id::StoreBuy, "list_item"}).row("Rope", "btn_buy");
    for (int taps = 0; taps < 15; ++taps)
      for (const Target& target : {button, {Id::StoreBuy_Confirm, "btn_confirm"}}) poke(target), robot.wait(500);
  }
  void winMission() {
    robot.enter("forest_01");
    breakSoon(12);
    for (int taps = 0; taps < 10; ++taps) poke({Id::MissionBrief, "btn_confirm"}), robot.wait(500);
    if (robot.isPlayed()) vs_VirtualServer::INST().ForceClearMission();
    robot.wait(20000);
  }
  void signIn() {
    robot.end();
    robot.startAtLogin();
    breakSoon(30);
    robot.submit("shopper", SampleServer::PASSWORD);
    robot.wait(15000);
  }
  void playAround() {
    breakSoon(30);
    monkey.play(40);
  }
  void poke(const Target& target) {
    if (robot.sees(target)) robot.tapAt(middleOf(robot, target));
  }

  int worth() {
    Account& account = robot.server.account("shopper");
    const auto rope = std::ranges::find(account.m_vecStack, itemNamed("rope"), &CItemSData::m_cid);
    return account.m_User.m_StatusInfo.m_nBrem + (rope == account.m_vecStack.end() ? 0 : rope->m_nstack * ROPE_PRICE);
  }

  Trial trial;
  MissionRobot robot{{.phone = trial.below(2) == 0}};
  Monkey monkey{robot, trial, "shopper"};

 private:
  int m_left = -1;
  bool m_restarts = false;
};

TEST_F(LostConnection, ThePlayerComesBackAndNothingIsLostOrDoubled) {
  for (int round = trial.times(1); round > 0 && !HasFailure(); --round) {
    const int journey = trial.below(4), before = worth();
    if (journey == 0) buyRope();
    else if (journey == 1) winMission();
    else if (journey == 2) signIn();
    else playAround();
    breakNoMore();
    monkey.goHome();
    robot.server.settle();
    EXPECT_EQ(differencesFromModels(robot.server->world(), robot.server.account("shopper")), "");
    if (journey == 0) EXPECT_EQ(worth(), before);
  }
}

}  // namespace
