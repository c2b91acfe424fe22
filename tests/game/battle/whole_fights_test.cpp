// The party fights until all is quiet: whatever is held back then would be for ever.

#include <random>

#include "engine/vars.h"
#include "platform/clock.h"
#include "support/stages/actor_stage.h"

namespace {

struct Fight {
  const char* mission;
  int frameMs;
  unsigned seed;
};
void PrintTo(const Fight& fight, std::ostream* out) {
  *out << fight.mission << ", a frame of " << fight.frameMs << " ms, seed " << fight.seed;
}

std::mt19937 dice;

using WholeFight = testing::TestWithParam<Fight>;

TEST_P(WholeFight, FollowsTheVirtualServerAndLeavesNothing) {
  const auto& [mission, frameMs, seed] = GetParam();
  ActorStage stage;
  dice.seed(seed);
  platform::setRandom([] { return dice() * 0x1p-32; });
  stage.frameMs = frameMs;
  stage.begin(mission);
  stage.fightByItself();
  ASSERT_TRUE(stage.runUntil([&] { return stage.numbers.size() >= 3; }, 60'000));
  stage.picture("blow");
  stage.run(10'000);
  stage.picture("fight");
  kv_Vars::AutoBattleMode = 1;  // only against those in view
  int quietMs = 0;              // a mission may send its next wave
  const auto staysQuiet = [&] { return (quietMs = stage.isQuiet() ? quietMs + stage.frameMs : 0) > 2500; };
  EXPECT_TRUE(stage.runUntil(staysQuiet, 240'000));
  EXPECT_EQ(stage.differences(), "");
}

constexpr Fight FIGHTS[] = {{"forest_01", 50, 1}, {"bridge_at_dusk", 16, 2}, {"first_flames", 100, 3},
                            {"bog_01", 33, 4},    {"mill_01", 50, 5},        {"dragon_01", 70, 6},
                            {"wolf_moon", 40, 7}, {"old_thirst", 100, 8}};
INSTANTIATE_TEST_SUITE_P(All, WholeFight, testing::ValuesIn(FIGHTS));

}  // namespace
