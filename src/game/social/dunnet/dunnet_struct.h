#pragma once

#include <functional>
#include <map>
#include <optional>
#include <string>
#include <string_view>

#include "protocol/web_answer.h"

// Records of the social service, each made of one entry of an answer. What the entry lacks is empty or 0. Lists show
// copies: a later answer replaces the ones that the client keeps.
namespace DunnetStruct {

struct DunnetFriend {  // or somebody who has asked, or may be invited
  explicit DunnetFriend(const kv_WebValue& entry);

  std::string unique_id, nickname, labelname, memo, icon, icon_s /* the small one */, comment, message;
  std::string accord_at, update_at, request_at;
  int privacy = 0, attribute = 0 /* 2: liked, 1: not */, alive = 0, status = 0;
};

struct DuntalkGroup {  // a conversation
  explicit DuntalkGroup(const kv_WebValue& entry);

  std::string id, group_name, owner_unique_id, owner_nickname, owner_icon, updated_at;
  int id_type = 0;  // 1: with one user, whose id it has
  int status = 0, visible = 0, group_skin_id = 0, last_chat_id = 0, read_chat_id = 0, member_total = 0,
      member_limit = 0;
};

struct DuntalkChat {  // a message
  explicit DuntalkChat(const kv_WebValue& entry);

  int chat_id = 0;  // it rises within a conversation
  std::string unique_id, nickname, icon, message, stamp, stamp_comment, image, image_pixel_size, position, content_id;
  std::optional<std::string> created_at;  // without one it is a line of a longer message
  int chat_type = 0, stamp_id = 0, platform_id = 0;
};

struct DunnetRanking {
  explicit DunnetRanking(const kv_WebValue& entry);

  enum Category : int { CLEAR_TIME = 2, FRIEND_POINTS, CRAFTED_ITEMS };  // others count plain points

  int ranking_id = 0, ranking_type = 0, ranking_category = 0;
  std::string ranking_name, comment, start_at, end_at, json /* further conditions */;
};

struct DunnetRankingDetail {  // somebody in a ranking
  explicit DunnetRankingDetail(const kv_WebValue& entry);

  std::string unique_id, nickname, icon;
  int order = 0 /* the rank */, score = 0;
};

struct DunPointItem {  // what points can be exchanged for
  explicit DunPointItem(const kv_WebValue& entry);

  std::string content_id, name, type, id /* in the game's tables */, start_at, end_at, created_at, updated_at,
      updated_by;
  int item_id = 0, alive = 0, amount = 0, point = 0 /* its price */, daily_limit = 0 /* 0: none */, remaining = 0;
};

struct DunPointHistory {
  explicit DunPointHistory(const kv_WebValue& entry);

  int item_id = 0, point = 0, amount = 0;
  std::string created_at;
};

struct DunnetAchievement {  // a trophy of this game or of another title
  void SetAchievemtinfo(const kv_WebValue& entry);

  std::string achievement_id, content_id, content_fullname, achievement_text, achievement_detail, icon_url, start_at,
      end_at;
  int difficulty = 0 /* of 10 stars */, bit = 0 /* cleared */, indefinite_flag = 0;
};

struct DunTrophyItem {  // its row
  DunnetAchievement data;
  std::string kind;
  std::function<void(const DunnetAchievement&)> onclick;
};

struct DunnetDownloadUrl {  // of another title
  void SetUrlinfo(const kv_WebValue& entry);

  std::string content_id, dl_url;
  int platform_id = 0;
};

struct DunnetResource {  // a picture for a profile
  explicit DunnetResource(const kv_WebValue& entry);

  int resource_id = 0, resource_category_id = 0, resource_type = 0;
  std::string url;
};

}  // namespace DunnetStruct

// The PresentType of a reward's type, in any case; 0 for an unknown one.
struct DunnetRewardTypeToPresentTypeTable {
  int Find(std::string_view rewardType) const;
};
