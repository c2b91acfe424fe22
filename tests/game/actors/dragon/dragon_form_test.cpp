// Users who turn into dragons and back.

#include <climits>

#include "data/data_factory.h"
#include "data/tables/characters/class_tables.h"
#include "data/tables/characters/dragon_tables.h"
#include "effect/effect_mgr.h"
#include "engine/core_engine.h"
#include "engine/vars.h"
#include "game/actors/dragon/dragon_born.h"
#include "game/actors/dragon/transformer_entity_manager.h"
#include "game/actors/step_battle_effect.h"
#include "game/battle/hud_log.h"
#include "game/battle/step_mission_play.h"
#include "model/model.h"
#include "player/progress/mission_model.h"
#include "player/user_db.h"
#include "protocol/messages/dragon_messages.h"
#include "protocol/network_util.h"
#include "protocol/sockets/virtual_socket.h"
#include "support/stages/actor_stage.h"
#include "vserver/actors/user.h"
#include "vserver/entities/entity_factory.h"
#include "vserver/virtual_server.h"
#include "world/entities/entity_factory.h"

namespace {

constexpr std::uint32_t STRANGER = 0x13000001;
// Counted from the notice: the old model still stands at 1900 ms and the dragon at 2100, and the
// form's own time begins when the cast ends at 4000.
constexpr int CAST_MS = 4000, MODEL_CHANGE_MS = 2000;

// Plays the client's side of a change by telling it the server's notices directly. The HUD's log
// records what the buttons and gauge are told, and take() hands out what has come in since the
// last take. open() must come before turn() and expectPlain(), as it loads the mission and notes
// the model and range to which the player has to return.
struct DragonForm : testing::Test {
  DragonForm() : stage({.screens = HudLog::SCREENS}) { stage.frameMs = 40; }

  void open() {
    stage.open("first_flames");
    HudLog::openScreens();
    ownModel = modelOf(player());
    ownRange = player().Stats().Get(kv_EStatsBasic::NORMAL_ATTACK_RANGE_MAX);
  }

  Net_Player& player() { return stage.player(); }
  static std::string modelOf(const Net_User& user) { return user.Model() ? user.Model()->core()->GetURL() : ""; }
  // The model's URL alone is not enough, as the model may still be loading.
  static bool isDragon(const Net_User& user) {
    return modelOf(user).find("ashwing") != std::string::npos && user.IsModelReady();
  }
  // The limit is in milliseconds and runs after the cast, so the default keeps the form until
  // about 7000 ms after the notice.
  void turn(std::uint32_t uid, int limitTime = 3000) {
    stage.tell(CPacket_DRAGON_FORM_NOTIFY{uid, DragonFormCID::names().value("ashwing_2"), limitTime});
  }
  // The stranger has the player's class and model but another ID, so open() must have noted
  // ownModel before.
  Net_User& addStranger() {
    const auto user = kv_MakeEntity<Net_User>(STRANGER, player().CID(), player().ClassInfo()->m_cidKey, 5, 2,
                                              GenderType::Male, "Ida");
    user->ResetPosFromPoint(stage.at({100, 0}));
    kv_EntityFactory::Running()->Register(user, true);
    user->Load(ownModel);
    user->PreloadDragonForm();
    EXPECT_TRUE(stage.runUntil([&] { return user->IsModelReady(); }));
    return *user;
  }

  // Nothing of a form is left on the player or on the screen.
  void expectPlain(const std::string& when) {
    SCOPED_TRACE(when);
    EXPECT_FALSE(player().IsTransformed());
    EXPECT_EQ(modelOf(player()), ownModel);
    EXPECT_EQ(player().Stats().Get(kv_EStatsBasic::NORMAL_ATTACK_RANGE_MAX), ownRange);
    EXPECT_EQ(player().GetModelTimeCategory(), int(kv_EModelTimeCategory::E_NORMAL));
    EXPECT_TRUE(kv_EngineINST->AmbientColor() == kv_ColorMatrix::IDENTITY);
    EXPECT_EQ(kv_EffectMgr::INST->Length(), 0);
    EXPECT_FALSE(kv_EngineINST->FindFromClass<Step_BattleEffect>());
    EXPECT_TRUE(kv_Vars::ViewUI);
    EXPECT_FALSE(Step_MissionPlay::UserTransformedTable[player().ID()]);
  }

  ActorStage stage;
  std::string ownModel;
  double ownRange = 0;
};

TEST_F(DragonForm, ChangesLooksButtonsAndGaugeInTheirOrder) {
  open();
  player().Stats().Set(kv_EStatsUser::LIMIT_POINT, 300);  // the gauge's top step
  player().Stats().Set(kv_EStatsUser::MAX_LIMIT_POINT, 350);
  turn(player().ID());
  EXPECT_TRUE(player().IsTransformed());
  EXPECT_EQ(HudLog::take(), "accepted; make dragon; +party; -dragon; ");
  EXPECT_EQ(player().Stats().Get(kv_EStatsBasic::NORMAL_ATTACK_RANGE_MAX), 240);
  turn(player().ID());  // ignored
  stage.run(MODEL_CHANGE_MS - 100);
  EXPECT_EQ(modelOf(player()), ownModel);
  stage.run(200);
  EXPECT_TRUE(isDragon(player()));
  // Had the second notice counted, the log would hold another acceptance here.
  EXPECT_EQ(HudLog::take(), "-party; +dragon; ");
  stage.run(CAST_MS - MODEL_CHANGE_MS);
  EXPECT_EQ(HudLog::take(), "3 s; runs; ");

  // 4100 ms have passed since the notice: at 6800 the form still holds, at 7200 the 3000 ms after
  // the cast are over.
  stage.run(2700);
  EXPECT_TRUE(isDragon(player()));
  stage.run(400);
  EXPECT_EQ(HudLog::take(), "+party; -dragon; ");
  stage.run(2000);
  expectPlain("after its time");
  const kv_MissionModel& mission = kv_UserDB::MissionModel();
  EXPECT_EQ(std::pair(mission.GetDragonTransformCount(false), mission.GetDragonTransformCount(true)), std::pair(1, 1));
}

TEST_F(DragonForm, WhomeverTheDragonFightsThePlayerFightsOn) {
  open();
  Net_Monster &before = stage.addMonster("wolf", {150, 0}), &later = stage.addMonster("wolf", {250, 0});
  player().SetLockOnTarget(before.ID());
  turn(player().ID());
  stage.run(CAST_MS + 100);
  // The target chosen as a dragon has to outlast the form, in place of the wolf locked before it.
  player().SetLockOnTarget(later.ID());
  stage.run(4000);
  EXPECT_FALSE(player().IsTransformed());
  EXPECT_EQ(player().GetLockOnTarget(), later.ID());
}

TEST_F(DragonForm, LeavesNothingWhenItEndsEarly) {
  open();
  // The moments lie before the model changes, just around the change, shortly before the cast ends
  // and after it. With a limit of 60000 ms it is EndTransform() that ends the form, not its time.
  for (const int ms : {100, MODEL_CHANGE_MS - 100, MODEL_CHANGE_MS + 40, CAST_MS - 100, CAST_MS + 100}) {
    turn(player().ID(), 60000);
    stage.run(ms);
    player().EndTransform();
    stage.run(CAST_MS + 1500);
    expectPlain(fmt::format("after {} ms", ms));
  }
  turn(player().ID());
  stage.run(1000);
  player().OnMissionEnd();
  // A notice after the mission's end must be passed over. Only 6500 ms have gone by at the check,
  // so the first form, which would last until 7000, must have been ended by the mission and not by
  // its time.
  turn(player().ID());
  stage.run(CAST_MS + 1500);
  expectPlain("after the mission");
}

TEST_F(DragonForm, GoesOnBehindAPortal) {
  open();
  turn(player().ID());
  stage.run(CAST_MS + 1000);
  kv_EngineINST->ResetAmbientColor();  // as the new sector does, and the layer of skills
  kv_AwakeScreen<SkillLayerReceiver>(UIFileCID::Skill)->RemoveSkillBtnExtraGroupAll();
  HudLog::take();
  // The flag tells OnLoadingScreenComplete() that the player came through a portal, so the form
  // goes on without a new cast. It is shared and must be cleared again.
  Step_MissionPlay::IsLoadedByPortal = true;
  player().OnLoadingScreenComplete();
  Step_MissionPlay::IsLoadedByPortal = false;
  stage.run(200);
  EXPECT_EQ(HudLog::take(), "make dragon; -party; +dragon; ");
  EXPECT_FALSE(kv_EngineINST->AmbientColor() == kv_ColorMatrix::IDENTITY);
  EXPECT_TRUE(isDragon(player()));
  // One of the three seconds was used before the portal, so about two are left, and the rest of
  // the wait lets the player change back.
  stage.run(3500);
  expectPlain("behind the portal");
}

TEST_F(DragonForm, EndsOnlyAfterTheCastForWhoeverDiesInIt) {
  open();
  turn(player().ID(), 60000);
  stage.run(1000);
  stage.tell(CPacket_DIE_NOTIFY{.m_UserUID = player().ID()});
  // At 3500 ms the cast is still running, so death has not ended the form yet; at 6500 it has,
  // long before the limit.
  stage.run(CAST_MS - 1500);
  EXPECT_TRUE(player().IsTransformed());
  stage.run(3000);
  expectPlain("dead");
  EXPECT_TRUE(player().FSM()->IsIn(kv_FsmType::DIE));
}

TEST_F(DragonForm, LeavesNothingBehindWithItsScene) {
  for (const int ms : {100, MODEL_CHANGE_MS + 100, CAST_MS + 100}) {
    open();
    turn(player().ID(), 60000);
    stage.run(ms);
    const std::uint32_t id = player().ID();
    stage.client().LeaveRunning();
    for (int i = 0; i < 10; ++i) stage.step();
    EXPECT_FALSE(stage.client().FindFromClass<Step_BattleEffect>());
    EXPECT_TRUE(kv_Vars::ViewUI);
    EXPECT_EQ(kv_EffectMgr::INST->Length(), 0);
    EXPECT_FALSE(kv_TransformerEntityManager::IsActivated(id));
  }
}

TEST_F(DragonForm, OfAnotherUserGoesOnInItsNextActor) {
  open();
  turn(STRANGER);  // unknown yet
  const kv_Ref<Net_User> first = &addStranger();
  turn(STRANGER, 9900);
  stage.run(CAST_MS + 2000);
  EXPECT_TRUE(isDragon(*first));
  // Another user's form must leave the player's own buttons, gauge and screen tint alone.
  EXPECT_EQ(HudLog::take(), "");
  EXPECT_TRUE(kv_EngineINST->AmbientColor() == kv_ColorMatrix::IDENTITY);

  kv_EntityFactory::Running()->Remove(STRANGER);
  first->dispose();
  // Of 9900 ms after the cast, 2000 are used when the actor goes, so 7900 are left and the manager
  // gives 7 whole seconds.
  EXPECT_EQ(kv_TransformerEntityManager::GetDuration(STRANGER), 7);
  Net_User& next = addStranger();
  Step_MissionPlay::IsLoadedByPortal = true;
  next.OnLoadingScreenComplete();
  Step_MissionPlay::IsLoadedByPortal = false;
  stage.run(200);
  EXPECT_TRUE(next.IsTransformed() && isDragon(next));
  // The stored rest is used up once the next actor has taken it over.
  EXPECT_FALSE(kv_TransformerEntityManager::IsActivated(STRANGER));
  stage.run(7000);
  EXPECT_FALSE(next.IsTransformed() || isDragon(next));
}

TEST_F(DragonForm, SurvivesHostileNotices) {
  open();
  const Net_Monster& wolf = stage.addMonster("wolf", {100, 0});
  // No user, an unknown ID, a monster and the player, each with four odd values as both form and
  // time; EndTransform() is called even where nothing has begun.
  for (const std::uint32_t uid : {0u, 4711u, wolf.ID(), player().ID()})
    for (const int n : {0, -1, INT_MIN, INT_MAX}) {
      stage.tell(CPacket_DRAGON_FORM_NOTIFY{uid, DragonFormCID(n), n});
      stage.run(CAST_MS + 200);
      player().EndTransform();
    }
  stage.run(2000);
  expectPlain("after all");
}

// The whole way beside the virtual server, which casts for a second longer.
TEST_F(DragonForm, StrikesAndIsItselfAgainInTheMissionOfTheFirstFlames) {
  stage.begin("first_flames");
  ownModel = modelOf(player());
  auto* const real = dynamic_cast<vs_User*>(vs_VirtualServer::INST().EntityFactory()->Get(player().ID()));
  ASSERT_TRUE(real);
  // Here the server decides on the request, so the gauge is filled on its own user and not on the
  // client's.
  real->RestoreLP(0, 300, 0, 0, 0, 0, 0);
  stage.run(100);
  stage.picture("before");
  kv_NetworkUtil::CurrentSocket().Send(CPacket_DRAGON_FORM_REQ{});
  ASSERT_TRUE(stage.runUntil([&] { return player().IsTransformed(); }));
  for (const int ms : {300, 700, 1400, 1960, 2040, 2200, 2600, 3200, 4200, 5200}) {
    static int passed = 0;
    // The list holds times since the change, and exchange() turns them into steps: 300, then 400,
    // then 700.
    stage.run(ms - std::exchange(passed, ms));
    stage.picture(fmt::format("at_{}", ms));
  }
  EXPECT_TRUE(isDragon(player()));

  stage.fightByItself();
  const auto strikes = [&] { return player().GetCurStateType() == kv_FsmType::ATTACK; };
  EXPECT_TRUE(stage.runUntil(strikes, 15000));
  stage.run(400);
  stage.picture("strikes");
  EXPECT_TRUE(stage.runUntil([&] { return !player().IsTransformed(); }, 25000));
  stage.run(40);
  stage.picture("back");
  stage.run(300);
  stage.picture("later");
  stage.run(1500);
  EXPECT_EQ(modelOf(player()), ownModel);
  EXPECT_FALSE(real->isDragon());
}

TEST(DragonQualification, AsksForAClearedMission) {
  ActorStage stage;
  const auto isPossible = [](std::string_view mission) {
    return kv_Transformer_DragonBorn::IsDragonPossible(MissionCID::names().value(mission));
  };
  EXPECT_TRUE(isPossible("first_flames"));
  // The user may have cleared mission 14 or not; forest_01 has to follow that, and be open once
  // the success is recorded.
  const bool before = kv_UserDB::MissionModel().IsCompleteMission(14);
  EXPECT_EQ(isPossible("forest_01"), before);
  kv_UserDB::MissionModel().RecvMissionSuccess(14);
  EXPECT_TRUE(isPossible("forest_01"));
  // An ID of -1 asks for no cleared mission.
  EXPECT_TRUE(kv_Transformer_DragonBorn::IsDragonPossible(-1));
}

}  // namespace
