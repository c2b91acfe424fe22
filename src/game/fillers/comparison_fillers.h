#pragma once

#include "game/fillers/panel.h"

struct kv_ClassInfoType;

// Write what a growth step changes into a panel. Without a class's row or a state before nothing is written.
namespace qd_UIDataSettingHelper {

// The player as it would be in that class, with the model dressed for it.
void SetClassComparisonInfo(const Panel& panel, const kv_ClassInfoType* itsClass);
// How the player's stats in the present class differ from those in a former one.
void SetClassChangeComparisonInfo(const Panel& panel, int formerClassCid);

}  // namespace qd_UIDataSettingHelper
