#pragma once

#include <functional>
#include <string>

#include "game/social/dunnet/dunnet_helper.h"
#include "game/social/dunnet/dunnet_struct.h"

// The social service's rankings: ongoing ("Ing"), finished ("Ended"), and among friends ("DunTomo").
namespace qd_DunnetHelper {

void RequestRank_GetRankingList_Ing(int offset, int count, Reply reply, bool bUseLoadingUI = true);
void RequestRank_GetRankingList_Ended(int offset, int count, Reply reply);
void RequestRank_GetRanking_Ing(int rankingId, int offset, int count, Reply reply);
void RequestRank_GetRanking_Ended(int rankingId, int offset, int count, Reply reply);
void RequestRank_GetDunTomoRanking(int rankingId, int offset, int count, Reply reply);
void RequestRank_GetPlayerRanking_Ing(int rankingId, Reply reply);  // keeps the score
void RequestRank_GetPlayerRanking_Ended(int rankingId, Reply reply);
void RequestRank_GetPlayerDunTomoRanking_Ended(int rankingId, Reply reply);
void RequestRank_GetRankingRewards(int rankingId, Reply reply);
void RequestRank_GetDuntomoRankingRewards(int rankingId, Reply reply);
void RequestRank_SetRewardRecieved(int rankingId, int rewardId, int rewardStatus, Reply reply = {});

// The player's own scores, as far as they have been asked for or sent.
void RequestRank_UpdateRankingData(int rankingId, int rankingScore, Reply reply);
bool HasRankingScore(int rankingId);
int GetRankingScore(int rankingId);

std::string GetRankingScoreTitle(int category);
std::string ConvertToRankingScoreFormat(int category, int score);  // a clear time as "02:05"

}  // namespace qd_DunnetHelper
