#include <fmt/format.h>

#include "support/journeys/account_in_models.h"
#include "support/robot/list_hand.h"
#include "support/sample_items.h"
#include "trials/monkey.h"
#include "vserver/virtual_server.h"

namespace {

using Id = UIFileCID;

constexpr int ROPE_PRICE = 15;

struct Errand {
  Id screen;
  std::vector<Target> taps;
};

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

  void comeHome(Monkey& player, const std::string& account) {
    m_left = -1;
    player.goHome();
    robot.server.settle();
    EXPECT_EQ(differencesFromModels(robot.server->world(), robot.server.account(account)), "");
  }

  // None of these minds what has become of the screens.
  void runErrand(const Errand& errand) {
    robot.open(errand.screen);
    breakSoon(3);
    for (int taps = 0; taps < 12; ++taps)
      for (const Target& target : errand.taps) monkey.poke(target), robot.wait(400);
  }
  void winMission() {
    robot.enter("forest_01");
    breakSoon(12);
    for (int taps = 0; taps < 10; ++taps) monkey.poke({Id::MissionBrief, "btn_confirm"}), robot.wait(500);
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

  // Each with what is tapped there, over and over, wherever it shows.
  std::vector<Errand> errands() {
    const auto row = [this](Id screen, const char* list, const ListHand::Row& which, const char* path = "") {
      return ListHand(robot, {screen, list}).row(which, path);
    };
    return {
        {Id::StoreBuy, {row(Id::StoreBuy, "list_item", "Rope", "btn_buy"), {Id::StoreBuy_Confirm, "btn_confirm"}}},
        {Id::StoreCraft,
         {row(Id::StoreCraft, "list_item", "Pebble charm", "btn_craft"),
          {Id::StoreCraft_Confirm, "btn_confirm"},
          {Id::StoreCraft_Confirm_Last, "btn_confirm"},
          {Id::StoreCraft_Result, "btn_close"},
          "Yes"}},
        {Id::StoreRepair,
         {{Id::StoreRepair, "icon_weapon"},
          {Id::StoreRepair, "btn_confirm"},
          {Id::StoreRepair_Confirm, "btn_confirm"},
          {Id::StoreRepair_Result, "btn_close"}}},
        {Id::ItemUpgrade,
         {row(Id::ItemUpgrade, "item_list", "Notched sword", "item_button"), {Id::ItemUpgrade, "btn_ok"}, "OK"}},
        {Id::StoreSell,
         {row(Id::StoreSell, "list_item", 0),
          {Id::StoreSell, "btn_sell_confirm"},
          {Id::StoreSell_Confirm, "btn_confirm"}}},
        {Id::Costume,
         {{Id::Costume, "btn_add_weapon"}, row(Id::Costume, "list_costume_item", 0), {Id::Costume, "btn_ok"}}},
        {Id::InventoryNew, {"More room", "Yes"}},
        {Id::Postbox,
         {{Id::Postbox, "btn_all_recv"},
          "OK",
          {Id::Postbox, "btn_mail_box"},
          row(Id::Postbox, "list_mail", 0, "btn_select_disablemark"),
          {Id::Postbox, "btn_delete_mail"},
          "Yes"}},
        {Id::BillingStore,
         {row(Id::BillingStore, "list_store_gacha", 0, "gacha_btn_middle"), "Yes", {Id::BillingGacha, "btn_skip"}}},
        {Id::CouponBox, {row(Id::CouponBox, "list_coupon", 0, "btn_use"), "Yes", "OK"}},
        {Id::FriendMain,
         {{Id::FriendMain, "ID_tab_wish"}, row(Id::FriendMain, "ID_list_friend", "Fenn", "ID_btn_accept")}},
    };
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
  const std::vector<Errand> errands = this->errands();
  for (int round = trial.times(1); round > 0 && !HasFailure(); --round) {
    const int journey = trial.below(int(errands.size()) + 3), before = worth();
    if (journey < int(errands.size())) runErrand(errands[journey]);
    else if (journey == int(errands.size())) winMission();
    else if (journey == int(errands.size()) + 1) signIn();
    else playAround();
    comeHome(monkey, "shopper");
    if (journey == 0) EXPECT_EQ(worth(), before);
  }
}

TEST_F(LostConnection, ANewcomerArrivesInTheEnd) {
  for (int round = trial.times(1); round > 0 && !HasFailure(); --round) {
    const std::string account = fmt::format("newcomer{}", round);
    robot.server.add(account, "new");
    robot.end();
    robot.startAtLogin();
    Monkey newcomer(robot, trial, account);
    breakSoon(45);
    newcomer.signIn();
    newcomer.play(trial.below(40));
    newcomer.goHome();
    comeHome(newcomer, account);
  }
}

}  // namespace
