/*
 * Plays the mission bog_01 from sign-in to its outcome, steering it by taps and the back key and
 * reading progress back from the labels on screen. The fixture's begin() has to run first: it
 * signs in, brings the friend, confirms the brief and waits until the mission is played. From
 * there one test targets an enemy, pauses, resumes and fights to success, while the other gives up
 * in a wider window and expects a failure. The loops are bounded by rounds, so a stuck mission
 * ends in failed expectations.
 */
#include <algorithm>

#include "base/time/time_helper.h"
#include "data/data_factory.h"
#include "data/enums/screen_ids.h"
#include "data/enums/world_types.h"
#include "data/tables/combat/skill_tables.h"
#include "game/actors/entities/actor_cash_manager.h"
#include "game/actors/players/net_user.h"
#include "game/battle/hud/skill_button.h"
#include "player/progress/mission_model.h"
#include "player/user_db.h"
#include "support/changed_row.h"
#include "support/journeys/helping_friend.h"
#include "support/journeys/mission_robot.h"
#include "ui/ui_mgr.h"

// A mission by pointer and back key alone, with its whole HUD.

namespace {

using Id = UIFileCID;

// The default argument lets TEST_F build the fixture without options, while a derived fixture can
// hand over its own.
struct BogJourney : testing::Test {
  explicit BogJourney(const RigOptions& options = {}) : robot(options) {}
  void begin() {
    robot.signIn();
    bringAFriend();
    robot.leaveFor("bog_01");
    // Loading gets a limit of its own, 60000; the other waits take the default of until().
    robot.until([&] { return robot.sees(Id::MissionBrief, "btn_confirm"); }, 60000);
    robot.wait(300);
    robot.picture("brief");
    robot.tap(Id::MissionBrief, "btn_confirm");
    robot.until(MissionRobot::isPlayed);
    robot.wait(250);
    robot.picture("go");
  }
  // The goal is spread over two labels, here "Bog sprites " and "(0/10)", so both are read and
  // joined.
  std::string goal() {
    return robot.text(Id::MissionDoingInfo, "label_mission") + robot.text(Id::MissionDoingInfo, "label_mission_cnt");
  }
  // One that can be tapped; those whose condition holds come first, and else the player's last.
  SkillButtonEx* readyButton() {
    SkillButtonEx* best = nullptr;
    // The lambda receives itself as self because it cannot call itself by name. Invisible children
    // are skipped with everything below them.
    const auto look = [&](const auto& self, kv_CoreControl& control) -> void {
      auto* const button = dynamic_cast<SkillButtonEx*>(&control);
      const bool isReady = button && button->IsInStateRange(SkillButtonEx::E_STATE_ENABLED,
                                                            SkillButtonEx::E_STATE_CONDITION_READY02, true);
      // With <= a later button replaces an earlier one of equal state, but never one of a higher
      // state. This relies on the condition states being numbered above E_STATE_ENABLED.
      if (isReady && (!best || best->GetState() <= button->GetState())) best = button;
      for (const auto& child : control.Children())
        if (child->visible()) self(self, *child);
    };
    if (robot.isOpen(Id::Skill)) look(look, *kv_UIMgr::INST->ckey_find(Id::Skill));
    return best;
  }
  std::string time() { return robot.text(Id::MissionTimer, "label_mission_time"); }

  MissionRobot robot;
};

TEST_F(BogJourney, TenSpritesAreCountedAndAPauseStopsEverything) {
  begin();
  EXPECT_TRUE(std::ranges::any_of(ActorCashManager::INST->kept(), [](const auto& actor) {
    return dynamic_cast<const Net_User*>(actor.get());
  })) << "the friend will come without clothes";
  EXPECT_EQ(goal(), "Bog sprites (0/10)");
  for (int i = 0; i < 40 && !robot.sees(Id::MissionTargetingGuage, "label_hp"); ++i) robot.playOn();
  robot.wait(500);
  robot.picture("target");
  EXPECT_EQ(robot.text(Id::MissionTargetingGuage, "label_name"), "Bog sprite");

  robot.back();
  robot.until([&] { return robot.sees(Id::MissionBrief, "btn_resume"); });
  robot.wait(300);
  // Time, place and hit points are noted once the pause screen has settled; a clock still running
  // would show another time after the 3000 ms below.
  const std::string before = time();
  const kv_Vector3D place = robot.player().CurPos();
  const auto hp = [&] { return robot.text(Id::MissionTargetingGuage, "label_hp"); };
  const std::string hpBefore = hp();
  robot.wait(3000);
  robot.picture("pause");
  EXPECT_EQ(time(), before);
  EXPECT_EQ(hp(), hpBefore);
  EXPECT_EQ(robot.player().CurPos(), place);
  robot.tap(Id::MissionBrief, "btn_resume");

  // The veteran's party has too few skills for a chain.
  const ChangedRow wall(kv_DataFactory::Skill().Get(SkillCID::names().value("shield_wall")));
  wall->m_Is_Connect = true, wall->m_nCoolDown_Time = 1000;
  std::string last;
  int longest = 0;
  bool hasLit = false;
  for (int i = 0; i < 500 && !robot.isOver(); ++i) {
    SkillButtonEx* const button = readyButton();
    // The exchange is reached only with a button above E_STATE_ENABLED, so hasLit records the
    // first such button and its picture is taken once.
    if (button && button->GetState() > SkillButtonEx::E_STATE_ENABLED && !std::exchange(hasLit, true))
      robot.picture("condition");
    if (button) robot.tap(Target(*button, "icon_skill"));
    robot.playOn();
    // The last readable goal is kept, since the panel may be closed or empty when the loop ends.
    if (robot.isOpen(Id::MissionDoingInfo) && !goal().empty()) last = goal();
    // The chain count can fall again, so the highest value is remembered.
    if (const int count = kv_UserDB::MissionModel().GetSkillConnectCount(); count > longest) {
      longest = count;
      robot.picture("chain");
    }
    if (i % 16 == 12) robot.picture("fight");
  }
  // Ends the test when there is no friend skill, as the next check says something only if there is
  // one.
  ASSERT_TRUE(kv_UserDB::FriendModel().GetActiveFriendSkillData());
  EXPECT_FALSE(kv_UserDB::FriendModel().CanUseActiveFriendSkill()) << "her skill has its button";
  EXPECT_GE(longest, 2);
  EXPECT_TRUE(hasLit);
  EXPECT_EQ(last, "Bog sprites (10/10)");
  EXPECT_EQ(robot.state(), MissionStateType::Success);
}

struct WideBogJourney : BogJourney {
  WideBogJourney() : BogJourney({.width = 1400}) {}
};

TEST_F(WideBogJourney, CanBeGivenUp) {
  begin();
  robot.tap(TownRobot::hudItem(HudItemId::PAUSE));
  robot.tap(Id::MissionBrief, "btn_stop_mission");
  robot.until([&] { return robot.sees("OK"); });
  robot.wait(300);
  robot.picture("question");
  robot.tap("OK");
  robot.until(MissionRobot::isOver);
  EXPECT_EQ(robot.state(), MissionStateType::Fail);
  // Giving up starts from a paused mission, so the pause has to be lifted as well.
  EXPECT_FALSE(qd_TimeHelper::IsPaused());
  robot.wait(1000);
  EXPECT_FALSE(robot.isOpen(Id::MissionBrief));
  robot.picture("given up");
}

}  // namespace
