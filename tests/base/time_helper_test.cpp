/*
 * Drives the game clock with a test clock to check scaling, pauses, a limiter for repeated
 * actions, rounding and the server's time. The helpers share global state, so the fixture resets
 * it once its test clock exists.
 */
#include "base/time/time_helper.h"

#include <gtest/gtest.h>

#include "platform/clock.h"

namespace {

using namespace qd_TimeHelper;

struct GameClock : testing::Test {
  GameClock() { reset(); }
  // Gives the game time since the last call. Reading the clock twice is harmless, as it moves just
  // when a test advances it.
  std::int64_t passed() { return GetTickCount() - std::exchange(m_last, GetTickCount()); }
  platform::TestClock clock{10000};
  std::int64_t m_last = 10000;
};

TEST_F(GameClock, SpeedDoesNotDependOnHowOftenItIsRead) {
  SetTimeScale(1.5);
  for (int i = 0; i < 60; ++i) clock.advance(1), GetTickCount();
  // 60 steps of 1 ms at 1.5 make 90; rounding at each reading would lose the halves.
  EXPECT_EQ(passed(), 90);
  SetTimeScale(20);
  clock.advance(10);
  // 10 ms at scale 20 give 100 and not 200, so the scale is limited to 10.
  EXPECT_EQ(passed(), 100);
}

TEST_F(GameClock, PausesOfSeveralKeysCountOnceAndInFull) {
  PauseTick(Key_BattleEffect);
  clock.advance(100);
  PauseTick(Key_MissionBrief);
  clock.advance(100);
  ResumeTick(Key_BattleEffect);
  EXPECT_TRUE(IsPaused());
  SetTimeScale(2);  // not during a pause
  clock.advance(100);
  ResumeTick(Key_MissionBrief);
  // The pauses overlap from 100 to 200, which counts once: the total runs from the first pause to
  // the last resume.
  EXPECT_EQ(GetPauseTatalTick(), 300);
  EXPECT_EQ(passed(), 0);
  clock.advance(50);
  EXPECT_EQ(passed(), 50);
}

TEST_F(GameClock, LimiterAllowsOneCycleAPeriod) {
  kv_Cycle cycle(1000, true);
  EXPECT_TRUE(cycle.CanCycle());
  clock.advance(999);
  EXPECT_FALSE(cycle.CanCycle());
  EXPECT_EQ(cycle.RemainCycle(), -1);
  // 1500 ms have now passed since the last grant. The next period starts here and not at a
  // multiple of 1000, so another 999 ms are too few.
  clock.advance(501);
  EXPECT_TRUE(cycle.CanCycle());
  clock.advance(999);
  EXPECT_FALSE(cycle.CanCycle());
  cycle.ResetForce(0);
  EXPECT_TRUE(cycle.CanCycle());
}

TEST_F(GameClock, TrimRoundsHalvesUp) {
  EXPECT_EQ(Trim(1.0625), 1.063);
  // Halves go up towards positive infinity, so -1062.5 thousandths become -1062.
  EXPECT_EQ(Trim(-1.0625), -1.062);
  EXPECT_TRUE(IsEqualTrim(1.0, 1.0009));
  EXPECT_FALSE(IsEqualTrim(1.0, 1.002));
}

TEST_F(GameClock, TheServersTimeGoesOnWhileTheNextAnswerIsAwaited) {
  ReqServerTimeStamp();
  clock.advance(500);
  RecvServerTimeStamp(1000);
  // The whole 500 ms between request and answer are added to the server's 1000 seconds.
  EXPECT_EQ(GetServerTimeStamp(), 1000.5);
  clock.advance(15000);
  ReqServerTimeStamp();
  EXPECT_EQ(GetServerTimeStamp(), 1015.5);
  RecvServerTimeStamp(1016);
  EXPECT_EQ(GetServerTimeStamp(), 1016);
}

}  // namespace
