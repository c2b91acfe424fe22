/*
 * Adds experience to the player, to the player's fishing, to the class and to the fellows in the
 * party, and raises their levels to match. The four public grow functions only find the highest
 * level and the table of totals; the shared template does the sums on the account's own fields by
 * reference. giveExperience and tellLevels are the ones that send notices.
 */
#include "server/game/fellows/growth.h"

#include "data/data_factory.h"
#include "data/tables/characters/class_tables.h"
#include "data/tables/characters/experience_tables.h"
#include "data/tables/characters/fellow_tables.h"
#include "data/tables/world/fishing_tables.h"
#include "protocol/messages/entity_messages.h"
#include "rules/stats/experience.h"
#include "server/game/belongings.h"
#include "server/game/fellows/fellows.h"
#include "server/game/hometown.h"

namespace {

// The experience stops at the given total, and the level follows it.
template <class Exp>
bool grow(int& level, Exp& exp, std::int64_t by, int maxLevel, int maxTotal, auto total) {
  // Experience never falls, even if it is already above the limit: 950 and 100 more with a limit
  // of 1000 make 1000, but 1200 stays 1200.
  exp = std::max(exp, Exp(capped(exp + by, maxTotal)));
  // total(level) is the whole experience needed to leave that level, so one gain can pass several.
  // With totals of 100, 300 and 600 for levels 1 to 3, an experience of 350 leads from level 1 to
  // 3.
  const int before = level;
  while (level < maxLevel && std::int64_t(exp) >= total(level)) ++level;
  return level > before;
}

}  // namespace

bool growPlayer(Account& account, std::int64_t exp) {
  CUserData& user = account.m_User.m_UserBasicInfo;
  const int maxLevel = qd_CharStatsHelper::GetPCMaxLv();
  const auto total = [](int level) { return kv_DataFactory::PCBaseExp().Get(level)->m_nPC_BaseLevel_Exp; };
  // The limit is the total that leads into the highest level, so experience stops as that level is
  // reached.
  return grow(user.m_sLevel, user.m_nExp, exp, maxLevel, total(maxLevel - 1), total);
}

bool growAngler(Account& account, std::int64_t exp) {
  CUserData& user = account.m_User.m_UserBasicInfo;
  const auto& levels = kv_DataFactory::PCFishingExpInfo();
  // The number of rows serves as the highest level. They must be numbered from 1 without gaps,
  // since total reads each row up to that one.
  const int maxLevel = int(levels.Count());
  const auto total = [&](int level) { return levels.Get(level)->m_nPC_FishingLevel_Exp; };
  return grow(user.m_sFishingLevel, user.m_nFishingExp, exp, maxLevel, total(maxLevel), total);
}

bool growClass(Account& account, std::int64_t exp) {
  CUserData& user = account.m_User.m_UserBasicInfo;
  const auto* const row = kv_DataFactory::Class().Get(user.m_nClass);
  if (!row) return false;
  const auto total = [&](int level) { return qd_CharStatsHelper::GetClassExp(level, row->m_ePC_ClassExp_Type); };
  return grow(user.m_sClassLevel, account.m_User.m_StatusInfo.m_nClassExp, exp, row->m_nMaxLevelLimit,
              total(row->m_nMaxLevelLimit), total);
}

kv_List<CFellowRewardData> growFellows(Account& account, std::int64_t exp) {
  kv_List<CFellowRewardData> grown;
  if (exp == 0) return grown;
  for (const CFormationData& place : account.m_vecFormation) {
    CFellowData* const fellow = findFellow(account, place.m_FellowUID);
    const auto* const row = fellow ? kv_DataFactory::Fellow().Get(fellow->m_FellowCID) : nullptr;
    // A null row stands for two cases: the fellow is no longer the account's, or its kind has no
    // row.
    if (!row || place.m_sNumber != 1) continue;
    const auto total = [&](int level) { return qd_CharStatsHelper::fellowTotal(*row, level); };
    const int maxLevel = row->m_nFellow_BaseLv_Limit;
    grow(fellow->m_sLevel, fellow->m_unExp, exp, maxLevel, total(maxLevel - 1), total);
    // Listed even if no level was gained or the experience was already at its limit.
    grown.push_back({fellow->m_FellowUID, fellow->m_sLevel, int(fellow->m_unExp)});
  }
  return grown;
}

void tellLevels(Session& session) {
  const Account& account = session.account();
  session.send(CPacket_LEVEL_UP{.m_UserUID = account.uid(), .m_LoginUserData = account.m_User});
  // The town may ask for a player's level, so it is checked once the new one is in the account.
  growTown(session);
}

void giveExperience(Session& session, int exp) {
  const bool isNewLevel = growPlayer(session.account(), exp);
  tellStatus(session, UpdateStatusType::PCBaseExp, session.account().m_User.m_UserBasicInfo.m_nExp);
  if (isNewLevel) tellLevels(session);
}
