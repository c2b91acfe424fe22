#pragma once

struct CFellowData;

// A fellow's line of breakthroughs, from the tables alone. Both give -1 for no fellow and for one without a line. It
// can go on while both are known and the first is the smaller.

int GetFellowCurPromotion(const CFellowData* fellow);  // the steps done; -1 also for a form that its line lacks
int GetFellowMaxPromotion(const CFellowData* fellow);  // the steps before the first impossible one

// What the fellow would be after so many steps of its line, from 0 on: new, at its first levels, and nobody's own. For
// a step that the line lacks it is the first form; a form without a row has no class.
CFellowData GetFellowNewAfter(const CFellowData& fellow, int steps);
