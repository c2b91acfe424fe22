#pragma once

#include "game/social/dunnet/dunnet_helper.h"

// Trophies of this game and of the maker's other titles, into the caches. The game's web server gives their rewards
// (dunnet_link.h). Each ends in one call of its reply.
namespace qd_DunnetHelper {

struct TrophyPage {
  int category = 0, alive = 1, orderby = 0, offset = 0, count = 99;
};
void RequestAchievement_GetInfo(Reply reply);  // which of them the player has cleared
void RequestAchievementList(const TrophyPage& page, Reply reply);
void RequestAchievementAnotherList(const TrophyPage& page, Reply reply);
void RequestDownloadUrlList(Reply reply);  // for each title the address for this platform, or else the first

}  // namespace qd_DunnetHelper
