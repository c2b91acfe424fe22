/*
 * Flies movers over a clock with two time blocks and checks where and when they end, how their
 * tweens draw a figure and what their completion calls may do. A Flight owns the clock and the
 * mover: step() feeds it one frame and returns the displayed place, drawn() sends a point through
 * the tween matrix. Height is negative z. The last test stands apart and checks how a rotator
 * wraps.
 */
#include <gtest/gtest.h>

#include <numbers>

#include "model/action_records.h"
#include "model/animation_clock.h"
#include "support/reports.h"
#include "world/movers/mover_kinds.h"
#include "world/movers/rotator.h"

namespace {

constexpr double PI = std::numbers::pi;
constexpr kv_Rectangle BOX{-30, -80, 60, 80};

using Kind = decltype(MoverDataBase::kind);
using Dash = MoverLinearData;
using Arc = MoverTrajectoryData;

testing::AssertionResult isAt(const kv_Vector3D& seen, const kv_Vector3D& wanted) {
  if ((seen - wanted).length() < 0.001) return testing::AssertionSuccess();
  return testing::AssertionFailure() << "it is at " << seen.x << ", " << seen.y << ", " << seen.z;
}

// A mover whose block plays.
struct Flight {
  // The completion call captures this, so a Flight must stay where it was built. The mover acts in
  // the first block; the second lets a test leave it idle.
  Flight(Kind kind, kv_Vector3D from, kv_Vector3D to, std::vector<MoverSubTweenData> tweens = {}) : start(from) {
    clock.Initialize(200);
    clock.AddTimeBlock({0, 100});
    clock.AddTimeBlock({100, 200});
    const MoverDataBase data{0, std::move(tweens), kind};
    mover = qd_PhysMoverHelper::AllocateMover(data.modelPhysicsType());
    mover->Initialize(&clock, data, from, to);
    mover->AddCompleteEvt([this] { ++completions; });
    mover->OnStartMover(BOX);
  }
  kv_Vector3D step(double seconds) {
    // Begins at the start, so getting the start back later means that Update left the place alone.
    kv_Vector3D displayed = start;
    mover->Update(&clock, seconds, BOX, displayed);
    return displayed;
  }
  kv_Vector3D drawn(const kv_Vector3D& point) const {
    kv_Matrix3D matrix;
    mover->ApplyToTween(matrix);
    return matrix.transformVector(point);
  }

  kv_Vector3D start;
  kv_AniTimeController clock;
  kv_Ref<kv_PhysMoverBase> mover;
  int completions = 0;
};

TEST(Movers, EndWhereAndWhenTheyShouldAtAnyFrameRate) {
  struct Case {
    const char* name;
    Kind kind;
    kv_Vector3D from, to, end;
    // A way of 60 by 80 is 100 long, one second at speed 100. The dash that keeps its height is
    // timed over sqrt(40² + 30²) = 50 although its z stays. Bounces shrink by 0.5 * 0.8 = 0.4
    // each, so they cover 100 / (1 - 0.4) in 1.24035 / (1 - 0.5) seconds.
    double seconds;
  };
  // Each bounce of the third takes half the time of the one before, at 0.8 of its speed.
  const Case cases[] = {
      {"dash", Dash{100}, {10, 10}, {70, 90}, {70, 90}, 1},
      {"leap", Arc{PI / 4, 1}, {}, {100, 0}, {100, 0}, 1.24035},
      {"bounces", Arc{PI / 4, 1, 0.5, 0.2}, {}, {100, 0}, {100 / 0.6, 0}, 2 * 1.24035},
      {"thrown from a height", Arc{0, 1}, {0, 0, -65}, {0, -100}, {0, -100}, 1},
      {"dash keeps its height", Dash{50}, {0, 0, -30}, {40, 0}, {40, 0, -30}, 1},
      {"dash without a way", Dash{100}, {5, 5}, {5, 5}, {5, 5}, 0},
      {"leap without a way", Arc{PI / 4, 1, 0.5}, {5, 5, -9}, {5, 5}, {5, 5, -9}, 0},
      {"no speed", Dash{0}, {}, {30, 40}, {30, 40}, 0},
      {"backward speed", Dash{-5}, {}, {30, 40}, {30, 40}, 0},
      {"unset speed", Dash{NAN}, {}, {30, 40}, {30, 40}, 0},
      {"flat from the ground", Arc{0, 1, 0.5}, {}, {30, 40}, {30, 40}, 0},
      {"no gravity", Arc{PI / 4, 0, 0.5}, {}, {30, 40}, {30, 40}, 0},
      {"backward angle", Arc{2, 1}, {}, {30, 40}, {30, 40}, 0},
      {"all unset", Arc{NAN, NAN, NAN, NAN}, {}, {30, 40}, {30, 40}, 0},
      {"unset bounce", Arc{PI / 4, 1, NAN, NAN}, {}, {100, 0}, {100, 0}, 1.24035},
  };
  for (const Case& c : cases)
    for (const double frame : {0.007, 1 / 60.0, 0.7}) {
      SCOPED_TRACE(c.name);
      Flight flight(c.kind, c.from, c.to);
      kv_Vector3D place;
      int frames = 0;
      // The cap stops a mover that never completes; 1000 frames of 0.007 are 7 seconds, longer
      // than the longest flight here.
      for (; !flight.mover->IsCompleted() && frames < 1000; ++frames) place = flight.step(frame);
      EXPECT_TRUE(isAt(place, c.end));
      EXPECT_NEAR(flight.mover->TotalTime(), c.seconds, 0.001);
      EXPECT_GE(frames * frame, c.seconds - 0.001);
      EXPECT_TRUE(c.seconds > 0 || frames == 1);
      EXPECT_TRUE(isAt(flight.step(frame), c.from));  // its block still plays, as that of a looping animation may
      EXPECT_EQ(flight.completions, 1);
    }
}

TEST(Movers, ActOnlyInTheirBlock) {
  Flight leap(Arc{PI / 4, 1}, {}, {100, 0});
  leap.clock.MoveToBlock(1);
  // Time spent in the other block must not count: the next step still lands at half the leap,
  // whose peak is 100 / 4 = 25 for 45 degrees.
  EXPECT_TRUE(isAt(leap.step(5), {}));
  leap.clock.MoveToBlock(0);
  EXPECT_TRUE(isAt(leap.step(leap.mover->TotalTime() / 2), {50, 0, -25}));
  leap.clock.MoveToBlock(1);
  EXPECT_TRUE(isAt(leap.step(5), {}));
  EXPECT_EQ(leap.completions, 0);
}

TEST(Movers, ADashThatIsAimedAnewGoesOnFromWhereItIs) {
  Flight dash(Dash{100}, {}, {100, 0});
  // The step runs first, as an argument, and yields (50, 0). From there 200 remain, so one second
  // covers half.
  dash.mover->Reset(dash.step(0.5), {50, 200}, true);
  EXPECT_TRUE(isAt(dash.step(1), {50, 100}));
  EXPECT_TRUE(isAt(dash.step(3), {50, 200}));
  EXPECT_EQ(dash.completions, 1);
}

TEST(Movers, TweensTurnAndScaleWithinTheirWindows) {
  constexpr int TURN = VPhysicsTweenType::Rotate, SCALE = VPhysicsTweenType::Scale;
  struct Case {
    const char* name;
    // A turn by 90 takes the offset (10, 0) from the pivot to (0, 10), hence (0, -30). An empty
    // window or an unknown curve holds the first angle. Scaling works from the origin: 1.5 at the
    // half, then 1.5 * 1.5 = 2.25.
    MoverSubTweenData tween;
    kv_Vector3D half, end;  // where the point (10, -40) is drawn; the pivot is (0, -40)
  };
  const Case cases[] = {
      {"turn", {TURN, 0, 180}, {0, -30}, {-10, -40}},
      {"from an angle", {TURN, 90, 270}, {-10, -40}, {0, -50}},
      {"late", {TURN, 0, 90, "linear", 0.5, 0.75}, {10, -40}, {0, -30}},
      {"empty window", {TURN, 90, 180, "linear", 0.5, 0.5}, {0, -30}, {0, -30}},
      {"unknown curve", {TURN, 90, 180, "wobble"}, {0, -30}, {0, -30}},
      {"scales compound", {SCALE, 3, 4}, {15, -60}, {22.5, -90}},
      {"no kind", {0, 0, 90}, {10, -40}, {10, -40}},
  };
  for (const Case& c : cases) {
    SCOPED_TRACE(c.name);
    Flight dash(Dash{100}, {}, {100, 0}, {c.tween});
    dash.step(0.5);
    EXPECT_TRUE(isAt(dash.drawn({10, -40}), c.half));
    dash.step(0.7);
    EXPECT_TRUE(isAt(dash.drawn({10, -40}), c.end));
    // The end values reach one drawing after completion and no further, so calling drawn() changes
    // what the next call sees.
    EXPECT_TRUE(isAt(dash.drawn({10, -40}), {10, -40}));
  }
}

TEST(Movers, ACompletionMayEndItsMoverOrFail) {
  Reports reports;
  Flight dash(Dash{100}, {}, {1, 0});
  std::string log;
  // Gives the mover back while its calls are still being made; the next one must run all the same.
  dash.mover->AddCompleteEvt([&] { qd_PhysMoverHelper::RestoreMover(std::exchange(dash.mover, nullptr)); });
  dash.mover->AddCompleteEvt([&] { log += "after the end"; });
  dash.mover->AddCompleteEvt([] { throw std::runtime_error("stumbled"); });
  dash.mover->AddCompleteEvt([&] { log += ", after the error"; });
  dash.step(1);
  EXPECT_EQ(log, "after the end");
  EXPECT_NE(reports.take(), "");
}

TEST(Rotator, CountsBy65535) {
  // 70000 - 65535 = 4465, while the wrap of the next line is at 65536.
  EXPECT_EQ(kv_Rotator{70000}.Clamp().m_nYaw, 4465);
  EXPECT_EQ(kv_Rotator{70000}.Denormailize().m_nYaw, 4464);
  EXPECT_EQ(kv_Rotator{-5}.Clamp().m_nYaw, -5);
  EXPECT_EQ(kv_Rotator{-5}.ClampPos().m_nYaw, 5);
  // The range from 60000 to 1000 runs through zero, so 30000 lies outside.
  for (const auto& [yaw, isBetween] : {std::pair{500, true}, {61000, true}, {30000, false}}) {
    kv_Rotator a{60000}, b{1000};
    EXPECT_EQ(kv_Rotator{yaw}.IsBetween(a, b), isBetween) << yaw;
  }
}

}  // namespace
