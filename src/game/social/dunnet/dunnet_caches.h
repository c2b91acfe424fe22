#pragma once

#include <cstdint>
#include <map>
#include <optional>
#include <vector>

#include "game/social/dunnet/dunnet_struct.h"

namespace qd_DunnetHelper {

// What the service has told, until it tells anew. For reading; the requests fill it. Lists are replaced, so keep
// copies.
struct Caches {
  // The player's profile.
  bool IsProfileReady = false;
  std::string PlayerIconUrl, PlayerIconSmallUrl, PlayerComment;
  int ConfigTimelinePrivacy = 0, ConfigProfilePrivacy = 0, ConfigDuntalkPrivacy = 0;

  std::vector<DunnetStruct::DunnetFriend> Friends;
  std::optional<std::int64_t> FriendsUpdateTime;  // platform::nowMs(); none before the first list
  int FriendsTotalCount = 0, FriendsLimitCount = 0, NewFriendsRequestNum = 0;

  std::map<int, int> rankingScores;   // the player's, by ranking
  std::map<int, int> scoresUnderWay;  // the newest of each ranking that is being told one

  int Point = 0;
  std::vector<DunnetStruct::DunPointItem> PointItemList;
  std::vector<DunnetStruct::DunPointHistory> PointLogList;

  std::vector<DunnetStruct::DunnetAchievement> TrophyListQAVM, TrophyListAnother;  // this game's, and other titles'
  std::map<std::string, DunnetStruct::DunnetDownloadUrl> TrophyListDownUrl;        // by title
  std::vector<bool> TrophyUserAchievement;                                         // which of this game's are cleared

  std::map<int, std::vector<DunnetStruct::DunnetResource>> IconList;  // by resource type
};
inline Caches& caches() {
  static Caches& present = *new Caches;
  return present;
}

}  // namespace qd_DunnetHelper
