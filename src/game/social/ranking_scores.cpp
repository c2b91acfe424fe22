#include "game/social/ranking_scores.h"

#include <algorithm>
#include <climits>
#include <map>
#include <memory>

#include "game/social/dunnet_rankings.h"

using DunnetStruct::DunnetRanking;

namespace {

constexpr int TRIES = 3, LIST_SIZE = 100;

// The counts that wait for the player's score, by ranking. Each belongs to its request, and ends with one that fails.
auto& waitingCounts = *new std::map<int, std::weak_ptr<std::int64_t>>;

void raiseHeldScore(int rankingId, std::int64_t count) {
  if (count <= 0) return;
  const std::int64_t score = qd_DunnetHelper::GetRankingScore(rankingId) + count;
  RequestUpdateRankingScore(rankingId, int(std::min<std::int64_t>(score, INT_MAX)));
}

void sendScore(int rankId, int score, int tries) {
  const auto onFailed = [=](const kv_WebValue&) {
    if (tries > 1) sendScore(rankId, score, tries - 1);
  };
  qd_DunnetHelper::RequestRank_UpdateRankingData(rankId, score, {nullptr, onFailed});
}

}  // namespace

void forEachRanking(DunnetRanking::Category category, std::function<bool(const DunnetRanking&)> use) {
  const auto onList = [category, use = std::move(use)](const kv_WebValue& answer) {
    for (const kv_WebValue& entry : answer["ranking_list"].items())
      if (const DunnetRanking ranking(entry); ranking.ranking_category == category && !use(ranking)) return;
  };
  qd_DunnetHelper::RequestRank_GetRankingList_Ing(0, LIST_SIZE, {onList}, false);
}

// One request at a time: the answer to a second would put the old score back.
void raiseRankingScore(int rankingId, std::int64_t count) {
  if (qd_DunnetHelper::HasRankingScore(rankingId)) return raiseHeldScore(rankingId, count);
  if (const auto waiting = waitingCounts[rankingId].lock()) {
    *waiting += count;
    return;
  }
  const auto waiting = std::make_shared<std::int64_t>(count);
  waitingCounts[rankingId] = waiting;
  const auto onScore = [=](const kv_WebValue&) {
    waitingCounts.erase(rankingId);
    raiseHeldScore(rankingId, *waiting);
  };
  qd_DunnetHelper::RequestRank_GetPlayerRanking_Ing(rankingId, {onScore});
}

void RequestUpdateRankingScore(int rankId, int score) { sendScore(rankId, score, TRIES); }
