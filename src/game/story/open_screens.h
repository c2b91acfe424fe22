#pragma once

#include <algorithm>
#include <vector>

#include "ui/ui_mgr.h"

// The screens that have opened and not closed since, for those who follow the player through them. Gives whether any
// has gone. The one that closes may still play its way out, and not every screen tells of its end.
inline bool forgetClosedScreens(std::vector<int>& open, int closing) {
  return std::erase_if(open, [=](int id) { return id == closing || !kv_UIMgr::INST->ckey_isActivated(id); }) > 0;
}
