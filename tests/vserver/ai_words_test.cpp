// The words of the AI tables: checkers, searches and procedures.

#include "ai_script.h"
#include "protocol/messages/entity_messages.h"
#include "protocol/messages/mission_messages.h"
#include "vserver/ai/checker_helper.h"
#include "vserver/mission/mission_stage.h"
#include "vserver/mission/sector.h"

namespace {

using namespace vs_AIReturnCode;

// Each test starts with the player and one wolf without a script, and with the packets of their
// arrival forgotten.
struct AiWords : AiScript {
  AiWords() {
    stage.beginArena();
    wolf = &stage.addMonster("wolf", 1000, 500);  // it sees the player
    stage.step();
    stage.forget();
  }
  // Looked up on each call, because stage.begin() replaces the mission.
  static vs_MissionStage& mission() { return *BattleStage::server().MissionStage(); }
  static kv_EventFuncExInfoType missionAction(int type) {
    return {.m_eEventTypeInfo = EventFuncType::Mission, .m_MissionProc = {type}};
  }
  static void setHp(vs_ActorEntity& actor, double share) {
    actor.Stats().Set(kv_EStatsBasic::HP, actor.Stats().GetFloat(kv_EStatsBasic::MAXHP) * share);
  }

  // Holds on to the wolf after the server has disposed of it, so that a test can still ask it
  // whether it is gone.
  kv_Ref<vs_Monster> wolf;
};

TEST_F(AiWords, CountersWrapAndNeverDivideByZero) {
  using Sum = CountSumType;
  // Increase and Decrease step by one whatever the value: 4 with 9 gives 5. Results wrap at 32
  // bits: 0x10001 * 0x10000 is 0x100010000, of which 0x10000 stays. Divide cuts towards zero, so
  // -7 / 2 is -3, and INT_MIN / -1, which does not fit into an int, stays INT_MIN. What is refused
  // leaves the counter as it was.
  const struct {
    int old, sum, value, next, result = DONE;
  } cases[] = {
      {4, Sum::Increase, 9, 5},         {INT_MAX, Sum::Increase, 0, INT_MIN},
      {4, Sum::Decrease, 9, 3},         {INT_MIN, Sum::Decrease, 0, INT_MAX},
      {-6, Sum::Multiply, 7, -42},      {0x10001, Sum::Multiply, 0x10000, 0x10000},
      {-7, Sum::Divide, 2, -3},         {INT_MIN, Sum::Divide, -1, INT_MIN},
      {7, Sum::Divide, 0, 7, NOT_DONE}, {7, Sum::Set, -2, -2},
      {7, Sum::None, 1, 7, NOT_DONE},   {7, 6, 1, 7, NOT_DONE},
  };
  for (const auto& one : cases) {
    // The distance from the array's start is the index of the case, which a failure then names.
    SCOPED_TRACE(&one - cases);
    wolf->SetActorCounter(one.old);
    EXPECT_EQ(perform(*wolf, count(CountProcessType::Actor, one.sum, one.value)), one.result);
    EXPECT_EQ(wolf->GetActorCounter(), one.next);
  }

  // Zone, sector and actor each have a counter of their own. The wolf's 7 is left from the last
  // case above and must not be touched by the other two.
  perform(*wolf, count(CountProcessType::Zone, Sum::Set, 20));
  perform(*wolf, count(CountProcessType::Sector, Sum::Set, 30));
  EXPECT_EQ(perform(*wolf, count(4, Sum::Set, 40)), NOT_DONE);
  EXPECT_EQ(std::tuple(mission().GetZoneCount(), mission().CurrentSector()->GetSectorCount(), wolf->GetActorCounter()),
            std::tuple(20, 30, 7));
}

TEST_F(AiWords, CheckersLookAtWhomTheyName) {
  using Check = CheckerType;
  using At = CheckerTargetType;
  using Is = ComparisonType;
  // The mate is 600 from the wolf but 1100 from the player, so it sees a friend and no enemy.
  auto& mate = stage.addMonster("wolf", 1600, 500);  // at the very end of its sight
  // 400 and 500 away from the mate along the axes, about 640 in all, and so just out of its sight.
  auto& loner = stage.addMonster("wolf", 2000, 1000);
  setHp(*wolf, 0.5), setHp(mate, 0.25);
  wolf->SetLockOnTarget(BattleStage::PLAYER);
  wolf->SetActorCounter(3);
  mission().SetZoneCount(20);
  mission().CurrentSector()->SetSectorCount(30);

  // An empty checker passes, but an unknown check, comparison or target fails, the target even
  // where nothing is checked. HP_Rate is in percent. With At::Visible one fitting actor is enough:
  // the mate's 25 satisfies the wolf's checker, while the player's full HP does not. The mate has
  // no target, so even "at least 0" fails for it.
  const struct {
    const vs_ActorEntity& owner;
    kv_EventCheckerExType checker;
    bool passes;
  } cases[] = {
      {*wolf, {}, true},
      {*wolf, {Check::HP_Rate, At::None, 0, Is::AtMost, 100}, false},
      {*wolf, {Check::HP_Rate, At::Self, 0, Is::Equal, 50}, true},
      {*wolf, {Check::HP_Rate, At::Self, 0, Is::Less, 50}, false},
      {*wolf, {Check::HP_Rate, At::Target, 0, Is::Greater, 99}, true},
      {mate, {Check::HP_Rate, At::Target, 0, Is::AtLeast, 0}, false},
      {*wolf, {Check::HP_Rate, At::Visible, EntityType::MONSTER, Is::AtMost, 25}, true},
      {*wolf, {Check::HP_Rate, At::Visible, EntityType::USER, Is::AtMost, 25}, false},
      {*wolf, {Check::ZoneCounter, At::Self, 0, Is::Equal, 20}, true},
      {*wolf, {Check::SectorCounter, At::Self, 0, Is::NotEqual, 30}, false},
      {*wolf, {Check::ActorCounter, At::Self, 0, Is::AtLeast, 3}, true},
      {*wolf, {Check::ActorCounter, At::Target, 0, Is::AtLeast, 3}, false},
      {*wolf, {Check::EnemyDetected, At::Visible, EntityType::ACTOR}, true},
      {*wolf, {Check::EnemyDetected, At::Visible, EntityType::FELLOW}, false},
      {mate, {Check::EnemyDetected, At::Visible, EntityType::ACTOR}, false},
      {mate, {Check::FriendDetected, At::Visible, EntityType::ACTOR}, true},
      {loner, {Check::FriendDetected, At::Visible, EntityType::ACTOR}, false},
      {*wolf, {Check::ActorCounter, At::Self, 0, -1, 3}, false},
      {*wolf, {-1, At::Self}, false},
      {*wolf, {Check::None, -1}, false},
  };
  for (const auto& one : cases)
    EXPECT_EQ(qdvs_CheckerHelper::passes(one.owner, one.checker), one.passes) << &one - cases;
}

TEST_F(AiWords, TheSearchChoosesAmongTheLivingInSight) {
  using Search = TargetSearchType;
  const auto enemy = [&](int x, int level) -> auto& {
    return stage.addMonster("wolf", x, 500, level, AllianceType::Blue);
  };
  // From the wolf these are 300, 200, 400 and 100 away, so the dead one would be the nearest.
  auto &weak = enemy(1300, 2), &near = enemy(1200, 2), &strong = enemy(1400, 90), &dead = enemy(1100, 2);
  // 601 away and of the highest level: it would win the search for the strongest if it were seen.
  enemy(1601, 99);
  auto& mate = stage.addMonster("wolf", 1050, 500);
  setHp(weak, 0.1);
  // Fills the buffer while the nearest enemy still lives. The search must then skip a corpse that
  // is already in the buffer.
  wolf->BrainAI()->Get_VisibleBuffer();
  dead.OnDie(0, 0, true, true);

  const struct {
    int type, relation, search;
    std::uint32_t target;
  } cases[] = {
      {EntityType::ACTOR, AllyRelationType::Hostile, Search::Nearest, near.ID()},
      {EntityType::ACTOR, AllyRelationType::Hostile, Search::LowestHP, weak.ID()},
      {EntityType::ACTOR, AllyRelationType::Hostile, Search::Strongest, strong.ID()},
      {EntityType::MONSTER, AllyRelationType::Hostile, Search::None, weak.ID()},
      {EntityType::USER, AllyRelationType::Hostile, Search::Nearest, BattleStage::PLAYER},
      {EntityType::FELLOW, AllyRelationType::Hostile, Search::Nearest, 0},
      {EntityType::ACTOR, AllyRelationType::Friendly, Search::Nearest, 0},  // found, but no target
  };
  kv_CombatProcExType record{CombatProcessType::Target};
  for (const auto& one : cases) {
    record.m_eSubValue_EntityType = one.type, record.m_eSubValue_Relation = one.relation;
    record.m_eSubValue_TargetSearch = one.search;
    // Clears the result of the case before, so that an expected 0 cannot be a leftover and an
    // expected target cannot be an old one.
    wolf->SetLockOnTarget(0);
    // The answer is DONE even where nobody suitable was found.
    EXPECT_EQ(perform(*wolf, combat(record)), DONE);
    EXPECT_EQ(wolf->GetLockOnTarget(), one.target) << &one - cases;
  }
  EXPECT_TRUE(wolf->IsInCombat());
  // The record still holds the last case. The search itself does find the mate, 50 away, so it was
  // the procedure that did not make a friend the target.
  EXPECT_EQ(qdvs_CoreAIHelper::Find_ByCombatProcEx(*wolf, wolf->BrainAI()->Get_VisibleBuffer(), record), &mate);
}

TEST_F(AiWords, WhatCannotBeDoneLetsTheNextTriggerRun) {
  // Values outside the known ones, an attack without a target, and a bubble or situation whose
  // number is 0. All have to be refused without a trace.
  const kv_EventFuncExInfoType cases[] = {
      combat({4}),
      combat({6}),
      combat({-1}),
      combat({CombatProcessType::Skill, 4}),
      combat({CombatProcessType::Skill, -1}),
      combat({CombatProcessType::Attack}),  // whom?
      combat({CombatProcessType::Move, 77}),
      missionAction(5),
      say(0),
      {.m_eEventTypeInfo = EventFuncType::Actor, .m_ActorProc = {ActorProcessType::Situation}},
  };
  for (const auto& does : cases) EXPECT_EQ(perform(*wolf, does), NOT_DONE) << &does - cases;
  // say() answers NOT_DONE even when it speaks, so for say(0) it is the empty list of packets that
  // shows that nothing was said.
  stage.step();
  EXPECT_EQ(stage.ids(), "");
}

TEST_F(AiWords, SituationsAndBubblesAreLinesOfTheCommander) {
  // A delayed procedure answers NOT_DONE_STOP and speaks only when its time has come.
  EXPECT_EQ(perform(*wolf, say(123), 250), NOT_DONE_STOP);
  // A negative delay counts as none, so this one speaks at once. It is the only bubble heard after
  // 249 ms; the one from the line above follows with the next millisecond.
  EXPECT_EQ(perform(*wolf, say(123), -5), NOT_DONE);
  stage.step(249);
  EXPECT_EQ(said(), "123");
  stage.step(1);
  EXPECT_EQ(perform(*wolf, {.m_eEventTypeInfo = EventFuncType::Actor, .m_ActorProc = {ActorProcessType::Situation, 7}}),
            DONE);

  std::string lines;
  for (const auto& line : stage.heard<CPacket_CHAT_MESSAGE_RES>()) {
    EXPECT_EQ(line.m_UserUID, wolf->ID());
    lines += std::string(line.m_wstrNickName) + ' ' + std::string(line.m_wstrMessage) + '\n';
  }
  EXPECT_EQ(lines, "$COMMANDER$ SpeechBubbleFromTID,3,123\n$COMMANDER$ Situation,7\n");
}

TEST_F(AiWords, OneThatVanishesCannotDieMeanwhileAndIsDisposed) {
  const std::uint32_t uid = wolf->ID();
  EXPECT_EQ(perform(*wolf, combat({CombatProcessType::Vanish, 500})), NOT_DONE);
  // The second order must neither put off the first nor lead to a second deletion.
  perform(*wolf, combat({CombatProcessType::Vanish, 600}));
  EXPECT_TRUE(wolf->IsUndying());
  // One millisecond before the first order is due.
  stage.step(499);
  EXPECT_TRUE(wolf->IsAlive());
  stage.run(1000);
  EXPECT_TRUE(wolf->IsGone());
  EXPECT_FALSE(stage.server().EntityFactory()->IsExist(uid));
  EXPECT_EQ(stage.heard<CPacket_DELETE_OBJECT_NOTIFY>().size(), 1u);

  stage.begin("forest_01", BattleStage::party(1, {"bram"}));
  // The reference is taken before the portal, so the fellow is still valid while its vanishing is
  // pending.
  const kv_Ref<vs_Fellow> fellow = stage.player().fellows()[0];
  stage.forget();
  // The 50 ms are still running when the portal is asked for, so the deletion falls into the
  // change of maps and must be announced once all the same.
  perform(*fellow, combat({CombatProcessType::Vanish, 50}));
  stage.send(CPacket_MISSION_PORTAL_EX_REQ{1, 0});
  stage.run(500);
  EXPECT_EQ(stage.heard<CPacket_DELETE_OBJECT_NOTIFY>().size(), 1u) << "also between two maps";
}

TEST_F(AiWords, OneThatChangesSidesLetsGoOfItsTarget) {
  wolf->SetLockOnTarget(BattleStage::PLAYER);
  EXPECT_EQ(perform(*wolf, combat({CombatProcessType::ChangeAlliance, 0, AllianceType::Blue})), DONE_GO_ON);
  // The change itself is done at once, and these 200 ms give the brain the time to drop a target
  // that it took on its old side.
  stage.run(200);
  EXPECT_EQ(wolf->Alliance(), AllianceType::Blue);
  EXPECT_EQ(wolf->GetLockOnTarget(), 0u);
}

TEST_F(AiWords, ACorpseEndsTheMission) {
  // The boss dies as soon as it is idle, and its second trigger has to run although its owner is
  // dead by then.
  auto& boss = scriptedWolf({{combat({CombatProcessType::Die}), EventCategoryType::Idle},
                             {.does = missionAction(MissionProcessType::MissionSuccess),
                              .when = EventCategoryType::Dead,
                              .restMs = -1,
                              .delayMs = 1000}});
  ASSERT_TRUE(stage.runUntil([&] { return !boss.IsAlive(); }, 500));
  // The mission is still open 3900 ms after the death, although the trigger's own delay is only
  // 1000. Success has to come within the next 500.
  stage.run(3900);
  EXPECT_EQ(stage.heard<CPacket_DIE_NOTIFY>().size(), 1u);
  EXPECT_FALSE(mission().isOver());
  EXPECT_EQ(stage.playOut(500), MissionStateType::Success);
}

TEST_F(AiWords, ASectorIsClearedAndAMissionFailed) {
  EXPECT_EQ(perform(*wolf, missionAction(MissionProcessType::MissionFail)), DONE);
  EXPECT_EQ(stage.playOut(5100), MissionStateType::Fail);

  // The condition is changed before begin(), since the mission is set up from its row there.
  stage.edit(kv_DataFactory::MissionEx().Get(idOf<MissionCID>("forest_01"))).m_Control = {
      MissionClearType::TargetSectorClear};
  stage.begin("forest_01");
  // If the sector were clear from the start, the check at the end would prove nothing.
  ASSERT_FALSE(mission().CurrentSector()->IsSubMissionClear());
  EXPECT_EQ(perform(stage.player(), missionAction(MissionProcessType::SectorClear)), DONE);
  stage.run(120);
  EXPECT_TRUE(mission().CurrentSector()->IsSubMissionClear());
}

TEST_F(AiWords, ALayerIsSpawnedAgain) {
  stage.begin("forest_01");
  const auto monsters = [] { return qdvs_EntityHelper::Find_ByEntityType(EntityType::MONSTER).size(); };
  const std::size_t before = monsters();
  kv_EventFuncExInfoType spawn = missionAction(MissionProcessType::SpawnLayer);
  spawn.m_MissionProc.m_eSubValue_SpawnLayer = 1;
  EXPECT_EQ(perform(stage.player(), spawn), DONE);
  // The monsters of the first time are still there, so spawning the layer again adds to them.
  EXPECT_GT(monsters(), before);

  // The order is due in 1000 ms, but the player leaves for another sector before that.
  perform(stage.player(), spawn, 1000);
  stage.send(CPacket_MISSION_PORTAL_EX_REQ{1, 0});
  stage.run(500);
  // Counted 500 ms after the order. The next 1000 ms pass the moment it was due, and the number
  // must not change.
  const std::size_t there = monsters();
  stage.run(1000);
  EXPECT_EQ(monsters(), there) << "that layer was meant for the sector before";

  // Used only to compare addresses: the sector behind the portal must be another one than that
  // which the count was meant for.
  const vs_Sector* const left = mission().CurrentSector();
  perform(stage.player(), count(CountProcessType::Sector, CountSumType::Set, 30), 1000);
  stage.send(CPacket_MISSION_PORTAL_EX_REQ{0, 0});
  stage.run(1500);
  EXPECT_NE(mission().CurrentSector(), left);
  EXPECT_EQ(mission().CurrentSector()->GetSectorCount(), 0) << "and so was that count";
}

}  // namespace
