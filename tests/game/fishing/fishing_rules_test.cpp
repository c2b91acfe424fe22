/*
 * Checks the rules of cast, bite and fight as plain arithmetic, without a client or a server. Time
 * moves through Update alone, so pass() cuts a span into frames of a chosen length. The calls
 * follow the phases: press and release make the cast, hook() brings the fish and its waiting time,
 * and a press after the bite starts the fight. Fight takes the rules as far as the wait, and its
 * begin() into the fight.
 */
#include "game/fishing/fishing_rules.h"

#include <gtest/gtest.h>

#include <limits>

#include "data/tables/world/fishing_factors.h"
#include "protocol/messages/fishing_messages.h"

namespace {

using Cast = CPacket_FISHING_CASTING_REQ;
using Phase = FishingRules::Phase;

// The middle 40 percent of the gauge, from 0.3 to 0.7, is good. With CASTINGGAUGE_GOOD_TO_PERFECT
// at 0.5, the inner half of that, from 0.4 to 0.6, is perfect.
constexpr int GOOD_PERCENT = 40;

// A fish of 100 mm has 100 points. The angler takes 50 of them a second and strains the line by 20 of its 30.
kv_FishingFactors factors() {
  kv_FishingFactors some;
  some.CASTINGGAUGE_DURATION = 2;
  some.CASTINGGAUGE_GOOD_TO_PERFECT = 0.5;
  some.HOOK_DURATION_MIN = 1;
  some.HOOK_DURATION_MAX = 3;
  some.SIZECONSTANT_FISHHP = 1;
  some.SIZECONSTANT_FISHPOWER = 0.4;
  some.FIGHT_REEL_TENSION_RATIO = 0.5;
  some.FIGHT_UNREEL_TENSION_RATIO = 1;
  some.FIGHT_DAMAGE_USERPOWER_RATIO = 2.5;
  return some;
}
// Power 20 and a line of 30: 20 * 2.5 makes the 50 points a second, and 100 * 0.4 * 0.5 the strain
// of 20 a second.
constexpr FishingRules::Angler ANGLER{20, 30};

void pass(FishingRules& rules, double seconds, double frame) {
  // The last frame is cut to what is left, and the small bound keeps a rounding remainder from
  // adding one more.
  for (double left = seconds; left > 1e-9; left -= frame) rules.Update(std::min(left, frame));
}

TEST(FishingRules, ACastIsAsGoodAsItsMarkerIsNearTheMiddle) {
  // The marker crosses the gauge in 1 s and returns in the next, so 1.65 s puts it at 0.35, which
  // is good. After those 2 s it does not set out again, or 2.5 s would be perfect.
  const std::pair<double, int> cases[] = {
      {0.1, Cast::MISS},    {0.29, Cast::MISS}, {0.32, Cast::GOOD}, {0.42, Cast::PERFECT},
      {0.5, Cast::PERFECT}, {0.69, Cast::GOOD}, {1.0, Cast::MISS},  {1.5, Cast::PERFECT},
      {1.65, Cast::GOOD},   {1.9, Cast::MISS},  {2.5, Cast::MISS},
  };
  const kv_FishingFactors some = factors();
  for (const auto& [seconds, result] : cases) {
    SCOPED_TRACE(seconds);
    FishingRules rules(some, GOOD_PERCENT);
    rules.press(ANGLER);
    pass(rules, seconds, 0.01);
    rules.release();
    EXPECT_EQ(rules.phase(), Phase::Cast);
    EXPECT_EQ(rules.castResult(), result);
  }
  FishingRules rules(some, GOOD_PERCENT);
  rules.press(ANGLER);
  rules.cancel();
  EXPECT_EQ(rules.phase(), Phase::Ready);
}

struct Fight {
  FishingRules rules;
  Fight(const kv_FishingFactors& some, int size, double dice = 0) : rules(some, GOOD_PERCENT) {
    // Let go at once, the cast is a miss, but hook() takes the fish all the same.
    rules.press(ANGLER), rules.release();
    rules.hook(size, dice);
  }
  // 3 s is the longest wait that factors() allows, so the bite has come whatever the dice say.
  void begin() { pass(rules, 3, 0.5), rules.press(ANGLER); }
};

TEST(FishingRules, AFishBitesAfterATimeThatTheDiceChoose) {
  const kv_FishingFactors some = factors();
  // The wait is 1 s plus the dice times the 2 s between the shortest and the longest: 0.999 gives
  // 2.998 s.
  constexpr std::pair<double, double> CASES[] = {{0, 1}, {0.5, 2}, {0.999, 2.998}};
  for (const auto& [dice, seconds] : CASES) {
    FishingRules rules = Fight(some, 100, dice).rules;
    pass(rules, seconds - 0.01, 0.05);
    // Pressing before the bite must change nothing; the fish still bites on time below.
    rules.press(ANGLER);
    EXPECT_EQ(rules.phase(), Phase::Waiting) << "too early";
    pass(rules, 0.02, 0.05);
    EXPECT_EQ(rules.phase(), Phase::Bite);
  }
}

// Held on, the line breaks after 1.5 s with a fish of 100 mm.
TEST(FishingRules, AFightEndsAlikeAtEveryFrameRate) {
  // At 86 mm the fish gives up after 86 / 50 = 1.72 s, just before the line breaks at 30 / 17.2 =
  // 1.744 s. At 87 mm it is 1.74 s against 1.724 s, and the line goes first. At 100 mm, 1.2 s
  // leave 40 points and a strain of 24. The remaining 0.8 s add 16, so the pause must take off at
  // least 10: 0.5 s do, 0.1 s do not.
  const struct {
    int size;
    std::vector<double> turns;  // held, released, held, …
    bool isCaught;
  } cases[] = {
      {86, {1.8}, true},
      {87, {1.8}, false},
      {100, {1.2, 0.5, 1}, true},
      {100, {1.2, 0.1, 1}, false},
      {160, {0.9, 1, 0.9, 1, 0.9, 1, 0.9}, true},
      {0, {0.1}, true},
      {-5, {0.1}, true},
  };
  const kv_FishingFactors some = factors();
  // A frame of 0.7 s can hold both the end of the fish and the break of the line, so the rules
  // must find which comes first instead of looking at the end of the frame.
  for (const auto& [size, turns, isCaught] : cases)
    for (const double frame : {1 / 144.0, 1 / 60.0, 0.11, 0.7}) {
      SCOPED_TRACE(testing::Message() << size << " mm, a frame of " << frame);
      Fight fight(some, size);
      fight.begin();
      for (std::size_t i = 0; i < turns.size(); ++i) {
        // The first turn is already held, because begin() ends with a press.
        if (i % 2 == 1) fight.rules.release();
        else if (i > 0) fight.rules.press(ANGLER);
        pass(fight.rules, turns[i], frame);
      }
      ASSERT_EQ(fight.rules.phase(), Phase::Ended);
      EXPECT_EQ(fight.rules.isCaught(), isCaught);
    }
}

TEST(FishingRules, FactorsThatAreMissingStopNothing) {
  for (const double value : {0.0, std::numeric_limits<double>::quiet_NaN(), -1.0}) {
    kv_FishingFactors none = factors();
    for (double* factor :
         {&none.CASTINGGAUGE_DURATION, &none.CASTINGGAUGE_GOOD_TO_PERFECT, &none.HOOK_DURATION_MIN,
          &none.HOOK_DURATION_MAX, &none.SIZECONSTANT_FISHHP, &none.SIZECONSTANT_FISHPOWER,
          &none.FIGHT_REEL_TENSION_RATIO, &none.FIGHT_UNREEL_TENSION_RATIO, &none.FIGHT_DAMAGE_USERPOWER_RATIO})
      *factor = value;
    Fight fight(none, 100, 0.5);
    fight.begin();
    fight.rules.Update(0.1);
    // NaN fails both comparisons, so a part that is not a number is caught here as well.
    for (const double part : {fight.rules.marker(), fight.rules.tension(), fight.rules.fishStrength()})
      EXPECT_TRUE(part >= 0 && part <= 1) << part;
    EXPECT_EQ(fight.rules.phase(), Phase::Ended);
  }
}

}  // namespace
