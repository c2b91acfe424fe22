/*
 * Registers the routes for friends, requests, user search and invitations. A request puts the
 * asker's id on the other user's list, and the reply takes it off again. Accepting writes both
 * users into each other's friends map and releasing erases both entries, so a friendship stands on
 * both sides or on neither. The value in that map is the owner's own mark for the friend.
 */
#include <algorithm>
#include <nlohmann/json.hpp>

#include "server/social/social_service.h"

namespace {

using Json = SocialService::Json;
using User = SocialService::User;

constexpr int MOST_FRIENDS = 100, ACCEPT = 1;

Json counts(const User& user) { return {{"total", user.friends.size()}, {"limit", MOST_FRIENDS}}; }

// Both ends are cut to the list: of 5 entries, offset 3 and count 10 give the last two, and an
// offset past the end gives none. Without a count the page is empty.
Json page(const Json& entries, const Json& fields) {
  const std::size_t begin = std::min<std::size_t>(fields.value("offset", 0), entries.size());
  const std::size_t end = std::min<std::size_t>(begin + fields.value("count", 0), entries.size());
  return Json(entries.begin() + long(begin), entries.begin() + long(end));
}

}  // namespace

void SocialService::serveFriends() {
  // The handlers outlive this function, so they capture this helper and the next one by value.
  const auto entry = [this](const User& user) {
    return Json{
        {"unique_id", user.id}, {"nickname", user.nickname}, {"comment", user.comment}, {"icon", pictureOf(user.icon)}};
  };
  const auto named = [this](const Json& fields) { return find(fields.value("unique_id", "")); };

  on("/friend/list", [=, this](User& user, const Json& fields) {
    Json friends = Json::array();
    for (const auto& [id, mark] : user.friends) {
      // Dereferenced without a check, so friends may hold only ids that find() knows. The same
      // goes for requests below.
      friends.push_back(entry(*find(id)));
      friends.back()["attribute"] = mark;
    }
    Json answer = counts(user);
    answer["friends"] = page(friends, fields);
    // The size of this page, while total from counts() is that of all friends: with 30 friends,
    // offset 20 and count 20, count is 10 and total 30.
    answer["count"] = answer["friends"].size();
    return answer;
  });
  on("/friend/request", [=](User& user, const Json& fields) {
    User* const other = named(fields);
    // An unknown id gets the same refusal as asking oneself.
    if (!other || other == &user) return refused(SELF);
    // Keeps an asker from standing twice in the list.
    if (user.friends.contains(other->id) || std::ranges::count(other->requests, user.id)) return refused(ASKED_ALREADY);
    other->requests.push_back(user.id);
    return counts(user);
  });
  on("/friend/request/receive/list", [=, this](User& user, const Json& fields) {
    Json requests = Json::array();
    for (const std::string& id : user.requests) requests.push_back(entry(*find(id)));
    return Json{{"friend_request_receives", page(requests, fields)}, {"total", requests.size()}};
  });
  on("/friend/request/reply", [=](User& user, const Json& fields) {
    User* const other = named(fields);
    // The request is used up whatever the reply is, so a second reply is refused.
    if (!other || std::erase(user.requests, other->id) == 0) return refused(NO_REQUEST);
    // Writes both sides at once. Any reply but ACCEPT just declines.
    if (fields.value("reply", 0) == ACCEPT) user.friends[other->id] = other->friends[user.id] = 1;
    return Json::object();
  });
  on("/friend/release", [=](User& user, const Json& fields) {
    // Erasing an absent key does nothing, so a repeated release or an unknown id just gets the
    // counts.
    if (User* const other = named(fields)) user.friends.erase(other->id), other->friends.erase(user.id);
    return counts(user);
  });
  on("/friend/attribute", [=](User& user, const Json& fields) {
    // Changes the asking user's mark only; the friend's own entry stays as it is.
    const auto known = user.friends.find(fields.value("unique_id", ""));
    if (known == user.friends.end()) return refused(BAD_REQUEST);
    known->second = fields.value("attribute", 1);
    return Json::object();
  });
  // It does not find friends.
  on("/user/search/list", [=, this](User& user, const Json& fields) {
    // The keyword is looked up as an id is, so there is one hit at most.
    const User* const other = find(fields.value("keyword", ""));
    if (!other || other == &user || user.friends.contains(other->id)) return Json{{"total", 0}};
    return Json{{"total", 1}, {"users", Json::array({entry(*other)})}};
  });
  // Friends who do not play this game yet: here the absent ones.
  on("/content/invite/available/list", [=, this](User& user, const Json& fields) {
    Json invites = Json::array();
    for (const auto& [account, other] : m_users)
      if (account.starts_with('@') && user.friends.contains(other.id)) invites.push_back(entry(other));
    return Json{{"content_invites", page(invites, fields)}, {"total", invites.size()}};
  });
  on("/content/invite", [=](User& user, const Json& fields) {
    if (fields.value("message", "").empty())
      return Json{{"code", int(BAD_REQUEST)}, {"detail_message", "Write a few words."}};
    // No invitation is kept or sent on; the answer only tells whether the id is a friend's.
    return named(fields) && user.friends.contains(named(fields)->id) ? Json::object() : refused(BAD_REQUEST);
  });
}
