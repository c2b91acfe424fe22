/*
 * Asks the service for rankings, places and rewards, sends new scores, and formats scores for
 * display. Three small helpers build the requests, by list, by page and by single ranking, and the
 * public functions mostly choose the path. The shared state is `caches().rankingScores`, filled by
 * the player's place in a running ranking and by each score sent. A missing entry there means
 * unknown, which differs from a score of zero.
 */
#include "game/social/dunnet/dunnet_rankings.h"

#include <fmt/format.h>

#include <nlohmann/json.hpp>

#include "data/constants/const_tids.h"
#include "data/constants/const_vars.h"
#include "data/text_l10n.h"
#include "game/social/dunnet/dunnet_caches.h"

namespace qd_DunnetHelper {

namespace {

// The key here is spelled differently from the one in `requestPage`, so the two must not be
// brought into line with each other.
void requestList(const char* api, int offset, int count, Reply reply, bool bUseLoadingUI) {
  RequestWithKey(api,
                 {{"content_id", kv_ConstVars::DUNNETHELPER_CONTENT_ID_DUMMY},
                  {"offest", offset},  // as the service spells it
                  {"count", count}},
                 std::move(reply), bUseLoadingUI);
}

void requestPage(const char* api, int rankingId, int offset, int count, Reply reply) {
  RequestWithKey(api, {{"ranking_id", rankingId}, {"offset", offset}, {"count", count}}, std::move(reply));
}

void requestOf(const char* api, int rankingId, Reply reply, bool bUseLoadingUI) {
  RequestWithKey(api, {{"ranking_id", rankingId}}, std::move(reply), bUseLoadingUI);
}

}  // namespace

void RequestRank_GetRankingList_Ing(int offset, int count, Reply reply, bool bUseLoadingUI) {
  requestList("/ranking/master/holding/list", offset, count, std::move(reply), bUseLoadingUI);
}
void RequestRank_GetRankingList_Ended(int offset, int count, Reply reply) {
  requestList("/ranking/master/finished/list", offset, count, std::move(reply), true);
}

void RequestRank_GetRanking_Ing(int rankingId, int offset, int count, Reply reply) {
  requestPage("/ranking/list", rankingId, offset, count, std::move(reply));
}
void RequestRank_GetRanking_Ended(int rankingId, int offset, int count, Reply reply) {
  requestPage("/ranking/finished/list", rankingId, offset, count, std::move(reply));
}
void RequestRank_GetDunTomoRanking(int rankingId, int offset, int count, Reply reply) {
  requestPage("/ranking/list/dunfriend", rankingId, offset, count, std::move(reply));
}

void RequestRank_GetPlayerRanking_Ing(int rankingId, Reply reply) {
  const auto keep = [=](const kv_WebValue& answer) {
    // An empty score is not stored as zero, since `HasRankingScore` would then report a score the
    // player does not have. An earlier entry stays in that case.
    if (!answer["score"].text().empty()) caches().rankingScores[rankingId] = answer["score"].integer();
  };
  requestOf("/ranking/user/detail", rankingId, after(keep, std::move(reply)), false);
}
// Results of ended rankings go to the caller alone; the kept scores are not touched.
void RequestRank_GetPlayerRanking_Ended(int rankingId, Reply reply) {
  requestOf("/ranking/finished/user/detail", rankingId, std::move(reply), false);
}
void RequestRank_GetPlayerDunTomoRanking_Ended(int rankingId, Reply reply) {
  requestOf("/ranking/finished/dunfriend/user/detail", rankingId, std::move(reply), false);
}

void RequestRank_GetRankingRewards(int rankingId, Reply reply) {
  requestOf("/ranking/master/reward/list", rankingId, std::move(reply), true);
}
void RequestRank_GetDuntomoRankingRewards(int rankingId, Reply reply) {
  requestOf("/ranking/master/reward/dunfriend/list", rankingId, std::move(reply), true);
}
void RequestRank_SetRewardRecieved(int rankingId, int rewardId, int rewardStatus, Reply reply) {
  RequestWithKey("/ranking/reward/set",
                 {{"ranking_id", rankingId}, {"reward_id", rewardId}, {"reward_status", rewardStatus}},
                 std::move(reply));
}

// Kept when it is sent, or the next gain would overwrite this one. A failure leaves it unknown.
void RequestRank_UpdateRankingData(int rankingId, int rankingScore, Reply reply) {
  caches().rankingScores[rankingId] = rankingScore;
  // Erases only its own score. If 500 and then 700 are sent and the 500 fails, the kept 700 stays.
  // If the 700 fails, the entry goes and does not fall back to 500.
  const auto forget = [=] {
    if (GetRankingScore(rankingId) == rankingScore) caches().rankingScores.erase(rankingId);
  };
  // Success passes straight through because the score is already kept. The other two ends forget
  // it before the caller hears, so a callback that looks it up does not find the failed score.
  RequestWithKey("/ranking/user/modify", {{"ranking_id", rankingId}, {"ranking_score", rankingScore}},
                 {reply.onSuccess,
                  [=](const kv_WebValue& answer) {
                    forget();
                    reply.onFailed(answer);
                  },
                  [=] {
                    forget();
                    reply.onDropped();
                  }});
}

bool HasRankingScore(int rankingId) { return caches().rankingScores.contains(rankingId); }
// Looks before indexing, because `[]` would insert a zero and make `HasRankingScore` true from
// then on. A result of 0 can mean either unknown or a real zero, so ask `HasRankingScore` where
// that matters.
int GetRankingScore(int rankingId) { return HasRankingScore(rankingId) ? caches().rankingScores[rankingId] : 0; }

std::string GetRankingScoreTitle(int category) {
  return kv_TextL10N::INST().Get(category == DunnetStruct::DunnetRanking::CLEAR_TIME
                                     ? kv_ConstTIDs::DUNRANKINGDETAIL_SCORE_TITLE_CLEAR_TIME
                                     : kv_ConstTIDs::DUNRANKINGDETAIL_SCORE_TITLE_DEFAULT);
}

// Clear times are taken as seconds and shown as minutes and seconds: 125 gives 02:05. There is no
// hour part, so 3725 gives 62:05, and from 6000 on the minutes take three digits. Other categories
// show the plain number.
std::string ConvertToRankingScoreFormat(int category, int score) {
  if (category != DunnetStruct::DunnetRanking::CLEAR_TIME) return std::to_string(score);
  return fmt::format("{:02}:{:02}", score / 60, score % 60);
}

}  // namespace qd_DunnetHelper
