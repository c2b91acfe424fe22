/*
 * Plays whole missions through the robot, from the home town or the first sector to victory,
 * defeat or the next sector. The robot taps and drags on the screen, while some tests reach into
 * the server of the battle to fill the hero's gauge, shove him or call wolves at an exact moment.
 * The screen's player and the server's hero are two objects with the same id, and checks on both
 * sides show that they agree. Accounts are given their cleared missions before a mission begins,
 * and loops over playOn have an upper limit so that a stuck mission ends the test.
 */
#include <fmt/format.h>

#include "base/time/time_helper.h"
#include "data/constants/const_vars.h"
#include "data/enums/screen_ids.h"
#include "data/enums/world_types.h"
#include "game/actors/entities/screen_coord_entity.h"
#include "game/actors/skills/skill_helper.h"
#include "game/scenes/loading/loading_bar_helper.h"
#include "model/model.h"
#include "support/journeys/mission_robot.h"
#include "support/robot/middle.h"
#include "vserver/actors/user.h"
#include "vserver/entities/entity_factory.h"
#include "vserver/mission/mission_stage.h"
#include "vserver/skills/skill_manager.h"
#include "vserver/skills/summons.h"
#include "vserver/virtual_server.h"
#include "world/entities/entity_factory.h"

// Missions from the home town to their end, as a person plays them.

namespace {

struct MissionJourney : testing::Test {
  // Pictures now and then, and at each new sector.
  void playToTheEnd(int mostSeconds) {
    int sector = robot.scene().DoingSectorIndex();
    // A step counts as half a second: 240 seconds allow 480 steps. The skill is cast at the steps
    // 3, 9, 15 and so on, pictures are taken at 5, 21, 37.
    for (int step = 0; !robot.isOver() && step < mostSeconds * 2; ++step) {
      if (step % 6 == 3) cast("cleave");
      robot.playOn();
      // The exchange stands first in the condition, so the sector is brought up to date in each
      // step and the picture carries the new number.
      if (std::exchange(sector, robot.scene().DoingSectorIndex()) != sector || step % 16 == 5)
        robot.picture(fmt::format("sector {} after {} s", sector, step / 2));
    }
    robot.picture("over");
  }

  void cast(std::string_view skill) {  // the server refuses it while it cools down
    // Without a locked target the cast is left out.
    if (robot.player().GetLockOnTarget())
      kv_SkillHelper::LaunchUserSkill(SkillCID::names().value(skill), robot.player().ID());
  }

  // From the first sector to the next. Behind the portal the hero is a dragon, and later itself again.
  void transformOnTheWay(const std::function<bool()>& isTime) {
    // Without this cleared mission the account does not qualify for the transformation.
    robot.server.account("veteran").m_vecClearedMission.push_back(
        {.m_ncid = kv_ConstVars::TRANSFORMERDRAGORNBORN_TRANSFORM_QUALIFICATION_CLEAR_MISSION_CID});
    robot.begin("forest_01");
    // A copy of the model's address, to compare with once the player has changed its shape twice.
    const std::string ownModel = robot.player().Model()->core()->GetURL();
    auto* const hero = dynamic_cast<vs_User*>(vs_VirtualServer::INST().EntityFactory()->Get(robot.player().ID()));
    ASSERT_TRUE(hero);
    // The points are given on the server, which owns them; the button on the screen becomes usable
    // through what it reports.
    hero->RestoreLP(0, 300, 0, 0, 0, 0, 0);
    // Goes on after 120 moves even if the moment has not come.
    for (int i = 0; i < 120 && !isTime(); ++i) robot.playOn();
    robot.tap(UIFileCID::MissionLPBar, "btn_transform");
    robot.until([&] { return robot.player().IsTransformed(); });
    for (int i = 0; i < 60 && robot.scene().DoingSectorIndex() == 0; ++i) robot.playOn();
    // The sector changes before the screen is ready, so the end of loading is awaited as well.
    robot.until([] { return !qd_LoadingBarHelper::NowLoading() && MissionRobot::isPlayed(); });
    robot.wait(2500);
    robot.picture("behind");
    EXPECT_EQ(robot.scene().DoingSectorIndex(), 1);
    EXPECT_TRUE(robot.player().IsTransformed());
    EXPECT_NE(robot.player().Model()->core()->GetURL(), ownModel);
    // Nobody turns the dragon back; the change has to run out by itself within 40 seconds, behind
    // the portal too.
    robot.until([&] { return !robot.player().IsTransformed(); }, 40000);
    robot.wait(1500);
    robot.picture("itself");
    EXPECT_EQ(robot.player().Model()->core()->GetURL(), ownModel);
  }

  MissionRobot robot;
};

TEST_F(MissionJourney, TapsWinTheWolfWood) {
  robot.enter("forest_01");
  robot.until([&] { return robot.sees(UIFileCID::MissionBrief, "btn_confirm"); });
  robot.wait(500);
  robot.picture("brief");
  robot.confirmBrief();
  robot.wait(300);
  robot.picture("begun");
  const kv_Vector3D before = robot.player().CurPos();
  robot.tapTowards(before + kv_Vector3D{120, 30, 0});
  robot.wait(1200);
  // The tap aims 120 to the right. Half of that is enough after 1.2 seconds, so the test does not
  // hang on the exact pace.
  EXPECT_GT(robot.player().CurPos().x, before.x + 60);

  const kv_Point hero{400, 330};
  robot.dragAt(hero, {hero.x + 250, hero.y + 40}, 1500);  // the party follows the finger
  robot.picture("dragged");
  playToTheEnd(240);
  EXPECT_EQ(robot.state(), MissionStateType::Success);
  robot.goHome();
  robot.picture("home");
}

TEST_F(MissionJourney, TheHeroOfTheFirstFlamesTurnsDragonAndBack) {
  robot.begin("first_flames");
  auto* const hero = dynamic_cast<vs_User*>(vs_VirtualServer::INST().EntityFactory()->Get(robot.player().ID()));
  ASSERT_TRUE(hero);
  hero->RestoreLP(0, 300, 0, 0, 0, 0, 0);
  robot.tapTowards(robot.player().CurPos() + kv_Vector3D{300, 20, 0});  // out from behind the buttons
  robot.wait(1500);
  robot.picture("ready");
  // The target that flying points head for must lie exactly in the middle of the button, wherever
  // the layout puts it.
  const kv_Vector3D& pointsFlyTo = robot.scene().ScreenTargetEntity()->GetSceenPos();
  EXPECT_EQ((kv_Point{pointsFlyTo.x, pointsFlyTo.y}), middleOf(robot, {UIFileCID::MissionLPBar, "btn_transform"}));
  robot.tap(UIFileCID::MissionLPBar, "btn_transform");
  robot.until([&] { return robot.player().IsTransformed(); });
  robot.wait(5500);
  robot.picture("dragon");
  robot.until([&] { return !robot.player().IsTransformed(); }, 40000);
  robot.wait(1000);
  robot.picture("back");
  // The screen has shown the change back already; this asks the server.
  EXPECT_FALSE(hero->isDragon());
}

TEST_F(MissionJourney, APortalTakesTheDragonAlong) {
  // With no enemy left the sector is won, so the hero becomes a dragon first and then walks to the
  // portal.
  transformOnTheWay([&] { return !robot.nearestEnemy(); });
}

TEST_F(MissionJourney, APortalTakesTheHeroAlongInTheMiddleOfTheChange) {
  // Here the portal is already at work when the button is tapped, so the change is still going on
  // when the party is taken along.
  transformOnTheWay([&] { return robot.scene().PortalState() != Step_MissionPlay::PORTAL_NONE; });
}

// Calls a wolf in every frame of the loading screen, until the server has gone to the next sector.
struct LastMoment : kv_IBase {
  void callWolf() {
    const vs_VirtualServer& server = vs_VirtualServer::INST();
    // Acts just in the gap between the start of the loading screen and the server's change of
    // sector, and falls silent afterwards.
    if (!qd_LoadingBarHelper::NowLoading() || server.MissionStage()->CurrentSector() != sector) return;
    if (const vs_ActorEntity* const hero = vs_FindActor(MissionRobot::player().ID()))
      qdvs_SkillHelper::summonMonster(*hero, *hero, MonsterCID::names().value("wolf")), ++wolves;
  }
  // Taken when the object is made, so it must be made in the sector that is to be left. It serves
  // for comparison alone and is not followed later.
  const vs_Sector* const sector = vs_VirtualServer::INST().MissionStage()->CurrentSector();
  int wolves = 0;
};

TEST_F(MissionJourney, WhoeverComesAtTheLastMomentStaysBeforeThePortal) {
  robot.begin("forest_01");
  const auto beforeItsFrame = kv_Make<LastMoment>(), afterItsFrame = kv_Make<LastMoment>();
  platform::Stage& stage = robot.rig().stage();
  // One caller joins the frame event before the loading screen appears and the other after it, so
  // that wolves come both before and after the screen's own work in a frame.
  stage.add<&LastMoment::callWolf>(platform::Stage::ENTER_FRAME, beforeItsFrame.get());
  for (int i = 0; i < 200 && robot.scene().PortalState() != Step_MissionPlay::PORTAL_RECV_PREPARE; ++i) robot.playOn();
  robot.until(qd_LoadingBarHelper::NowLoading);
  stage.add<&LastMoment::callWolf>(platform::Stage::ENTER_FRAME, afterItsFrame.get());
  robot.until([] { return !qd_LoadingBarHelper::NowLoading() && MissionRobot::isPlayed(); });
  // If either had called no wolf, the critical moment would have been missed and the check below
  // would mean little.
  EXPECT_GT(beforeItsFrame->wolves, 0);
  EXPECT_GT(afterItsFrame->wolves, 0);
  // Whatever fighter the screen shows must also exist on the server. A wolf carried over from the
  // old sector would have no counterpart there.
  kv_EntityFactory::Running()->ForEach_All([](kv_IEntity& entity) {
    if (dynamic_cast<Net_CoreEntity*>(&entity)) EXPECT_TRUE(vs_FindActor(entity.ID())) << std::hex << entity.ID();
    return true;
  });
}

TEST_F(MissionJourney, AHeroWhoIsShovedOnHisWayNeedsNoSecondTap) {
  robot.server.account("veteran").m_vecClearedMission.push_back({.m_ncid = robot.idOf("bog_01")});
  robot.begin("mill_01");
  auto* const hero = dynamic_cast<vs_User*>(vs_VirtualServer::INST().EntityFactory()->Get(robot.player().ID()));
  ASSERT_TRUE(hero);
  for (int i = 0; i < 60 && !hero->IsInState(StateType::CHASE); ++i) robot.playOn();
  vs_ActorEntity* const wolf = hero->GetLockOnTargetObject();
  ASSERT_TRUE(wolf);
  wolf->IncrementInvicible();  // else his fellows do it for him
  // The shove lasts 1000 ms from now and throws the hero out of his chase into IDLE.
  hero->SkillManager().PhysicalRestriction().UpdateRestriction(qd_TimeHelper::GetTickCount(), 1000);
  robot.until([&] { return hero->IsInState(StateType::IDLE); });
  robot.picture("shoved");
  // The robot does not tap again, so the attack must come from the order given before the shove,
  // and must go against the same wolf.
  robot.until([&] { return hero->IsInState(StateType::ATTACK); });
  robot.wait(300);
  robot.picture("strikes");
  EXPECT_EQ(hero->GetLockOnTargetObject(), wolf);
}

TEST_F(MissionJourney, NobodyDefendsTheSluiceGate) {
  robot.server.account("veteran").m_vecClearedMission.push_back({.m_ncid = robot.idOf("bog_01")});
  robot.begin("mill_01");
  robot.picture("begun");
  // For 130 seconds nobody touches the screen, and the mission has to be lost without any help.
  robot.pass(130000);
  robot.picture("over");
  EXPECT_EQ(robot.state(), MissionStateType::Fail);
  robot.goHome();
}

}  // namespace
