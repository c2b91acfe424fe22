#pragma once

#include <optional>
#include <string>

#include "game/social/dunnet/dunnet_helper.h"

// The player's profile at the social service, the pictures to choose from, and what its applications may announce.
namespace qd_DunnetHelper {

void RequestProfile_GetPlayer(Reply reply);  // into the caches
void RequestProfile_GetOtherUser(const std::string& userUniqueId, Reply reply, bool bUseLoadingUI = true);

// Only what is given changes. Nothing at all sends nothing, and calls nobody.
struct ProfileChange {
  std::optional<std::string> nickName, comment;
  std::optional<int> iconId, profileSkinId, profilePrivacy, duntalkPrivacy;
};
void RequestProfile_Modify(const ProfileChange& change, Reply reply);

constexpr int RESOURCE_PROFILE_ICONS = 11;
void RequestResource_GetPresetList(int resourceType, Reply reply);  // all pages, into the caches

void RequestPush_Regist(const std::string& deviceKey, Reply reply = {});
void RequestPush_GetSetting(Reply reply);
struct PushSwitches {
  bool appPush, dunnetAll, dunnetProfile, dunnetFriend, dunnetTimeline, dunnetChat, dunnetInvite;
};
void RequestPush_ChangeSetting(const PushSwitches& switches, Reply reply = {});

}  // namespace qd_DunnetHelper
