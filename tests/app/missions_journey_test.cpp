/*
 * Checks when the client lets a player into a mission: whether the energy is enough, and whether
 * an event has opened it. The first test writes the player's data straight into the client's
 * models and answers the popups with a robot. The second logs in on a stage, pushes the server's
 * notice and moves the clock by hand.
 */
#include "base/time/utc_helper.h"
#include "data/data_factory.h"
#include "data/tables/world/mission_tables.h"
#include "engine/empty_scene.h"
#include "game/worldmap/mission_dialogs.h"
#include "player/status_model.h"
#include "player/user_db.h"
#include "protocol/messages/login_messages.h"
#include "rules/missions/mission_helper.h"
#include "support/robot/robot.h"
#include "support/stages/player_stage.h"
#include "ui/ui_mgr.h"

namespace {

using kv_MissionHelper::CheckAPLack;

TEST(MissionsJourney, LackingEnergyOffersARecharge) {
  Robot robot;
  robot.start();
  const auto answer = [&](const char* button) {
    robot.tap(button);
    robot.until([] { return !kv_UIMgr::INST->IsExistActivedPopupWindow(); });
  };
  const int forest = MissionCID::names().value("forest_01");
  CLoginUserData login;
  // The check gives true when the energy is enough. With 3 the forest mission can begin and with 2
  // it cannot, so these two values enclose its price.
  login.m_StatusInfo.m_sEnergy = 3;
  kv_UserDB::UserStatusModel().InitUserData(login);
  EXPECT_TRUE(CheckAPLack(forest));
  EXPECT_FALSE(CheckAPLack(9999));
  // One step gives a popup the chance to appear; the refusal of 9999 must not bring one.
  robot.step();
  EXPECT_FALSE(kv_UIMgr::INST->IsExistActivedPopupWindow());

  login.m_StatusInfo.m_sEnergy = 2;
  kv_UserDB::UserStatusModel().InitUserData(login);
  // Four rounds: each answer is given once with the scene in place and once after it has gone,
  // since the popup must come even if the scene that asked is already disposed of.
  for (const bool sceneGoes : {false, true})
    for (const std::string button : {"Later", "Recharge"}) {
      const auto scene = kv_Make<kv_EmptyScene>();
      robot.client().Enter(scene, true);
      EXPECT_FALSE(CheckAPLack(forest));
      if (sceneGoes) robot.client().Leave(scene.get()), scene->dispose();
      robot.wait(300);
      EXPECT_TRUE(robot.sees("You have too little energy for this mission."));
      if (sceneGoes && button == "Later") robot.picture("lacking");
      robot.tap(button);
      // This button leads on to another page, which has to be closed before the wait for the
      // popups can end.
      if (button == "Recharge") robot.until([&] { return robot.sees("Fill up"); }), robot.back();
      robot.until([] { return !kv_UIMgr::INST->IsExistActivedPopupWindow(); });
    }

  GameEventHelper::PopupError("Too late", "The event is over.");
  answer("Close");
}

TEST(MissionsJourney, TheServerOpensAnEventMissionForAMinute) {
  PlayerStage stage;
  ASSERT_TRUE(stage.logIn());
  EXPECT_EQ(kv_UserDB::UserStatusModel().userData().m_UserBasicInfo.m_ActorBasicInfo.m_nMaxHp, 588);
  const auto& moon = *kv_DataFactory::MissionEx().Get(MissionCID::names().value("wolf_moon"));
  EXPECT_EQ(kv_MissionHelper::CheckMissionOpeningCondition(moon), -1);

  CPacket_GAME_EVENT_NOTIFY notice;
  CGameEventData& event = notice.m_GameEventDataListVec.emplace_back();
  event.m_sEventType = GameEventType::SINGLE_MISSION, event.m_EventCID = moon.m_cidKey;
  // The expiry counts seconds of the server's time, the clock below milliseconds: 60 there and
  // 60000 here are the same minute.
  event.m_nExpiredDate = kv_ToInt(qd_UTCHelper::RemoteUTCSeconds()) + 60;
  stage.push(notice);
  EXPECT_EQ(kv_MissionHelper::CheckMissionOpeningCondition(moon), 0);
  // No second notice is sent; the passing of time alone must close the mission.
  stage.clock.set(platform::nowMs() + 60000);
  EXPECT_EQ(kv_MissionHelper::CheckMissionOpeningCondition(moon), -1);
}

}  // namespace
