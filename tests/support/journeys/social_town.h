#pragma once

#include <gtest/gtest.h>

#include "data/enums/screen_ids.h"
#include "game/menu/navi_handler.h"
#include "support/journeys/channel_robot.h"
#include "ui/ui_mgr.h"

// What the latest screen has, also one that has no id of its own.
inline Target onTop(const std::string& path, Where where = Where::current()) {
  return {*kv_UIMgr::INST->ActivatedUIs().back(), path, where};
}

// A player of the portal in the home town, and the way into the social service.
struct SocialTown : testing::Test {
  using Screen = UIFileCID;

  explicit SocialTown(const RigOptions& options = {.phone = true},
                      const std::vector<std::string>& switches = {"use_pyx_login"})
      : robot(options, switches) {}

  void open() {
    robot.until([this] { return !robot.sees("OK"); });  // the last dialog fades
    robot.tap(Screen::DunnetIcon, "btn_icon");
  }
  void enter() { enterCommunity(robot); }
  void await(const std::string& text, Where where = Where::current()) {
    robot.until([&] { return robot.sees(text); }, Robot::PATIENCE_MS, where);
  }
  void look(const std::string& name) {  // once what has opened stands still
    robot.wait(500);
    robot.picture(name);
  }
  SocialService::User& pal() { return robot.social->userOf("portal"); }

  ChannelRobot robot;
};
