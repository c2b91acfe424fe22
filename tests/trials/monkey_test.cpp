/*
 * Lets random play loose on the game from a random or chosen screen, and checks that nothing fails
 * and that the player still finds the way home. The draws come from a Trial, so a seed repeats
 * them. A test signs an account in, opens a place and hands over to the monkey; playRound then
 * goes home and compares the server's world with the models. Two further tests check double taps
 * and popups that must be left by their buttons.
 */
#include "trials/monkey.h"

#include "game/fishing/step_fishing.h"
#include "game/guild/guild_manager.h"
#include "game/scenes/loading/loading_bar_helper.h"
#include "game/town/step_hometown.h"
#include "support/journeys/account_in_models.h"
#include "support/journeys/portal_robot.h"
#include "support/robot/list_hand.h"
#include "support/robot/sight.h"
#include "support/sample_items.h"
#include "trials/feature_screens.h"
#include "ui/ui_mgr.h"

namespace {

using Id = UIFileCID;

constexpr const char* MISSIONS[] = {"forest_01", "forest_02", "forest_04"};
constexpr const char* ACCOUNTS[] = {"veteran", "trainer", "shopper", "neighbour"};

// Both may be refused to a player whom the monkey has left without a sharp rod or a partner. It plays on before them.
void goToPond(MissionRobot& robot) {
  Step_Hometown::running()->OnStartFishing(FishingPlaceCID::names().value("mill_pond"));
  // The loop below would end at once if loading had not begun yet, so the wait comes first.
  robot.wait(1000);
  robot.until([] { return !qd_LoadingBarHelper::NowLoading(); });
}

void goToWaitRoom(MissionRobot& robot) {
  robot.goToCity();
  robot.open(Id::MultiMatch);
  ListHand(robot, {Id::MultiMatch, "ID_list_mission"}).tapInSelected("The night watch", "ID_btn_challenge");
  robot.tap("Invite friends");
  robot.wait(500);
  if (robot.sees("OK")) robot.tap("OK");  // something is blunt
  robot.wait(500);
}

void goToGuild(MissionRobot& robot) {
  // A member has the menu. Anybody else has to visit hugh in the upper town, where a guild is
  // founded.
  if (qd_GuildManager::IsJoinedGuild()) return robot.open(Id::GuildMenu);
  robot.goToCity(), robot.goToUpperTown();
  robot.visit(CityRobot::person("hugh"), Id::GuildCreate);
}

void goSomewhere(MissionRobot& robot, Trial& trial) {
  // Of the 14 numbers, 0 to 6 have a case each, and 7 to 13 fall to the default, so about half of
  // the draws open a feature screen.
  switch (trial.below(14)) {
    case 0:
      return;
    case 1:
      return robot.goToCity();
    case 2:
      return robot.goToCity(), robot.goToUpperTown();
    case 3:
      return robot.begin(MISSIONS[trial.below(std::size(MISSIONS))]);
    case 4:
      return goToPond(robot);
    case 5:
      return goToWaitRoom(robot);
    case 6:
      return goToGuild(robot);
    default:
      robot.open(FEATURE_SCREENS[trial.below(std::size(FEATURE_SCREENS))]);
  }
}

void playRound(MissionRobot& robot, Monkey& monkey) {
  monkey.play(60);
  // EXPECT does not end the function, so a failed round has to be left here before goHome can add
  // failures of its own.
  if (testing::Test::HasFailure()) return;
  monkey.goHome();
  robot.server.settle();
  // An empty text means that no difference was found.
  EXPECT_EQ(differencesFromModels(robot.server->world(), robot.server.account(monkey.account())), "");
}

// The account is changed before the robot signs in. The monkey returned keeps references to the
// robot and the trial, so both must outlive it.
Monkey signIn(MissionRobot& robot, Trial& trial) {
  const std::string name = ACCOUNTS[trial.below(std::size(ACCOUNTS))];
  const bool isThere = robot.server->world().find(name);
  Account& account = isThere ? robot.server.account(name) : robot.server.add(name, name);
  account.m_vecGear.push_back({itemNamed("cane_rod"), 105, 0, 50});
  // The account must own at least one fellow, as front() on an empty list is undefined.
  account.m_unPartnerUID = account.m_vecFellow.front().m_FellowUID;
  account.m_User.m_UserBasicInfo.m_nFishingLureCID = FishingLureCID::names().value("fat_worm");
  robot.signIn(name);
  return {robot, trial, name};
}

TEST(Monkey, FindsNoFaultAndItsWayHome) {
  Trial trial;
  MissionRobot robot({.phone = trial.below(3) == 0});
  Monkey monkey = signIn(robot, trial);
  // With a length of 1 this makes 2 rounds, with 100 it makes 200. The first failure ends them.
  for (int round = trial.times(2); round > 0 && !HasFailure(); --round) {
    goSomewhere(robot, trial);
    playRound(robot, monkey);
  }
}

TEST(Monkey, FindsNoFaultInTheCommunity) {
  Trial trial;
  PortalRobot robot;
  Monkey monkey = signIn(robot, trial);
  for (int round = trial.times(1); round > 0 && !HasFailure(); --round) {
    if (trial.below(4) == 0) goSomewhere(robot, trial);
    else enterCommunity(robot);
    playRound(robot, monkey);
  }
}

// Something on a page, and then what has opened.
TEST(DoubleTaps, ActOnceAndOnNothingThatWasNotThere) {
  Trial trial;
  MissionRobot robot;
  Monkey monkey = signIn(robot, trial);
  for (int turn = 0; turn < trial.times(4) && !HasFailure(); ++turn) {
    const UIFileCID page = FEATURE_SCREENS[trial.below(std::size(FEATURE_SCREENS))];
    robot.open(page);
    robot.wait(500);
    monkey.tapTwice(page);
    // The buttons are tried in this order until one takes the press, so at most one is pressed.
    // The popup on top is looked up afresh for each try.
    if (const char* const buttons[] = {"btn_confirm", "btn_ok", "btn_1", "btn_buy"}; sight::topPopup())
      std::ranges::any_of(buttons, [&](auto* button) { return monkey.poke({*sight::topPopup(), button}); });
    robot.wait(500);
    monkey.goHome();
    robot.goToRoot();
  }
}

TEST(Monkey, LeavesWhatIgnoresTheBackKeyByItsButtons) {
  Trial trial;
  MissionRobot robot;
  Monkey monkey(robot, trial, "veteran");
  robot.signIn();
  for (const auto& [page, popup] : {std::pair(Id::FellowGrind, Id::Quest), {Id::GuildMenu, Id::GuildMasterHandover}}) {
    robot.open(page);
    // The popup is activated directly over the page, without the taps that would usually lead to
    // it.
    kv_UIMgr::INST->ckey_active(popup);
    robot.until([&] { return robot.isOpen(popup); });
    monkey.goHome();
  }
}

}  // namespace
