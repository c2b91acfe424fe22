#include "game/results/step_mission_result_success.h"
#include "game/scenes/session/step_restore_disconnecting.h"
#include "platform/facts.h"
#include "player/status_model.h"
#include "player/user_db.h"
#include "protocol/messages/mission_messages.h"
#include "support/mission_robot.h"

namespace {

TEST(VictoryJourney, AWonMissionLeadsHome) {
  MissionRobot robot;
  robot.begin("forest_01");
  robot.win();
  robot.until([] { return Step_MissionResult_Success::onStack() != nullptr; });
  robot.wait(700);
  robot.picture("pose");
  robot.until([&] { return robot.isOpen(UIFileCID::MissionResult_Win); });
  robot.wait(600);
  robot.picture("banner");
  robot.wait(1500);
  robot.picture("stars");
  robot.wait(5000);
  robot.picture("next");
  robot.leaveResults();
  robot.picture("home");
}

// It drops before the answer to the report, and once more during the results.
TEST(VictoryJourney, ALostConnectionNeitherLosesNorDoublesTheReward) {
  platform::setNetworkInterfaces([] { return std::vector<platform::NetworkInterface>{{"eth0", true}}; });
  MissionRobot robot({.phone = true});
  robot.begin("forest_01");
  const auto money = [&] { return robot.server.account("veteran").m_User.m_StatusInfo.m_nBrem; };
  const int before = money();
  robot.server.next<CPacket_FINISH_MISSION_SINGLE_REQ>().dropAfter();
  robot.win();
  robot.until([] { return Step_MissionResult_Success::onStack() != nullptr; }, 20000);
  const kv_Ref results = Step_MissionResult_Success::onStack();
  const int paid = money();
  EXPECT_GT(paid, before);

  robot.until([&] { return robot.isOpen(UIFileCID::MissionResult_Win); });
  robot.server.dropAll();
  robot.until(Step_RestoreDisconnecting::DoingRestoreDisconnecting);
  robot.until([] { return !Step_RestoreDisconnecting::DoingRestoreDisconnecting(); }, 20000);
  EXPECT_FALSE(results->IsGone());
  robot.wait(6000);
  EXPECT_EQ(Step_MissionResult_Success::onStack(), results.get());
  EXPECT_EQ(money(), paid);
  EXPECT_EQ(kv_UserDB::UserStatusModel().Brem(), paid);
  platform::setNetworkInterfaces(nullptr);
}

}  // namespace
