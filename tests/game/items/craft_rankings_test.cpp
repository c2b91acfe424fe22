/*
 * Feeds item notifications to the rankings and compares the requests they cause, written as text
 * such as "list 1=107 ". Each ranking has a JSON rule that says which gains count, and its new
 * score is the listed one plus those gains.
 */
#include <nlohmann/json.hpp>

#include "protocol/messages/item_messages.h"
#include "support/journeys/ranked_player.h"
#include "support/sample_items.h"
#include "support/stages/player_stage.h"

namespace {

using Json = nlohmann::json;

struct CraftRankings : testing::Test, PlayerStage, RankedPlayer {
  void add(int id, const Json& rule, int category = 4) { RankedPlayer::add(id, category, rule); }
  std::string after(kv_MessageView notice) { return deliver(notice), take(); }

  const int fang = itemNamed("wolf_fang"), bow = itemNamed("ash_bow");
};

TEST_F(CraftRankings, EachGrowsByWhatItCountsOfTheGains) {
  using Stacks = CPacket_UPDATE_ITEM_S_NOTIFY;
  // No item need exist under a listed id: 9999 only stands beside the fang.
  const std::string fangs = Json{{"item_id", {fang, 9999}}}.dump();
  add(1, fangs);
  add(2, Json{{"item_category", int(ItemCategoryType::Equipment)}}.dump());
  add(3, fangs, 3);
  add(4, nullptr);
  add(5, R"({"item_id": "all"})");
  list.push_back(7);
  add(6, "{");  // ends the walk
  add(7, fangs);

  EXPECT_EQ(after(Stacks{11, {{fang, 1, 10}}}), "");
  EXPECT_EQ(after(Stacks{12, {{fang, 1, 8}}}), "");
  // Stack 1 grows from 8 to 11 and stack 2 is new with 4, so 7 are added to 100. The 10 sent for
  // player 11 did not count.
  EXPECT_EQ(after(Stacks{12, {{fang, 1, 11}, {fang, 2, 4}}}), "list 1=107 ");
  EXPECT_EQ(after(Stacks{12, {{fang, 2, 5}}}), "list 1=108 ");
  EXPECT_EQ(after(CPacket_UPDATE_ITEM_W_NOTIFY{12, {{bow, 3, 1}}}), "list 2=201 ");
  // The sum exceeds an int, so the score stops at INT_MAX.
  EXPECT_EQ(after(Stacks{12, {{fang, 4, INT_MAX}, {fang, 5, INT_MAX}}}), "list 1=2147483647 ");
}

TEST_F(CraftRankings, CraftsThatWaitForTheScoreAllCount) {
  isSlow = true;
  add(1, Json{{"item_id", {fang}}}.dump());
  const auto craft = [&](std::uint32_t uid, int count) {
    return after(CPacket_UPDATE_ITEM_S_NOTIFY{12, {{fang, uid, count}}});
  };
  craft(1, 50);
  // The 50 are lost with their request. The later 1 and 2 share one answer and make 103, and the
  // last 4 make 107.
  unanswered.clear();  // that request has failed
  craft(2, 1), craft(3, 2);
  answerAll();
  EXPECT_EQ(craft(4, 4), "1=103 list 1=107 ");
}

}  // namespace
