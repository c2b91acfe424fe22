/*
 * Shows the effect of a growth step by computing stats for two states and writing their
 * differences. For fellows the states are copies of the record with a changed level or form, so
 * the caller's record is never altered. For the player they are two classes, each computed with
 * the standing reached in it. When the stats of either state are missing, no differences are
 * written, and the reinforcement and combine fillers then leave their level labels alone too.
 */
#include "game/fillers/characters/comparison_fillers.h"

#include "data/actor_records.h"
#include "data/constants/const_tids.h"
#include "data/data_factory.h"
#include "data/tables/characters/class_tables.h"
#include "data/tables/characters/fellow_tables.h"
#include "data/tables/characters/player_tables.h"
#include "game/fillers/characters/character_fillers.h"
#include "game/fillers/characters/stat_fillers.h"
#include "game/fillers/figures/ui_entity_factory.h"
#include "game/fillers/player_lookups.h"
#include "game/fillers/skills/skill_fillers.h"
#include "player/status_model.h"
#include "player/user_db.h"
#include "rules/fellow_growth.h"
#include "rules/stats/total_stats.h"
#include "ui/controls/entity_renderer.h"

namespace qd_UIDataSettingHelper {
namespace {

// A change of class also changes the player's character, unless all classes share one.
int characterIn(int classCid) {
  const kv_UserStatusModel& player = kv_UserDB::UserStatusModel();
  // The player's present character is the answer in three cases: the class is the present one, the
  // class has no row for a change, or the character named there has no row itself.
  const auto* const change =
      classCid != player.ClassCID() ? kv_DataFactory::PCClassChangeInfo().Get(classCid) : nullptr;
  return change && kv_DataFactory::PC().Get(change->m_cidChange_PCCID) ? int(change->m_cidChange_PCCID) : player.CID();
}

std::optional<kv_StatDictionary> statsIn(const CClassData& standing) {
  const kv_UserStatusModel& player = kv_UserDB::UserStatusModel();
  // The level and gender are the present ones for any class, so two results differ only by class,
  // class level and the character that goes with the class.
  return qd_CharStatsHelper::GetPlayerStat(characterIn(standing.m_ClassCID), player.Level(), standing.m_ClassCID,
                                           standing.m_sClassLevel, player.Gender());
}

bool showGrowth(const Panel& panel, const CFellowData& before, const CFellowData& after) {
  const auto stats = fellowStats(&before), grown = fellowStats(&after);
  if (stats && grown) showStatDifferences(panel, *stats, *grown, SignTest::RAW);
  // Tells the callers whether anything was written, so that level labels do not appear beside
  // missing differences.
  return stats && grown;
}

}  // namespace

void SetReinforceComparisonInfo(const Panel& panel, const CFellowData* fellow, bool isAfter) {
  if (!fellow) return;
  CFellowData before = *fellow, after = *fellow;
  // With isAfter the record already holds the result. At class level 4 the default compares 4 with
  // 5 and labels them as reinforcements 3 and 4; with isAfter it compares 3 with 4 and labels them
  // 2 and 3.
  isAfter ? --before.m_sClassLevel : ++after.m_sClassLevel;
  if (!showGrowth(panel, before, after)) return;
  panel.text("label_reinforce_before_class_level", GetReinforceValue(before.m_sClassLevel - 1));
  panel.text("label_reinforce_after_class_level", GetReinforceValue(after.m_sClassLevel - 1));
}

void SetCombineComparisonInfo(const Panel& panel, const CFellowData* fellow, int beforeLevel, int afterLevel) {
  if (!fellow) return;
  CFellowData before = *fellow, after = *fellow;
  // Both levels are overwritten, so the level in the record itself plays no part. They are
  // narrowed to short, the caller having to keep them in that range.
  before.m_sLevel = short(beforeLevel), after.m_sLevel = short(afterLevel);
  if (!showGrowth(panel, before, after)) return;
  const auto* row = kv_DataFactory::Fellow().Get(fellow->m_FellowCID);
  // The mark for the maximum needs the fellow's row; without one the level is shown plain.
  const auto text = [&](int level) { return levelText(level) + maxMark(row && level >= row->m_nFellow_BaseLv_Limit); };
  panel.text("label_combine_before_base_level", text(beforeLevel));
  panel.text("label_combine_after_base_level", text(afterLevel));
}

void SetBreakthroughComparisonInfo(const Panel& panel, const CFellowData* fellow, int curPromotion) {
  if (GetFellowMaxPromotion(fellow) < 0) return;  // it has no line
  // The first form's -1 becomes 0 here, the first stage of the line.
  const CFellowData next = GetFellowNewAfter(*fellow, curPromotion + 1);
  // All of these describe the new form. Only the last call goes back to the untouched record, as
  // the state before.
  SetFellowInfo(panel, &next);
  SetFellowSkillInfo(panel, &next);
  SetFellowGrowthStatInfo(panel, next.m_FellowCID, next.m_ClassCID);
  showGrowth(panel, *fellow, next);
}

void SetClassComparisonInfo(const Panel& panel, const kv_ClassInfoType* itsClass) {
  if (!itsClass) return;
  const CClassData standing = playerStandingIn(itsClass->m_cidKey);
  panel.foreignText("label_name", kv_UserDB::UserStatusModel().UserName());
  panel.text("label_class_level",
             localText(kv_ConstTIDs::UIDATASETTINGHELPER_CLASSLV) + std::to_string(standing.m_sClassLevel));
  panel.icon("icon_element", IconType::ELEMENTAL, itsClass->m_Class_Battle.m_eClass_Elemental_Type);
  panel.text("label_range", rangeText(*itsClass));
  if (auto* renderer = panel.find<kv_UIEntityRenderer>("entity_model"))
    renderer->show({itsClass->m_cidKey}, [=] { return qd_UIEntityFactory::CreateClassEntity(itsClass->m_cidKey); });
  if (const auto stats = statsIn(standing)) SetStatInfo(panel, *stats);
}

void SetClassChangeComparisonInfo(const Panel& panel, int formerClassCid) {
  const CClassData* former = GetPlayerClassData(formerClassCid);
  // A class in which the player has no data offers nothing to compare with.
  if (!former) return;
  const auto before = statsIn(*former), after = statsIn(playerStandingIn(kv_UserDB::UserStatusModel().ClassCID()));
  if (before && after) showStatDifferences(panel, *before, *after, SignTest::RAW);
}

}  // namespace qd_UIDataSettingHelper
