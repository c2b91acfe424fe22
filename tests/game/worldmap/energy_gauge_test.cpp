/*
 * Follows the energy gauge from the server's messages to the text in the HUD, and counts the
 * requests that the client sends as points fall due. EnergyGauge signs in, lets time pass in steps
 * of one second and reads three sides: the label, the player's status and the server's log.
 * Reading the log uses it up, so a bare asked() marks the start of a new count. The last tests
 * check the single request after a mission and when the recharge popup may appear.
 */
#include "game/worldmap/energy_gauge_screen.h"
#include "game/worldmap/mission_dialogs.h"
#include "player/status_model.h"
#include "player/user_db.h"
#include "protocol/messages/energy_messages.h"
#include "protocol/messages/entity_messages.h"
#include "protocol/network_util.h"
#include "support/journeys/mission_robot.h"
#include "support/stages/navi_stage.h"
#include "ui/text/text_label.h"
#include "ui/ui_mgr.h"

namespace {

// In the home town, with 24 of 30. The server's date stands still, so the account's is set back instead.
struct EnergyGauge : testing::Test {
  EnergyGauge() { robot.signIn(), pass(2); }

  // Steps second by second, so that a countdown meets each of them. Even pass(0) takes the closing
  // step.
  void pass(int seconds) {
    for (; seconds > 0; --seconds) robot.rig().step(1000);
    robot.step();
  }
  int asked() {  // for a point, since the last call
    const std::string log = robot.server.log();
    int count = 0;
    for (std::size_t at = 0; (at = log.find("CHANGE_ENERGY_REQ", at)) != std::string::npos; ++at) ++count;
    return count;
  }
  // Lets a second go by after the push, yet a time sent with the message still shows in full
  // afterwards.
  void tell(kv_MessageView message) { robot.server.push("veteran", message), pass(1); }
  std::string hud() { return robot.text(TownRobot::hudItem(HudItemId::ENERGY, "label_energy")); }
  Account& account() { return robot.server.account("veteran"); }

  TownRobot robot;
};

TEST_F(EnergyGauge, AsksForEachPointWhenItIsDueUntilItIsFull) {
  robot.picture("in the town");
  tell(CPacket_CHANGE_ENERGY_RES{0, 24, 65});
  EXPECT_EQ(hud(), "(01:05) 24/30");
  asked();
  // Of the 65 seconds, 3 are left after this, so nothing is due yet.
  pass(62);
  EXPECT_EQ(asked(), 0);
  // 150 seconds is the time for one point, so the server now reckons one as earned and answers 25
  // with a fresh 02:30.
  account().m_nEnergyDate -= 150;
  pass(4);
  EXPECT_EQ(asked(), 1);
  EXPECT_EQ(hud(), "(02:30) 25/30");
  EXPECT_EQ(kv_UserDB::UserStatusModel().Energy(), 25);

  tell(CPacket_CHANGE_ENERGY_RES{0, 30, 150});
  EXPECT_EQ(hud(), "(MAX) 30/30");
  // Longer than the 150 seconds of a point, so a gauge that still counted while full would ask.
  pass(200);
  EXPECT_EQ(asked(), 0);
}

TEST_F(EnergyGauge, FollowsWhatOnlyThePlayersStatusIsTold) {
  auto& status = account().m_User.m_StatusInfo;
  // The account has to change before the message is built, because the message takes its user data
  // from there.
  status.m_sEnergy = status.m_sMaxEnergy = 35;
  CPacket_LEVEL_UP level{.m_UserUID = account().uid(), .m_LoginUserData = account().m_User};
  tell(level);
  pass(1);
  EXPECT_EQ(hud(), "(MAX) 35/35");
}

TEST_F(EnergyGauge, KeepsItsTimeWhileItsScreenSleepsAndWaitsForTheWholeLoad) {
  tell(CPacket_CHANGE_ENERGY_RES{0, 24, 30});
  kv_UIMgr::INST->ckey_force_sleep(UIFileCID::EnergyGauge);
  asked();
  pass(20);
  kv_UIMgr::INST->ckey_active(UIFileCID::EnergyGauge);
  pass(1);
  // 30 less the 20 asleep and the 1 awake leaves 9: the time runs on while the screen sleeps.
  EXPECT_EQ(hud(), "(00:09) 24/30");

  const int mask = kv_NetworkUtil::LoadingMask();
  kv_NetworkUtil::Clear_LoadingMask();
  // Outlasts the 9 seconds left. The clock stops at 00:00 and the request is held back until the
  // mask is whole again.
  pass(20);
  EXPECT_EQ(asked(), 0);
  EXPECT_EQ(hud(), "(00:00) 24/30");
  kv_NetworkUtil::Set_LoadingMask(mask);
  pass(1);
  EXPECT_EQ(asked(), 1);
}

TEST_F(EnergyGauge, BearsAnyAnswer) {
  const auto label = [this] {  // which may be too long for the HUD
    return dynamic_cast<kv_TextLabel&>(robot.control(TownRobot::hudItem(HudItemId::ENERGY, "label_energy"))).text();
  };
  const auto expectLong = [&](kv_MessageView answer, const std::string& text) {
    // The expected trouble is announced first, since it arises while the answer is being shown.
    robot.expect(Trouble::LABEL, "label_energy: " + text);
    tell(answer);
    EXPECT_EQ(label(), text);
  };
  tell(CPacket_ENERGY_INFO_RES{0, 150, 10, 0, 30});
  EXPECT_EQ(label(), "(00:30) 10/40");  // the maximum stays unknown
  // The remaining time is read as unsigned: -1 becomes 4294967295 seconds, which is 71582788
  // minutes and 15 seconds.
  expectLong(CPacket_ENERGY_INFO_RES{0, 150, 0, 0, -1}, "(71582788:15) 0/40");
  expectLong(CPacket_ENERGY_INFO_RES{0, 150, INT_MIN, INT_MAX, INT_MIN}, "(35791394:08) -2,147,483,648/2,147,483,647");
  // This answer carries no maximum, so the INT_MAX of the one before still stands and the gauge
  // counts as full.
  expectLong(CPacket_CHANGE_ENERGY_RES{0, INT_MAX, INT_MAX}, "(MAX) 2,147,483,647/2,147,483,647");
  expectLong(CPacket_ENERGY_INFO_RES{0, 150, 1234, 2000, 100}, "(01:40) 1,234/2,000");
}

TEST_F(EnergyGauge, IsFilledUpForACrystalAndOffersMoreToWhoHasNone) {
  robot.tapHud(HudItemId::ENERGY);
  robot.wait(300);
  robot.picture("recharge");
  // 24 and 30 make 54. Filling up may pass the maximum, and the HUD then shows MAX.
  EXPECT_EQ(robot.text(Target::inPopup("label_ap_num")), "+30 (54/30)");
  robot.tap("Fill up");
  robot.until([&] { return hud() == "(MAX) 54/30"; });
  EXPECT_EQ(kv_UserDB::UserStatusModel().Energy(), 54);
  EXPECT_EQ(kv_UserDB::UserStatusModel().Cash(), 199);

  account().m_User.m_StatusInfo.m_nCash = 0;  // only the server knows
  // The first popup must be gone, or the next tap could land on it instead of the new one.
  robot.until([&] { return !robot.sees("Fill up"); });
  kv_MissionHelper::offerRecharge();
  robot.tap("Recharge");
  robot.tap("Fill up");
  robot.until([&] { return robot.sees("You do not have enough crystals."); });
  robot.back();
}

TEST(EnergyGaugeAfterAMission, AsksOnce) {
  MissionRobot robot;
  robot.begin("forest_01");
  // Throws away what was logged up to here, so only the way home is searched.
  robot.server.log();
  robot.goHome();
  const std::string log = robot.server.log(), request = "ENERGY_INFO_REQ";
  const std::size_t first = log.find(request);
  ASSERT_NE(first, std::string::npos);
  EXPECT_EQ(log.find(request, first + 1), std::string::npos) << log;
}

struct InTheCity : NaviStage {};

TEST_F(InTheCity, NoRechargeIsOfferedWhileOthersWaitForThePlayer) {
  enter<Step_MetroPolis>();
  for (const int screen : {UIFileCID::MultiMissionBrief, UIFileCID::MultiReady}) {
    kv_UIMgr::INST->ckey_active(screen);
    EnergyGage_UI::PopupAPRecharge();
    robot.wait(500);
    EXPECT_FALSE(robot.sees("Fill up")) << screen;
    kv_UIMgr::INST->ckey_deActive(screen);
  }
  // The same call now does open the popup, so it was the two screens that kept it shut.
  EnergyGage_UI::PopupAPRecharge();
  robot.until([&] { return robot.sees("Fill up"); });
}

}  // namespace
