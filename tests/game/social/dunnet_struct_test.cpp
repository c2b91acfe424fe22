/*
 * Checks how entries of the service's JSON become structs: members that are null, of the wrong
 * type or unknown leave empty or zero values instead of an error.
 */
#include "game/social/dunnet/dunnet_struct.h"

#include <gtest/gtest.h>

#include "data/enums/item_types.h"

namespace {

using namespace DunnetStruct;

TEST(DunnetStruct, TakesWhatAnEntryHasAndNothingWrong) {
  const DunnetFriend empty(kv_WebValue(R"({"nickname": null, "status": "x", "attribute": {}, "unknown": 1})"));
  EXPECT_EQ(empty.nickname + empty.icon_s, "");
  EXPECT_EQ(empty.status + empty.attribute, 0);

  // Numbers in the JSON are cut, not rounded: 7.9 becomes 7.
  const DunnetRanking ranking(kv_WebValue(R"({"category": 2, "ranking_category": 3, "ranking_id": 7.9})"));
  EXPECT_EQ(ranking.ranking_category, DunnetRanking::CLEAR_TIME);
  EXPECT_EQ(ranking.ranking_id, 7);

  EXPECT_FALSE(DuntalkChat(kv_WebValue(R"({"created_at": null})")).created_at);
  EXPECT_EQ(DunnetRewardTypeToPresentTypeTable().Find("Dragon_Crystal"), int(PresentType::VudezeDurozud));
}

TEST(DunnetStruct, AFriendWithoutASmallPictureGetsTheOneBesideTheLarge) {
  // Only the first 00011 is replaced by 00012; the second is part of the picture's own path and
  // stays. A small picture that is given wins.
  EXPECT_EQ(DunnetFriend(kv_WebValue(R"({"icon": "/00011/a/00011/b"})")).icon_s, "/00012/a/00011/b");
  EXPECT_EQ(DunnetFriend(kv_WebValue(R"({"icon": "/00011/a", "icon_s": "c"})")).icon_s, "c");
}

}  // namespace
