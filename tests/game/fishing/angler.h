#pragma once

#include "game/fishing/step_fishing.h"
#include "game/scenes/loading/loading_bar_helper.h"
#include "platform/clock.h"
#include "support/journeys/town_robot.h"
#include "support/sample_items.h"
#include "ui/ui_mgr.h"

// A veteran with a rod and five worms, who can fish in the mill pond. The dice of server and client are the test's.
struct Angler : testing::Test {
  using Phase = FishingRules::Phase;

  static constexpr std::uint32_t ROD = 105;

  void TearDown() override { platform::setRandom({}); }

  void signInReady() {  // with the rod in hand, and a worm on the hook
    Account& account = robot.server.account("veteran");
    account.m_vecGear.push_back({itemNamed("cane_rod"), ROD, 0, 50});
    account.m_User.m_UserBasicInfo.m_nFishingLureCID = FishingLureCID::names().value("fat_worm");
    robot.signIn();
  }
  void awaitPond() {
    robot.until([&] { return Step_Fishing::running() && robot.sees(button()); });
    robot.wait(500);
  }

  // The play's layers have no ids.
  static Target layer(std::string_view document, const std::string& path) {
    const auto find = [=](platform::Stage&) {
      for (const auto& screen : kv_UIMgr::INST->ActivatedUIs())
        if (screen->GetRes().ends_with(document)) return Target::below(*screen, path);
      return Target::Found{{}, "it is not open"};
    };
    return {path, find, Where::current()};
  }
  static Target play(const std::string& path) { return layer("fishing_play.ui.xml", path); }
  static Target result(const std::string& path) { return layer("fishing_result_fish.ui.xml", path); }
  static Target button() { return play("btn_control"); }

  static Phase phase() { return Step_Fishing::running()->rules().phase(); }
  void await(Phase expected) {
    robot.until([=] { return phase() == expected; });
  }
  void cast() { robot.hold(button(), 600); }  // into the middle of the bar
  void hookOne() {
    cast();
    await(Phase::Bite);
  }
  void pullOut() {  // what comes in one pull, until it is shown
    robot.press(button());
    await(Phase::Result);
    robot.release();
    robot.wait(500);
  }

  TownRobot robot;
};
