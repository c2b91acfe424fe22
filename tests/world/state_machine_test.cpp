/*
 * Checks the order in which a state machine leaves, enters and runs its states, by comparing a log
 * of the calls they receive. A request becomes pending and is carried out by whichever comes
 * first, a late call, which flush() forces, or the next update(). Both helpers return the log
 * written so far and empty it. The tests steer the states through their answers and the time they
 * leave over, and hang actions on log words to reach into the middle of a change.
 */
#include <fmt/format.h>
#include <gtest/gtest.h>

#include <functional>
#include <map>

#include "base/events/event_helper.h"
#include "platform/clock.h"
#include "world/states/core_fsm_mgr.h"
#include "world/states/core_state.h"
#include "world/states/fsm_message.h"

namespace {

// A state is a letter: 'i' is the default one, 'g' the global one. Each call is a word of the log, and a test may hang
// an action on a word, which is done once from inside that call.
std::string calls;
std::map<std::string, std::function<void()>> actions;

void call(const std::string& word) {
  calls += calls.empty() ? word : ' ' + word;
  // The word is logged before its action runs, so calls made by the action follow it. Extracting
  // takes the entry out first: it runs once, and the action may alter the map meanwhile.
  if (const auto action = actions.extract(word)) action.mapped()();
}

struct Note : kv_IBase {
  explicit Note(std::string text) : text(std::move(text)) {}
  std::string text;
};
std::string textOf(kv_IBase* data) { return data ? '(' + static_cast<Note*>(data)->text + ')' : ""; }

// Log words: "+a" entered, "a40" run for 40 ms, "-a" left, "a-2" a request for it given up with
// code -2, "a?7" message 7 heard. A note that came with the request follows in brackets.
struct State : fsm_Core_State {
  explicit State(char name) : fsm_Core_State(name, 0), name(name) {}

  bool Enter(fsm_IEntity&, kv_IBase* data) override {
    call(fmt::format("+{}{}", name, textOf(data)));
    return isWilling;
  }
  bool Execute(fsm_IEntity&, double elapsed, kv_rNumber* remainder) override {
    call(fmt::format("{}{:.0f}", name, elapsed * 1000));
    EXPECT_EQ(remainder == nullptr, name == 'g');
    // The global state gets no remainder to write to, so it must keep endsWithMs below zero.
    if (endsWithMs < 0) return STATE_CONTINUE;
    remainder->value = endsWithMs / 1000.0;
    return STATE_COMPLETE;
  }
  void Leave(fsm_IEntity&) override { call(fmt::format("-{}", name)); }
  int Interrupt(fsm_IEntity&, int) override { return answer; }
  int PendinggInterrupt(fsm_IEntity&, int, kv_IBase*) override { return answerWhilePending; }
  void PendingLeave(fsm_IEntity&, int code, kv_IBase* data) override {
    call(fmt::format("{}{}{}", name, code, textOf(data)));
  }
  bool OnMessage(fsm_IEntity&, const fsm_Message& message) override {
    call(fmt::format("{}?{}", name, message.id));
    // Accepts the message whose id is its own letter: 105 for 'i', 103 for 'g'.
    return message.id == name;
  }

  char name;
  int answer = fsm_Interrupt::AT_ONCE, answerWhilePending = fsm_Interrupt::AT_ONCE;
  bool isWilling = true;
  int endsWithMs = -1;  // that it leaves over
};

struct Machine : fsm_CoreFsmMgr {
  Machine(fsm_IEntity& owner, kv_Ref<State> global) : fsm_CoreFsmMgr(owner, kv_Make<State>('i'), global) {}
  // The default and the global state go in through the constructor; these three are registered by
  // letter, and a letter already taken is turned down.
  bool Init() override { return add('a') && add('b') && add('c'); }
  bool add(char name) { return _RegisterState(kv_Make<State>(name)); }
};

struct Entity : kv_IBase, fsm_IEntity {
  explicit Entity(kv_Ref<State> global = nullptr) : machine(kv_Make<Machine>(*this, global)) { machine->Init(); }
  void dispose() override { machine->dispose(), kv_IBase::dispose(); }
  int GetCurStateType() const override { return 0; }
  std::uint32_t GetCurAnimationType() const override { return 0; }
  void SetCurStateType(int, std::uint32_t, const kv_StateAniSetInfo*) override {}
  fsm_CoreFsmMgr* FSM() const override { return machine.get(); }
  bool HandleMessage(const fsm_Message& message) override { return machine->HandleMessage(message); }

  kv_Ref<Machine> machine;
};

struct StateMachine : testing::Test {
  // The log, the actions and the late calls outlive a single test, so each one starts by emptying
  // them.
  StateMachine() { calls.clear(), actions.clear(), qd_EventHelper::reset(); }

  Machine& machine() const { return *entity->machine; }
  State& state(char name) const { return *static_cast<State*>(machine().Get(name)); }
  void ask(char name, const char* note = nullptr) const {
    machine().TryChangeState(name, note ? kv_Make<Note>(note) : nullptr);
  }
  void askDuring(const std::string& word, char name) {
    actions[word] = [this, name] { ask(name); };
  }
  static std::string taken() { return std::exchange(calls, {}); }
  static std::string flush() { return qd_EventHelper::ForceFlush(), taken(); }
  std::string update() const { return machine().Update(0.1), taken(); }

  platform::TestClock clock;
  kv_Ref<Entity> entity = kv_Make<Entity>();
};

TEST_F(StateMachine, TheDefaultStateRunsWithoutHavingBeenEntered) {
  EXPECT_TRUE(machine().IsIn('i'));
  EXPECT_FALSE(machine().add('a'));
  machine().ChangeDefaultState();
  // No state has this letter, so neither way of asking may change anything.
  ask('x');
  machine().TryChangeForce('x');
  EXPECT_EQ(flush(), "");
  EXPECT_EQ(update(), "i100");
}

TEST_F(StateMachine, OfTwoRequestsTheLaterIsEnteredOnce) {
  ask('a', "first"), ask('b', "second");
  // The replaced request is told at once, with its own note, while the second waits.
  EXPECT_EQ(taken(), "a-2(first)");
  EXPECT_TRUE(machine().IsIn('i') && machine().IsInPending('b') && machine().IsInBoth('b'));
  EXPECT_EQ(flush(), "-i +b(second)");
  EXPECT_EQ(machine().Prev(), machine().Default());
  machine().ChangeDefaultState();
  // The update carries out the pending change before it runs the state, so the late call finds
  // nothing left to do.
  EXPECT_EQ(update(), "-b +i i100");
  EXPECT_EQ(flush(), "");
}

TEST_F(StateMachine, OnlyALateCallMakesUpForLostTime) {
  const auto after40Ms = [&](char name, bool catchUp) {
    machine().TryChangeState(name, nullptr, catchUp);
    // The 40 ms pass between the request and its fulfilment.
    clock.set(platform::nowMs() + 40);
  };
  after40Ms('a', true);
  EXPECT_EQ(flush(), "-i +a a40");
  EXPECT_EQ(machine().BeforeRunningTick(), 0);
  after40Ms('b', false);
  EXPECT_EQ(flush(), "-a +b");
  const auto entered = machine().EnteringTick();
  after40Ms('c', true);
  // An update runs the new state for its own 100 ms and adds nothing for the 40 already lost.
  EXPECT_EQ(update(), "-b +c c100");
  EXPECT_EQ(machine().EnteringTick(), entered + 40);
  EXPECT_EQ(machine().BeforeRunningTick(), entered + 40);
}

TEST_F(StateMachine, ARefusalLeavesWhatIsPending) {
  ask('a');
  state('i').answer = fsm_Interrupt::REFUSED;
  ask('b');
  // Having no opinion doesn't let a change through either.
  state('i').answer = fsm_Interrupt::NO_OPINION;
  ask('b');
  state('i').answer = fsm_Interrupt::AT_ONCE;
  // Now the running state agrees, but the pending one may also refuse to be replaced.
  state('a').answerWhilePending = fsm_Interrupt::REFUSED;
  ask('b');
  EXPECT_EQ(flush(), "-i +a");
  state('a').answer = fsm_Interrupt::REFUSED;
  // Forcing passes over the refusal of the running state.
  machine().TryChangeForce('c');
  EXPECT_EQ(flush(), "-a +c");
}

TEST_F(StateMachine, AStateThatFinishesHandsOverTheRestOfItsTime) {
  state('i').answer = fsm_Interrupt::WHEN_FINISHED;
  ask('a');
  EXPECT_EQ(flush(), "");
  EXPECT_EQ(update(), "i100");
  state('i').endsWithMs = 50;
  state('a').endsWithMs = 0;
  // Of 100 ms 50 are left over, and the waiting state runs for them. It finishes as well, but its
  // successor has to wait for the next update.
  EXPECT_EQ(update(), "i100 -i +a a50");  // one hand-over an update
  // With nobody waiting the default state follows; no time is left over, so it doesn't run yet.
  EXPECT_EQ(update(), "a100 -a +i");
}

TEST_F(StateMachine, AWaitingRequestBehindAnUrgentOneIsEnteredAtOnce) {
  ask('a');
  state('i').answer = fsm_Interrupt::WHEN_FINISHED;
  ask('b');
  // The second request takes over the urgency of the one it replaces, although the running state
  // now wants to finish first.
  EXPECT_EQ(flush(), "a-2 -i +b");
}

TEST_F(StateMachine, AStateThatRefusesToBeginIsTold) {
  state('a').isWilling = false;
  ask('a', "why");
  // The refused request is told with code -4 and its note, and the default state steps in.
  EXPECT_EQ(flush(), "-i +a(why) a-4(why) +i");
  askDuring("+a", 'b');
  ask('a');
  // What was asked from inside the refusing state is kept, and is carried out after the fallback
  // to the default.
  EXPECT_EQ(flush() + '|' + flush(), "-i +a a-4 +i -i +b|");
}

TEST_F(StateMachine, StatesMayAskFromInsideTheirCalls) {
  const struct {
    const char *during, *byLateCall, *byUpdates;
  } cases[] = {
      {"+a", "-i +a -a +b", "-i +a a100 -a +b b100"},
      {"-i", "-i a-2 +b", "-i a-2 +b b100 b100"},
  };
  for (const auto& [during, byLateCall, byUpdates] : cases) {
    entity = kv_Make<Entity>();
    askDuring(during, 'b'), ask('a');
    qd_EventHelper::ForceFlush();
    EXPECT_EQ(flush(), byLateCall);

    entity = kv_Make<Entity>();
    askDuring(during, 'b'), ask('a');
    machine().Update(0.1), machine().Update(0.1);
    // After two updates the outstanding late calls must add nothing to the log.
    EXPECT_EQ(flush(), byUpdates);
  }

  entity = kv_Make<Entity>();
  askDuring("a-2", 'c'), ask('a'), ask('b');
  EXPECT_EQ(flush(), "a-2 c-2 -i +b");  // none goes without having been told
}

TEST_F(StateMachine, TheLateCallOfAChangeThatIsDoneEntersNoOther) {
  askDuring("-i", 'a'), ask('b');
  EXPECT_EQ(update(), "-i b-2 +a a100");
  state('a').answer = fsm_Interrupt::WHEN_FINISHED;
  ask('c');
  // Late calls of the changes already done are still due. They must not enter 'c', which waits for
  // 'a' to finish.
  EXPECT_EQ(flush(), "");
}

TEST_F(StateMachine, TheGlobalStateRunsAndJudgesFirstButHearsLast) {
  const auto global = kv_Make<State>('g');
  entity = kv_Make<Entity>(global);
  EXPECT_EQ(update(), "g100 i100");
  state('i').answer = fsm_Interrupt::REFUSED;
  // The global state's answer counts over the refusal of the running one, which is heard when the
  // global one has no opinion.
  EXPECT_EQ(machine().TestInterrupt('a'), fsm_Interrupt::AT_ONCE);
  global->answer = fsm_Interrupt::NO_OPINION;
  EXPECT_EQ(machine().TestInterrupt('a'), fsm_Interrupt::REFUSED);

  EXPECT_TRUE(machine().HandleMessage({.id = 'i'}));
  EXPECT_TRUE(machine().HandleMessage({.id = 'g'}));
  EXPECT_FALSE(machine().HandleMessage({.id = 7}));
  EXPECT_EQ(taken(), "i?105 i?103 g?103 i?7 g?7");

  // Held here so that it can be examined after disposal. The machine's own states go with it, the
  // global one doesn't.
  const kv_Ref<State> own = &state('a');
  entity->dispose();
  EXPECT_TRUE(own->IsGone());
  EXPECT_FALSE(global->IsGone());
}

TEST_F(StateMachine, AMachineThatRunsInsideAnotherKeepsItsOwnRemainder) {
  const auto inner = kv_Make<Entity>();
  static_cast<State*>(inner->machine->Default())->endsWithMs = 70;
  state('i').endsWithMs = 20;
  // The outer machine is between leaving and entering when the inner one runs and hands over 70
  // ms. The outer must still pass on its own 20.
  actions["-i"] = [&] { inner->machine->Update(0.08); };
  EXPECT_EQ(update(), "i100 -i i80 -i +i i70 +i i20");
}

TEST_F(StateMachine, AStateMayDisposeOfItsEntityAndLetGoOfIt) {
  const std::pair<const char*, const char*> cases[] = {
      {"-i", "-i"}, {"+a", "-i +a"}, {"a100", "-i +a a100"}, {"-a", "-i +a a100 -a"}, {"+i", "-i +a a100 -a +i"}};
  for (const auto& [during, expected] : cases) {
    entity = kv_Make<Entity>();
    state('a').endsWithMs = 50;
    // Taking the reference out first means that the entity may be destroyed as soon as dispose()
    // returns, in the middle of its machine's update. Nothing may be logged after that word.
    actions[during] = [&] { std::exchange(entity, nullptr)->dispose(); };
    ask('a');
    machine().Update(0.1);
    EXPECT_EQ(flush(), expected);
  }
}

struct Registry : kv_IBase, fsm_IEntityFactory {
  fsm_IEntity* GetMsgReceiver(std::uint32_t id) const override { return id == 1 ? entity.get() : nullptr; }
  kv_Ref<Entity> entity;
};

TEST_F(StateMachine, MessagesFindTheirReceiverWhenTheyAreDue) {
  const auto registry = kv_Make<Registry>(), other = kv_Make<Registry>();
  // Both lead to the same entity, so a message from the disposed registry would show in the log.
  registry->entity = other->entity = entity;
  fsm_Dispatcher::DispatchMsg(*registry, {.receiver = 1, .id = 1}, 200);
  fsm_Dispatcher::DispatchMsg(*other, {.receiver = 1, .id = 2}, 100);
  fsm_Dispatcher::DispatchMsg(*registry, {.receiver = 1, .id = 3});
  fsm_Dispatcher::DispatchMsg(*registry, {.receiver = 9, .id = 4});
  // Without a delay the message arrives at once; the one for receiver 9 finds nobody and is
  // dropped.
  EXPECT_EQ(taken(), "i?3");
  other->dispose();
  // Past the 100 of the other registry's message, which must not come, and one short of the 200 of
  // the first.
  clock.advance(199);
  EXPECT_EQ(flush(), "");
  clock.advance(1);
  EXPECT_EQ(flush(), "i?1");
  fsm_Dispatcher::reset();
}

}  // namespace
