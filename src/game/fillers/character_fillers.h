#pragma once

#include "game/fillers/panel.h"

struct CFellowData;

// Write who someone is into a panel. So far they write nothing.
namespace qd_UIDataSettingHelper {

inline void SetFellowInfo(const Panel&, const CFellowData*) {}

}  // namespace qd_UIDataSettingHelper
