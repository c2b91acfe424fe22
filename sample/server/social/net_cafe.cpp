#include <nlohmann/json.hpp>

#include "forged_sample.h"
#include "platform/files.h"
#include "server/game_server.h"
#include "server/social/social_service.h"
#include "server/web_server.h"

// The bonus runs for whoever asks, as long as the service says so. A payment takes the latest token, or the one before
// when the answer with the latest was lost.
void SocialService::serveNetCafe() {
  for (const std::string banner : {"netcafemain", "netcafecampaign"})
    m_web.on("/pages/notice/sp/" + banner + ".jpg", [banner](const WebServer::Request&) {
      const auto bytes = platform::readFile(forgedSample() + "/media/banners/" + banner + ".png");
      return WebServer::Reply{.body = bytes.value_or(""), .headers = {{"Content-Type", "image/png"}}};
    });
  on("/netcafe/start", [this](User& user, const Json&) {
    if (!hasNetCafe) return Json{{"availability", 0}};
    user.netCafeToken = user.previousToken = GameServer::newKey();
    return Json{{"availability", 1},
                {"start_at", now()},
                {"total_point", user.points},
                {"added_point", 0},
                {"token", user.netCafeToken}};
  });
  on("/netcafe/point/add", [this](User& user, const Json& fields) {
    const std::string token = fields.value("token", "");
    if (!hasNetCafe || (token != user.netCafeToken && token != user.previousToken)) return Json{{"availability", 0}};
    user.previousToken = std::exchange(user.netCafeToken, GameServer::newKey());
    user.points += 5;
    return Json{{"availability", 1}, {"total_point", user.points}, {"added_point", 5}, {"newtoken", user.netCafeToken}};
  });
}
