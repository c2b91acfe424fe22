/*
 * Turns a batch of crafted items into scores: each ranking's rule is parsed, the gains that it
 * names are added up, and the sum goes to raiseRankingScore().
 */
#include "game/items/craft_rankings.h"

#include <nlohmann/json.hpp>

#include "base/json.h"
#include "data/data_factory.h"
#include "data/tables/items/item_tables.h"
#include "game/social/ranking_scores.h"

namespace {

using Json = nlohmann::json;

constexpr int CRAFT_CATEGORY = 4;

std::int64_t countedBy(const Json& rule, const CraftGains& gains) {
  std::int64_t count = 0;
  for (const Json& id : kv_JsonElements(kv_JsonMember(rule, "item_id")))
    if (const auto gain = gains.find(kv_JsonNumber(id)); gain != gains.end()) count += gain->second;
  // Category 0 stands for no category and skips this pass. Items without a row in the table are
  // not counted.
  if (const int category = kv_JsonNumber(kv_JsonMember(rule, "item_category")))
    for (const auto& [cid, gain] : gains)
      if (const auto* row = kv_DataFactory::ItemBaseInfo().Get(cid); row && row->m_eItem_Category == category)
        count += gain;
  return count;
}

}  // namespace

void addToCraftRankings(CraftGains gains) {
  forEachRanking(CRAFT_CATEGORY, [gains = std::move(gains)](int id, const Json& ranking) {
    const Json& ruleText = kv_JsonMember(ranking, "json");
    // A ranking without rule text is passed over with true, while a text that does not parse hands
    // false back to forEachRanking().
    if (!ruleText.is_string()) return true;
    const Json rule = kv_ParseJson(ruleText.get_ref<const std::string&>());
    if (rule.is_discarded()) return false;
    raiseRankingScore(id, countedBy(rule, gains));
    return true;
  });
}
