/*
 * Wraps the service's friend requests and keeps the cached list and counts in step with the
 * answers. Requests go through RequestWithKey; where an answer changes the cache, after() puts
 * that change ahead of the caller's own success, so the caller finds the cache up to date.
 * Releasing a friend at the service leaves the cached entry, which ReleaseFriend takes out.
 */
#include "game/social/dunnet/dunnet_friends.h"

#include <nlohmann/json.hpp>

#include "base/lists/lookup.h"
#include "data/constants/const_vars.h"
#include "game/social/dunnet/dunnet_caches.h"
#include "platform/clock.h"

namespace qd_DunnetHelper {

namespace {

constexpr const char* SINCE_EVER = "1970-01-01 00:00:00";
constexpr int PAGE = 100, CAUSE = 1, BY_UNIQUE_ID = 0;

void takeCounts(const kv_WebValue& answer) {
  // An answer without a number keeps the old one instead of overwriting it.
  if (!answer["total"].text().empty()) caches().FriendsTotalCount = answer["total"].integer();
  if (!answer["limit"].text().empty()) caches().FriendsLimitCount = answer["limit"].integer();
}

// Pages can overlap when the list changes between requests; a friend already held is passed over,
// with its old entry kept.
void AddFriends(const kv_WebValue& friends) {
  for (const kv_WebValue& entry : friends.items())
    if (!IsDunFriend(entry["unique_id"].text())) caches().Friends.emplace_back(entry);
}

void requestAll(int offset, const Reply& reply) {
  // The first page counts from nothing, as its answer empties the cache. A full page of 100 that
  // adds friends leads on to offset 100, and one with 30 ends the round. A page that adds nobody
  // also ends it, or a service repeating full pages would be asked without end.
  const std::size_t known = offset == 0 ? 0 : caches().Friends.size();
  const auto onPage = [=](const kv_WebValue& answer) {
    reply.onSuccess(answer);
    const int count = answer["count"].integer();
    const std::size_t all = caches().Friends.size();
    if (count >= PAGE && all > known && all < kv_WebValue::MOST_ITEMS) requestAll(offset + count, reply);
  };
  RequestFriend_GetList(offset, PAGE, {onPage, reply.onFailed, reply.onDropped});
}

}  // namespace

void RequestFriend_GetList(int offset, int count, Reply reply) {
  const auto take = [offset](const kv_WebValue& answer) {
    // Emptied only when the answer is there, so the old list stays readable until then and after a
    // failure.
    if (offset == 0) caches().Friends.clear();
    AddFriends(answer["friends"]);
    takeCounts(answer);
    caches().FriendsUpdateTime = platform::nowMs();
  };
  RequestWithKey("/friend/list", {{"from_datetime", SINCE_EVER}, {"offset", offset}, {"count", count}},
                 after(take, std::move(reply)));
}

void RequestFriend_GetListAll(Reply reply) { requestAll(0, reply); }

void RequestFriend_ReceivedRequestList(int offset, int count, Reply reply) {
  const auto take = [](const kv_WebValue& answer) { caches().NewFriendsRequestNum = answer["total"].integer(); };
  RequestWithKey("/friend/request/receive/list", {{"offset", offset}, {"count", count}}, after(take, std::move(reply)));
}

void RequestFriend_GetPossibleInviteList(int offset, int count, Reply reply) {
  RequestWithKey("/content/invite/available/list", {{"offset", offset}, {"count", count}}, std::move(reply));
}

void RequestFriend_SearchByDuntomoPass(const std::string& unique_id, Reply reply) {
  RequestWithKey("/user/search/list", {{"keyword_type", BY_UNIQUE_ID}, {"keyword", unique_id}}, std::move(reply));
}

void RequestFriend_Request(const std::string& unique_id, Reply reply) {
  RequestWithKey("/friend/request", {{"unique_id", unique_id}, {"message", ""}, {"cause", CAUSE}},
                 after(takeCounts, std::move(reply)));
}

void RequestFriend_ReplyToRequest(const std::string& uniqueId, FriendReply answer, Reply reply) {
  RequestWithKey("/friend/request/reply", {{"unique_id", uniqueId}, {"reply", int(answer)}}, std::move(reply));
}

void RequestFriend_Release(const std::string& unique_id, Reply reply) {
  RequestWithKey("/friend/release", {{"unique_id", unique_id}}, after(takeCounts, std::move(reply)));
}

void RequestFriend_Invite(const std::string& uniqueId, const std::string& msg, Reply reply) {
  RequestWithKey(
      "/content/invite",
      {{"unique_id", uniqueId}, {"content_id", kv_ConstVars::DUNNETHELPER_CONTENT_ID_DUMMY}, {"message", msg}},
      std::move(reply));
}

void RequestFriendAttrModify(const std::string& unique_id, FriendMark attribute, Reply reply) {
  const auto take = [=](const kv_WebValue&) {
    // Looked up when the answer comes, as the friend may be gone or the list replaced by then.
    if (auto* known = GetDunFriend(unique_id)) known->attribute = attribute;
  };
  RequestWithKey("/friend/attribute", {{"unique_id", unique_id}, {"attribute", int(attribute)}},
                 after(take, std::move(reply)));
}

void ReleaseFriend(const std::string& uniqueId) {
  std::erase_if(caches().Friends, [&](const auto& known) { return known.unique_id == uniqueId; });
}

DunnetStruct::DunnetFriend* GetDunFriend(const std::string& uniqueId) {
  // Points into the cached vector, so it holds only until Friends changes.
  return kv_FirstWith(caches().Friends, &DunnetStruct::DunnetFriend::unique_id, uniqueId);
}

}  // namespace qd_DunnetHelper
