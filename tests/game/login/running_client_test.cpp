#include <gtest/gtest.h>

#include "base/time_helper.h"
#include "protocol/messages/system_messages.h"
#include "support/log_in.h"
#include "support/reports.h"
#include "support/sample_client.h"

TEST(RunningClient, TakesAnswersInItsFramesAndHangsUpAtItsEnd) {
  SampleServer server;
  server.add("ann", "veteran");
  SampleClient client(320, 200);
  Reports reports;
  ASSERT_TRUE(client.start());
  ASSERT_TRUE(logIn(server, "ann"));

  server.push("ann", CPacket_CURRENT_DATE_RES{SampleServer::DATE + 1000});
  server->poll();
  client.frame();
  EXPECT_NEAR(qd_TimeHelper::GetServerTimeStamp(), SampleServer::DATE + 1000, 1);
  EXPECT_EQ(reports.take(), "");

  client.end();
  EXPECT_TRUE(server.waitUntil([&] { return !server->sessionOf("ann"); }));
}
