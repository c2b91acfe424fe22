/*
 * Brings the experience of the player, a fellow or a class into one form, the share gained within
 * the present level, and writes it as bars and labels. The same two writers, showExpBar and
 * showExpPanel, serve these sources, so a level at its limit looks full in each. The forecast for
 * feeding a fellow starts from that progress, adds the new experience and spends it level by
 * level. It overwrites what the plain fillers wrote and so has to run after them.
 */
#include "game/fillers/characters/experience_fillers.h"

#include "data/actor_records.h"
#include "data/constants/const_tids.h"
#include "data/data_factory.h"
#include "data/tables/characters/class_tables.h"
#include "data/tables/characters/experience_tables.h"
#include "data/tables/characters/fellow_rows.h"
#include "data/tables/characters/fellow_tables.h"
#include "game/fillers/player_lookups.h"
#include "player/status_model.h"
#include "player/user_db.h"
#include "rules/stats/experience.h"
#include "ui/controls/image_material.h"
#include "ui/text/text_label.h"

namespace qd_UIDataSettingHelper {
namespace {

using namespace qd_CharStatsHelper;
using TID = kv_ConstTIDs;

// Only the uid decides the experience, while level and limit are the caller's; a record with a
// changed level still gets the numbers of its uid.
ExpProgress progressOf(std::uint32_t uid, int level, int limit) {
  const kv_StatDictionary exp = GetExpStat(uid);
  return {exp[E_STAT_TYPE_EXP], exp[E_STAT_TYPE_EXP_MAX], level, limit};
}

// The table holds running totals, so a level's need is the difference of two: totals of 100 and
// 250 make level 2 need 150. Level 1 has nothing below it and needs its whole total.
double needOf(const kv_FellowNPCInfoType& fellow, int level) {
  return double(fellowTotal(fellow, level)) - (level > 1 ? fellowTotal(fellow, level - 1) : 0);
}

void showExpectedBar(const Panel& panel, double gained, double need) {
  panel.halves("img_exp_expect_left", "img_exp_expect_right", filledShare(gained, need));
}

// Only the expected bar shows then, with what is left for the new level.
void showLevelRise(const Panel& panel, const kv_FellowNPCInfoType& fellow, const ExpProgress& fed, int afterLevel) {
  // With 130 gained and needs of 100 and 150, level 1 takes 100 and leaves 30, and level 2 ends
  // the loop. The bar then shows 30 of 150, a share of 0.2.
  double rest = fed.gained, lastNeed = 0;
  for (int level = fed.level; level < fed.limit && kv_DataFactory::FellowBaseExp().has(level); ++level) {
    lastNeed = needOf(fellow, level);
    if (fed.gained < lastNeed) break;
    if (rest >= lastNeed) rest -= lastNeed;
  }
  // The level comes from the caller and not from the loop, so it has to be the one that the added
  // experience really leads to.
  const double need = needOf(fellow, afterLevel);
  panel.halves("img_exp_left", "img_exp_right", 0);
  showExpectedBar(panel, rest, need);
  panel.text("label_exp", afterLevel >= fed.limit ? outOf(lastNeed, lastNeed) : outOf(rest, need));
}

void showLevelAfter(const Panel& panel, const ExpProgress& now, int afterLevel) {
  auto* label = panel.find<kv_TextLabel>("label_exp_after_level");
  auto* mark = panel.find<kv_ImageMaterial>("img_levelup_mark");
  // The label and the mark belong together: a panel that lacks one of them keeps the other
  // unchanged.
  if (!label || !mark) return;
  const bool rises = afterLevel > now.level;
  label->setVisible(rises);
  mark->setVisible(rises);
  if (rises) label->setText(afterLevel >= now.limit ? localText(TID::UIDATASETTINGHELPER_MAX) : levelText(afterLevel));
}

}  // namespace

// At the limit the bar is full whatever the stored experience says.
double ExpProgress::ratio() const { return isAtLimit() ? 1 : filledShare(gained, need); }

ExpProgress playerExpProgress() {
  const kv_UserStatusModel& player = kv_UserDB::UserStatusModel();
  return progressOf(player.UID(), player.Level(), kv_DataFactory::PCBaseExp().Count());
}

std::optional<ExpProgress> fellowExpProgress(const CFellowData* fellow) {
  const auto* row = fellowRow(fellow);
  if (!row) return std::nullopt;
  return progressOf(fellow->m_FellowUID, fellow->m_sLevel, row->m_nFellow_BaseLv_Limit);
}

void showExpBar(const Panel& panel, const ExpProgress& progress) {
  panel.halves("img_exp_left", "img_exp_right", progress.ratio());
  panel.text("label_exp_percent", percentText(progress.ratio()));
}

void showExpPanel(const Panel& panel, const ExpProgress& progress) {
  showExpBar(panel, progress);
  panel.text("label_exp_base_level", levelText(progress.level) + maxMark(progress.isAtLimit()));
  // At the limit the need stands on both sides, so 0 gained of 500 reads as 500 of 500.
  panel.text("label_exp", outOf(progress.isAtLimit() ? progress.need : progress.gained, progress.need));
}

void SetPlayerExpInfo(const Panel& panel) { showExpPanel(panel, playerExpProgress()); }

void SetFellowExpInfo(const Panel& panel, const CFellowData* fellow) {
  if (const auto progress = fellowExpProgress(fellow)) showExpPanel(panel, *progress);
}

void SetClassExpInfo(const Panel& panel, const kv_ClassInfoType* itsClass) {
  if (!itsClass) return;
  const CClassData standing = playerStandingIn(itsClass->m_cidKey);
  const int level = standing.m_sClassLevel;
  // Class experience is a running total, so what the levels below took is subtracted. With totals
  // of 300 and 700 around the level and 400 collected, 100 of 400 is gained. Level 0 begins at 0.
  const double begin = level > 0 ? GetClassExp(level - 1, itsClass->m_ePC_ClassExp_Type) : 0;
  const double end = GetClassExp(level, itsClass->m_ePC_ClassExp_Type);
  const ExpProgress progress{standing.m_nClassExp - begin, end - begin, level, itsClass->m_nMaxLevelLimit};
  panel.bar("img_exp", progress.ratio());
  showExpBar(panel, progress);
  panel.text("label_exp_level",
             localText(TID::UIDATASETTINGHELPER_CLASSLV) + std::to_string(level) + maxMark(progress.isAtLimit()));
  panel.text("label_exp",
             progress.isAtLimit() ? outOf(standing.m_nClassExp, end) : outOf(progress.gained, progress.need));
}

void SetCombineExpectInfo(const Panel& panel, const CFellowData* fellow, int addExp, int afterLevel) {
  auto fed = fellowExpProgress(fellow);
  if (!fed) return;
  // From here on the gained number may exceed the need, which is still that of the present level.
  fed->gained += addExp;
  showExpectedBar(panel, fed->gained, fed->need);
  panel.text("label_exp_expect_add", std::to_string(addExp));
  // Without a rise the number is capped, so 120 of 100 reads as 100 of 100.
  if (afterLevel <= fed->level) panel.text("label_exp", outOf(std::min(fed->gained, fed->need), fed->need));
  else if (panel.find<kv_TextLabel>("label_exp"))
    showLevelRise(panel, *kv_DataFactory::Fellow().Get(fellow->m_FellowCID), *fed, afterLevel);
  showLevelAfter(panel, *fed, afterLevel);
}

}  // namespace qd_UIDataSettingHelper
