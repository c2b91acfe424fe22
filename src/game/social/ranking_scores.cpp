#include "game/social/ranking_scores.h"

#include <algorithm>
#include <climits>
#include <memory>
#include <nlohmann/json.hpp>

#include "base/json.h"
#include "game/social/rankings.h"

namespace {

using Json = nlohmann::json;

// The counts that wait for the player's score, by ranking. Each belongs to its request, and ends with one that fails.
auto& waitingCounts = *new std::map<int, std::weak_ptr<std::int64_t>>;

void raiseHeldScore(int rankingId, std::int64_t count) {
  if (count <= 0) return;
  const int score = int(std::min<std::int64_t>(qd_DunnetHelper::GetRankingScore(rankingId) + count, INT_MAX));
  qd_DunnetHelper::setRankingScore(rankingId, score);  // or the next raise would overwrite this one
  DunRanking_UI::RequestUpdateRankingScore(rankingId, score);
}

}  // namespace

void forEachRanking(int category, std::function<bool(int, const Json&)> use) {
  const auto onList = [category, use = std::move(use)](const Json& answer) {
    for (const Json& ranking : kv_JsonElements(kv_JsonMember(answer, "ranking_list")))
      if (kv_JsonNumber(kv_JsonMember(ranking, "category")) == category &&
          !use(kv_JsonNumber(kv_JsonMember(ranking, "ranking_id")), ranking))
        return;
  };
  qd_DunnetHelper::RequestRank_GetRankingList_Ing(0, 100, onList, nullptr, false);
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
  const auto onScore = [waiting](const Json&, int id) { waitingCounts.erase(id), raiseHeldScore(id, *waiting); };
  qd_DunnetHelper::RequestRank_GetPlayerRanking_Ing(rankingId, onScore);
}
