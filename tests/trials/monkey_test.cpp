#include "trials/monkey.h"

#include "support/journeys/account_in_models.h"
#include "trials/feature_screens.h"
#include "ui/ui_mgr.h"

namespace {

constexpr const char* MISSIONS[] = {"forest_01", "forest_02", "forest_04"};
constexpr const char* ACCOUNTS[] = {"veteran", "trainer", "shopper", "neighbour"};

void goSomewhere(MissionRobot& robot, Trial& trial) {
  const int place = trial.below(10);
  if (place == 0) return;
  if (place == 1) return robot.goToCity();
  if (place == 2) return robot.goToCity(), robot.goToUpperTown();
  if (place == 3) return robot.begin(MISSIONS[trial.below(std::size(MISSIONS))]);
  robot.open(FEATURE_SCREENS[trial.below(std::size(FEATURE_SCREENS))]);
}

TEST(Monkey, FindsNoFaultAndItsWayHome) {
  Trial trial;
  MissionRobot robot({.phone = trial.below(3) == 0});
  for (const char* account : {"trainer", "shopper"}) robot.server.add(account, account);
  const std::string account = ACCOUNTS[trial.below(std::size(ACCOUNTS))];
  Monkey monkey(robot, trial, account);
  robot.signIn(account);
  for (int round = trial.times(2); round > 0 && !HasFailure(); --round) {
    goSomewhere(robot, trial);
    monkey.play(60);
    if (HasFailure()) break;
    monkey.goHome();
    robot.server.settle();
    EXPECT_EQ(differencesFromModels(robot.server->world(), robot.server.account(account)), "");
  }
}

TEST(Monkey, LeavesWhatIgnoresTheBackKeyByItsButtons) {
  Trial trial;
  MissionRobot robot;
  Monkey monkey(robot, trial, "veteran");
  robot.signIn();
  using Id = UIFileCID;
  for (const auto& [page, popup] : {std::pair(Id::FellowGrind, Id::Quest), {Id::GuildMenu, Id::GuildMasterHandover}}) {
    robot.open(page);
    kv_UIMgr::INST->ckey_active(popup);
    robot.until([&] { return robot.isOpen(popup); });
    monkey.goHome();
  }
}

}  // namespace
