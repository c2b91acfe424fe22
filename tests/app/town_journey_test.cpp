/*
 * Signs a robot in to a sample server and plays in the hometown: walking, zooming, switching
 * scenes, alarms, and ways in that fail. town() and player() look up the current objects at each
 * call, so they need a running Step_Hometown. Scene changes take a while, so the tests wait with
 * until() or awaitFreeInput() before they check the result.
 */
#include "data/data_factory.h"
#include "data/tables/world/zone_tables.h"
#include "game/login/login_helper.h"
#include "game/menu/hud_manager.h"
#include "game/menu/navi_manager.h"
#include "game/menu/navi_node_ids.h"
#include "game/scenes/loading/loading_bar_helper.h"
#include "game/town/step_hometown.h"
#include "protocol/network_util.h"
#include "support/changed_row.h"
#include "support/journeys/signing_robot.h"
#include "world/entities/entity_factory.h"
#include "world/entities/fsm_entity.h"
#include "world/maps/map.h"

namespace {

const RigOptions SMALL{.width = 568, .height = 320};

Step_Hometown& town() { return dynamic_cast<Step_Hometown&>(*kv_RunningScene()); }
kv_FsmEntity& player() { return dynamic_cast<kv_FsmEntity&>(*town().Player()); }

// The map's own conversion leaves out the zoom, hence the scaling. The point holds only for the
// moment, as the camera follows the player.
kv_Point onScreen(const kv_Vector3D& onMap) {
  return qd_PointHelper::ScaleTo(*town().World()->ConvLogicToScreen(onMap), town().SceneScale(), town().SceneScale());
}

void awaitFreeInput(Robot& robot) {
  robot.until([&] { return !qd_LoadingBarHelper::NowLoading() && !robot.client().IsLock_Input(); });
}

TEST(TownJourney, ThePlayerWalksByTapAndDragAndZooms) {
  SigningRobot robot({.phone = true});
  robot.server.account("veteran").m_vecResident.clear();  // somebody might stand where it taps
  robot.signIn();
  robot.picture("arrived");
  EXPECT_EQ(player().CurPos(), (kv_Vector3D{864, 1020}));

  const kv_Vector3D behindTheWell{864, 1240};
  robot.tapAt(onScreen(behindTheWell));
  robot.wait(300);
  robot.picture("on the way");
  EXPECT_EQ(player().GetCurStateType(), kv_FsmType::MOVE_PATH);
  // The collision check sits in the polled condition, so it is made all along the way and not just
  // at its end.
  robot.until([] {
    EXPECT_EQ(town().World()->CheckCollision(player().CurPos()), 0u);
    return player().GetCurStateType() == kv_FsmType::IDLE;
  });
  EXPECT_LT(qd_Vector3DHelper::Dist(player().CurPos(), behindTheWell), 32);
  robot.picture("behind the well");

  // The camera follows, so a finger that stays leads on and on.
  robot.pressAt({760, 330});
  robot.wait(1200);
  const kv_Vector3D turn = player().CurPos();
  EXPECT_GT(turn.x, behindTheWell.x + 250);
  // The finger goes from 192 right of the middle, 568, to 168 left of it, which turns the walk
  // round without a new press.
  robot.moveTo({400, 330}, 100);
  robot.wait(700);
  robot.release();
  EXPECT_LT(player().CurPos().x, turn.x - 100);

  robot.pinch({568, 320}, 100, 400);
  // Fingers that part from 100 to 400 give no more than 1.02, and closing from 500 to 60 gives no
  // less than 0.6: the scale stops at its bounds.
  EXPECT_EQ(town().SceneScale(), 1.02);
  robot.pinch({568, 320}, 500, 60);
  EXPECT_EQ(town().SceneScale(), 0.6);
  robot.picture("from afar");

  robot.back();
  robot.tap("Cancel");
  robot.until([&] { return !robot.sees("Cancel"); });
  robot.back();
  robot.tap("OK");
  EXPECT_EQ(robot.rig().exitCode(), 0);
}

TEST(TownJourney, ASwitchWhileItRunsOrLoadsBuildsNoSecondOne) {
  SigningRobot robot(SMALL);
  robot.signIn();
  const kv_Ref<Step_Hometown> first = &town();
  int completions = 0;
  Step_Hometown::SwitchStepToHometown([&] { ++completions; });
  awaitFreeInput(robot);
  EXPECT_FALSE(first->IsGone());

  robot.client().LeaveRunning();
  // No frame runs between these two calls, so the second meets a town that is still loading. Of
  // the three callbacks handed over in this test, just one gets called.
  for (int twice = 0; twice < 2; ++twice) Step_Hometown::SwitchStepToHometown([&] { ++completions; });
  awaitFreeInput(robot);
  EXPECT_EQ(completions, 1);
}

TEST(TownJourney, TheButtonOfTheBuildingsShowsTheAlarmOfTheirBar) {
  SigningRobot robot(SMALL);
  robot.signIn();
  NaviManager::INSTANCE().GetNode(NaviNodeId::ALCHEMY)->setAlarm(false);  // it has new recipes
  NaviManager::INSTANCE().GetNode(NaviNodeId::ACADEMY)->setAlarm(true);   // which is in a popup
  for (const bool isOn : {true, false}) {
    NaviManager::INSTANCE().GetNode(NaviNodeId::FORGE)->setAlarm(isOn);
    robot.step();
    // In the second round the academy's alarm is still on, and the button has to ignore it.
    EXPECT_EQ(HudManager::INSTANCE().GetHUDItem(HudItemId::BUILDINGS)->Alarm(), isOn);
  }
}

TEST(TownJourney, AConnectionThatIsLostOnTheWayInIsToldOrRestored) {
  for (const bool isPhone : {false, true}) {
    SigningRobot robot({.width = 568, .height = 320, .phone = isPhone});
    robot.startAtLogin();
    robot.submit("veteran", SampleServer::PASSWORD);
    robot.until(qd_LoginHelper::isLoginUserInfoRecvSucess);
    // The login data has arrived, but the town is not entered yet. From here a phone has to
    // reconnect by itself, while otherwise a popup ends the client.
    robot.server.dropAll();
    if (isPhone) {
      robot.until([&] { return robot.client().FindFromClass<Step_Hometown>() != nullptr; });
      awaitFreeInput(robot);
      EXPECT_TRUE(kv_NetworkUtil::PhysicalSocket().Connected());
    } else {
      robot.tap("OK");
      EXPECT_EQ(robot.rig().exitCode(), 0);
    }
  }
}

TEST(TownJourney, ATownThatCannotBeBuiltEndsInAPopup) {
  SigningRobot robot(SMALL);
  robot.startAtLogin();
  const ChangedRow zone(kv_DataFactory::ZoneEx().Get(ZoneCID::names().value("brookhollow")));
  zone->m_nStart_SectorIndex = 4;
  robot.signIn();
  EXPECT_EQ(kv_RunningScene(), nullptr);
  robot.tap("OK");
  EXPECT_EQ(robot.rig().exitCode(), 0);
}

}  // namespace
