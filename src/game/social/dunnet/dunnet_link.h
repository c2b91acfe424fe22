#pragma once

#include <string>

#include "objects/call.h"
#include "protocol/web_request_helper.h"

// What the game's own web server does at the social service for the player.
namespace qd_DunnetHelper {

// Sets Session::IsConnected and the portal's key. Its end tells nothing of what came out: look at the session.
void RequestCheckConnectedWithPYX(kv_Call<> onComplete, kv_Call<> onError = nullptr, kv_Call<> onDropped = nullptr);
// Links the game's account to the player's at the service. One that is neither done nor refused is dropped.
void RequestConnectWithPyxOnJoin(const std::string& uniqueId, kv_Call<> onComplete = nullptr,
                                 kv_Call<> onFailed = nullptr, kv_Call<> onDropped = nullptr);

// Each of these ends in one call. A failure has a text for the player.
using TrophyFailure = kv_Call<const std::string&>;
void RequestAchievement_Reward_Sync(kv_Call<> onSuccess = nullptr, TrophyFailure onFailed = nullptr);
void RequestAchievement_Flag_Sync(kv_Call<> onSuccess = nullptr, TrophyFailure onFailed = nullptr);
void RequestAchievement_GetItem(const std::string& contentId, const std::string& achievementId, kv_Call<> onSuccess,
                                TrophyFailure onFailed);

void RequestAchievement_SetComplete(const std::string& achievementId, kv_Call<> onSuccess, kv_Call<> onFailed,
                                    kv_Call<> onDropped = nullptr);

// The loader gets the raw answer. One that is lost may have taken the points.
void RequestPointExchange(int itemID, int itemAmount, qd_WebRequestHelper::Loader loader);
void RequestPushRegister(const std::string& deviceKey);

}  // namespace qd_DunnetHelper
