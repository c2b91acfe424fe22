/*
 * Runs whole clients through their start and end: fitting the screen, showing an edited field,
 * meeting missing or broken files, pausing in the background and saving at the exit. The tests
 * drive a robot or a bare rig step by step and read the outcome from such things as the exit code,
 * a drawn pixel or the singletons. A trouble that the client is to report is announced with
 * expect() before the step that causes it.
 */
#include "app/small_patch.h"
#include "base/time/fps_monitor.h"
#include "data/constants/const_vars.h"
#include "engine/core_config.h"
#include "engine/empty_scene.h"
#include "files/installed_files.h"
#include "files/local_storage.h"
#include "game/login/steps/step_login.h"
#include "game/scenes/place_hooks.h"
#include "platform/files.h"
#include "protocol/network_util.h"
#include "support/journeys/channel_robot.h"
#include "support/journeys/town_robot.h"
#include "ui/core/control_factory.h"
#include "ui/text/caret_manager.h"
#include "ui/text/text_input.h"
#include "ui/ui_mgr.h"
#include "vserver/virtual_server.h"

namespace {

TEST(Start, FitsTheScreenEntersTheLoginSceneAndEnds) {
  struct Case {
    int width, height;
    kv_Rectangle view;
  };
  // The wider screen keeps a height of 640 and the narrower one a width of 1136: 480 * 640 / 270
  // is 1137.8, cut to 1137, and 1136 * 192 / 256 is 852.
  for (const auto& [width, height, view] : {Case{480, 270, {0, 0, 1137, 640}}, {256, 192, {0, 0, 1136, 852}}}) {
    Robot robot({.width = width, .height = height, .isSeen = true});
    robot.startAtLogin();
    EXPECT_TRUE(dynamic_cast<Step_Login*>(robot.client().Running()));
    EXPECT_TRUE(robot.client().IsExist(kv_UIMgr::INST));
    EXPECT_NEAR(robot.client().GetViewPort().width, view.width, 1e-6);
    EXPECT_NEAR(robot.client().GetViewPort().height, view.height, 1e-6);
    robot.client().DestoryResourceAll();
    robot.end();
    EXPECT_FALSE(kv_UIMgr::INST);
  }
}

TEST(Start, TheEditedFieldShowsUnderALockAndAfterALostContext) {
  Robot robot({.width = 400, .height = 200, .isSeen = true});
  robot.start();
  platform::Stage& stage = robot.rig().stage();
  const auto input = kv_ControlFactory::Create<kv_TextInput>();
  input->MoveTo(320, 160);  // at 100, 50 of the window, and 31.25 pixels a side
  input->Field().background = true;
  input->Field().backgroundColor = 0x123456;
  kv_CaretManager::BeginEdit(*input);
  // A view 640 high in a window of 200 makes a unit 0.3125 pixels, so the input ends at 131.25 by
  // 81.25: column 131 still hits it, 132 does not. What is hit is the caret manager's field, which
  // takes the input's place during the edit.
  EXPECT_EQ(stage.targetOf(131, 81), &kv_CaretManager::Field());
  EXPECT_NE(stage.targetOf(132, 81), &kv_CaretManager::Field());

  const auto shows = [&] {
    const auto picture = robot.rig().draw();
    // Without a picture the field counts as not shown, so until() below goes on stepping after the
    // context is lost.
    return picture && picture->pixel(120, 70) == 0xFF123456;
  };
  EXPECT_TRUE(shows());
  robot.client().OnLock_Render();
  EXPECT_TRUE(shows());
  stage.gpuLayer()->context()->lose();
  robot.until(shows);
  input->dispose();
  EXPECT_FALSE(shows());
}

TEST(Start, EndsWithAMessageWhenTheAtlasesCannotBeRead) {
  Robot robot({.width = 400, .height = 200, .isSeen = true});
  platform::writeFile(robot.rig().folder() + "/config_atlas.xml", "<kv><atlas_config>");
  robot.expect(Trouble::FATAL, "atlas configuration");
  robot.rig().launch();
  robot.until([&] { return robot.rig().awaitsTap(); });
  robot.tapAt({10, 10});
  robot.wait(1000);
  EXPECT_EQ(robot.rig().exitCode(), 1);
  EXPECT_FALSE(robot.client().initialized());
}

// As another server may have left it, under the number that the right one has by now.
TEST(Start, WithoutAnyFileOfTheGameTheNextOneLooksThroughThemAll) {
  const SmallPatch somethingElse;
  ClientRig rig({.width = 400, .height = 200, .patchFolder = somethingElse.folder()});
  const auto until = [&](const std::function<bool()>& condition) {
    // The number of steps is limited, so a condition that never comes true fails the test instead
    // of hanging it.
    for (int steps = 0; steps < 3000 && !condition(); ++steps) rig.step();
    return condition();
  };
  const auto isInstalled = [] { return kv_InstalledFiles::LoadVersion() == SmallPatch::VERSION; };
  rig.launch();
  // Both hold at once: the foreign version 4 is recorded as installed, yet the client stops and
  // waits for a tap. After the tap that record is gone, so the equal number no longer passes for
  // the right files.
  ASSERT_TRUE(until([&] { return rig.awaitsTap(); }) && isInstalled());
  rig.input().press(platform::MouseButton::Left, 9, 9), rig.input().release(platform::MouseButton::Left, 9, 9);
  EXPECT_TRUE(until([&] { return !isInstalled(); }));
}

// Points screen, a setting that the whole process shares, to a file that does not exist, lets
// goThere lead the robot to the scene that needs it, and puts the path back for the tests that
// follow. Callers have to name R, since it cannot be deduced from a lambda.
template <class R>
void expectEndWithout(std::string& screen, const std::function<void(R&)>& goThere) {
  SCOPED_TRACE(screen);
  const std::string usual = std::exchange(screen, "media/ui/bin/none.ui.xml");
  R robot({.phone = std::is_same_v<R, ChannelRobot>});
  robot.expect(Trouble::FILE, screen);
  robot.startAtLogin();
  goThere(robot);
  robot.until([&] { return robot.sees("Error Code : #-1"); });
  robot.tap("OK");
  EXPECT_EQ(robot.rig().exitCode(), 0);
  screen = usual;
}

TEST(Start, EndsWithAMessageWhereASceneIsNothingButAScreenThatIsMissing) {
  expectEndWithout<TownRobot>(kv_ConstVars::LOGIN_UI_RES, [](auto&) {});
  expectEndWithout<ChannelRobot>(kv_ConstVars::PREPARE_LOGIN_UI_RES, [](auto& robot) { robot.tap("Start"); });
  expectEndWithout<TownRobot>(kv_ConstVars::CHARMAKING_RES_UI, [](auto& robot) {
    robot.submit("new", SampleServer::PASSWORD);
    robot.skipStory();
  });
}

TEST(Start, WhateverFailsAtTheEndAllElseEnds) {
  struct Broken : kv_CoreLayerUI {
    void dispose() override {
      kv_CoreLayerUI::dispose();
      throw std::logic_error("a broken end");
    }
  };
  Robot robot({.width = 400, .height = 200});
  robot.start();
  kv_UIMgr::INST->CreateUI_Immediately<Broken>("", UILayerGroup::NORMAL);
  robot.expect(Trouble::UNCAUGHT, "a broken end");
  robot.end();
  EXPECT_FALSE(kv_CoreConfig::INST);  // the last of them
}

TEST(Start, TheFrameRateOverlayStaysAboveALayerThatEnters) {
  struct Shown : kv_EmptyScene {
    platform::DisplayContainer* Container() override { return container.get(); }
    kv_Ref<platform::DisplayContainer> container = kv_Make<platform::DisplayContainer>();
  };
  Robot robot({.width = 400, .height = 200, .isSeen = true});
  robot.start();
  const auto monitor = kv_Make<kv_FPSMonitor>([] { return 0u; });
  robot.client().addChild(monitor);
  EXPECT_TRUE(robot.client().Enter(kv_Make<Shown>()));
  // The last child is drawn on top, and the scene entered only after the monitor had been added.
  EXPECT_EQ(robot.client().children().back().get(), monitor.get());
}

TEST(Start, OnlyAPhoneInASinglePlayerMissionPausesInTheBackground) {
  struct Case {
    bool phone, inMission;
  };
  for (const auto [phone, inMission] : {Case{true, true}, {true, false}, {false, true}}) {
    Robot robot({.width = 400, .height = 200, .phone = phone, .isSeen = true});
    robot.start();
    kv_NetworkUtil::SwitchVirtualServer();
    // The hook outlives this round of the loop, so it holds its own copy of the flag.
    PlaceHooks::INST().isMissionBeingPlayed = [is = inMission] { return is; };
    platform::setActive(false);
    EXPECT_EQ(qd_TimeHelper::IsPaused(), phone && inMission);
    EXPECT_EQ(vs_VirtualServer::INST().IsPause(), phone && inMission);
    platform::setActive(true);
    EXPECT_FALSE(qd_TimeHelper::IsPaused() || vs_VirtualServer::INST().IsPause());
  }
}

TEST(Start, WhatChangedInTheLastSecondIsWrittenAtTheExit) {
  Robot robot({.width = 400, .height = 200, .isSeen = true});
  robot.start();
  kv_LocalStorage::INST().Set(kv_StorageType::E_STORAGE_TYPE_GIFT_RECV_TIME, 7, std::string("last second"));
  // No step comes between Set() and the exit, so the value cannot have reached the file in a later
  // frame.
  platform::exit(0);
  ASSERT_EQ(robot.rig().exitCode(), 0);
  EXPECT_NE(platform::readFile("app-storage:/ldb.dat").value_or("").find("last second"), std::string::npos);
}

}  // namespace
