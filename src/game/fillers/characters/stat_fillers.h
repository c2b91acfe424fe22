#pragma once

#include <array>
#include <optional>

#include "game/scenes/panel.h"
#include "rules/stats/stat_dictionary.h"

class kv_ImageMaterial;
class kv_TextLabel;
struct CFellowData;

// Write the five combat stats into a panel; "hp" below stands for each of hp, atk, def, crtd and crtr. Of somebody
// without rows nothing is written.
namespace qd_UIDataSettingHelper {

struct ShownStat {
  using Key = qd_CharStatsHelper::StatKey;
  enum Kind { WHOLE, FACTOR, RATE };

  std::string id(std::string_view before, std::string_view after = {}) const {
    return MakeCustomID(name, before, after);
  }
  std::string text(double value) const;       // 1234, x1.5, 12.5%
  std::string bonusText(double value) const;  // (+1234), (+1.5), (+12.5%)

  std::string_view name;
  Kind kind;
  Key total, dragonTotal, item;
  std::optional<Key> reinforce, buff;
};
extern const std::array<ShownStat, 5> shownStats;
using TotalKey = ShownStat::Key ShownStat::*;  // &ShownStat::total or &ShownStat::dragonTotal

void SetStatInfo(const Panel& panel, const kv_StatDictionary& stats, TotalKey total = &ShownStat::total);  // "label_hp"

// "label_begin_hp" and "label_end_hp": at the first levels and at the last.
void SetGrowthStatInfo(const Panel& panel, const kv_StatDictionary& begin, const kv_StatDictionary& end);
void SetPlayerGrowthStatInfo(const Panel& panel);
void SetFellowGrowthStatInfo(const Panel& panel, int fellowCid, int classCid);

// "label_total_hp", "label_itembonus_hp" (from items, or else from reinforcement), and the buffs.
void SetFullStatInfo(const Panel& panel, const kv_StatDictionary& stats, TotalKey total = &ShownStat::total);
void SetPlayerFullStatInfo(const Panel& panel);
void SetFellowFullStatInfo(const Panel& panel, const CFellowData* fellow);
void SetBuffStatInfo(const Panel& panel,
                     const kv_StatDictionary& stats);  // "label_buff_hp", or a bare "label_no_boost"

// How each stat changes: "label_hp_compare", with the arrows "img_hp_up" and "img_hp_down" if it has both.
enum class SignTest {
  RAW,      // any difference counts
  ROUNDED,  // one that reads 0 does not
};
void showStatDifferences(const Panel& panel, const kv_StatDictionary& before, const kv_StatDictionary& after,
                         SignTest test, TotalKey total = &ShownStat::total);
// Centres the image on the left edge of that character, if the label has one.
void AdjustCompareStatImage(kv_TextLabel* label, kv_ImageMaterial* image, int positionIndex = 2);

}  // namespace qd_UIDataSettingHelper
