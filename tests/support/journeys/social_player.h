/*
 * A test fixture that gives the login helper a session key straight from the server, so no login
 * has to be played. A test hands noting() to a call of the social service, and take() then waits
 * for the outcome and returns what was noted.
 */
#pragma once

#include <gtest/gtest.h>

#include <nlohmann/json.hpp>

#include "game/login/login_helper.h"
#include "game/scenes/loading/loading_bar_helper.h"
#include "game/social/dunnet/dunnet_helper.h"
#include "support/journeys/channel_robot.h"

// A player of the portal, at the title, with the sample's social service behind.
struct SocialPlayer : testing::Test {
  using Json = nlohmann::json;

  explicit SocialPlayer(const std::vector<std::string>& switches = {"use_pyx_login"})
      : robot({.width = 568, .height = 320}, switches) {}

  void SetUp() override {
    robot.start();
    robot.server.add("ann", "new").m_nChannel = kv_LoginChannelType::PYX;
    qd_LoginHelper::setGameSessionKey(robot.server->openSession("ann"));
  }
  void TearDown() override { qd_DunnetHelper::reset(); }

  qd_DunnetHelper::Outcome noting() {
    return {[this] { log += "success "; }, [this] { log += "fail "; }, [this] { log += "dropped "; }};
  }
  // An outcome that is told twice within the extra 50 ms gives "success success ", so a comparison
  // with "success " fails.
  std::string take() {
    robot.until([this] { return !log.empty(); });
    robot.wait(50);  // for what must not follow
    EXPECT_FALSE(qd_LoadingBarHelper::NowSemiLoading());
    return std::exchange(log, {});
  }

  ChannelRobot robot;
  std::string log;
};
