#pragma once

#include "objects/call.h"

// One update of a phase.
struct PhaseStep {
  int phase = -1;
  double rate = 0, oldRate = 0;  // how much of the phase is over, from 0 to 1: now, and at the last update
  double time = 0, length = 0;   // in the unit that the sequencer is fed with
  bool begins = false;           // also once more after an update that moved no time
  bool ends = false;             // once; a phase without a length ends at each update, with a rate of 0
};

// Times the phases of an animated page, which decides what each one shows and which follows:
//   PhaseMgr m_phases{{this, [this](const PhaseStep& step) { RunPhase(step); }}};
//   m_phases.SET_PHASE(INTRO, 1.5);
// Choose the work by the step's phase. IS_PHASE already answers for the next one after a SET_PHASE, and a row of
// `if (IS_PHASE(…))` would run through all phases at one end.
class PhaseMgr {
 public:
  explicit PhaseMgr(kv_Call<const PhaseStep&> runPhase) : m_funcRunPhase(std::move(runPhase)) {}

  void SET_PHASE(int phase, double length);
  void CLEAR() { SET_PHASE(-1, 0); }  // updates go on, with phase -1
  bool IS_PHASE(int phase) const { return m_nPhaseCur == phase; }
  void UpdatePhase(double elapsed);

 private:
  int m_nPhaseCur = -1;
  double m_tmPhaseCur = 0, m_tmPhaseMax = 0, m_fRateOld = 0;
  kv_Call<const PhaseStep&> m_funcRunPhase;
};
