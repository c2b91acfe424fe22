/*
 * Checks how an actor's brain keeps reflexes and runs the event triggers of its AI groups.
 * Reflexes are handed in through OnReflex and tried there or in a later Think; triggers are tried
 * in Think, each with its own timing. Both leave characters behind, in log or through said, so one
 * string shows what acted and in which order. Most trigger tests stop the server while time passes
 * and call Think themselves, which makes the counts exact.
 */
#include "ai_script.h"
#include "vserver/mission/mission_stage.h"

namespace {

using namespace vs_AIReturnCode;
using Word = kv_ReturnCodeType;
using When = EventCategoryType;

// Writes its name into a log when it is tried, and "~name" when it has expired.
struct Logged final : vs_Reflex<Logged> {
  Logged(std::string& log, char name, int type, int answer, int waitMs, int condition)
      : vs_Reflex(type, waitMs, condition), log(log), name(name), answer(answer) {}
  int act(vs_ActorEntity&, vs_CoreAI&) override { return log += name, answer; }
  void DoExpired(vs_ActorEntity&, vs_CoreAI&) override { log += {'~', name}; }

  // Refers to the test's string, which must outlive the reflex.
  std::string& log;
  const char name;
  // Not const, so that a test can change what a reflex answers while the brain is keeping it.
  int answer;
};

struct Memory : AiScript {
  Memory() { stage.beginArena(); }
  static vs_CoreAI& brain() { return *BattleStage::player().BrainAI(); }
  kv_Ref<Logged> reflex(char name, int answer = WAITING, int waitMs = INT_MAX, int condition = vs_IReflex::KEPT) {
    return kv_Make<Logged>(log, name, std::tolower(name), answer, waitMs, condition);  // 'a' and 'A' are of one type
  }
  std::string take() { return std::exchange(log, {}); }

  std::string log;
};

TEST_F(Memory, KeepsOnlyWhatMustWaitAndAllowsTheNextStep) {
  constexpr int BLOCKS = MakeReturn(false, true, false);
  const struct {
    int answer, waitMs, condition, result;
    bool isTried, isKept;
  } cases[] = {
      {WAITING, 1000, vs_IReflex::KEPT, WAITING, true, true},
      {WAITING, 0, vs_IReflex::KEPT, NOT_DONE, true, false},
      {DONE_GO_ON, 1000, vs_IReflex::KEPT, DONE_GO_ON, true, false},
      {NOT_DONE, 1000, vs_IReflex::KEPT, NOT_DONE, true, false},
      {BLOCKS, 1000, vs_IReflex::KEPT, BLOCKS, true, false},
      {WAITING, 1000, vs_IReflex::ONCE, WAITING, true, false},
      {DONE, 1000, 3, NOT_DONE, false, false},
  };
  for (const auto& one : cases) {
    SCOPED_TRACE(&one - cases);
    EXPECT_EQ(brain().OnReflex(reflex('a', one.answer, one.waitMs, one.condition)), one.result);
    EXPECT_EQ(take(), one.isTried ? "a" : "");
    EXPECT_EQ(brain().IsInReflex<Logged>(), one.isKept);
    // Empties the memory, or a reflex kept from one row would count in the next.
    brain().OnClearReflex();
  }
}

TEST_F(Memory, TheOldestHoldsUpTheOthersAndMayEndTheThink) {
  const auto first = reflex('a');
  // With false the reflex is stored but not tried until the next Think.
  brain().OnReflex(first, false);
  brain().OnReflex(reflex('b', DONE, 0), false);
  EXPECT_EQ(brain().Think(), Word::S_OK_CONTINUE);
  // Two reflexes are kept, so a think makes two tries, and both meet the oldest, which is still
  // waiting. 'b' is not reached.
  EXPECT_EQ(take(), "aa");

  first->answer = MakeReturn(false, true, false);
  EXPECT_EQ(brain().Think(), Word::S_OK_BREAK);
  first->answer = DONE;
  brain().Think();
  // One "a" comes from the think that was broken off; "ab" follows once the first is done and
  // makes room for the second.
  EXPECT_EQ(take(), "aab");
  EXPECT_FALSE(brain().IsInReflex<Logged>());
}

TEST_F(Memory, ReflexesExpireByANewerOneByANinthAndByTime) {
  brain().OnReflex(reflex('a'), false);
  // Of the same type as 'a', so it drives that one out before it has been tried.
  brain().OnReflex(reflex('A', DONE), false);
  brain().Think();
  EXPECT_EQ(take(), "~aA");

  // Eight fit; the ninth pushes out the oldest, and it alone is told that it has expired.
  for (const char name : std::string("abcdefghi")) brain().OnReflex(reflex(name), false);
  EXPECT_EQ(take(), "~a");
  brain().OnClearReflex();
  // Clearing drops the other eight without calling DoExpired.
  EXPECT_EQ(take(), "");

  brain().OnReflex(reflex('t', WAITING, 250));
  stage.run(1000);
  // One try at once, then one for each think within 250 ms. Thinks are 100 ms apart, so two or
  // three fit in.
  EXPECT_TRUE(log == "ttt~t" || log == "tttt~t") << log;  // by the beat of its thinks
}

struct Triggers : Memory {
  // Nobody thinks meanwhile.
  void wait(int ms) {
    // With the server stopped, the actors do not think by themselves and the test's own calls are
    // the ones that count.
    stage.server().Stop();
    stage.step(ms);
  }
};

TEST_F(Triggers, TheSituationChoosesTheList) {
  auto& wolf = scriptedWolf(
      {{say(1), When::Moving}, {say(2), When::Idle}, {say(3), When::Combat}, {say(4), When::Dead}, {say(5)}});
  const auto thought = [&] {
    // Longer than the rest after acting, so the triggers are ready again for each thought.
    wait(1000);
    wolf.Think();
    return said();
  };
  // The trigger without a situation speaks first, although it is the last in the list.
  EXPECT_EQ(thought(), "52");
  wolf.OnMove({1900, 500});
  EXPECT_EQ(thought(), "51");
  wolf.SetLockOnTarget(BattleStage::PLAYER);
  EXPECT_EQ(thought(), "53");
  wolf.OnDie(0, 0, true, true);
  EXPECT_EQ(thought(), "54");
}

TEST_F(Triggers, OnlyThoseOfAlwaysRunDuringASkill) {
  auto& wolf = scriptedWolf({{say(2), When::Idle}, {say(3), When::Combat}, {say(5)}});
  // Puts the wolf where it can use the skill without a chase, which the call below forbids.
  wolf.ResetPos(700, 500);
  wait(1000);
  ASSERT_EQ(wolf.OnActiveSkill(BattleStage::PLAYER, idOf<SkillCID>("ram"), {.isByAI = true, .mayChase = false}), 0);
  wait(0);
  ASSERT_TRUE(wolf.isCasting());
  EXPECT_EQ(wolf.Think(), Word::E_FAILED_BREAK);
  EXPECT_EQ(said(), "5");
}

TEST_F(Triggers, CycleRestAndRateSayHowOftenOneActs) {
  auto& wolf = scriptedWolf({{.does = say(1), .cycleMs = 100},
                             {.does = say(2), .cycleMs = 2000},
                             {.does = say(3), .restMs = -1},
                             {.does = say(4), .rate = -1},
                             {.does = say(5), .cycleMs = 1000, .rate = 50}});
  wait(2000);
  for (int ms = 0; ms < 60'000; ms += 100, wait(100)) wolf.Think();
  const std::string numbers = said();
  const auto times = [&](char number) { return std::ranges::count(numbers, number); };
  EXPECT_EQ(times('1'), 50);  // it is looked at every 300 ms and rests for 1000: every 1200
  // A cycle of 2000 ms fits 30 times into the 60 seconds.
  EXPECT_EQ(times('2'), 30);
  // A rest of -1 lets it act once and not again, and a rate of -1 not at all.
  EXPECT_EQ(times('3'), 1);
  EXPECT_EQ(times('4'), 0);
  // It gets about 60 chances at 50 percent. The margin of 12 is some three standard deviations, so
  // chance alone will seldom fail this.
  EXPECT_NEAR(times('5'), 30, 12);

  EXPECT_EQ(perform(wolf, combat({CombatProcessType::ResetCycle})), DONE_GO_ON);
  // The reset starts all cycles anew. The 100 ms of the first trigger count as 300, so nothing is
  // due at 299. The third may act once more, while 2 and 5 have longer cycles to wait for.
  wait(299);
  wolf.Think();
  EXPECT_EQ(said(), "");
  wait(1);
  wolf.Think();
  EXPECT_EQ(said(), "13");
}

TEST_F(Triggers, AParentThatActsKeepsTheSelfGroupFromThinking) {
  auto& wolf = stage.addMonster("wolf", 1500, 500);
  const auto brain = kv_Make<vs_CoreAI>(&wolf, group("beast", {{countOwn()}, {say(1)}}), group("boss", {{say(2)}}));
  wait(1000);
  // countOwn acts and ends the think before either say is reached. In the second think it is
  // resting, so the parent's 1 and then the self group's 2 get their turn.
  EXPECT_EQ(brain->Think(), Word::S_OK_BREAK);
  EXPECT_EQ(said(), "");
  EXPECT_EQ(brain->Think(), Word::S_OK_CONTINUE);
  EXPECT_EQ(said(), "12");
  // The test made this brain itself and the wolf has another one, so it must dispose of it here.
  brain->dispose();
}

TEST_F(Triggers, ADelayedActionOutlivesItsGroupButNotItsActor) {
  // Its 2 speaks once because of the rest of -1, and its 3 would come after 5 seconds if the wolf
  // were still there.
  const int next = group("beast", {{.does = say(2), .restMs = -1}, {.does = say(3), .delayMs = 5000}});
  auto& wolf =
      scriptedWolf({{.does = say(1), .delayMs = 1000},
                    {combat({.m_eCombatProcessTypeInfo = CombatProcessType::ChangeAI, .m_cidSubValue_AICID = next})}});
  ASSERT_TRUE(stage.runUntil([&] { return wolf.BrainAI()->SelfAI() == next; }, 1000));
  stage.run(1200);
  // The new group speaks at once; the 1 that the old group had delayed still comes after the
  // change.
  EXPECT_EQ(said(), "21");
  stage.server().EntityFactory()->destroy(wolf.ID());
  stage.run(6000);
  EXPECT_EQ(said(), "");
}

TEST_F(Triggers, BrokenRowsArePassedOver) {
  // -1 and 5 are no known situations and 9 is no known event type, so those entries are skipped
  // without ending the think.
  const int self = group("boss", {{say(1), -1}, {say(2), 5}, {{.m_eEventTypeInfo = 9}}, {say(3)}, {say(4)}, {say(5)}});
  auto& entries = stage.edit(kv_DataFactory::AIEventGroup().Get(self)).m_vecEventTriggerInfo;
  // Index 4 is say(4). This has to come before the insert below, which moves all entries up by
  // one.
  stage.edit(kv_DataFactory::EventTriggerEx().Get(entries[4].m_cidEventCID)).m_EventProc.m_cidProcess = 999'999;
  entries.insert(entries.begin(), {999'999});

  const auto brain = kv_Make<vs_CoreAI>(&stage.addMonster("wolf", 1500, 500), 999'999, self);
  wait(1000);
  EXPECT_EQ(brain->Think(), Word::E_FAILED_BREAK);  // at the function without a row
  EXPECT_EQ(said(), "3");
  // The failed trigger rests like one that has acted, so the second think gets past it and reaches
  // 5.
  EXPECT_EQ(brain->Think(), Word::S_OK_CONTINUE);
  EXPECT_EQ(said(), "5");
  brain->dispose();
}

TEST_F(Triggers, ActorsThinkTenTimesASecondAtDifferentStepsAndOnlyInPlay) {
  std::string logs[5];
  for (std::string& own : logs) {
    auto& wolf = stage.addMonster("wolf", 1500, 500);
    // It always waits, so it stays in memory and adds one x for each think.
    wolf.BrainAI()->OnReflex(kv_Make<Logged>(own, 'x', 0, WAITING, INT_MAX, vs_IReflex::KEPT), false);
  }
  const auto thinks = [&] {
    std::size_t all = 0;
    for (const std::string& own : logs) all += own.size();
    return all;
  };
  for (int ms = 0; ms < 1000; ms += 10) {
    const std::size_t before = thinks();
    stage.step(10);
    // Five actors share the ten steps of 100 ms, and no two of them think in the same one.
    EXPECT_LE(thinks() - before, 1u);
  }
  for (const std::string& own : logs) EXPECT_EQ(own.size(), 10u);

  stage.server().MissionStage()->SetState(MissionStateType::Fail);
  stage.run(1000);
  // Still the 50 of the first second: once the mission has failed, nobody thinks.
  EXPECT_EQ(thinks(), 50u);
}

}  // namespace
