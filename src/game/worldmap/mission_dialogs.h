#pragma once

#include <string_view>

// What keeps the player from a mission, told or mended by a dialog.
namespace kv_MissionHelper {

// True when the player has the energy for it. Else a dialog offers to recharge, unless the mission has no row.
bool CheckAPLack(int missionCid);
void offerRecharge();

}  // namespace kv_MissionHelper

namespace GameEventHelper {

void PopupError(std::string_view title, std::string_view message);

}  // namespace GameEventHelper
