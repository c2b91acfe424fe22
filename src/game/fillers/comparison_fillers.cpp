/*
 * Computes the player's stats as they come out in a given class and hands them to the shared stat
 * fillers. Both entry points turn a class into a standing, the class's cid with the level reached
 * in it, and pass that through statsIn(). One then writes the result as plain stats beside a
 * model, the other writes the difference between two results. Nothing is kept between calls: the
 * player's data is read anew each time.
 */
#include "game/fillers/comparison_fillers.h"

#include "data/actor_records.h"
#include "data/constants/const_tids.h"
#include "data/data_factory.h"
#include "data/tables/characters/class_tables.h"
#include "game/fillers/character_fillers.h"
#include "game/fillers/player_lookups.h"
#include "game/fillers/stat_fillers.h"
#include "game/scenes/ui_entity_factory.h"
#include "player/status_model.h"
#include "player/user_db.h"
#include "rules/stats/total_stats.h"
#include "ui/controls/entity_renderer.h"

namespace qd_UIDataSettingHelper {
namespace {

// Only class and class level come from the standing; character, level and gender are the player's
// present ones. Two results therefore differ by class alone.
std::optional<kv_StatDictionary> statsIn(const CClassData& standing) {
  const kv_UserStatusModel& player = kv_UserDB::UserStatusModel();
  return qd_CharStatsHelper::GetPlayerStat(player.CID(), player.Level(), standing.m_ClassCID, standing.m_sClassLevel,
                                           player.Gender());
}

}  // namespace

void SetClassComparisonInfo(const Panel& panel, const kv_ClassInfoType* itsClass) {
  if (!itsClass) return;
  const CClassData standing = playerStandingIn(itsClass->m_cidKey);
  panel.foreignText("label_name", kv_UserDB::UserStatusModel().UserName());
  panel.text("label_class_level",
             localText(kv_ConstTIDs::UIDATASETTINGHELPER_CLASSLV) + std::to_string(standing.m_sClassLevel));
  panel.icon("icon_element", IconType::ELEMENTAL, itsClass->m_Class_Battle.m_eClass_Elemental_Type);
  panel.text("label_range", rangeText(*itsClass));
  if (auto* renderer = panel.find<kv_UIEntityRenderer>("entity_model")) {
    renderer->SetTargetEntity(true, qd_UIEntityFactory::CreateClassEntity(itsClass->m_cidKey));
    renderer->SetUpdateState(kv_UIEntityRenderer::E_STATE_PLAYING);
  }
  // Stats come last and on their own condition, so name, range and model still show when none can
  // be computed.
  if (const auto stats = statsIn(standing)) SetStatInfo(panel, *stats);
}

void SetClassChangeComparisonInfo(const Panel& panel, int formerClassCid) {
  const CClassData* former = GetPlayerClassData(formerClassCid);
  if (!former) return;
  const auto before = statsIn(*former), after = statsIn(playerStandingIn(kv_UserDB::UserStatusModel().ClassCID()));
  // Both sides are needed, since a difference against a missing one would have no meaning.
  if (before && after) showStatDifferences(panel, *before, *after, SignTest::RAW);
}

}  // namespace qd_UIDataSettingHelper
