/*
 * Breaks the connection at a random message while a robot shops, fights, signs in or plays at
 * random, then brings it home and compares the game's models with the server's account. A test
 * arms the break with breakSoon, acts, and calls comeHome, which disarms it. The handler set by
 * listen counts the messages down and drops the session. Purchases are checked against the number
 * of first taps that were taken, so that nothing paid for or bought is doubled. The portal tests
 * spoil a web answer besides.
 */
#include <fmt/format.h>

#include "base/lists/lookup.h"
#include "data/enums/screen_ids.h"
#include "game/mail/gift_box_helper.h"
#include "player/social/guild_model.h"
#include "player/status_model.h"
#include "player/user_db.h"
#include "support/journeys/account_in_models.h"
#include "support/journeys/portal_robot.h"
#include "support/robot/list_hand.h"
#include "support/sample_items.h"
#include "support/spoiled_replies.h"
#include "trials/monkey.h"
#include "vserver/virtual_server.h"

namespace {

using Id = UIFileCID;

// The first tap is the one that tapAll counts; those after it confirm or clear away what it opens.
struct Errand {
  Id screen;
  std::vector<Target> taps;
};

struct LostConnection : testing::Test {
  LostConnection()
      : LostConnection(
            [](Trial& trial) { return std::make_unique<MissionRobot>(RigOptions{.phone = trial.below(2) == 0}); }) {}

  template <class MakePlayer>
  explicit LostConnection(const MakePlayer& makePlayer) : player(makePlayer(trial)) {
    Account& shopper = robot.server.add("shopper", "shopper");
    // The guild moves from one account to the other, so that it has a single founder.
    shopper.m_StartingGuild = std::exchange(robot.server.account("veteran").m_StartingGuild, {});
    listen();
    // The restart waits for the next poll, because the message handler that asks for it is itself
    // called by the server that would go.
    robot.rig().polls.push_back([this] {
      if (std::exchange(m_restarts, false)) robot.server.restart(), listen();
    });
    robot.signIn("shopper");
  }

  // At one of the next messages the server drops the player, before or after it has served that, or starts anew.
  void breakSoon(int within) {
    m_kind = trial.below(KINDS);
    // Zero means the very next message.
    m_left = trial.below(within);
  }

  void comeHome(Monkey& player, const std::string& account) {
    // Disarmed first, or the way home could be broken as well.
    m_left = -1;
    player.goHome();
    // The models can only be compared once nothing is under way between the two sides.
    robot.server.settle();
    EXPECT_EQ(differencesFromModels(robot.server->world(), robot.server.account(account)), "");
    expectSameGuild(account);
  }
  void expectSameGuild(const std::string& account) {
    const std::string& name = robot.server.account(account).m_User.m_UserBasicInfo.m_wstrGuildName;
    const Guild* const guild = kv_FirstWith(robot.server->world().m_vecGuild, &Guild::m_strName, name);
    // Whoever is in no guild, or has just lost it, has nothing more to compare.
    if (!guild) return;
    // The list may hold entries without a level, which do not count as members.
    const auto isMember = [](const GuildMember& member) { return member.m_nLevel != GuildMemberLevelType::None; };
    EXPECT_EQ(kv_UserDB::GuildModel().GuildMsg(), guild->m_strMessage);
    EXPECT_EQ(kv_UserDB::GuildModel().MemberCount(), std::ranges::count_if(guild->m_vecMember, isMember));
  }

  // Over and over, wherever it shows. Gives how often the first has taken the press: no more may come of it.
  int tapAll(const std::vector<Target>& targets) {
    int begun = 0;
    for (int times = 0; times < 12; ++times)
      for (const Target& target : targets) {
        const bool isTaken = monkey.poke(target);
        // Only the first target begins a purchase, so the sum is the most that may have been
        // bought. A press that was not taken adds nothing.
        begun += isTaken && &target == &targets.front();
        robot.wait(400);
      }
    return begun;
  }

  // None of these minds what has become of the screens.
  int runErrand(const Errand& errand) {
    robot.open(errand.screen);
    // Armed after the screen is open, so that the break falls among the messages that follow, not
    // in the opening.
    breakSoon(3);
    return tapAll(errand.taps);
  }
  void winMission() {
    robot.enter("forest_01");
    breakSoon(12);
    for (int taps = 0; taps < 10; ++taps) monkey.poke({Id::MissionBrief, "btn_confirm"}), robot.wait(500);
    // The break may come before the fight does, and then there is nothing to clear.
    if (robot.isPlayed()) vs_VirtualServer::INST().ForceClearMission();
    robot.wait(20000);
  }
  void signIn() {
    robot.end();
    robot.startAtLogin();
    // Armed before the password goes out, so the break can hit any of the first thirty messages
    // from then on.
    breakSoon(30);
    robot.submit("shopper", SampleServer::PASSWORD);
    robot.wait(15000);
  }
  void playAround() {
    breakSoon(30);
    monkey.play(40);
  }

  // The rope has to stay first, because the test compares the number of ropes for journey 0.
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
          "OK"}},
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
        {Id::InventoryNew, {"More room", "OK"}},
        {Id::Postbox,
         {{Id::Postbox, "btn_all_recv"},
          "OK",
          {Id::Postbox, "btn_mail_box"},
          row(Id::Postbox, "list_mail", 0, "btn_select_disablemark"),
          {Id::Postbox, "btn_delete_mail"},
          "OK"}},
        {Id::BillingStore,
         {row(Id::BillingStore, "list_store_gacha", 0, "gacha_btn_middle"), "OK", {Id::BillingGacha, "btn_skip"}}},
        {Id::CouponBox, {row(Id::CouponBox, "list_coupon", 0, "btn_use"), "OK", "OK"}},
        {Id::FriendMain,
         {{Id::FriendMain, "ID_tab_wish"}, row(Id::FriendMain, "ID_list_friend", "Fenn", "ID_btn_accept")}},
        {Id::GuildMenu,
         {{Id::GuildMenu, "btn_manage"},
          row(Id::GuildMenu, "list_member_manage", 1, "btn_kick"),
          Target::inPopup("btn_2"),
          "OK"}},
    };
  }

  // Reads the server's account, not the game's models. No stack at all counts as zero.
  int ropes() {
    const auto& stacks = robot.server.account("shopper").m_vecStack;
    const auto rope = std::ranges::find(stacks, itemNamed("rope"), &CItemSData::m_cid);
    return rope == stacks.end() ? 0 : rope->m_nstack;
  }

  // Initialised in this order: the trial decides what player is made, robot refers to it, and the
  // monkey needs both.
  Trial trial;
  const std::unique_ptr<MissionRobot> player;
  MissionRobot& robot = *player;
  Monkey monkey{robot, trial, "shopper"};

 private:
  // KINDS is the number of those before it, so below(KINDS) picks one of them.
  enum { BEFORE, AFTER, RESTART, KINDS };

  // A server that has started anew knows nothing of this.
  void listen() {
    // The handler that was there is copied into the new one before it is replaced, and still
    // serves the messages.
    robot.server->faults.received = [this, usual = robot.server->faults.received](auto& session, auto request) {
      // With m_left at 2, two messages pass as usual and the third breaks. The count is then -1,
      // so the later ones pass again until breakSoon sets it anew.
      if (m_left < 0 || m_left-- > 0) return usual(session, request);
      fmt::print("It breaks at {}\n", request.type().name);
      m_restarts = m_kind == RESTART;
      session.drop();
      // Only BEFORE leaves the request undone. In the other cases the server does the work
      // although its answer can no longer arrive, which is where a repeated request could double
      // it.
      return m_kind == BEFORE ? GameServer::Skip : usual(session, request);
    };
  }

  int m_kind = BEFORE;
  int m_left = -1;  // messages until then
  bool m_restarts = false;
};

TEST_F(LostConnection, ThePlayerComesBackAndNothingIsLostOrDoubled) {
  const std::vector<Errand> errands = this->errands();
  for (int round = trial.times(1); round > 0 && !HasFailure(); --round) {
    // With twelve errands the dice give 0 to 14: 12 is the mission, 13 the sign-in and 14 plays
    // around.
    const int journey = trial.below(int(errands.size()) + 3), before = ropes();
    int begun = 0;
    if (journey < int(errands.size())) begun = runErrand(errands[journey]);
    else if (journey == int(errands.size())) winMission();
    else if (journey == int(errands.size()) + 1) signIn();
    else playAround();
    comeHome(monkey, "shopper");
    // Not an equality, as a purchase may be lost with the connection. Two taken taps may bring two
    // ropes, one or none, but not three.
    if (journey == 0) EXPECT_LE(ropes() - before, begun);
  }
}

// A player of the portal, who pays, and who is known in the community. There the web's answers get lost, too.
struct LostPortal : LostConnection {
  static constexpr int MANY_POINTS = 100000, PACK_PRICE = 480;

  LostPortal() : LostConnection([](Trial&) { return std::make_unique<PortalRobot>(); }) {}

  Account& account() { return robot.server.account("shopper"); }
  SocialService::User& user() { return dynamic_cast<PortalRobot&>(robot).social->userOf("shopper"); }

  // Spoils the next answer on just one of the paths, in one of the known ways.
  void loseAnswer(std::initializer_list<const char*> paths) {
    const char* const path = paths.begin()[trial.below(int(paths.size()))];
    const WebFailure& failure = FAILURES[trial.below(std::size(FAILURES))];
    fmt::print("{} is {}\n", path, failure.name);
    robot.rig().web().next(path, failure.spoil);
  }

  int buyCrystals() {
    robot.open(Id::BillingStore);
    robot.tapNavi(NaviNodeId::STONE_STORE);
    loseAnswer({"/billing/user/is_adult", "/billing/user/check_age_billing", "/billing/user/get_point",
                "/billing/user/get_dragon_crystal"});
    // The game server may fail as well as the web, within the same purchase.
    breakSoon(3);
    return tapAll({ListHand(robot, {Id::BillingStore, "list_store_dragonstone"}).row("A pouch of crystals", "btn_buy"),
                   "20 or older", Target::inPopup("btn_2"), "OK"});
  }
  int exchangePoints() {
    robot.goToRoot();
    enterCommunity(robot);
    loseAnswer({"/social/point/get", "/social/point/item/list", "/api/dunnet/buy_point_item"});
    breakSoon(3);
    return tapAll({ListHand(robot, {Id::DunPoint, "list_item"}).row("Five thousand coins", "btn_exchange"),
                   Target::inPopup("btn_confirm"),
                   {Id::DunPoint, "btn_close"},
                   "Points",
                   "OK"});
  }
};

TEST_F(LostPortal, WhatIsPaidForArrivesOnce) {
  for (int round = trial.times(2); round > 0 && !HasFailure(); --round) {
    // Both purses are filled anew, so that each round can reckon from the same sum.
    account().m_nPoints = user().points = MANY_POINTS;
    robot.server->save();  // it may start anew before it sells anything
    const std::size_t exchanges = user().exchanges.size();
    const int begun = round % 2 == 0 ? buyCrystals() : exchangePoints();
    comeHome(monkey, "shopper");
    // Crystals are reckoned from the points spent: 99040 left of 100000 makes 960 / 480 = 2 packs.
    // Exchanges are counted from the list of the community, of which only the new ones matter.
    const int bought = (MANY_POINTS - account().m_nPoints) / PACK_PRICE + int(user().exchanges.size() - exchanges);
    EXPECT_LE(bought, begun);
    constexpr int NEXT_LOOK_MS = 70000;  // presents are asked for each minute
    // Gifts can arrive after the player is home, so the wait is longer than the minute between two
    // looks.
    robot.until([&] { return GiftBoxHelper::Presents().size() == account().m_vecPresent.size(); }, NEXT_LOOK_MS);
    fmt::print("{} bought by {} taps, and {} presents wait\n", bought, begun, account().m_vecPresent.size());
  }
}

TEST_F(LostConnection, ANewcomerArrivesInTheEnd) {
  for (int round = trial.times(1); round > 0 && !HasFailure(); --round) {
    // The number makes a new account each round, as only a new one goes through the prologue.
    const std::string account = fmt::format("newcomer{}", round);
    robot.server.add(account, "new");
    robot.end();
    robot.startAtLogin();
    // The fixture's own monkey would sign in as the shopper.
    Monkey newcomer(robot, trial, account);
    breakSoon(45);
    newcomer.signIn();
    newcomer.play(trial.below(40));
    newcomer.goHome();
    comeHome(newcomer, account);
  }
}

}  // namespace
