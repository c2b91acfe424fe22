#include "game/social/dunnet/ranking_scores.h"

#include <algorithm>
#include <climits>
#include <map>
#include <memory>

#include "game/social/dunnet/dunnet_caches.h"
#include "game/social/dunnet/dunnet_rankings.h"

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

// One at a time, or an older score could win. Nothing is under way any more once the service has been left.
void sendNewest(int rankId, int tries) {
  auto& underWay = qd_DunnetHelper::caches().scoresUnderWay;
  const int score = underWay[rankId];
  const auto end = [=, &underWay] { underWay.erase(rankId); };
  const auto onSuccess = [=, &underWay](const kv_WebValue&) {
    const auto newest = underWay.find(rankId);
    if (newest != underWay.end() && newest->second != score) sendNewest(rankId, TRIES);
    else end();
  };
  const auto onFailed = [=, &underWay](const kv_WebValue&) {
    if (tries > 1 && underWay.contains(rankId)) sendNewest(rankId, tries - 1);
    else end();
  };
  qd_DunnetHelper::RequestRank_UpdateRankingData(rankId, score, {onSuccess, onFailed, end});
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

void RequestUpdateRankingScore(int rankId, int score) {
  auto& caches = qd_DunnetHelper::caches();
  const bool isFirst = caches.scoresUnderWay.insert_or_assign(rankId, score).second;
  if (isFirst) sendNewest(rankId, TRIES);
  else caches.rankingScores[rankId] = score;
}
