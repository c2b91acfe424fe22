/*
 * Turns the running totals of the level tables into what an experience bar needs: a level, the
 * experience gathered within it and the span it takes. A span is the difference between a level's
 * total and that of the level before, read through playerTotal, classTotal and fellowTotal. Uids
 * are compared with the player's first and looked up among the fellows only after that, since the
 * two use different tables and limits.
 */
#include "rules/stats/experience.h"

#include <algorithm>

#include "data/constants/const_vars.h"
#include "data/data_factory.h"
#include "data/tables/characters/class_tables.h"
#include "data/tables/characters/experience_tables.h"
#include "data/tables/characters/fellow_rows.h"
#include "data/tables/characters/fellow_tables.h"
#include "player/fellows/fellow_model.h"
#include "player/status_model.h"
#include "player/user_db.h"

namespace qd_CharStatsHelper {
namespace {

// Unsigned arithmetic keeps an overflow defined: the lowest int minus 1 becomes the highest one.
int minus(int a, int b) { return int(std::uint32_t(a) - std::uint32_t(b)); }  // wraps

// Types count from 1 and columns from 0: type 3 reads columns[2], while 0 or a type past the end
// gives 0.
int column(const auto& columns, int type) {
  return type >= 1 && type <= int(columns.size()) ? columns[std::size_t(type - 1)] : 0;
}

const CFellowData* fellowOf(std::uint32_t uid) { return kv_UserDB::FellowModel().GetFellowData(uid); }

int maxLevelOfClass(int classCid) {
  const auto* row = kv_DataFactory::Class().Get(classCid);
  return row ? row->m_nMaxLevelLimit : 0;
}

struct Progress {
  int level = 0, exp = 0, start = 0, end = 0;
};

kv_StatDictionary expStats(Progress base, Progress inClass) {
  kv_StatDictionary stats;
  stats.set(E_STAT_TYPE_LEVEL, base.level);
  stats.set(E_STAT_TYPE_EXP, minus(base.exp, base.start));
  stats.set(E_STAT_TYPE_EXP_MAX, minus(base.end, base.start));
  stats.set(E_STAT_TYPE_CLASS_LEVEL, inClass.level);
  stats.set(E_STAT_TYPE_CLASS_EXP, minus(inClass.exp, inClass.start));
  stats.set(E_STAT_TYPE_CLASS_EXP_MAX, minus(inClass.end, inClass.start));
  return stats;
}

kv_StatDictionary playerExpStats(const kv_UserStatusModel& player) {
  // The span stops one short of the row count, but the level key does not. With 80 rows, a player
  // of level 80 gets the span from playerTotal(78) to playerTotal(79) and still shows level 80.
  const int shown = std::min(player.Level(), kv_DataFactory::PCBaseExp().Count() - 1), classLevel = player.ClassLevel();
  return expStats({player.Level(), player.Exp(), playerTotal(minus(shown, 1)), playerTotal(shown)},
                  {classLevel, player.ClassExp(), classTotal(minus(classLevel, 1)), classTotal(classLevel)});
}

kv_StatDictionary fellowExpStats(const CFellowData& fellow, const kv_FellowNPCInfoType& row) {
  const int limit = row.m_nFellow_BaseLv_Limit;
  // From the limit on, the level below it is shown: a limit of 50 gives 49. The std::max keeps
  // this at 1 or more for a limit of 0 or 1.
  const int shown = fellow.m_sLevel < limit ? fellow.m_sLevel : std::max(limit, 2) - 1;
  // The empty Progress sets the class keys to 0 instead of leaving them absent.
  return expStats({fellow.m_sLevel, int(fellow.m_unExp), fellowTotal(row, minus(shown, 1)), fellowTotal(row, shown)},
                  {});
}

}  // namespace

int GetPCMaxLv() {
  const auto& levels = kv_DataFactory::PCBaseExp();
  return levels.Count() > 0 ? PCMaxLv(levels) : kv_ConstVars::S_IN_MAX_BASELV;
}

int GetPCMaxClassLv() { return maxLevelOfClass(kv_UserDB::UserStatusModel().ClassCID()); }

int GetFellowMaxLv(std::uint32_t uid) {
  const auto* row = fellowRow(fellowOf(uid));
  return row ? row->m_nFellow_BaseLv_Limit : 0;
}

int GetFellowMaxClassLv(std::uint32_t uid) {
  const CFellowData* fellow = fellowOf(uid);
  return fellow ? maxLevelOfClass(fellow->m_ClassCID) : 0;
}

kv_StatDictionary GetExpStat(std::uint32_t uid) {
  const kv_UserStatusModel& player = kv_UserDB::UserStatusModel();
  if (uid == player.UID()) return playerExpStats(player);
  const CFellowData* fellow = fellowOf(uid);
  const auto* row = fellowRow(fellow);
  // Reading *fellow here relies on fellowRow finding no row for a null fellow.
  return row ? fellowExpStats(*fellow, *row) : kv_StatDictionary{};
}

int GetExpMax(std::uint32_t uid, int level) {
  const kv_UserStatusModel& player = kv_UserDB::UserStatusModel();
  // For a level without a row the player's own experience stands in for its end. With 5200
  // gathered and 5000 as the total of the level before, the answer is 200.
  if (uid == player.UID())
    return minus(kv_DataFactory::PCBaseExp().has(level) ? playerTotal(level) : player.Exp(),
                 playerTotal(minus(level, 1)));
  const auto* row = fellowRow(fellowOf(uid));
  return row ? minus(fellowTotal(*row, level), fellowTotal(*row, minus(level, 1))) : 0;
}

int GetClassExpMax(std::uint32_t uid, int level) {
  if (uid != kv_UserDB::UserStatusModel().UID() || !kv_DataFactory::PCClassExp().has(level)) return 0;
  return minus(classTotal(level), classTotal(minus(level, 1)));
}

// A missing row reads as a total of 0, which lets the first level of a table start from 0.
int playerTotal(int level) {
  const auto* row = kv_DataFactory::PCBaseExp().Get(level);
  return row ? row->m_nPC_BaseLevel_Exp : 0;
}

int classTotal(int level) {
  const auto* classRow = kv_DataFactory::Class().Get(kv_UserDB::UserStatusModel().ClassCID());
  return classRow ? GetClassExp(level, classRow->m_ePC_ClassExp_Type) : 0;
}

int fellowTotal(const kv_FellowNPCInfoType& fellow, int level) {
  const auto* row = kv_DataFactory::FellowBaseExp().Get(level);
  return row ? column(row->m_nBaseExp_Type, fellow.m_eFellow_BaseExp_Type) : 0;
}

int GetClassExp(int level, int expType) {
  const auto* row = kv_DataFactory::PCClassExp().Get(level);
  return row ? column(row->m_nPCClassExp_Type, expType) : 0;
}

double filledShare(double exp, double span) {
  // A span of 0 is divided as 1, so 5 of 0 shows a full bar and 0 of 0 an empty one.
  const double share = exp / (span == 0 ? 1 : span);
  // The comparison is false for NaN as well, which therefore ends as 0. 150 of 100 gives 1, and
  // -20 of 100 gives 0.
  return share > 0 ? std::min(share, 1.0) : 0;
}

}  // namespace qd_CharStatsHelper
