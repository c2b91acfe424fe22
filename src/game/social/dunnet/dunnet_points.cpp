/*
 * Fetches the player's point total, the goods and the point history, and keeps them in `caches()`.
 * The two lists come page by page: a shared `Pages` object gathers the entries, and each answer
 * either asks for the next page or stores the result. The cached list is replaced only at the end,
 * so a failure or drop midway leaves the old one whole.
 */
#include "game/social/dunnet/dunnet_points.h"

#include <memory>
#include <nlohmann/json.hpp>

#include "game/social/dunnet/dunnet_caches.h"

namespace qd_DunnetHelper {

namespace {

// With both at 100, one full page already ends the history.
constexpr int PAGE = 100, LOG_LIMIT = 100;

// Pages until all have come, or one brings nothing new, or the limit is reached: a service could go on for ever.
template <class Entry>
struct Pages {
  const char* api;
  nlohmann::json fields;
  std::size_t limit;
  std::vector<Entry> Caches::*target;
  Reply reply;
  std::vector<Entry> entries = {};
};

template <class Entry>
void request(const std::shared_ptr<Pages<Entry>>& pages) {
  // `fields` may start as null, as for the history; the first assignment by key makes it an
  // object.
  pages->fields["count"] = PAGE;
  // With 250 entries in total the offsets are 0, 100 and 200, unless the limit comes first.
  pages->fields["offset"] = pages->entries.size();
  const auto onPage = [=](const kv_WebValue& answer) {
    const std::size_t before = pages->entries.size();
    for (const kv_WebValue& entry : answer["list"].items()) pages->entries.emplace_back(entry);
    const std::size_t count = pages->entries.size();
    if (count > before && count < pages->limit && answer["total"].integer() > int(count)) return request(pages);
    caches().*pages->target = std::move(pages->entries);
    // The caller gets the last page's answer only; the whole list is in the caches.
    pages->reply.onSuccess(answer);
  };
  RequestWithKey(pages->api, pages->fields, {onPage, pages->reply.onFailed, pages->reply.onDropped});
}

}  // namespace

void RequestPoint(Reply reply) {
  const auto take = [](const kv_WebValue& answer) { caches().Point = answer["total_point"].integer(); };
  RequestWithKey("/point/get?", nullptr, after(take, std::move(reply)));
}

void RequestPointSet(int pointID, Reply reply) {
  const auto take = [](const kv_WebValue& answer) {
    // A total of zero leaves the known points standing, whereas `RequestPoint` stores whatever
    // comes.
    if (const int total = answer["total_point"].integer()) caches().Point = total;
  };
  RequestWithKey("/point/set?", {{"point_id", pointID}}, after(take, std::move(reply)));
}

void RequestPointItemList(Reply reply) {
  using Goods = Pages<DunnetStruct::DunPointItem>;
  request(std::make_shared<Goods>(Goods{"/point/item/list?",
                                        {{"orderby", 1}, {"target", 1}},
                                        kv_WebValue::MOST_ITEMS,
                                        &Caches::PointItemList,
                                        std::move(reply)}));
}

void RequestPointLogList(Reply reply) {
  using Log = Pages<DunnetStruct::DunPointHistory>;
  request(
      std::make_shared<Log>(Log{"/point/item/history?", nullptr, LOG_LIMIT, &Caches::PointLogList, std::move(reply)}));
}

}  // namespace qd_DunnetHelper
