#pragma once

#include <map>
#include <nlohmann/json_fwd.hpp>

#include "objects/call.h"

// The social service's rankings. While its client is not logged in, nothing is sent and nobody is called back.
namespace qd_DunnetHelper {

using Answer = kv_Call<const nlohmann::json&>;

// Stands for the logged-in client, which is still to be built.
class RankingService {
 public:
  virtual void list(Answer onSuccess) = 0;
  virtual void askScore(int rankingId, kv_Call<const nlohmann::json&, int /*score*/> onSuccess) = 0;
  virtual void sendScore(int rankingId, int score) = 0;
  std::map<int, int> scores;

 protected:
  ~RankingService() = default;
};
inline RankingService* rankingService = nullptr;

// The player's own scores, as far as they have been asked for or sent.
inline bool HasRankingScore(int rankingId) { return rankingService && rankingService->scores.contains(rankingId); }
inline int GetRankingScore(int rankingId) { return HasRankingScore(rankingId) ? rankingService->scores[rankingId] : 0; }
inline void setRankingScore(int rankingId, int score) {
  if (rankingService) rankingService->scores[rankingId] = score;
}

inline void RequestRank_GetRankingList_Ing(int /*offset*/, int /*count*/, Answer onSuccess,
                                           kv_Call<> /*onFail*/ = nullptr, bool /*useLoadingUI*/ = true) {
  if (rankingService) rankingService->list(std::move(onSuccess));
}

inline void RequestRank_GetPlayerRanking_Ing(int rankingId,
                                             kv_Call<const nlohmann::json&, int /*rankingId*/> onSuccess) {
  if (!rankingService) return;
  rankingService->askScore(rankingId, [=](const nlohmann::json& answer, int score) {
    setRankingScore(rankingId, score);
    onSuccess(answer, rankingId);
  });
}

}  // namespace qd_DunnetHelper

class DunRanking_UI {
 public:
  static void RequestUpdateRankingScore(int rankingId, int score) {
    if (qd_DunnetHelper::rankingService) qd_DunnetHelper::rankingService->sendScore(rankingId, score);
  }
};
