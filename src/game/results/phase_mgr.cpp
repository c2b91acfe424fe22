/*
 * Runs the clock of one phase, stopped at the phase's length, and passes each update on to the
 * page's callback.
 */
#include "game/results/phase_mgr.h"

#include <algorithm>

void PhaseMgr::SET_PHASE(int phase, double length) {
  m_nPhaseCur = phase;
  m_tmPhaseCur = m_fRateOld = 0;
  m_tmPhaseMax = length;
}

void PhaseMgr::UpdatePhase(double elapsed) {
  const double length = m_tmPhaseMax, before = m_tmPhaseCur;
  m_tmPhaseCur = std::min(before + elapsed, length);
  const double rate = length > 0 ? m_tmPhaseCur / length : 0;
  // With length 1.5 and 1.4 gone, an update of 0.3 gives rate 1 and ends.
  m_funcRunPhase({.phase = m_nPhaseCur,
                  .rate = rate,
                  .oldRate = m_fRateOld,
                  .time = m_tmPhaseCur,
                  .length = length,
                  .begins = before <= 0,
                  .ends = length <= 0 || (before < length && before + elapsed >= length)});
  m_fRateOld = rate;
}
