/*
 * Serves users' profiles, the pictures they choose from, and their push settings. A picture is
 * known by its number from 1 to PICTURES: this is a user's icon, the file's name in the address,
 * and the resource_id in the preset list. pictureOf() builds the addresses that serveProfiles()
 * answers, so the two must change together. Changes go straight into the User object, and nothing
 * here writes them to disk.
 */
#include <fmt/format.h>

#include <nlohmann/json.hpp>

#include "data/constants/const_vars.h"
#include "forged_sample.h"
#include "platform/files.h"
#include "server/game/people/words.h"
#include "server/social/social_service.h"
#include "server/web_server.h"

std::string SocialService::pictureOf(int icon) const {
  // Icon 7 gives the server's address and then /pictures/00011/7.png.
  return fmt::format("{}/pictures/00011/{}.png", m_web.address(), icon);
}

void SocialService::serveProfiles() {
  for (int icon = 1; icon <= PICTURES; ++icon)
    for (const char* const size : {"00011", "00012"})  // the large and the small one are the same here
      m_web.on(fmt::format("/pictures/{}/{}.png", size, icon), [icon](const WebServer::Request&) {
        // Read anew for each request. A file that cannot be read gives an empty body.
        const auto bytes = platform::readFile(fmt::format("{}/media/icons/128/avatar/{}.png", forgedSample(), icon));
        return WebServer::Reply{.body = bytes.value_or(""), .headers = {{"Content-Type", "image/png"}}};
      });

  on("/profile", [this](User& asking, const Json& fields) {
    // One's own id is answered from the asking user, without a search. An unknown id leaves the
    // pointer null.
    const User* const user = fields.value("unique_id", "") == asking.id ? &asking : find(fields.value("unique_id", ""));
    if (!user) return refused(BAD_REQUEST);
    return Json{{"unique_id", user->id},
                {"nickname", user->nickname},
                {"comment", user->comment},
                {"icon", pictureOf(user->icon)},
                {"icon_s", pictureOf(user->icon)}};
  });
  on("/profile/modify", [](User& user, const Json& fields) {
    constexpr int LONGEST_COMMENT = 200;
    // What the request leaves out keeps its present value, so a client can change the comment
    // alone.
    const std::string nickname = fields.value("nickname", user.nickname);
    const std::string comment = fields.value("comment", user.comment);
    if (nickname.empty() || nickname == "admin") return refused(FORBIDDEN_WORD);
    // All refusals come before the first assignment, so a refused request changes nothing, not
    // even its valid fields.
    if (!fits(nickname, kv_ConstVars::DUNNAME_CHAR_MAX) || !fits(comment, LONGEST_COMMENT)) return refused(BAD_REQUEST);
    user.nickname = nickname;
    user.comment = comment;
    user.icon = fields.value("icon_id", user.icon);
    return Json::object();
  });
  on("/push/register", [](User&, const Json& fields) {  // there is nobody here who could push anything
    return fields.value("device_key", "").empty() ? refused(BAD_REQUEST) : Json::object();
  });
  on("/push/setting/modify", [](User& user, const Json& fields) {
    // Replaces the settings as a whole, without merging. The next route gives them back just as
    // they came.
    user.pushSettings = fields;
    return Json::object();
  });
  on("/push/setting/setting", [](User& user, const Json&) { return user.pushSettings; });
  // resource_type is only repeated in each entry. It has to be in the request: at() throws without
  // it, where value() would fall back to a default.
  on("/resource/preset/list", [this](User&, const Json& fields) {
    Json resources = Json::array();
    for (int icon = 1; icon <= PICTURES; ++icon)
      resources.push_back({{"resource_id", icon},
                           {"resource_category_id", 7},
                           {"resource_type", fields.at("resource_type")},
                           {"url", pictureOf(icon)}});
    return Json{{"resources", resources}, {"count", resources.size()}};
  });
}
