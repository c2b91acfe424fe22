#pragma once

#include <gtest/gtest.h>

#include "game/scenes/popup_helper.h"
#include "support/journeys/online_robot.h"
#include "ui/ui_mgr.h"

// Stands in for a screen that answers come to, and notes what it hears: "183:create ".
struct HearingScreen : kv_CoreLayerUI {
  static inline std::string heard;
  void note(const std::string& what) { heard += std::to_string(int(screenId)) + ":" + what + " "; }
};

// A feature's hooks, with such screens behind them.
struct HookStage : testing::Test {
  explicit HookStage(const RigOptions& options) : robot(options) { heard.clear(); }

  void open(int id) { kv_UIMgr::INST->ckey_active(id), robot.step(); }
  void close(int id) { kv_UIMgr::INST->ckey_deActive(id), robot.step(); }
  bool confirmsError() { return PopupHelper::PopupOpenCnt() > 0 && (robot.tap("OK"), true); }

  std::string& heard = HearingScreen::heard;
  OnlineRobot robot;
};
