/*
 * Answers the trophy routes of the social service from fixed lists and from the user's cleared
 * set, and pays the reward for a trophy. The cleared set is filled through /set_trophy_flag, while
 * giveTrophyReward is reached through /get_trophy_item and keeps its own set of what has been
 * paid.
 */
#include <nlohmann/json.hpp>

#include "base/text/base64.h"
#include "data/enums/item_types.h"
#include "server/game/belongings.h"
#include "server/game_server.h"
#include "server/social/social_service.h"

namespace {

using Json = SocialService::Json;
using User = SocialService::User;

constexpr const char *OURS = "QAVM", *OTHER = "HARBOUR";

Json trophy(const char* title, int id, const char* text, const char* detail, int difficulty) {
  return {{"achievement_id", std::to_string(id)},
          {"content_id", title},
          {"content_fullname", std::string(title) == OURS ? "The valley" : "The harbour of wishes"},
          {"achievement_text", text},
          {"achievement_detail", detail},
          {"difficulty", difficulty},
          {"indefinite_flag", 1},
          {"start_at", "2026-01-01 00:00:00"},
          {"end_at", "2031-01-01 00:00:00"},
          {"bit", 0}};
}

}  // namespace

void SocialService::serveTrophies() {
  on("/content/achievement", [](User& user, const Json&) {
    int bits = 0;
    // Trophy n is bit n: the default set {2} gives 4, and {0, 2} gives 5. The numbers must stay
    // within 0 to 7, since a single byte is sent.
    for (const int trophy : user.clearedTrophies) bits |= 1 << trophy;
    return Json{{"achievement", Base64::encodeForUrl(std::string(1, char(bits)))}};
  });
  on("/content/achievement/list", [](User&, const Json&) {
    // The inner braces become an array, because their elements are objects and not pairs that
    // begin with a string.
    return Json{{"achievement",
                 {trophy(OURS, 1, "A fish of a metre", "Any pond will do.", 7),
                  trophy(OURS, 2, "The first dragon", "Hatch an egg.", 2)}}};
  });
  on("/content/achievement/relation", [this](User&, const Json&) {
    Json trophies = {trophy(OTHER, 1, "Ten wishes", "Throw ten coins into the sea.", 3),
                     trophy(OTHER, 2, "A hundred wishes", "Throw a hundred.", 9),
                     trophy("OLDGAME", 1, "Too late", "It is over.", 1)};
    trophies[0]["icon_url"] = trophies[1]["icon_url"] = pictureOf(4);
    // Ends one day after the start that trophy() writes, so this entry differs from the others in
    // being over early.
    trophies[2]["end_at"] = "2026-01-02 00:00:00";
    return Json{{"achievement", trophies}};
  });
  on("/content/download/urllist", [](User&, const Json& fields) {
    // "platform_id" is echoed and required: at() throws when it is absent.
    const Json url = {
        {"content_id", OTHER}, {"platform_id", fields.at("platform_id")}, {"dl_url", "https://example.org/harbour"}};
    return Json{{"total", 1}, {"url_list", Json::array({url})}};
  });
}

Json SocialService::giveTrophyReward(Account& account, const std::string& trophy) {
  // insert both tests and marks: its second member is false for a trophy that is already in the
  // set, so a repeated request gets "002" and no second present.
  if (!userOf(account.m_strName).rewardedTrophies.insert(trophy).second) return {{"code", "002"}};
  leavePresent(m_game, account, PresentType::Brem, 0, 300, "For a trophy");
  m_game.save();
  return {{"code", "000"}};
}
