#include <nlohmann/json.hpp>

#include "server/game_server.h"
#include "server/social/social_service.h"

// The bonus runs for whoever asks, as long as the service says so. Each payment takes the latest token only.
void SocialService::serveNetCafe() {
  on("/netcafe/start", [this](User& user, const Json&) {
    if (!hasNetCafe) return Json{{"availability", 0}};
    user.netCafeToken = GameServer::newKey();
    return Json{{"availability", 1},
                {"start_at", now()},
                {"total_point", user.points},
                {"added_point", 0},
                {"token", user.netCafeToken}};
  });
  on("/netcafe/point/add", [this](User& user, const Json& fields) {
    if (!hasNetCafe || fields.value("token", "") != user.netCafeToken) return Json{{"availability", 0}};
    user.netCafeToken = GameServer::newKey();
    user.points += 5;
    return Json{{"availability", 1}, {"total_point", user.points}, {"added_point", 5}, {"newtoken", user.netCafeToken}};
  });
}
