/*
 * Checks how a phase manager turns elapsed time into steps for its callback: the share of the
 * phase that is done, the share before, and flags for the first and the last step. The fixture
 * keeps the latest step, so each update can be compared with numbers.
 */
#include "game/results/phase_mgr.h"

#include <gtest/gtest.h>

#include <vector>

namespace {

class PhaseMgrTest : public testing::Test {
 protected:
  PhaseStep update(double elapsed) {
    m_phases.UpdatePhase(elapsed);
    return m_step;
  }

  PhaseStep m_step;
  PhaseMgr m_phases{[this](const PhaseStep& step) { m_step = step; }};
};

TEST_F(PhaseMgrTest, APhaseEndsOnceAndThenRests) {
  m_phases.SET_PHASE(1, 2);
  struct Case {
    double elapsed, rate, oldRate, time;
    bool begins, ends;
  };
  // The phase lasts 2: after .5 the rate is .5 / 2 = .25, after 1 more it is .75. The next 1 would
  // reach 2.5 but stops at 2. Later updates repeat the final rate without a second end.
  const std::vector<Case> cases = {
      {0, 0, 0, 0, true, false},  // a paused clock
      {.5, .25, 0, .5, true, false}, {1, .75, .25, 1.5, false, false},
      {1, 1, .75, 2, false, true},  // what is left over is lost
      {1, 1, 1, 2, false, false},
  };
  for (const Case& expected : cases) {
    const PhaseStep step = update(expected.elapsed);
    EXPECT_EQ(step.phase, 1);
    EXPECT_DOUBLE_EQ(step.rate, expected.rate);
    EXPECT_DOUBLE_EQ(step.oldRate, expected.oldRate);
    EXPECT_DOUBLE_EQ(step.time, expected.time);
    EXPECT_EQ(step.begins, expected.begins) << step.time;
    EXPECT_EQ(step.ends, expected.ends) << step.time;
  }
}

TEST_F(PhaseMgrTest, APhaseWithoutLengthIsOneStep) {
  m_phases.SET_PHASE(3, 0);
  const PhaseStep step = update(.016);
  EXPECT_TRUE(step.begins && step.ends);
  // The rate stays 0 here, so a callback that needs the final state must go by ends and not by a
  // rate of 1.
  EXPECT_EQ(step.rate, 0);
  EXPECT_EQ(step.time, 0);
}

TEST_F(PhaseMgrTest, TheNextPhaseBeginsWithTheUpdateAfterItsCall) {
  std::vector<int> begun;
  PhaseMgr phases({[&](const PhaseStep& step) {
    if (step.begins) begun.push_back(step.phase);
    // The next phase is set from within the update that ends the current one. The lower bound
    // keeps the phase -1 that CLEAR() leaves from starting the chain again.
    if (step.ends && step.phase >= 0 && step.phase < 3) phases.SET_PHASE(step.phase + 1, 1);
  }});
  phases.SET_PHASE(0, 0);
  for (int i = 0; i < 3; ++i) phases.UpdatePhase(1);
  // Three updates begin 0, 1 and 2. Phase 3 is set during the third, so it is current but has not
  // begun.
  EXPECT_EQ(begun, (std::vector{0, 1, 2}));
  EXPECT_TRUE(phases.IS_PHASE(3));
  phases.CLEAR();
  phases.UpdatePhase(1);
  EXPECT_EQ(begun.back(), -1);
}

}  // namespace
