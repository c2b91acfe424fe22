/*
 * Plays fights through an attacker's queue of battle events and checks that the damage shares
 * handed to the handlers add up to one whole hit. add() queues a handler under an action key,
 * DoInvoke() and DoInvokeForMissile() move the action forward, and EndAction(), disposal of the
 * attacker or a timed net releases what is left. A handler that returns STAYED leaves its share
 * waiting and is asked again, while PROGRESSED takes it. Several tests collect the calls in `log`,
 * so their order counts as well as their amounts. Separate tests check the keys, the blackboard
 * and the signal weights.
 */
#include <fmt/format.h>

#include <climits>
#include <deque>
#include <random>

#include "support/reports.h"
#include "support/stages/figure_stage.h"
#include "support/stages/plain_actor.h"
#include "world/action_events/action_key_gen.h"
#include "world/action_events/action_sub_key_info.h"
#include "world/action_events/battle_event_factory.h"
#include "world/action_events/battle_event_helper.h"
#include "world/action_events/update_hp_data.h"

namespace {

using namespace kv_BattleEventHelper;
using enum kv_ActionEventReturn;
using Event = const kv_ActionEvent&;

constexpr std::uint32_t ATTACKER = 1, TARGET = 2, OTHER = 3;
// An invocation reaches events whose priority is not below its own, and 50 < DISPLAY < RESULT. One
// with RESULT therefore passes by what waits at DISPLAY.
constexpr int KEY = 0x100, DISPLAY = kv_ActionPriority::DISPLAY, RESULT = kv_ActionPriority::RESULT;

struct ActionEvents : FigureStage {
  ActionEvents() { newFight(); }
  ~ActionEvents() override {
    attacker->dispose();
    reset();
  }

  void newFight() {
    // Disposes only an attacker that the registry still holds. The new one takes the same id, so
    // the old one has to be out before Register().
    if (const auto last = entities().Remove(ATTACKER)) last->dispose();
    attacker = kv_MakeEntity<PlainActor>(ATTACKER);
    entities().Register(attacker, true);
    reset();
    log.clear();
  }
  void add(kv_ActionHandler handler, int priority = RESULT, std::uint32_t receiver = TARGET, int key = KEY) {
    AddEvent(nullptr, ATTACKER, key, receiver, priority, false, std::move(handler));
  }
  void note(std::string_view name, Event event) { log += fmt::format("{}{:.2g} ", name, event.fDamageRatio); }
  kv_ActionHandler logged(const char* name) {
    return [=, this](Event event) { note(name, event); };
  }
  void blow(double ratio) { DoInvoke(attacker.get(), KEY, ratio); }
  void wait(int seconds) {
    while (seconds-- > 0) step(1000);
  }
  std::string take() { return std::exchange(log, {}); }
  int actionCount() const { return attacker->BattleEventProc().actionCount(); }

  // One letter of a fight.
  void act(char what) {
    kv_CoreEntity* const owner = attacker.get();
    switch (what) {
      case 'h':
        return blow(0.25);
      case 'H':
        return blow(0.5);
      case 'c':
        return DoInvoke(owner, KEY, 1, DISPLAY, TARGET);  // a contact
      case 'm':
        return DoInvoke(owner, KEY, 0.5, DISPLAY, 0, true);  // a missile starts,
      case 'l':
        return DoInvokeForMissile(owner, KEY);  // and lands
      case 'e':
        return EndAction(owner, KEY);
      case 'd':
        return attacker->dispose();
      case 'u':
        return void(entities().Remove(ATTACKER));  // nobody knows the attacker
      case '.':
        return wait(2);
      case 'w':
        return wait(7);
    }
  }

  // As the client hears of a hit: its number waits for the amount, its hit points and a death come with that.
  struct Shown {
    double number = 0, hitPoints = 0;
    int shares = 0, deaths = 0;
  };
  void noticeOfAttack(Shown& shown) {
    add(
        [&](Event event) {
          const kv_ActionBlackboard* board = GetBlackboard(nullptr, ATTACKER, KEY, TARGET);
          // While the amount is missing the handler stays and its share grows: after two blows of
          // 0.25 it gets 0.5 in one call once the amount is there.
          if (!board || !board->HasData(kv_EActionData::DMG_ATTACK)) return STAYED;
          shown.number += board->ReadData(kv_EActionData::DMG_ATTACK) * event.fDamageRatio;
          return PROGRESSED;
        },
        DISPLAY);
  }
  void noticeOfDamage(Shown& shown) {
    // The amount must be on the board before the refresh, or the handler of noticeOfAttack() would
    // find nothing and stay again. The refresh uses DISPLAY because that handler waits there.
    WriteBlackboard(nullptr, ATTACKER, KEY, TARGET).AddValue(kv_EActionData::DMG_ATTACK, 100);
    RefreshInvokeProgress(kv_ActorEntity::GetInRunning(ATTACKER), KEY, DISPLAY);
    add([&](Event event) { shown.hitPoints += 100 * event.fDamageRatio, ++shown.shares; });
    AddEvent(nullptr, ATTACKER, KEY, TARGET, RESULT, true, [&] { return ++shown.deaths, PROGRESSED; });
  }

  kv_Ref<PlainActor> attacker;
  std::string log;
};

TEST_F(ActionEvents, HitsAddUpWheneverTheNoticesCome) {
  struct Fight {
    const char* name;
    std::string_view steps;
    // In "HhHHe" 50 and 25 make 75, and the next 50 can add only 25. A missile's share counts when
    // it lands, and while one flies EndAction() holds back the rest: "mHel" stays at 50 until 'l'
    // makes it 100. Disposal does not wait, so 'd' in "hmdl" gives 100 at once.
    std::vector<int> percent;  // after each
    bool needsNet = false;
  };
  const Fight fights[] = {
      {"three hits", "hhHe", {25, 50, 100, 100}},
      {"too many hits", "HhHHe", {50, 75, 100, 100, 100}},
      {"missiles", "mlmle", {0, 50, 50, 100, 100}},
      {"slow missiles", "mme....ll", {0, 0, 0, 0, 0, 0, 0, 50, 100}},
      {"a blow behind a missile", "mHel", {0, 50, 50, 100}},
      {"lost missile", "meww", {0, 0, 0, 100}, true},
      {"contact", "ce", {100, 100}},
      {"interrupted", "he.", {25, 100, 100}},
      {"interrupted before any blow", "e.", {100, 100}},
      {"attacker disposed", "hmdl", {25, 25, 100, 100}},
      {"never ended", "h.w", {25, 25, 100}, true},
  };
  // Repeats each fight for each moment at which the notices can come. A fight that needs the net
  // leaves out the moment after its last step, so that the events are queued when the net has to
  // release them.
  for (const Fight& fight : fights)
    for (std::size_t noticeAt = 0; noticeAt <= fight.steps.size() - fight.needsNet; ++noticeAt) {
      SCOPED_TRACE(fmt::format("{}, notices before step {}", fight.name, noticeAt));
      newFight();
      Shown shown;
      int percent = 0, shares = 0;
      for (std::size_t i = 0; i <= fight.steps.size(); ++i) {
        // What happened before the notices arrives as one share. With "hhHe" and notices before
        // step 2, shares starts at 1 for the first 50 percent, 'H' makes it 2, and 'e' changes
        // nothing.
        if (i == noticeAt) noticeOfAttack(shown), noticeOfDamage(shown), shares = percent > 0;
        if (i < fight.steps.size()) {
          act(fight.steps[i]);
          shares += std::exchange(percent, fight.percent[i]) != fight.percent[i];
        }
        if (i < noticeAt) continue;
        // Exact comparison works because 0.25 and 0.5 have exact binary forms.
        EXPECT_EQ(shown.number, percent) << i;
        EXPECT_EQ(shown.hitPoints, percent) << i;
        EXPECT_EQ(shown.shares, shares) << i;
        EXPECT_EQ(shown.deaths, percent > 0) << i;
      }
      wait(8);
      EXPECT_EQ(shown.shares, shares);
      EXPECT_EQ(actionCount(), 0);
      EXPECT_EQ(kv_BattleEventFactory::rescuedEvents > 0, fight.needsNet);
    }
}

TEST_F(ActionEvents, ALateAmountShowsOnlyTheBlowsSoFar) {
  for (const auto& [steps, percent] : {std::pair{"h", 25}, {"hhHe", 100}, {"he.", 100}, {"u", 100}}) {
    newFight();
    Shown shown;
    const bool isUnknown = *steps == 'u';
    if (!isUnknown) noticeOfAttack(shown);
    for (const char what : std::string_view(steps)) act(what);
    if (isUnknown) noticeOfAttack(shown);
    EXPECT_EQ(shown.number, 0);
    noticeOfDamage(shown);
    EXPECT_EQ(shown.number, percent) << steps;
    EXPECT_EQ(shown.hitPoints, percent) << steps;
    act('d');
  }
}

TEST_F(ActionEvents, PrioritiesAndFiltersOnlyDelay) {
  add(logged("low"), 50), add(logged("display"), DISPLAY), add(logged("other"), RESULT, OTHER);
  DoInvoke(attacker.get(), KEY, 0.2, RESULT);
  EXPECT_EQ(take(), "other0.2 ");
  // Both missed the first 0.2, which came with RESULT, so they get 0.4 now. The filter on TARGET
  // keeps this blow from "other".
  DoInvoke(attacker.get(), KEY, 0.2, 50, TARGET);
  EXPECT_EQ(take(), "low0.4 display0.4 ");
  // The sum is now 0.999995, which counts as whole: the event added next sees a progress of
  // exactly 1.
  DoInvoke(attacker.get(), KEY, 0.599995, DISPLAY, TARGET);
  EXPECT_EQ(take(), "display0.6 ");
  add([&](Event event) { EXPECT_TRUE(event.fProgressrate == 1 && event.IsFirstInvoke() && event.IsLastInvoke()); });
  EXPECT_EQ(take(), "low0.6 other0.8 ");  // a new event lets all catch up

  newFight();
  add(logged("low"), 50), add(logged("other"), RESULT, OTHER);
  // The contact is for TARGET and has priority DISPLAY, so neither event hears of it. The end
  // reaches the other receiver but not the event at 50, and a second end repeats nothing.
  act('c'), act('e'), act('e');
  EXPECT_EQ(take(), "other1 ");
}

TEST_F(ActionEvents, SubKeysProgressApartAndEndTogether) {
  add(logged("first")), add(logged("second"), RESULT, TARGET, KEY + 1), add(logged("next"), RESULT, TARGET, 2 * KEY);
  act('m');
  DoInvoke(attacker.get(), KEY + 1, 0.3);
  // KEY and KEY + 1 are parts of one action, which ends as a whole. "second" gets its remaining
  // 0.7 at once, while "first" waits for the missile started under KEY. 2 * KEY is another action
  // and goes on.
  EndAction(attacker.get(), KEY + 1);
  add(logged("late"), RESULT, TARGET, KEY + 2), add(logged("low"), 50, TARGET, KEY + 3);
  EXPECT_EQ(take(), "second0.3 second0.7 late1 ");
  EXPECT_TRUE(IsEndAction(attacker.get(), KEY));
  EXPECT_FALSE(IsEndAction(attacker.get(), 2 * KEY));
  DoInvokeForMissile(attacker.get(), KEY + 1);  // it has none
  EXPECT_EQ(take(), "");
  act('l');
  // The landing brings the missile's own 0.5. Nothing is in flight after it, so the rest that the
  // end held back follows as a second share.
  EXPECT_EQ(take(), "first0.5 first0.5 ");
}

TEST_F(ActionEvents, AnyNumberOfMissilesFly) {
  int shares = 0;
  add([&] { ++shares; });
  for (int i = 0; i < 50; ++i) DoInvoke(attacker.get(), KEY, 0.02, DISPLAY, 0, true);
  for (int i = 0; i < 50; ++i) act('l');
  EXPECT_EQ(shares, 50);
}

TEST_F(ActionEvents, TheNetLeavesAloneWhatIsStillPlayed) {
  // KEY + 1 belongs to the same action as KEY, so the net must not touch "cast" while the attacker
  // is casting. "tick" has another action and is released meanwhile.
  attacker->SetActionKey(KEY + 1);
  attacker->SetCurStateType(kv_FsmType::SKILL_CASTING, IDLE);
  add(logged("cast")), add(logged("tick"), RESULT, TARGET, 2 * KEY);
  wait(20);
  EXPECT_EQ(take(), "tick1 ");
  attacker->SetCurStateType(kv_FsmType::IDLE, IDLE);
  wait(4);
  EXPECT_EQ(take(), "cast1 ");
  EXPECT_EQ(kv_BattleEventFactory::rescuedEvents, 2);
}

TEST_F(ActionEvents, AHandlerMayEndTheActionAndStay) {
  bool isFirst = true;
  add([&](Event event) {
    // Ending from inside gives "b" its whole 1, since it has not had the 0.25 yet. This handler is
    // not entered again while it runs, but as it stays, it is called once more afterwards with 1.
    if (std::exchange(isFirst, false)) act('e');
    note("a", event);
    return event.IsLastInvoke() ? PROGRESSED : STAYED;
  });
  add(logged("b"));
  blow(0.25);
  EXPECT_EQ(take(), "b1 a0.25 a1 ");
}

TEST_F(ActionEvents, AHandlerMayLetGoOfTheAttackerOrFail) {
  Reports reports;
  const auto gone = kv_Make<PlainActor>(OTHER);
  add({gone.get(), [&] { log += "never "; }});
  gone->dispose();
  add([] { throw std::logic_error("in a handler"); });
  // Lets go of the attacker in the registry and in the fixture while its queue is being worked
  // through. The disposal completes the hit, so "behind" gets 1 and not 0.25.
  add([&] {
    if (const auto actor = entities().Remove(ATTACKER)) actor->dispose();
    attacker = gone;
  });
  add(logged("behind"));
  step(), step();
  blow(0.25);
  EXPECT_EQ(take(), "behind1 ");
  EXPECT_NE(reports.take(), "");
}

// Handlers that do whatever the dice say, also from within each other.
TEST_F(ActionEvents, SharesAddUpWhateverHandlersDo) {
  std::mt19937 dice(1);
  for (int round = 0; round < 300; ++round) {
    newFight();
    // Handlers keep pointers to these sums, and emplace_back() on a deque leaves existing elements
    // where they are.
    std::deque<double> sums;
    // Shared by the nested calls of a round, so handlers that call anything() cannot recurse
    // without end.
    int budget = 40;
    std::function<void()> anything = [&] {
      if (budget-- <= 0) return;
      const int key = KEY + int(dice() % 2) + KEY * int(dice() % 2);
      const auto roll = dice() % 32;
      if (roll < 12) {
        double* const sum = &sums.emplace_back();
        const auto handler = [&, sum](Event event) {
          anything();
          // Staying is possible only before the last call. No share comes after that one, and the
          // sum would remain below 1.
          if (!event.IsLastInvoke() && dice() % 3 == 0) return STAYED;
          return *sum += event.fDamageRatio, PROGRESSED;
        };
        add(handler, dice() % 2 ? DISPLAY : RESULT, TARGET + dice() % 2, key);
      } else if (roll < 24) {
        DoInvoke(attacker.get(), key, 0.3, DISPLAY, dice() % 2 ? 0 : TARGET, dice() % 3 == 0);
      } else if (roll < 28) {
        DoInvokeForMissile(attacker.get(), key);
      } else if (roll < 31) {
        EndAction(attacker.get(), key);
      } else {
        attacker->dispose();
      }
    };
    for (int i = 0; i < 20; ++i) anything();
    // In one round of ten the net has to bring the sums to 1, in the others the disposal.
    if (round % 10 == 0) wait(60);
    else attacker->dispose();
    for (const double sum : sums) ASSERT_NEAR(sum, 1, 1e-9) << round;
    EXPECT_EQ(actionCount(), 0);
  }
}

TEST_F(ActionEvents, NoServerMakesThemWaitByThousands) {
  const auto asked = std::make_shared<int>(0);  // they stay until the fight is over
  for (int i = 0; i < 2500; ++i) add([asked] { return ++*asked, STAYED; });
  blow(0.25);
  EXPECT_EQ(*asked, 2000);
}

TEST_F(ActionEvents, TheBoardsOfUnknownAttackersStayApartAndAreForgottenToo) {
  WriteBlackboard(nullptr, 99, KEY, TARGET).AddValue(kv_EActionData::DMG_ATTACK, 5);
  // An attacker that nobody knows has no action to wait for, so the event gets its whole share at
  // once, even at priority 50.
  AddEvent(nullptr, 99, KEY, TARGET, 50, false, logged("low"));
  EXPECT_EQ(take(), "low1 ");
  WriteBlackboard(nullptr, 98, KEY, TARGET).AddValue(kv_EActionData::DMG_ATTACK, 7);
  EXPECT_EQ(GetBlackboard(nullptr, 99, KEY, TARGET)->ReadData(kv_EActionData::DMG_ATTACK), 5);
  EXPECT_FALSE(GetBlackboard(nullptr, 99, KEY, OTHER));
  wait(4);
  EXPECT_FALSE(GetBlackboard(nullptr, 99, KEY, TARGET));
}

TEST(ActionKey, StaysPositiveAndApartWhenItWraps) {
  kv_ActionKey keys;
  int wraps = 0, last = 0;
  for (int i = 0; i < 1 << 22; ++i) {
    const int key = keys.MainGen(), part = keys.SubGen(key);
    if (key <= 0 || key >= kv_ActionKey::COMMON || kv_ActionKey::PICK_SUBKEY(key) != 0 ||
        kv_ActionKey::PICK_MAIN(part) != key || kv_ActionKey::PICK_SUBKEY(part) == 0)
      FAIL() << key << ' ' << part;
    // A key below its predecessor marks a wrap. `last` starts at 0, so the first key cannot count
    // as one.
    wraps += key < std::exchange(last, key);
  }
  EXPECT_EQ(wraps, 1);
  EXPECT_GT(GenCommonActionKey(), kv_ActionKey::COMMON);
}

TEST(ActionBlackboard, KeepsSumsOfValidKinds) {
  using Kind = kv_EActionData;
  kv_ActionBlackboard board;
  board.AddValue(Kind::DMG_ATTACK, 120), board.AddValue(Kind::DMG_ATTACK, 30);
  // The second call takes from what the first has stored: 40 - 15 = 25, not -55.
  board.SubData(Kind::DMG_SKILL_NORMAL_SUB, 40), board.SubData(Kind::DMG_SKILL_NORMAL_SUB, 15);
  // The sum passes INT_MAX by one and is expected to wrap to the smallest int.
  board.AddValue(Kind::DMG_STATE_NORMAL_ADD, INT_MAX - 1), board.AddValue(Kind::DMG_STATE_NORMAL_ADD, 2);
  board.AddValue(Kind::NIL, 1), board.AddValue(Kind::MAX, 1);
  std::string text;
  for (int kind = Kind::NIL; kind <= Kind::MAX; ++kind)
    if (board.HasData(kind))
      text += fmt::format("{}{}={} ", Kind::toString(kind), Kind::IsPositive(kind) ? "+" : "", board.ReadData(kind));
  EXPECT_EQ(text, "=150 skill_normal_sub+=25 state_normal_add=-2147483648 ");
}

TEST(ActionSubKeyInfo, TheLastSignalGetsWhatIsLeft) {
  kv_ActionSubKeyInfo info;
  info.UpdateList();
  EXPECT_EQ(info.GetSignlalWeight(0), 0);
  // The second 4 is ignored and 7 goes again, which leaves 4, 9 and 2. Weights have six decimals,
  // so 2, the last one added, gets 0.333334 to make the sum 1.
  for (const int index : {4, 7, 4, 9, 2}) info.AddSignalIndex(index);
  EXPECT_TRUE(info.RemoveSignalIndex(7));
  info.UpdateList();
  EXPECT_EQ(info.GetSignlalWeight(info.positionOf(9)), 0.333333);
  EXPECT_EQ(info.GetSignlalWeight(info.positionOf(2)), 0.333334);
}

TEST_F(ActionEvents, PendingHitPointsAreCompleteWithTheLastBlow) {
  kv_UpdateHPData pending(500, 350, KEY, 0, 1);
  // Passes on the total progress, not the share: 0.4 of the way from 500 to 350 is -60.
  add([&](Event event) { pending.Update(event.fProgressrate); });
  blow(0.4);
  EXPECT_EQ(pending.calcultedHP(), -60);
  EXPECT_FALSE(pending.isComplete());
  blow(0.599995);
  EXPECT_TRUE(pending.isComplete());
}

}  // namespace
