/*
 * Keeps the rankings and answers which are running or over, who stands where, and what the places
 * pay. serveRankings() fills them with made-up scores and registers the routes. order() sorts the
 * scores of one ranking, for everyone or for a user and friends, and both the lists and a user's
 * own rank are read off its result. A score sent by a client goes into the same map, so the next
 * answer shows it. Places are counted from 1.
 */
#include <fmt/format.h>

#include <algorithm>
#include <nlohmann/json.hpp>

#include "data/enums/item_types.h"
#include "server/social/social_service.h"

namespace {

using Json = SocialService::Json;
using User = SocialService::User;
using Ranking = SocialService::Ranking;

Json place(const User& user, const std::string& icon, int order, int score) {
  return {{"unique_id", user.id}, {"nickname", user.nickname}, {"icon", icon}, {"order", order}, {"score", score}};
}

Json entry(const Ranking& ranking) {
  // The last field is a string that holds JSON, not a nested object: dump() writes it out, and the
  // reader has to parse it again.
  return {{"ranking_id", ranking.id},
          {"ranking_name", ranking.name},
          {"category", ranking.category},
          {"comment", ranking.comment},
          {"start_at", "2026-01-01 00:00:00"},
          {"end_at", ranking.isEnded ? "2026-02-01 00:00:00" : "2031-01-01 00:00:00"},
          {"json", Json{{"item_category", int(ItemCategoryType::Equipment)}}.dump()}};
}

// The ranges overlap: place 1 lies in all three, place 10 in the last two, place 50 only in the
// last. They are the same for every ranking, and the id is sent back unchecked.
Json rewards(User&, const Json& fields) {
  const auto reward = [](int first, int last, const char* type, int amount) {
    return Json{{"position_start", first},
                {"position_end", last},
                {"reward_type", type},
                {"reward_id", 0},
                {"reward_amount", amount}};
  };
  return {{"ranking_id", fields.value("ranking_id", 0)},
          {"reward_list",
           {reward(1, 1, "dragon_crystal", 20), reward(1, 10, "brem", 5000), reward(1, 100, "friend_point", 50)}}};
}

}  // namespace

// Times are the fewer the better.
std::vector<std::pair<std::string, int>> SocialService::order(const Ranking& ranking, const User* friendsOf) const {
  std::vector<std::pair<std::string, int>> places;
  // Without friendsOf everyone counts; with it, only that user and the friends.
  for (const auto& [id, score] : ranking.scores)
    if (!friendsOf || id == friendsOf->id || friendsOf->friends.contains(id)) places.emplace_back(id, score);
  const bool isTime = ranking.category == 2;
  // With 100 and 140, a ranking by time puts 100 first, the others 140. The sort is stable, so
  // equal scores keep the map's order, and entries do not change places between two pages of a
  // list.
  std::ranges::stable_sort(
      places, [&](const auto& a, const auto& b) { return isTime ? a.second < b.second : a.second > b.second; });
  return places;
}

void SocialService::serveRankings() {
  // The order matters: rankings[1] below is the second one, The best friend. Its 130 extra scores
  // run from 4990 for OLD00001 down to 3700 for OLD00130.
  rankings = {{1, 2, "The fastest feet", "The shortest way through the wood.", false},
              {2, 3, "The best friend", "Friend points count.", false},
              {3, 4, "The busiest hands", "Whatever is crafted counts.", false},
              {4, 0, "The old summer games", "They are over.", true}};
  // Many who are nowhere else.
  for (int i = 1; i <= 130; ++i) rankings[1].scores[fmt::format("OLD{:05}", i)] = 5000 - i * 10;
  // The right side is worked out before the new entry is made, so a ranking that was empty gets
  // 100, 140 and 180. The second one already has 130 scores and gets 5300, 5340 and 5380, which
  // puts these three above all the others.
  for (Ranking& ranking : rankings)
    for (const char* const absent : {"@Marigold", "@Oswin", "@Tilda"})
      ranking.scores[userOf(absent).id] = 100 + 40 * int(ranking.scores.size());

  // Makes a handler for either kind. The rankings are read when a request comes, not when the
  // route is registered.
  const auto list = [this](bool isEnded) {
    return [=, this](User&, const Json&) {
      Json entries = Json::array();
      for (const Ranking& ranking : rankings)
        if (ranking.isEnded == isEnded) entries.push_back(entry(ranking));
      return Json{{"ranking_list", entries}};
    };
  };
  on("/ranking/master/holding/list", list(false));
  on("/ranking/master/finished/list", list(true));

  // Null for an unknown id. The pointer leads into rankings itself, so that a score can be written
  // through it; it must not be kept across a change to that list.
  const auto of = [this](const Json& fields) -> Ranking* {
    const auto found = std::ranges::find(rankings, fields.value("ranking_id", 0), &Ranking::id);
    return found == rankings.end() ? nullptr : &*found;
  };
  const auto page = [=, this](bool isAmongFriends) {
    return [=, this](User& user, const Json& fields) {
      const Ranking* const ranking = of(fields);
      if (!ranking) return refused(BAD_REQUEST);
      const auto places = order(*ranking, isAmongFriends ? &user : nullptr);
      Json rows = Json::array();
      // Offset 20 and count 10 give the places 21 to 30. Without a count there are no rows, but
      // total still tells the number of places.
      for (std::size_t i = fields.value("offset", 0U); i < places.size() && rows.size() < fields.value("count", 0U);
           ++i) {
        const auto& [id, score] = places[i];
        const User* const known = find(id);
        // Ids without a User, such as the OLD ones, are shown with the id as their name and
        // without a picture.
        const User stranger{.id = id, .nickname = id};
        rows.push_back(place(known ? *known : stranger, known ? pictureOf(known->icon) : "", int(i) + 1, score));
      }
      return Json{{"ranking", rows}, {"total", places.size()}};
    };
  };
  for (const char* const path : {"/ranking/list", "/ranking/finished/list"}) on(path, page(false));
  on("/ranking/list/dunfriend", page(true));

  // Sorts the whole ranking for each call. A user without a score has the rank -1.
  const auto rankOf = [this](const Ranking& ranking, const User& user, bool isAmongFriends) {
    const auto places = order(ranking, isAmongFriends ? &user : nullptr);
    const auto own = std::ranges::find(places, user.id, [](const auto& each) { return each.first; });
    return own == places.end() ? -1 : int(own - places.begin()) + 1;
  };
  const auto detail = [=](bool isAmongFriends) {
    return [=](User& user, const Json& fields) {
      const Ranking* const ranking = of(fields);
      if (!ranking) return refused(BAD_REQUEST);
      const auto score = ranking->scores.find(user.id);
      // order follows the route, while dunfriend_order is among friends on either route. Without a
      // score, the ranks are -1 and the score is 0.
      return Json{{"order", rankOf(*ranking, user, isAmongFriends)},
                  {"dunfriend_order", rankOf(*ranking, user, true)},
                  {"score", score == ranking->scores.end() ? 0 : score->second}};
    };
  };
  for (const char* const path : {"/ranking/user/detail", "/ranking/finished/user/detail"}) on(path, detail(false));
  on("/ranking/finished/dunfriend/user/detail", detail(true));
  on("/ranking/user/modify", [=](User& user, const Json& fields) {
    Ranking* const ranking = of(fields);
    // An ended ranking takes no more scores, so its final order stands.
    if (!ranking || ranking->isEnded) return refused(BAD_REQUEST);
    // The new score replaces the old one even when it is worse.
    ranking->scores[user.id] = fields.value("ranking_score", 0);
    return Json::object();
  });

  // Pays and stores nothing; it only confirms that the ranking exists.
  on("/ranking/reward/set",
     [=](User&, const Json& fields) { return of(fields) ? Json::object() : refused(BAD_REQUEST); });

  for (const char* const path : {"/ranking/master/reward/list", "/ranking/master/reward/dunfriend/list"})
    on(path, rewards);
}
