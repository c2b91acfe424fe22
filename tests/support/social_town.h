#pragma once

#include <gtest/gtest.h>

#include "game/scenes/navigation/navi_handler.h"
#include "support/channel_robot.h"

// A player of the portal in the home town, and the way into the social service.
struct SocialTown : testing::Test {
  using Screen = UIFileCID;

  void signIn() {
    robot.pressStart();
    robot.chooseChannel("Portal account");
    robot.comeBack(robot.visitPortal());
    robot.agreeToTerms();
    robot.awaitLogin("portal");
  }
  void open() {
    robot.until([this] { return !robot.sees("OK"); });  // the last dialog fades
    NaviHandler::INSTANCE().OnUI_DunnetMenu();
  }
  void enter() {
    open();
    robot.tap("OK");  // an account can be linked only once
    robot.until([this] { return robot.text(Screen::DunnetMenu, "label_user_id") == pal().id && !robot.sees("OK"); });
    robot.awaitFreeInput();
  }
  SocialService::User& pal() { return robot.social->userOf("portal"); }

  ChannelRobot robot{{.phone = true}};
};
