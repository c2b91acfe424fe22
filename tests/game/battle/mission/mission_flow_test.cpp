/*
 * Takes a mission through its refusals, wrong sectors, late or lost answers and sudden departures,
 * and checks that the player ends up in a usable game. Two servers speak here: the robot's game
 * server answers requests such as creation and start, while tell sends notices as the server of
 * the battle. The ways out meet in awaitHome, which checks the global state that a mission
 * touches. Several tests repeat their cases in one session, so that whatever one case leaves
 * behind disturbs the next.
 */
#include <algorithm>

#include "base/time/time_helper.h"
#include "data/enums/screen_ids.h"
#include "engine/vars.h"
#include "game/actors/step_battle_effect.h"
#include "game/battle/hud/skill_button_group.h"
#include "game/scenes/loading/loading_bar_helper.h"
#include "game/town/step_hometown.h"
#include "player/progress/mission_model.h"
#include "player/status_model.h"
#include "player/user_db.h"
#include "protocol/messages/mission_messages.h"
#include "protocol/network_util.h"
#include "protocol/sockets/virtual_socket.h"
#include "rules/skills/skill_data_manager.h"
#include "support/journeys/living_layers.h"
#include "support/journeys/mission_robot.h"
#include "ui/ui_mgr.h"
#include "vserver/actors/user.h"
#include "vserver/skills/effects/skill_effect.h"
#include "vserver/virtual_server.h"
#include "world/entities/entity_factory.h"

// How a mission is entered and left, also by the ways that nobody wants.

namespace {

constexpr int REFUSAL = -32021, CUT_IN = 111;

struct MissionFlow : testing::Test {
  // The options reach the robot before it signs in, which is why the fixture for phones hands them
  // over instead of changing them afterwards.
  explicit MissionFlow(const RigOptions& options = {}) : robot(options) { robot.signIn(); }

  // From the server that plays the battle.
  static void tell(kv_MessageView notice) { kv_NetworkUtil::VirtualServerSocket().SendS2C(notice); }

  // Being at home means more than that the scene runs. Requests must go to the game server again,
  // the stage of the battle must be gone, and pause, hidden HUD and turns of partners must be
  // undone, as these are shared by the whole program and would reach into the next mission.
  void awaitHome() {
    robot.until([] { return Step_Hometown::running() && !qd_LoadingBarHelper::NowLoading(); });
    EXPECT_EQ(&kv_NetworkUtil::CurrentSocket(), &kv_NetworkUtil::PhysicalSocket());
    EXPECT_FALSE(vs_VirtualServer::INST().MissionStage());
    EXPECT_FALSE(kv_UserDB::MissionModel().IsRunningMission() || qd_TimeHelper::IsPaused());
    EXPECT_TRUE(kv_Vars::ViewUI && Step_MissionPlay::UserSwitchingTable.empty());
  }

  MissionRobot robot;
};

TEST_F(MissionFlow, RefusalsLeadHomeAndTellThere) {
  // The four refusals follow the way into a battle: the check, the creation, the start and finally
  // a portal in the running fight.
  const std::function<void()> refusals[] = {
      [&] {
        robot.server.next<CPacket_CHECK_REQUIRE_MISSION_EX_REQ>().refuse<CPacket_CHECK_REQUIRE_MISSION_EX_RES>(REFUSAL);
        robot.leaveFor("forest_01");
      },
      [&] {
        robot.server.next<CPacket_CREATE_MISSION_SINGLE_REQ>().refuse<CPacket_CREATE_MISSION_SINGLE_RES>(REFUSAL);
        robot.leaveFor("forest_01");
      },
      [&] {
        robot.enter("forest_01");
        // Set between entering and confirming, because it is the button of the brief that asks for
        // the start.
        robot.server.next<CPacket_MISSION_START_REQ>().refuse<CPacket_MISSION_START_RES>(REFUSAL);
        robot.tap(UIFileCID::MissionBrief, "btn_confirm");
      },
      [&] {
        robot.begin("forest_01");
        tell(CPacket_MISSION_PORTAL_EX_RES{.m_sErrorCode = REFUSAL});
      }};
  for (const auto& refuse : refusals) {
    refuse();
    robot.until([&] { return robot.sees("This mission is not open to you."); });
    awaitHome();
    // The box has to go before the next round, whose wait would otherwise find the old message at
    // once.
    robot.tap("OK");
  }
}

TEST_F(MissionFlow, ASectorThatThereIsNotLeadsHomeToo) {
  robot.enter("forest_01");
  // An unknown event and an unknown mission with a negative state must not disturb the run, which
  // still has to get through its brief below.
  robot.server.push("veteran", CPacket_MISSION_EVENT_NOTIFY{.m_seventType = 12345});
  robot.server.push("veteran", CPacket_MISSION_STATE_NOTIFY{.m_MissionCID = 99999, .m_scurrentState = -7});
  robot.confirmBrief();
  // Sector 99 and destination -5 do not exist, so the prepared portal cannot lead on and the
  // client has to give up the mission.
  tell(CPacket_MISSION_PORTAL_PREPARE_RES{
      .m_sStatus = CPacket_MISSION_PORTAL_PREPARE_RES::GO, .m_sZoneSectorIdx = 99, .m_sDestinationIdx = -5});
  robot.until([] { return bool(Step_Hometown::running()); });
  awaitHome();
  robot.tap("OK");
}

TEST_F(MissionFlow, TheBattleOpensOnceWhicheverAnswerIsLate) {
  // The second of waiting gives monsters time to appear, so an empty list means that they stay
  // away and not that they are late.
  const auto inhabitants = [&] {
    robot.wait(1000);
    return robot.scene().EntityFactory()->Find_All([](auto& entity) { return entity.EType() == EntityType::MONSTER; });
  };
  robot.enter("forest_01");
  // A usual run gives the measure for the delayed one.
  const std::size_t wolves = inhabitants().size();
  EXPECT_GT(wolves, 0u);
  robot.goHome();

  // The scene is ready long before this answer, so the order is reversed: loading ends first, and
  // the battle may open only when the creation is confirmed.
  robot.server.next<CPacket_CREATE_MISSION_SINGLE_REQ>().delay(6000);
  robot.leaveFor("forest_01");
  robot.until([&] {
    return Step_MissionPlay::running() && robot.scene().GetSceneState() == Step_MissionPlay::STATE_BEGUN &&
           !qd_LoadingBarHelper::NowLoading();
  });
  EXPECT_TRUE(inhabitants().empty());
  robot.until([&] { return robot.scene().isRunOpen(); });
  EXPECT_EQ(inhabitants().size(), wolves);
  // A second answer to the same creation must not fill the sector again; with two openings the
  // number of wolves would double.
  robot.server.push("veteran", CPacket_CREATE_MISSION_SINGLE_RES{});
  EXPECT_EQ(inhabitants().size(), wolves);
}

TEST_F(MissionFlow, LeavesNothingBehindWheneverItIsLeft) {
  const auto go = [] {
    tell(
        CPacket_MISSION_PORTAL_PREPARE_RES{.m_sStatus = CPacket_MISSION_PORTAL_PREPARE_RES::GO, .m_sZoneSectorIdx = 1});
  };
  // The moments go from the first sight of the scene to the middle of a teleport. In between lie a
  // fight in progress, a cut-in that has stopped the time, and a portal that has just been told to
  // go.
  const std::function<void()> moments[] = {
      [&] { robot.leaveFor("forest_01"), robot.until(Step_MissionPlay::running); },
      [&] { robot.enter("forest_01"); },
      [&] {
        robot.begin("forest_01");
        for (int i = 0; i < 8; ++i) robot.playOn();
      },
      [&] {
        robot.begin("forest_01");
        const auto cutIn = kv_Make<Step_BattleEffect>();
        cutIn->PlayDarkness(&robot.player(), {}, 4000, 0.8);
        robot.scene().SwitchStep_StepBattleDisplayEffect(cutIn);
        cutIn->PlayEffect(CUT_IN, false, "", 0, true);
        robot.wait(300);
        EXPECT_TRUE(qd_TimeHelper::IsPaused());
      },
      [&] { robot.begin("forest_01"), go(), robot.wait(300); },
      [&] {
        robot.begin("forest_01"), go();
        robot.until([&] { return robot.scene().GetSceneState() == Step_MissionPlay::STATE_TELEPORTING; });
      }};
  int layers = 0;
  for (const auto& play : moments) {
    play();
    // Weak references, so that the test itself does not keep scene and player alive. Both must be
    // gone a second after the return.
    const kv_Weak<kv_IBase> scene = &robot.scene(), player = &robot.player();
    Step_Hometown::SwitchStepToHometown();
    awaitHome();
    robot.wait(1000);
    EXPECT_FALSE(scene.lock() || player.lock());
    EXPECT_EQ(qd_TimeHelper::GetTimeScale(), 1);
    // The first round has nothing to compare with and sets the measure. From then on the number
    // must stay the same, so a layer left behind on a later way out shows.
    if (layers) EXPECT_EQ(livingLayers(), layers);
    layers = livingLayers();
  }
}

TEST_F(MissionFlow, AFellowWhomASkillRevivesStandsUp) {
  robot.begin("forest_01");
  vs_VirtualServer& server = vs_VirtualServer::INST();
  const kv_Ref<vs_Fellow> fellow = server.FellowList()[0];
  // The same fellow twice: one as the server of the battle knows him, one as the screen shows him.
  // He falls and rises on the server, and the screen has to follow.
  const kv_Ref<Net_CoreEntity> seen = Net_CoreEntity::GetInRunning(fellow->ID());
  ASSERT_TRUE(seen && seen->IsAlive());
  // Looks among the children of the skill layer for a row that belongs to this very fellow, since
  // the others keep theirs.
  const auto hasButtons = [&] {
    return std::ranges::any_of(kv_UIMgr::INST->ckey_find(UIFileCID::Skill)->Children(), [&](const auto& child) {
      const auto* const row = dynamic_cast<const SkillButtonGroup*>(child.get());
      return row && row->Owner() == seen.get();
    });
  };
  kv_SkillEffectParam param(server.Player()->GenMainKey());
  param.pSkillEffectData =
      server.SkillDataManager()->FindSkillEffect(SkillEffectCID::names().value("back_on_your_feet"));
  for (const int fallenMs : {200, 2000}) {  // while its buttons go, and after
    fellow->OnDie(0, 0, true, true);
    robot.until([&] { return !seen->IsAlive(); });
    robot.wait(fallenMs);
    // At 200 ms the row is still there, at 2000 ms it is gone. A revival must bring it back from
    // both states, also when the removal is already under way.
    EXPECT_EQ(hasButtons(), fallenMs < 1000);
    // The effect is applied directly, without a cast, so no cooldown or aim has a say.
    vs_SkillEffect::Factory(param, false)->OnInstantEffect(server.Player(), *fellow, param, true, false, false, 1);
    ASSERT_TRUE(fellow->IsAlive());
    robot.wait(2000);
    EXPECT_TRUE(seen->IsAlive() && hasButtons());
    EXPECT_TRUE(seen->IsExistStateEffectGroup(StateEffectGroupCID::names().value("toughness")));  // a passive skill's
  }
  robot.picture("revived");
}

struct MissionFlowOnAPhone : MissionFlow {  // which connects again by itself
  MissionFlowOnAPhone() : MissionFlow({.phone = true}) {}
};

TEST_F(MissionFlowOnAPhone, ARunWhoseAnswerWasLostOpensAndIsPaidOnce) {
  // A reference into the server's account, so each look gives the present value, while the copy
  // below keeps the one from before.
  const int& energy = robot.server.account("veteran").m_User.m_StatusInfo.m_sEnergy;
  const int before = energy;
  // The line goes after the server has dealt with the creation: the run exists and is paid for,
  // but the client does not know it and has to ask again.
  robot.server.next<CPacket_CREATE_MISSION_SINGLE_REQ>().dropAfter();
  robot.enter("forest_01");
  robot.confirmBrief();
  // One run costs 3 here; a creation that was carried out twice would have taken 6. The client's
  // own count must agree.
  EXPECT_EQ(energy, before - 3);
  EXPECT_EQ(kv_UserDB::UserStatusModel().Energy(), energy);
}

}  // namespace
