/*
 * Keeps the conversations between two users and serves the chat routes on them. say() stores a
 * message and pushes it over the live channel; the routes list conversations, page through
 * messages, move the read mark and hide a conversation. They all meet in m_talks, under a key that
 * is the same from both sides. An entry made by say() gets its first message at once, which the
 * calls of chats.back() rely on.
 */
#include <algorithm>
#include <nlohmann/json.hpp>

#include "server/game/people/words.h"
#include "server/social/social_service.h"

namespace {

using Json = SocialService::Json;
using User = SocialService::User;

constexpr int WITH_ONE = 1, LONGEST_MESSAGE = 1000;

// The smaller id comes first, so PAL00004 with PAL00002 and PAL00002 with PAL00004 find the same
// talk. minmax gives references, which the return type copies into strings.
SocialService::Talk::Names pairOf(const std::string& a, const std::string& b) { return std::minmax(a, b); }

}  // namespace

// Checks nothing about the two: /chat/send looks at friendship and length before it calls this.
void SocialService::say(User& speaker, User& listener, const std::string& text) {
  Talk& talk = m_talks[pairOf(speaker.id, listener.id)];
  // A new message brings the conversation back to the lists of both, even if one had removed it.
  talk.removedBy.clear();
  // Ids count from 1 without gaps, so the newest id equals the number of messages. The read mark
  // below uses this to count the speaker's own message as read.
  talk.chats.push_back({{"chat_id", int(talk.chats.size()) + 1},
                        {"unique_id", speaker.id},
                        {"nickname", speaker.nickname},
                        {"icon", pictureOf(speaker.icon)},
                        {"chat_type", 0},
                        {"message", text},
                        {"created_at", now()}});
  talk.readUpTo[speaker.id] = int(talk.chats.size());
  // Each of the two knows the conversation by the other's id.
  for (const auto& [to, name] : {std::pair{speaker.id, listener.id}, std::pair{listener.id, speaker.id}}) {
    // A copy, because "id" differs for each receiver and does not belong in the stored message.
    Json chat = talk.chats.back();
    chat["id"] = name, chat["id_type"] = WITH_ONE;
    live.push(to, {{"chats", Json::array({chat})}});
  }
}

void SocialService::serveTalk() {
  // Null when the type is not WITH_ONE or the two have never talked. The handlers below capture
  // this lambda by copy, as it is gone when serveTalk returns.
  const auto talkOf = [this](const User& user, const Json& fields) -> Talk* {
    const auto found = m_talks.find(pairOf(user.id, fields.value("id", "")));
    return fields.value("id_type", 0) == WITH_ONE && found != m_talks.end() ? &found->second : nullptr;
  };

  on("/chat/group/list", [this](User& user, const Json& fields) {
    Json groups = Json::array();
    for (const auto& [names, talk] : m_talks) {
      if ((names.first != user.id && names.second != user.id) || talk.removedBy.contains(user.id)) continue;
      // Relies on users staying in m_users once they have talked, since find would otherwise give
      // null.
      const User& other = *find(names.first == user.id ? names.second : names.first);
      const auto read = talk.readUpTo.find(user.id);
      groups.push_back({{"id_type", WITH_ONE},
                        {"id", other.id},
                        {"group_name", other.nickname},
                        {"owner_unique_id", other.id},
                        {"owner_nickname", other.nickname},
                        {"owner_icon", pictureOf(other.icon)},
                        {"last_chat_id", talk.chats.back()["chat_id"]},
                        {"read_chat_id", read == talk.readUpTo.end() ? 0 : read->second},
                        {"updated_at", talk.chats.back()["created_at"]}});
    }
    // Cuts the list to "count"; without that field nothing is left. The order is that of the id
    // pairs, not of time.
    if (groups.size() > fields.value("count", 0U))
      groups.erase(groups.begin() + fields.value("count", 0), groups.end());
    return Json{{"groups", groups}};
  });
  on("/chat/last_id", [=](User& user, const Json& fields) {
    const Talk* const talk = talkOf(user, fields);
    return Json{{"last_chat_id", talk ? talk->chats.back()["chat_id"] : Json(0)}};
  });
  // The newest ones from that message on, the newest first.
  on("/chat/list", [=](User& user, const Json& fields) {
    Json chats = Json::array();
    const Talk* const talk = talkOf(user, fields);
    // Counts down from the newest and starts at 0 without a talk. Of five messages, count 2 and
    // offset_id 3 give 5 and 4.
    for (std::size_t i = talk ? talk->chats.size() : 0; i-- > 0 && chats.size() < fields.value("count", 0U);)
      if (talk->chats[i]["chat_id"] >= fields.value("offset_id", 0)) chats.push_back(talk->chats[i]);
    return Json{{"chats", chats}};
  });
  on("/chat/send", [this](User& user, const Json& fields) {
    User* const other = find(fields.value("id", ""));
    if (!other || fields.value("id_type", 0) != WITH_ONE || !user.friends.contains(other->id))
      return refused(BAD_REQUEST);
    const std::string message = fields.value("message", "");
    if (!fits(message, LONGEST_MESSAGE)) return refused(BAD_REQUEST);
    say(user, *other, message);
    return Json::object();
  });
  on("/chat/read", [=](User& user, const Json& fields) {
    // The mark only moves forward: a late request with a lower chat_id changes nothing.
    if (Talk* const talk = talkOf(user, fields))
      talk->readUpTo[user.id] = std::max(talk->readUpTo[user.id], fields.value("chat_id", 0));
    return Json::object();
  });
  on("/chat/group/remove", [=](User& user, const Json& fields) {
    // Hides the talk from this user's list; the messages stay for both.
    if (Talk* const talk = talkOf(user, fields)) talk->removedBy.insert(user.id);
    return Json::object();
  });
}
