/*
 * Gives users points for occasions, lists what points can buy, and trades them for presents in the
 * game. The routes read and raise the points of the asking user. exchange() starts from a game
 * account instead, finds its User, and refuses before it changes anything; after that it takes the
 * points, notes the exchange, leaves the present and saves the game. The list and the exchange
 * both use goods(), so the price shown is the price taken.
 */
#include <algorithm>
#include <nlohmann/json.hpp>

#include "data/tables/characters/fellow_tables.h"
#include "server/game/belongings.h"
#include "server/game_server.h"
#include "server/social/social_service.h"
#include "server/web_server.h"

namespace {

using Json = SocialService::Json;
using User = SocialService::User;

// name and type are for the client's list; present, content and count describe what leavePresent()
// gets. content is the id of an item, fellow or coupon, and 0 for the other goods.
struct Good {
  int id;
  const char *name, *type;
  PresentType present;
  int content, count, price;
  bool isLimited;  // to one a day
};

// Looks ids up by name in the tables, so these must be loaded before the first call.
std::vector<Good> goods() {
  return {
      {1, "Five thousand coins", "brem", PresentType::Brem, 0, 5000, 50, false},
      {2, "Two crystals", "dragon_crystal", PresentType::VudezeDurozud, 0, 2, 100, true},
      {3, "Ten friend points", "friend_point", PresentType::FriendPoint, 0, 10, 9999, false},
      {4, "A straw hat", "item", PresentType::Item, ItemCID::names().value("straw_hat"), 1, 30, false},
      {5, "A spring spirit", "fellow", PresentType::Fellow, FellowCID::names().value("spring_spirit"), 1, 80, false},
      {6, "A rich day", "coupon", PresentType::Coupon, CouponCID::names().value("rich_day"), 1, 60, false}};
}

// Goes by the entries that exchange() writes. Each must have an item_id, since operator[] on a
// constant Json does not check for the key.
bool isLeft(const Good& good, const User& user) {
  return !good.isLimited ||
         std::ranges::none_of(user.exchanges, [&](const Json& each) { return each["item_id"] == good.id; });
}

}  // namespace

void SocialService::servePoints() {
  on("/point/get", [](User& user, const Json&) { return Json{{"total_point", user.points}}; });
  on("/point/set", [](User& user, const Json& fields) {  // each occasion pays once
    // insert() tells whether the id is new: the ids 3, 3 and 5 add 20 points in all.
    if (user.paidOccasions.insert(fields.value("point_id", 0)).second) user.points += 10;
    return Json{{"total_point", user.points}};
  });
  // A good without a limit has daily_limit 0 and remaining 1. A limited one goes to remaining 0
  // once it has been exchanged.
  on("/point/item/list", [](User& user, const Json&) {
    Json list = Json::array();
    for (const Good& good : goods())
      list.push_back({{"item_id", good.id},
                      {"alive", 1},
                      {"name", good.name},
                      {"type", good.type},
                      {"id", std::to_string(good.content)},
                      {"amount", good.count},
                      {"point", good.price},
                      {"daily_limit", good.isLimited ? 1 : 0},
                      {"remaining", isLeft(good, user) ? 1 : 0},
                      {"end_at", "2031-01-01 00:00:00"}});
    return Json{{"total", list.size()}, {"list", list}};
  });
  on("/point/item/history", [](User& user, const Json&) {
    return Json{{"total", user.exchanges.size()}, {"list", user.exchanges}};
  });
}

// For the game's web server. The goods become a present.
Json SocialService::exchange(Account& account, int goodId) {
  User& user = userOf(account.m_strName);
  const auto all = goods();
  // An iterator into all, which therefore has to live until the end of the function.
  const auto good = std::ranges::find(all, goodId, &Good::id);
  if (good == all.end()) return {{"code", "001"}, {"message", "There is no such thing."}};
  // Having just the price is enough: 50 points buy the coins and leave 0, and the total cannot
  // fall below zero here.
  if (user.points < good->price) return {{"code", "002"}};
  if (!isLeft(*good, user)) return {{"code", "003"}};
  user.points -= good->price;
  // isLeft() and the history route read these entries, so the key item_id must stay the same
  // there.
  user.exchanges.push_back(
      {{"item_id", goodId}, {"point", good->price}, {"amount", good->count}, {"created_at", now()}});
  leavePresent(m_game, account, good->present, good->content, good->count, "Exchanged for points");
  // Comes after leavePresent(), so that the present is part of what is saved.
  m_game.save();
  return {{"code", "000"}};
}
