/*
 * Checks what the social operations make of their answers, without any network. The fixture sets
 * standIn, which notes each request and answers it at once from the front of a queue, so a test
 * fills answers first, calls an operation and then looks at the caches, the requests and the log.
 * Caches and standIn are shared by the whole process, so they are cleared before and after each
 * test.
 */
#include <gtest/gtest.h>

#include <nlohmann/json.hpp>

#include "game/social/dunnet/dunnet_caches.h"
#include "game/social/dunnet/dunnet_friends.h"
#include "game/social/dunnet/dunnet_points.h"
#include "game/social/dunnet/dunnet_profile.h"
#include "game/social/dunnet/dunnet_rankings.h"
#include "game/social/dunnet/dunnet_talk.h"
#include "game/social/dunnet/dunnet_trophies.h"
#include "game/social/dunnet/ranking_scores.h"

namespace {

using namespace qd_DunnetHelper;
using Json = nlohmann::json;

struct DunnetOperations : testing::Test {
  DunnetOperations() {
    reset();
    // Entries "dropped" and "refused" choose the matching callback, and anything else is a success
    // with that content. An empty queue counts as dropped, so an unforeseen request ends too.
    standIn = [this](const std::string& api, const Json& fields, const Reply& reply) {
      asked.push_back(api + ' ' + fields.dump());
      // A copy, as the entry itself is erased on the next line.
      const Json answer = answers.empty() ? Json("dropped") : answers.front();
      if (!answers.empty()) answers.erase(answers.begin());
      if (answer == "dropped") reply.onDropped();
      else if (answer == "refused") reply.onFailed(kv_WebValue());
      else reply.onSuccess(kv_WebValue(answer.dump()));
    };
  }
  ~DunnetOperations() override { standIn = nullptr, reset(); }

  // Round brackets make an array of that many equal entries; braces would make one of two
  // elements, the number and the entry.
  static Json entries(int count, const Json& entry = {{"item_id", 1}}) { return Json(count, entry); }
  Reply noting() {
    return {[this](const kv_WebValue&) { log += "success "; }, [this](const kv_WebValue&) { log += "fail "; },
            [this] { log += "dropped "; }};
  }

  std::vector<Json> answers;
  std::vector<std::string> asked;
  std::string log;
};

TEST_F(DunnetOperations, PagesAreAskedUntilAllHaveComeOrNothingNewComes) {
  // 100 and 50 entries make up the total of 150, and the second request has to start at offset
  // 100.
  answers = {{{"list", entries(100)}, {"total", 150}}, {{"list", entries(50)}, {"total", 150}}};
  RequestPointItemList(noting());
  EXPECT_EQ(caches().PointItemList.size(), 150U);
  EXPECT_TRUE(asked.back().find(R"("offset":100)") != std::string::npos) << asked.back();

  // The total promises 90, but the second page is empty; the asking stops there and the 30 that
  // came are kept.
  answers = {{{"list", entries(30)}, {"total", 90}}, {{"list", Json::array()}, {"total", 90}}};
  RequestPointItemList(noting());
  EXPECT_EQ(caches().PointItemList.size(), 30U);
  answers = {{{"list", entries(100)}, {"total", 250}}};
  RequestPointLogList(noting());
  // Only one page is in the queue, and its 100 entries are kept although the total speaks of 250.
  EXPECT_EQ(caches().PointLogList.size(), 100U);

  // A hundred entries with only two different ids, sent twice: each friend is kept once, and a
  // page that brings nobody new ends the asking.
  Json friends = entries(100, {{"unique_id", "A"}});
  friends[7]["unique_id"] = "B";
  const Json page = {{"friends", friends}, {"count", 100}};
  answers = {page, page};  // a service that repeats itself
  RequestFriend_GetListAll(noting());
  EXPECT_EQ(caches().Friends.size(), 2U);
  const auto icon = [](int id, int category) {
    return Json{{"resource_id", id}, {"resource_category_id", category}, {"resource_type", 11}};
  };
  // Icons 1 to 3 are kept from the two pages, and icon 4, which is of another category, is left
  // out.
  answers = {{{"resources", {icon(1, 7), icon(2, 7)}}, {"count", 100}},
             {{"resources", {icon(3, 7), icon(4, 3)}}, {"count", 2}}};
  RequestResource_GetPresetList(RESOURCE_PROFILE_ICONS, noting());
  EXPECT_EQ(caches().IconList[RESOURCE_PROFILE_ICONS].size(), 3U);
  EXPECT_EQ(log, "success success success success success success ");
  // An answer left over would mean that a page was not asked for.
  EXPECT_TRUE(answers.empty());
}

TEST_F(DunnetOperations, AScoreIsSentThreeTimesAtMostAndForgottenWhenItFails) {
  // One refusal and then a success: the second try goes through and the score of 50 stays.
  answers = {"refused", {{"code", 20000}}};
  RequestUpdateRankingScore(1, 50);
  EXPECT_EQ(GetRankingScore(1), 50);
  // After the third refusal no more is sent, so the success behind it stays unused: 2 + 3 = 5
  // requests so far.
  answers = {"refused", "refused", "refused", {{"code", 20000}}};
  RequestUpdateRankingScore(1, 60);
  EXPECT_FALSE(HasRankingScore(1));
  EXPECT_EQ(asked.size(), 5U);
  answers.clear();
  RequestUpdateRankingScore(1, 70);  // it is not tried again when it is dropped
  EXPECT_EQ(asked.size(), 6U);
  EXPECT_FALSE(HasRankingScore(1));
}

TEST_F(DunnetOperations, TrophiesKeepTheirFlagsAndTheAddressForThisPlatform) {
  answers = {{{"achievement", "BYA"}}};  // 0x05, 0x80
  RequestAchievement_GetInfo(noting());
  std::string flags;
  for (const bool flag : caches().TrophyUserAchievement) flags += flag ? '1' : '0';
  // The lowest bit of each byte comes first: 0x05 gives 10100000 and 0x80 gives 00000001.
  EXPECT_EQ(flags, "1010000000000001");

  const auto urls = [](int platform, const char* title) {
    return Json{{"total", 9}, {"url_list", {{{"content_id", title}, {"platform_id", platform}, {"dl_url", platform}}}}};
  };
  answers = {urls(1, "A"), urls(2, "A"), urls(3, "B")};
  RequestDownloadUrlList(noting());
  // "A" keeps the address of platform 1, which that of platform 2 must not replace, and "B" has
  // that of platform 3; put together they read "13".
  EXPECT_EQ(caches().TrophyListDownUrl["A"].dl_url + caches().TrophyListDownUrl["B"].dl_url, "13");

  // Two old entries, which a refused request must clear and not leave standing.
  caches().TrophyListQAVM.resize(2);
  answers = {"refused"};
  RequestAchievementList({}, noting());
  EXPECT_TRUE(caches().TrophyListQAVM.empty());
  EXPECT_EQ(log, "success success fail ");
}

TEST_F(DunnetOperations, AMessageBecomesLinesAndOneWithItsTime) {
  // Writes each line as name, colon, text and time, closed by a bar, so that a whole result can be
  // compared at once.
  const auto lines = [](const std::string& message, int width) {
    std::string text;
    const Json chat = {{"nickname", "ann"}, {"message", message}, {"created_at", "now"}};
    for (const auto& line : LongChatTextSplit({DunnetStruct::DuntalkChat(kv_WebValue(chat.dump()))}, width))
      text += line.nickname + ':' + line.message + (line.created_at ? *line.created_at : "") + '|';
    return text;
  };
  // At a width of 4 the text breaks after "abcd", empty lines vanish, the name stands on the first
  // line only and the time gets a line of its own.
  EXPECT_EQ(lines("abcdef\r\n\ngh", 4), "ann:abcd|:ef|:gh|:now|");
  // These characters count as two each, so two fit into 4, and none is cut within its three bytes.
  EXPECT_EQ(lines("\xE3\x81\x82\xE3\x81\x84\xE3\x81\x86", 4), "ann:\xE3\x81\x82\xE3\x81\x84|:\xE3\x81\x86|:now|");
  // A message without any text gives no lines at all, not even one for the time.
  EXPECT_EQ(lines("\r\n", 4) + lines("", 4), "");
  std::string tall;
  for (int line = 0; line < 10000; ++line) tall += "a\n";
  // The ten thousand lines are cut down to 65 in the result.
  EXPECT_EQ(std::ranges::count(lines(tall, 4), '|'), 65) << "not without end";
  const std::string lastTwo(2, 'z');
  // 130 characters at a width of 64 make two full lines and a rest of two.
  EXPECT_EQ(lines(std::string(128, 'a') + lastTwo, 64),
            "ann:" + std::string(64, 'a') + "|:" + std::string(64, 'a') + "|:zz|:now|");
}

TEST_F(DunnetOperations, AClearTimeIsShownAsATime) {
  using Ranking = DunnetStruct::DunnetRanking;
  // 125 = 2 * 60 + 5. Minutes are not turned into hours, so 7260 becomes 121:00, and a ranking
  // that is no clear time keeps its plain number.
  EXPECT_EQ(ConvertToRankingScoreFormat(Ranking::CLEAR_TIME, 125), "02:05");
  EXPECT_EQ(ConvertToRankingScoreFormat(Ranking::CLEAR_TIME, 7260), "121:00");
  EXPECT_EQ(ConvertToRankingScoreFormat(Ranking::CRAFTED_ITEMS, 125), "125");
}

}  // namespace
