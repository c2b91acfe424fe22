/*
 * Adds crafted items to the scores of the rankings for DunnetRanking::CRAFTED_ITEMS, counting for
 * each the gains that its JSON rule selects by item id or by category.
 */
#include "game/items/crafting/craft_rankings.h"

#include <nlohmann/json.hpp>

#include "base/text/json.h"
#include "data/data_factory.h"
#include "data/tables/items/item_tables.h"
#include "game/social/dunnet/ranking_scores.h"

namespace {

using Json = nlohmann::json;

std::int64_t countedBy(const Json& rule, const CraftGains& gains) {
  std::int64_t count = 0;
  // Ids in the rule that were not crafted add nothing: for ids 7 and 9 and gains of 3 of item 7,
  // the count is 3.
  for (const Json& id : kv_JsonElements(kv_JsonMember(rule, "item_id")))
    if (const auto gain = gains.find(kv_JsonNumber(id)); gain != gains.end()) count += gain->second;
  if (const int category = kv_JsonNumber(kv_JsonMember(rule, "item_category")))
    for (const auto& [cid, gain] : gains)
      if (const auto* row = kv_DataFactory::ItemBaseInfo().Get(cid); row && row->m_eItem_Category == category)
        count += gain;
  return count;
}

}  // namespace

void addToCraftRankings(CraftGains gains) {
  using DunnetStruct::DunnetRanking;
  // The gains move into the callback, which thus does not depend on this function's parameter.
  forEachRanking(DunnetRanking::CRAFTED_ITEMS, [gains = std::move(gains)](const DunnetRanking& ranking) {
    if (ranking.json.empty()) return true;
    const Json rule = kv_ParseJson(ranking.json);
    if (rule.is_discarded()) return false;
    raiseRankingScore(ranking.ranking_id, countedBy(rule, gains));
    return true;
  });
}
