#pragma once

#include "game/scenes/panel.h"

struct CFellowData;
struct kv_ClassInfoType;

// Write what a growth step changes into a panel. Without a class's row or a state before nothing is written.
namespace qd_UIDataSettingHelper {

// One reinforcement: the next one, or with isAfter the latest. "label_reinforce_before_class_level" and "…_after_…".
void SetReinforceComparisonInfo(const Panel& panel, const CFellowData* fellow, bool isAfter = false);
// Two base levels: "label_combine_before_base_level" and "label_combine_after_base_level".
void SetCombineComparisonInfo(const Panel& panel, const CFellowData* fellow, int beforeLevel, int afterLevel);
// The next breakthrough, for one that has made so many: all about the new form, and how it differs from now. -1 stands
// for the first form.
void SetBreakthroughComparisonInfo(const Panel& panel, const CFellowData* fellow, int curPromotion);

// The player as it would be in that class, with the model dressed for it.
void SetClassComparisonInfo(const Panel& panel, const kv_ClassInfoType* itsClass);
// How the player's stats in the present class differ from those in a former one.
void SetClassChangeComparisonInfo(const Panel& panel, int formerClassCid);

}  // namespace qd_UIDataSettingHelper
