/*
 * Drives a signed-in client through repeated entries to the town, a mission start, a refused trip
 * to the city and a wide view, and checks what is left, open, heard or shown afterwards. Each test
 * builds its own SigningRobot and signs it in before anything else. The first test compares counts
 * of live things taken at the same point of a stay, and holds those things weakly so that looking
 * at them does not keep them alive.
 */
#include "data/enums/screen_ids.h"
#include "game/chat/chat_manager.h"
#include "game/menu/hud_manager.h"
#include "game/menu/navi_manager.h"
#include "game/menu/navi_node_ids.h"
#include "game/places/mission_requests.h"
#include "game/scenes/loading/loading_bar_helper.h"
#include "game/town/step_hometown.h"
#include "player/status_model.h"
#include "player/user_db.h"
#include "protocol/messages/chat_messages.h"
#include "protocol/messages/mission_messages.h"
#include "support/journeys/living_layers.h"
#include "support/journeys/signing_robot.h"
#include "world/entities/entity_factory.h"

namespace {

// What one stay in the town has made, and which must not outlive it.
std::vector<kv_Weak<kv_IBase>> belongings() {
  std::vector<kv_Weak<kv_IBase>> all{HudManager::INSTANCE().GetHUDItem(HudItemId::MONEY)};
  for (const int key : {NaviNodeId::HOME_BAR, NaviNodeId::HOME_WORLD, NaviNodeId::FORGE})
    all.emplace_back(NaviManager::INSTANCE().GetNode(key));
  // The comma makes the visitor return true for each entity, whatever emplace_back returns.
  kv_RunningScene()->EntityFactory()->ForEach_All(
      [&](auto& entity) { return all.emplace_back(kv_BaseOf(&entity)), true; });
  return all;
}

TEST(TownEntries, SixLeaveAsMuchAsOne) {
  SigningRobot robot({.width = 568, .height = 320});
  robot.signIn();
  const auto enterAgain = [&] {
    robot.client().LeaveRunning();
    Step_Hometown::SwitchStepToHometown();
    // Loading gets at most 100 steps of 250, so a load that hangs fails the assertion below
    // instead of looping forever.
    for (int steps = 0; steps < 100 && qd_LoadingBarHelper::NowLoading(); ++steps) robot.rig().step(250);
    ASSERT_FALSE(qd_LoadingBarHelper::NowLoading());
  };
  enterAgain();
  // The yardstick is taken after one re-entry, not after signing in, so both sides of the
  // comparison have come the same way. Five more entries make six.
  const int layers = livingLayers();
  const std::size_t things = belongings().size();

  for (int entry = 1; entry < 6; ++entry) {
    NaviManager::INSTANCE().ActiveNode(NaviNodeId::FORGE, false);  // which then listens to the player's data
    // Taken before enterAgain, while the things still live. A reference that is empty from the
    // start passes the check below, yet counts in size().
    const auto old = belongings();
    enterAgain();
    EXPECT_TRUE(std::ranges::none_of(old, [](const auto& thing) { return bool(thing.lock()); }));
  }
  EXPECT_EQ(livingLayers(), layers);
  EXPECT_EQ(belongings().size(), things);
  robot.until([&] { return robot.sees("World") && robot.sees(kv_UserDB::UserStatusModel().UserName()); });
}

// A quest's button may lead to any mission.
TEST(TownEntries, AMissionForSeveralLeadsToTheirListInTheCity) {
  SigningRobot robot({.width = 568, .height = 320});
  robot.signIn();
  ASSERT_TRUE(GamePlace::running()->OnStartMission(MissionCID::names().value("night_watch")));
  robot.until([&] { return robot.isOpen(UIFileCID::MultiMatch) && !qd_LoadingBarHelper::NowLoading(); });
  EXPECT_EQ(GamePlace::here(), GamePlace::METROPOLIS);
}

TEST(TownEntries, WhomTheCityRefusesHasMissedNothingThatWasSaidAtHome) {
  SigningRobot robot({.width = 568, .height = 320});
  robot.signIn();
  const auto linesHeard = [] { return Chatting_Mgr::INST().GetListUserIdMsg(Chatting_Mgr::E_CHAT_TYPE_COMMON).size(); };
  const auto before = linesHeard();
  // The refusal has to be lined up before the request goes out, or the request would not meet it.
  robot.server.next<CPacket_GOTO_METROPOLIS_REQ>().refuse<CPacket_GOTO_METROPOLIS_RES>(-1);
  kv_MissionHelper::Send_GotoMetropolis();
  robot.server.push("veteran", CPacket_CHAT_MESSAGE_RES{0, 4711, "Hazel", "Are you there?"});
  robot.server.settle();
  EXPECT_EQ(linesHeard(), before + 1);
}

TEST(TownEntries, TheMenuAndTheHudHoldToTheEdgesOfAWideView) {
  SigningRobot robot({.width = 1400, .height = 640});
  robot.signIn();
  robot.tap("Town");
  robot.wait(300);
  robot.picture("root");
  // In a view 1400 wide, this leaves the captions only the rightmost 120.
  for (const char* caption : {"Wheel", "World"}) EXPECT_GT(robot.box(caption).x, 1280) << caption;
  robot.tap("Fellows");
  robot.wait(300);
  robot.picture("page");
  EXPECT_TRUE(robot.sees("Combine"));
}

}  // namespace
