/*
 * Plays the same round of screens and a mission again and again, and fails if the game holds more
 * after it than before. Two rounds go first to fill the caches; then the counts of layers,
 * resources and buffers must stay exactly the same, while bytes may grow within a bound.
 */
#include <fmt/format.h>
#include <malloc.h>

#include "render/context3d_manager.h"
#include "resource/atlas_factory.h"
#include "resource/resource_factory.h"
#include "server/game/energy.h"
#include "support/journeys/living_layers.h"
#include "support/journeys/mission_robot.h"
#include "trials/feature_screens.h"
#include "trials/trial.h"

#ifdef SANITIZED
#include <sanitizer/allocator_interface.h>
#endif

namespace {

// The sanitizer brings its own allocator, which mallinfo2 knows nothing of. Without it, large
// blocks that are mapped on their own have to be added to those in the heap.
std::int64_t heldBytes() {
#ifdef SANITIZED
  return std::int64_t(__sanitizer_get_current_allocated_bytes());
#else
  return std::int64_t(mallinfo2().uordblks + mallinfo2().hblkhd);
#endif
}

// Their number is as the townsfolk speak just then.
int bubbles() {
  // One more instance shares the core with those on show, so its link count gives their number:
  // with three bubbles it is 4, less this one.
  const auto another = kv_ResourceFactory::Create("media/effect/bubble_appears.eff", kv_ResourceType::SEQ_EFF2);
  const int count = another->core()->LinkedCount() - 1;
  another->dispose();
  return count;
}

std::string thingsHeld() {
  // Taken out of the total below, since the number of bubbles differs from one moment to the next.
  const int spoken = bubbles();
  const auto resources = kv_ResourceFactory::count();
  const std::string buffers = kv_Context3DManager::INST->toStringBuffer();  // their number is the first in it
  const int texts = kv_AtlasFactory::INST->TextAtlas().Length();            // which are kept for the next time
  return fmt::format("{} layers, {} resources in {} places, {} buffers but those of texts", livingLayers(),
                     resources.cores, resources.instances - spoken,
                     std::stoi(buffers.substr(buffers.find_first_of("0123456789"))) - texts);
}

struct LongGame : testing::Test {
  void playRound() {
    for (const UIFileCID screen : screens) {
      robot.open(screen);
      robot.wait(600);
      robot.back();
      robot.wait(600);
    }
    robot.goToRoot();
    robot.goToCity();
    robot.tapNavi(NaviNodeId::CITY_TO_HOME);
    robot.awaitHome();
    changeEnergy(*robot.server->sessionOf("veteran"), 3);
    robot.begin("forest_01");
    robot.wait(1000);
    robot.win();
    robot.leaveResults();
    robot.server.log(), robot.rig().web().forget();  // which would grow
  }

  // Must come before the screens, whose number depends on it: a short trial opens just the first
  // three.
  Trial trial;
  const std::span<const UIFileCID> screens =
      std::span(FEATURE_SCREENS).first(trial.isLong() ? std::size(FEATURE_SCREENS) : 3);
  MissionRobot robot{{.width = 568, .height = 320}};
};

// Listeners, late calls and all else that is not counted takes memory.
TEST_F(LongGame, EachRoundLeavesAsMuchAsTheOneBefore) {
  constexpr std::int64_t SLACK = 300000, MOST_BYTES_A_ROUND = 20000;
  robot.signIn();
  playRound();
  playRound();  // has met what is kept for the next time
  const std::string things = thingsHeld();
  const std::int64_t bytes = heldBytes();
  for (int round = 1; round <= trial.times(1); ++round) {
    playRound();
    const std::int64_t grown = heldBytes() - bytes;
    fmt::print("round {}: {} bytes more, {}\n", round, grown, thingsHeld());
    ASSERT_EQ(thingsHeld(), things);
    // The bound rises with the rounds: after the second it is 300000 + 2 * 20000 = 340000 bytes.
    ASSERT_LT(grown, SLACK + round * MOST_BYTES_A_ROUND);
  }
}

}  // namespace
