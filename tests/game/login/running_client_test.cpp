/*
 * Checks that a running client takes a pushed message within one frame and gives up its session
 * when it ends.
 */
#include <gtest/gtest.h>

#include "base/time/time_helper.h"
#include "protocol/messages/system_messages.h"
#include "support/log_in.h"
#include "support/robot/robot.h"

TEST(RunningClient, TakesAnswersInItsFramesAndHangsUpAtItsEnd) {
  SampleServer server;
  server.add("ann", "veteran");
  Robot robot({.width = 320, .height = 200});
  // The server does its work inside the robot's frames.
  robot.rig().polls.push_back([&] { server->poll(); });
  robot.start();
  ASSERT_TRUE(logIn(server, "ann"));

  server.push("ann", CPacket_CURRENT_DATE_RES{SampleServer::DATE + 1000});
  robot.step();
  // The clock may move on a little since the push.
  EXPECT_NEAR(qd_TimeHelper::GetServerTimeStamp(), SampleServer::DATE + 1000, 1);

  robot.end();
  EXPECT_TRUE(server.waitUntil([&] { return !server->sessionOf("ann"); }));
}
