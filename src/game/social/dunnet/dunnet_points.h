#pragma once

#include "game/social/dunnet/dunnet_helper.h"

// The player's points at the social service. The game's web server exchanges them (dunnet_link.h).
namespace qd_DunnetHelper {

void RequestPoint(Reply reply = {});
void RequestPointSet(int pointID, Reply reply = {});  // earns the points of that id
// All pages, into the caches.
void RequestPointItemList(Reply reply = {});
void RequestPointLogList(Reply reply = {});  // the latest hundred

}  // namespace qd_DunnetHelper
