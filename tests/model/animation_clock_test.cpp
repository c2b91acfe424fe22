/*
 * Tests the clock that turns seconds into milliseconds of an animation, with repeats and blocks
 * that loop or wait, and the names of action keys. Passing tells which ranges the next Update
 * would cover and leaves the clock as it is, so it has to be asked first and with the same time.
 * Update moves the clock and returns the seconds it used up.
 */
#include "model/animation_clock.h"

#include <gtest/gtest.h>

#include "model/action_key.h"

namespace {

kv_AniTimeController clockOf(int total, std::vector<kv_AniTimeBlockData> blocks = {}, bool isRepeat = false) {
  kv_AniTimeController clock;
  clock.Initialize(total);
  clock.setIsRepeat(isRepeat);
  for (const auto& block : blocks) clock.AddTimeBlock(block);
  return clock;
}

std::string passing(const kv_AniTimeController& clock, double seconds) {
  std::string text;
  for (const auto [begin, end] : clock.Passing(seconds))
    text += std::to_string(begin) + '-' + std::to_string(end) + ' ';
  return text;
}

TEST(AnimationClock, PassesEveryMillisecondOnceAtAnySpeed) {
  for (const double speed : {0.3, 0.77, 1.0, 1.3, 7.1})
    for (const double frame : {0.016, 0.029, 1 / 60.0}) {
      auto clock = clockOf(1000, {}, true);
      clock.setTimeScale(speed);
      // Counts how often each millisecond is passed. After three full rounds each must have been
      // met at least three times, and a fourth only where the next round has already begun.
      std::vector<int> fired(1000);
      double seconds = 0;
      while (clock.Repeated() < 3) {
        for (const auto [begin, end] : clock.Passing(frame))
          for (int ms = begin; ms < end; ++ms) ++fired[std::size_t(ms)];
        EXPECT_EQ(clock.Update(frame), frame);
        seconds += frame;
      }
      const auto [fewest, most] = std::ranges::minmax(fired);
      EXPECT_GE(fewest, 3) << speed << ' ' << frame;
      EXPECT_LE(most, 4);
      EXPECT_NEAR(seconds * speed, 3 + clock.AccTick() / 1000.0, 0.002);  // nothing is lost between the updates
    }
}

TEST(AnimationClock, TellsItsEnd) {
  auto clock = clockOf(1000);
  clock.SetCurTick(990);
  EXPECT_EQ(passing(clock, 0.02), "990-1000 ");
  // Only 10 of the 20 milliseconds fit before the end at 1000, so 0.01 is used up and the next
  // call uses nothing.
  EXPECT_NEAR(clock.Update(0.02), 0.01, 1e-9);
  EXPECT_EQ(clock.AccTick(), 1000);
  EXPECT_EQ(clock.Update(0.02), 0);
  clock.setIsRepeat(true);
  clock.SetCurTick(990);
  EXPECT_EQ(passing(clock, 0.02), "990-1000 0-10 ");
  EXPECT_EQ(clock.Update(0.02), 0.02);
  // A scale of 0 uses up the time without moving.
  clock.setTimeScale(0);
  EXPECT_EQ(clock.Update(0.02), 0.02);
  EXPECT_EQ(clock.AccTick(), 10);
}

TEST(AnimationClock, BlocksRepeatWaitAndAreLeft) {
  const kv_AniTimeBlockData twice{100, 200, 2}, endless{300, 400, -1}, waiting{500, 600, 0, true};
  auto clock = clockOf(1000, {twice, endless, waiting});
  EXPECT_EQ(clock.GetAniBlockIndex(), kv_AniTimeController::NO_BLOCK);
  // The first block is played twice in all: 200 ms up to its end, then 150 more from 100 on make
  // the 350.
  EXPECT_EQ(passing(clock, 0.35), "0-200 100-250 ");
  clock.Update(0.55);
  EXPECT_EQ(clock.GetAniBlockIndex(), 1);
  // Five whole rounds of the endless block, which end where they began, at 350.
  clock.Update(0.5);
  EXPECT_EQ(clock.AccTick(), 350);
  // With true the clock jumps to the end of its block; with false, further down, it stays at 599
  // and is merely free to go on.
  clock.PlayNext(true);
  EXPECT_EQ(clock.AccTick(), 400);
  EXPECT_EQ(clock.Update(3), 3);
  // A waiting block holds at its last millisecond, one before its end at 600, and still uses up
  // all the time.
  EXPECT_EQ(clock.AccTick(), 599);
  EXPECT_EQ(clock.GetAniBlockIndex(), 2);
  clock.PlayNext(false);
  EXPECT_EQ(passing(clock, 0.01), "599-609 ");
  clock.Update(0.01);
  clock.MoveToBlock(1);
  clock.ReleaseRepeat(1);
  clock.Update(0.15);
  EXPECT_EQ(clock.AccTick(), 450);
}

TEST(AnimationClock, SurvivesWhatFilesMaySay) {
  // The blocks start below zero, are empty, run past the end or go backwards. Leaving the first
  // puts the clock at 30, and 65 more make 95, which lies in the block at index 2.
  auto clock = clockOf(100, {{-50, 30, -1}, {60, 60, -1}, {90, 5000, -1}, {70, 20, -1}}, true);
  EXPECT_EQ(clock.Update(1e9), 1e9);
  clock.PlayNext(true);
  EXPECT_EQ(clock.Update(0.065), 0.065);
  EXPECT_EQ(clock.GetAniBlockIndex(), 2);
  // Without a length a repeating clock uses up all the time and one that does not repeat uses
  // none; neither may loop forever.
  EXPECT_EQ(clockOf(-5, {}, true).Update(1), 1);
  EXPECT_EQ(clockOf(0).Update(1), 0);
}

TEST(ActionKeys, HaveNames) {
  constexpr std::uint32_t attack = kv_FsmType::MakeAnimationType(kv_FsmType::ATTACK, 10);
  EXPECT_EQ(kv_FsmType::AnimationTypeToString(attack), "ATTACK_010");
  const std::pair<const char*, std::uint32_t> texts[] = {
      {"ATTACK_010", attack},
      {"ATTACK_10", attack},
      {"SKILL_CASTING", kv_FsmType::SKILL_CASTING << 16},
      {"SKILL_CASTING_000", kv_FsmType::SKILL_CASTING << 16},
      {"29_000", kv_FsmType::UNKNOWN},
      {"", kv_FsmType::UNKNOWN},
  };
  // Leading zeros do not matter, and a missing number counts as 0.
  for (const auto& [text, key] : texts) EXPECT_EQ(kv_FsmType::AnimationStringToType(text), key) << text;
}

TEST(AnimationClock, AReleasedBlockStaysSoWhenOneBeforeItGoes) {
  kv_AniTimeController clock;
  clock.Initialize(300);
  clock.AddTimeBlock({0, 100, -1});
  clock.AddTimeBlock({100, 200, -1});
  clock.ReleaseRepeat(1);
  // The released block moves from index 1 to 0 and its release has to move with it. Otherwise it
  // would loop, and 250 ms would end at 150.
  EXPECT_TRUE(clock.RemoveBlock(0));
  EXPECT_FALSE(clock.RemoveBlock(1) || clock.ChangeBlock(1, {}));
  clock.Update(0.25);
  EXPECT_EQ(clock.AccTick(), 250);
}

}  // namespace
