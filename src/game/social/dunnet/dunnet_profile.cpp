/*
 * Reads and changes the player's profile, loads the pictures to choose from, and handles push
 * settings, all through `RequestWithKey`. The player's own profile and the pictures go into
 * `caches()`, while another user's profile and the push answers go to the caller alone. Several
 * requests take the player's ids from the session at the moment of the call, so these must be
 * filled in before.
 */
#include "game/social/dunnet/dunnet_profile.h"

#include <nlohmann/json.hpp>

#include "base/lists/lookup.h"
#include "game/social/dunnet/dunnet_caches.h"

using DunnetStruct::DunnetResource;

namespace qd_DunnetHelper {

namespace {

constexpr int RESOURCE_CATEGORY_ID = 7, PAGE = 100;

// For the player's own profile only. `IsProfileReady` goes up last, once the other fields are
// filled.
void takeProfile(const kv_WebValue& answer) {
  Caches& kept = caches();
  kept.PlayerIconUrl = answer["icon"].text();
  kept.PlayerIconSmallUrl = answer["icon_s"].text();
  kept.PlayerComment = answer["comment"].text();
  kept.ConfigTimelinePrivacy = answer["timeline_privacy"].integer();
  kept.ConfigProfilePrivacy = answer["profile_privacy"].integer();
  kept.ConfigDuntalkPrivacy = answer["duntalk_privacy"].integer();
  kept.IsProfileReady = true;
}

// Entries of another category are passed over. The rest go to the list of their own type, not
// necessarily the one asked for, and an id already in that list is not added again.
void AddResources(const kv_WebValue& resources) {
  for (const kv_WebValue& entry : resources.items())
    if (const DunnetResource resource(entry); resource.resource_category_id == RESOURCE_CATEGORY_ID)
      if (auto& kept = caches().IconList[resource.resource_type];
          !kv_FirstWith(kept, &DunnetResource::resource_id, resource.resource_id))
        kept.push_back(resource);
}

void requestResources(int resourceType, int offset, const Reply& reply) {
  // The first page replaces the list, so its old size must not count. Otherwise a refresh that
  // brings back the same 70 pictures would look like no progress and stop after one page.
  const std::size_t known = offset == 0 ? 0 : caches().IconList[resourceType].size();
  const auto onPage = [=](const kv_WebValue& answer) {
    // Emptied when the first page arrives, not when it is asked for, so a failed first request
    // leaves the old pictures. A failure on a later page leaves the pages taken so far.
    if (offset == 0) caches().IconList[resourceType].clear();
    AddResources(answer["resources"]);
    const int count = answer["count"].integer();
    const std::size_t all = caches().IconList[resourceType].size();
    // A short page is the last one. A page that adds nothing to the list also ends the run, which
    // keeps repeated answers from going on for ever.
    if (count < PAGE || all <= known || all >= kv_WebValue::MOST_ITEMS) return reply.onSuccess(answer);
    // Moves on by the service's count, not by the list's size, because some entries are not kept.
    // If 70 of 100 were kept, the next offset is still 100.
    requestResources(resourceType, offset + count, reply);
  };
  RequestWithKey("/resource/preset/list", {{"resource_type", resourceType}, {"offset", offset}, {"count", PAGE}},
                 {onPage, reply.onFailed, reply.onDropped});
}

}  // namespace

void RequestProfile_GetPlayer(Reply reply) {
  RequestWithKey("/profile", {{"unique_id", session().PlayerUniqueId}}, after(takeProfile, std::move(reply)));
}

void RequestProfile_GetOtherUser(const std::string& userUniqueId, Reply reply, bool bUseLoadingUI) {
  RequestWithKey("/profile", {{"unique_id", userUniqueId}}, std::move(reply), bUseLoadingUI);
}

void RequestProfile_Modify(const ProfileChange& change, Reply reply) {
  nlohmann::json fields;
  const auto add = [&](const char* name, const auto& value) {
    if (value) fields[name] = *value;
  };
  add("nickname", change.nickName);
  add("icon_id", change.iconId);
  add("comment", change.comment);
  add("profile_skin_id", change.profileSkinId);
  add("profile_priacy", change.profilePrivacy);  // as the service spells it
  add("duntalk_privacy", change.duntalkPrivacy);
  // `fields` stays null until the first value is added, so null means there is nothing to change.
  if (fields.is_null()) return;
  // The name is copied into the handler, as `change` may be gone when the answer comes. The
  // session takes it only on success; the cached comment and icon wait for the next
  // `RequestProfile_GetPlayer`.
  const auto takeName = [name = change.nickName](const kv_WebValue&) {
    if (name) session().PlayerNickName = *name;
  };
  RequestWithKey("/profile/modify", fields, after(takeName, std::move(reply)));
}

void RequestResource_GetPresetList(int resourceType, Reply reply) { requestResources(resourceType, 0, reply); }

void RequestPush_Regist(const std::string& deviceKey, Reply reply) {
  RequestWithKey("/push/register", {{"device_key", deviceKey}, {"content_user_id", session().playerContentUserId}},
                 std::move(reply));
}

void RequestPush_GetSetting(Reply reply) {
  RequestWithKey("/push/setting/setting", {{"content_user_id", session().playerContentUserId}}, std::move(reply));
}

void RequestPush_ChangeSetting(const PushSwitches& switches, Reply reply) {
  RequestWithKey("/push/setting/modify",
                 {{"content_user_id", 1},  // for everybody
                  {"app", switches.appPush},
                  {"all", switches.dunnetAll},
                  {"profile", switches.dunnetProfile},
                  {"friend", switches.dunnetFriend},
                  {"timeline", switches.dunnetTimeline},
                  {"chat", switches.dunnetChat},
                  {"game", switches.dunnetInvite}},
                 std::move(reply));
}

}  // namespace qd_DunnetHelper
