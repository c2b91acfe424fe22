#include "game/items/craft_rankings.h"

#include <algorithm>
#include <climits>
#include <memory>
#include <nlohmann/json.hpp>

#include "base/json.h"
#include "base/numbers.h"
#include "data/data_factory.h"
#include "data/tables/items/item_tables.h"
#include "game/social/rankings.h"

namespace {

using Json = nlohmann::json;

constexpr int CRAFT_CATEGORY = 4;

// The counts that wait for the player's score, by ranking. Each belongs to its request, and ends with one that fails.
auto& waitingCounts = *new std::map<int, std::weak_ptr<std::int64_t>>;

// Null, 0 and no elements for what is absent or of another kind.
const Json& member(const Json& object, const char* name) {
  static const Json none;
  return object.contains(name) ? object[name] : none;
}
int number(const Json& value) { return value.is_number() ? kv_ToInt(value.get<double>()) : 0; }
const Json::array_t& elements(const Json& value) {
  static const Json::array_t none;
  return value.is_array() ? value.get_ref<const Json::array_t&>() : none;
}

std::int64_t countedBy(const Json& rule, const CraftGains& gains) {
  std::int64_t count = 0;
  for (const Json& id : elements(member(rule, "item_id")))
    if (const auto gain = gains.find(number(id)); gain != gains.end()) count += gain->second;
  if (const int category = number(member(rule, "item_category")))
    for (const auto& [cid, gain] : gains)
      if (const auto* row = kv_DataFactory::ItemBaseInfo().Get(cid); row && row->m_eItem_Category == category)
        count += gain;
  return count;
}

void raiseHeldScore(int rankingId, std::int64_t count) {
  if (count <= 0) return;
  const int score = int(std::min<std::int64_t>(qd_DunnetHelper::GetRankingScore(rankingId) + count, INT_MAX));
  qd_DunnetHelper::setRankingScore(rankingId, score);  // or the next craft would overwrite this one
  DunRanking_UI::RequestUpdateRankingScore(rankingId, score);
}

// One request at a time: the answer to a second would put the old score back.
void raiseScore(int rankingId, std::int64_t count) {
  if (qd_DunnetHelper::HasRankingScore(rankingId)) return raiseHeldScore(rankingId, count);
  if (const auto waiting = waitingCounts[rankingId].lock()) {
    *waiting += count;
    return;
  }
  const auto waiting = std::make_shared<std::int64_t>(count);
  waitingCounts[rankingId] = waiting;
  const auto onScore = [waiting](const Json&, int id) { waitingCounts.erase(id), raiseHeldScore(id, *waiting); };
  qd_DunnetHelper::RequestRank_GetPlayerRanking_Ing(rankingId, onScore);
}

void addToEach(const Json& answer, const CraftGains& gains) {
  for (const Json& ranking : elements(member(answer, "ranking_list"))) {
    const Json& ruleText = member(ranking, "json");
    if (number(member(ranking, "category")) != CRAFT_CATEGORY || !ruleText.is_string()) continue;
    const Json rule = kv_ParseJson(ruleText.get_ref<const std::string&>());
    if (rule.is_discarded()) return;
    raiseScore(number(member(ranking, "ranking_id")), countedBy(rule, gains));
  }
}

}  // namespace

void addToCraftRankings(CraftGains gains) {
  const auto onList = [gains = std::move(gains)](const Json& answer) { addToEach(answer, gains); };
  qd_DunnetHelper::RequestRank_GetRankingList_Ing(0, 100, onList, nullptr, false);
}
