/*
 * Requests trophies and download addresses and puts them into the shared caches before the caller
 * hears of success. Both trophy lists go through `requestList`, each with its own target in the
 * caches. The addresses come from a chain of requests, one platform after the other, whose answers
 * are merged into one map.
 */
#include "game/social/dunnet/dunnet_trophies.h"

#include <nlohmann/json.hpp>

#include "data/constants/const_vars.h"
#include "game/social/dunnet/crypto_helper.h"
#include "game/social/dunnet/dunnet_caches.h"

namespace qd_DunnetHelper {

namespace {

using List = std::vector<DunnetStruct::DunnetAchievement>;

constexpr int LAST_PLATFORM = 3;

// The lowest bit of a byte comes first.
std::vector<bool> flagsOf(const std::string& text) {
  // Flag n is bit n % 8 of byte n / 8: a first byte of 5 sets flags 0 and 2. The size is thus a
  // multiple of 8.
  std::vector<bool> flags;
  for (const char byte : qd_CryptoHelper::URLSafeBase64Decode(text))
    for (int bit = 0; bit < 8; ++bit) flags.push_back(byte >> bit & 1);
  return flags;
}

// The target is held by reference until the answer comes, so it has to outlive the request. The
// old list stays until then; a failure empties it, while a dropped request leaves it alone.
void requestList(const char* api, nlohmann::json fields, const TrophyPage& page, List& target, Reply reply) {
  fields["category"] = page.category;
  fields["alive"] = page.alive;
  fields["orderby"] = page.orderby;
  fields["offset"] = page.offset;
  fields["count"] = page.count;
  const auto take = [&target](const kv_WebValue& answer) {
    target.clear();
    for (const kv_WebValue& entry : answer["achievement"].items()) target.emplace_back().SetAchievemtinfo(entry);
  };
  reply.onFailed = [&target, onFailed = std::move(reply.onFailed)](const kv_WebValue& answer) {
    target.clear();
    onFailed(answer);
  };
  RequestWithKey(api, fields, after(take, std::move(reply)));
}

void takeUrls(const kv_WebValue& answer) {
  auto& urls = caches().TrophyListDownUrl;
  for (const kv_WebValue& entry : answer["url_list"].items()) {
    DunnetStruct::DunnetDownloadUrl url;
    url.SetUrlinfo(entry);
    // This platform's address replaces any other, and another platform's only fills a gap. On
    // platform 2, the address from 1 gives way to that from 2, and 3 changes nothing.
    if (url.platform_id == GetPlatformType()) urls[url.content_id] = url;
    else urls.try_emplace(url.content_id, url);
  }
}

// Each answer starts the next request, so the caller's success comes once, after the last
// platform. A failure or a drop ends the chain, and the addresses merged so far remain. The lambda
// copies the reply, which must last beyond this call.
void requestUrls(int platform, const Reply& reply) {
  const auto onPage = [=](const kv_WebValue& answer) {
    takeUrls(answer);
    if (platform == LAST_PLATFORM) reply.onSuccess(answer);
    else requestUrls(platform + 1, reply);
  };
  RequestWithKey("/content/download/urllist", {{"platform_id", platform}}, {onPage, reply.onFailed, reply.onDropped});
}

nlohmann::json thisGame() { return {{"content_id", kv_ConstVars::DUNNETHELPER_CONTENT_ID_DUMMY}}; }

}  // namespace

void RequestAchievement_GetInfo(Reply reply) {
  const auto take = [](const kv_WebValue& answer) {
    caches().TrophyUserAchievement = flagsOf(answer["achievement"].text());
  };
  RequestWithKey("/content/achievement", thisGame(), after(take, std::move(reply)));
}

void RequestAchievementList(const TrophyPage& page, Reply reply) {
  requestList("/content/achievement/list", thisGame(), page, caches().TrophyListQAVM, std::move(reply));
}

void RequestAchievementAnotherList(const TrophyPage& page, Reply reply) {
  requestList("/content/achievement/relation", {}, page, caches().TrophyListAnother, std::move(reply));
}

void RequestDownloadUrlList(Reply reply) {
  // Needed because takeUrls merges: old addresses would otherwise count as the first ones found.
  caches().TrophyListDownUrl.clear();
  requestUrls(1, reply);
}

}  // namespace qd_DunnetHelper
