/*
 * Writes stats as text, driven by one table whose rows name a stat's id, the kind of its number
 * and the keys to read. Totals, growth ranges, bonuses and comparisons all loop over that table,
 * so a new row reaches each of them. A TotalKey, a pointer to one of the key columns, lets the
 * same loops read a character's totals or a dragon's. Functions that start from a player or fellow
 * first compute dictionaries, then pass them to the general writers, and write nothing if that
 * fails.
 */
#include "game/fillers/characters/stat_fillers.h"

#include "base/maths/numbers.h"
#include "data/constants/const_tids.h"
#include "data/constants/const_vars.h"
#include "data/data_factory.h"
#include "data/tables/characters/class_tables.h"
#include "data/tables/characters/experience_tables.h"
#include "data/tables/characters/fellow_tables.h"
#include "game/fillers/player_lookups.h"
#include "player/items/equip_model.h"
#include "player/status_model.h"
#include "player/user_db.h"
#include "rules/stats/total_stats.h"
#include "ui/controls/image_material.h"
#include "ui/text/text_label.h"

namespace qd_UIDataSettingHelper {

using namespace qd_CharStatsHelper;

// The last two keys are optional. A row that leaves the reinforcement empty takes its bonus from
// items alone, and one without a buff key is skipped by the buff labels.
constexpr std::array<ShownStat, 5> shownStats{{
    {"hp", ShownStat::WHOLE, E_STAT_TYPE_HP_TOTAL, E_STAT_TYPE_DRAGON_HP_TOTAL, E_STAT_TYPE_ITEM_HP,
     E_STAT_TYPE_HP_REINFORCE, E_STAT_TYPE_BUFF_HP},
    {"atk", ShownStat::WHOLE, E_STAT_TYPE_ATK_TOTAL, E_STAT_TYPE_DRAGON_ATK_TOTAL, E_STAT_TYPE_ITEM_ATK,
     E_STAT_TYPE_ATK_REINFORCE, E_STAT_TYPE_BUFF_ATK},
    {"def", ShownStat::WHOLE, E_STAT_TYPE_DEF_TOTAL, E_STAT_TYPE_DRAGON_DEF_TOTAL, E_STAT_TYPE_ITEM_DEF,
     E_STAT_TYPE_DEF_REINFORCE, E_STAT_TYPE_BUFF_DEF},
    {"crtd",
     ShownStat::FACTOR,
     E_STAT_TYPE_CRITICAL_TOTAL,
     E_STAT_TYPE_DRAGON_CRITICAL_TOTAL,
     E_STAT_TYPE_ITEM_CRITICAL,
     {},
     {}},
    {"crtr",
     ShownStat::RATE,
     E_STAT_TYPE_CRITICAL_RATE_TOTAL,
     E_STAT_TYPE_DRAGON_CRITICAL_RATE_TOTAL,
     E_STAT_TYPE_ITEM_CRITICAL_RATE,
     {},
     {}},
}};

namespace {

using TID = kv_ConstTIDs;

// Whole stats are written without decimals, the others with them; only a rate gets the percent
// sign.
std::string amountText(const ShownStat& stat, double value) {
  const std::string number = ConvertBaseValueToString(value, stat.kind != ShownStat::WHOLE);
  return stat.kind == ShownStat::RATE ? number + localText(TID::UIDATASETTINGHELPER_PERCENT) : number;
}

// With the dragon column chosen, "label_hp" gets the dragon's total in place of the character's.
// Labels the panel lacks are passed over.
void writeTotals(const Panel& panel, std::string_view idStart, const kv_StatDictionary& stats,
                 TotalKey total = &ShownStat::total) {
  for (const ShownStat& stat : shownStats)
    if (auto* label = panel.find<kv_TextLabel>(stat.id(idStart))) label->setText(stat.text(stats[stat.*total]));
}

// The item key wins as soon as it is present, even with 0: an item bonus of 0 beside a
// reinforcement of 50 gives 0. Reinforcement counts only where the item key is absent.
double bonusOf(const ShownStat& stat, const kv_StatDictionary& stats) {
  return stats.has(stat.item) || !stat.reinforce ? stats[stat.item] : stats[*stat.reinforce];
}

// Size and direction come separately, since a raw comparison may point up while the shown size is
// 0.
void showDifference(const Panel& panel, const ShownStat& stat, double size, double direction) {
  auto* up = panel.find<kv_ImageMaterial>(stat.id("img_", "_up"));
  auto* down = panel.find<kv_ImageMaterial>(stat.id("img_", "_down"));
  // The arrows are touched only as a pair. If either is missing, the label shows a plus sign
  // instead of leaving room for one.
  if (up && down) {
    up->setVisible(direction > 0);
    down->setVisible(direction < 0);
  }
  auto* label = panel.find<kv_TextLabel>(stat.id("label_", "_compare"));
  if (!label) return;
  label->setText(up && down ? "(  " + stat.text(size) + ')' : stat.bonusText(size));  // the blanks are the arrow's room
  label->setVisible(direction > 0 || direction < 0);
  if (direction > 0) label->DefaultFormat().color = kv_ConstVars::UIDATASETTINGHELPER_STAT_COMPARE_UP;
  if (direction < 0) label->DefaultFormat().color = kv_ConstVars::UIDATASETTINGHELPER_STAT_COMPARE_DOWN;
  // This follows setText, because the arrow's place is measured from the characters of the new
  // text.
  AdjustCompareStatImage(label, up);
  AdjustCompareStatImage(label, down);
}

}  // namespace

std::string ShownStat::text(double value) const {
  return kind == FACTOR ? localText(TID::UIDATASETTINGHELPER_MULTIPLY) + amountText(*this, value)
                        : amountText(*this, value);
}

// A bonus is added, even to a factor, so it gets the plus sign and never the multiply sign.
std::string ShownStat::bonusText(double value) const {
  return '(' + localText(TID::UIDATASETTINGHELPER_PLUS) + amountText(*this, value) + ')';
}

void SetStatInfo(const Panel& panel, const kv_StatDictionary& stats, TotalKey total) {
  writeTotals(panel, "label_", stats, total);
}

void SetGrowthStatInfo(const Panel& panel, const kv_StatDictionary& begin, const kv_StatDictionary& end) {
  writeTotals(panel, "label_begin_", begin);
  writeTotals(panel, "label_end_", end);
}

void SetPlayerGrowthStatInfo(const Panel& panel) {
  const kv_UserStatusModel& player = kv_UserDB::UserStatusModel();
  const auto* itsClass = kv_DataFactory::Class().Get(player.ClassCID());
  if (!itsClass) return;
  const kv_EquipItemList worn = kv_UserDB::EquipModel().GetEquipItemList(player.UID());
  // Both ends use the equipment worn now, so the range shows what levels alone bring.
  const auto statsAt = [&](int level, int classLevel) {
    return GetPlayerStat(player.CID(), level, player.ClassCID(), classLevel, player.Gender(), worn);
  };
  // The top level is the number of rows in the experience table, and the top class level is the
  // class's own limit.
  const auto begin = statsAt(1, 1), end = statsAt(kv_DataFactory::PCBaseExp().Count(), itsClass->m_nMaxLevelLimit);
  if (begin && end) SetGrowthStatInfo(panel, *begin, *end);
}

void SetFellowGrowthStatInfo(const Panel& panel, int fellowCid, int classCid) {
  const auto* row = kv_DataFactory::Fellow().Get(fellowCid);
  const auto* itsClass = kv_DataFactory::Class().Get(classCid);
  if (!row || !itsClass) return;
  const auto begin = GetFellowStat(fellowCid, 1, classCid, 1);
  const auto end = GetFellowStat(fellowCid, row->m_nFellow_BaseLv_Limit, classCid, itsClass->m_nMaxLevelLimit);
  if (begin && end) SetGrowthStatInfo(panel, *begin, *end);
}

void SetFullStatInfo(const Panel& panel, const kv_StatDictionary& stats, TotalKey total) {
  writeTotals(panel, "label_total_", stats, total);
  for (const ShownStat& stat : shownStats) {
    const double bonus = bonusOf(stat, stats);
    panel.text(stat.id("label_itembonus_"), stat.bonusText(bonus), bonus > 0);
  }
  // The buff labels are refreshed along with the totals, so callers needn't do it themselves.
  SetBuffStatInfo(panel, stats);
}

void SetPlayerFullStatInfo(const Panel& panel) {
  if (const auto stats = playerStats()) SetFullStatInfo(panel, *stats);
}

void SetFellowFullStatInfo(const Panel& panel, const CFellowData* fellow) {
  if (const auto stats = fellowStats(fellow)) SetFullStatInfo(panel, *stats);
}

void SetBuffStatInfo(const Panel& panel, const kv_StatDictionary& stats) {
  // The sum mixes points and other units, which does no harm as only its sign is used.
  double sum = 0;
  for (const ShownStat& stat : shownStats) {
    if (!stat.buff) continue;
    const double bonus = stats[*stat.buff];
    panel.text(stat.id("label_buff_"), stat.bonusText(bonus), bonus > 0);
    sum += bonus;
  }
  panel.bare().show<kv_TextLabel>("label_no_boost", !(sum > 0));
}

void showStatDifferences(const Panel& panel, const kv_StatDictionary& before, const kv_StatDictionary& after,
                         SignTest test, TotalKey total) {
  for (const ShownStat& stat : shownStats) {
    const double then = after[stat.*total], now = before[stat.*total];
    // Between the numbers that are shown: whoever reads 1307 and +62 reads 1369 afterwards. Texts are cut, so half a
    // unit more keeps it whole.
    const int units = stat.kind == ShownStat::WHOLE ? 1 : 100;
    // Each side is cut before subtracting. For a factor from 1.50 to 1.75 that is 175 less 150, or
    // 25; the half unit makes it 0.255, which is cut to 0.25.
    const double change = std::floor(then * units) - std::floor(now * units);
    // From 10.2 to 10.6 the cut change is 0: the rounded test shows nothing, while the raw one
    // shows an arrow up.
    showDifference(panel, stat, (std::abs(change) + 0.5) / units, test == SignTest::RAW ? then - now : change);
  }
}

// Centres the image on the left edge of one character: a label at 100, a character at 20 and a
// width of 16 give 112. Null arguments are accepted because callers pass on whatever they found,
// and without such a character the image stays put.
void AdjustCompareStatImage(kv_TextLabel* label, kv_ImageMaterial* image, int positionIndex) {
  if (!label || !image) return;
  if (const auto box = label->textGraphic().getCharBoundaries(positionIndex))
    image->setLocal_x(kv_ToInt(label->local_x() + box->x - image->width() / 2.0));
}

}  // namespace qd_UIDataSettingHelper
