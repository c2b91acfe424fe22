/*
 * Gives the daily login rewards when loading is complete, from two counters in the account: one of
 * logins within a week of seven, one of days in a row. Both are moved on before the presents are
 * given and the client is told.
 */
#include "data/data_factory.h"
#include "data/tables/items/reward_tables.h"
#include "protocol/messages/login_messages.h"
#include "server/game/belongings.h"
#include "server/game/features.h"

namespace {

constexpr int WEEK = 7, DAY = 24 * 3600, REWARDS = 1;

void give(Session& session, const kv_DailyRewardType& reward) {
  givePresent(session, reward.m_eReward_Type, reward.m_Reward_CID, reward.m_nReward_Count);
}

// At the first login of a day; a newcomer sees the town first. The seventh of a week brings its bonus, too.
void greet(Session& session) {
  DailyBonus& bonus = session.account().m_DailyBonus;
  const int today = session.server().settings().date() / DAY;
  const auto* const rewards = kv_DataFactory::LoginRewardInfo().Get(REWARDS);
  // Another load on the same day gives nothing. This returns before any counter moves, so a day
  // without rewards is not used up.
  if (bonus.m_nDay >= today || !rewards || session.account().m_vecClearedMission.empty()) return;
  // After day 99, a login on day 100 turns a run of 4 into 5, while one on day 101 starts again at
  // 1. A full run stays at 7.
  bonus.m_nContinued = bonus.m_nDay == today - 1 ? std::min(bonus.m_nContinued + 1, WEEK) : 1;
  // Gaps do not matter here: 6 becomes 7, and 7 becomes 1, which begins a new week.
  bonus.m_nLogins = bonus.m_nLogins % WEEK + 1;
  if (bonus.m_nLogins == 1) bonus.m_nBegin = today;
  bonus.m_nDay = today;
  const bool isWhole = bonus.m_nLogins == WEEK;
  // The counters run from 1 to 7 and the indexes from 0 to 6, so each list needs seven entries.
  give(session, rewards->m_vecReward_Login[std::size_t(bonus.m_nLogins) - 1]);
  give(session, rewards->m_vecReward_ContinueLogin[std::size_t(bonus.m_nContinued) - 1]);
  if (isWhole) give(session, rewards->m_Reward_Bonus);
  session.send(
      CPacket_DAILY_LOGIN_REWARD_NOTIFY{bonus.m_nBegin * DAY, REWARDS, bonus.m_nLogins, bonus.m_nContinued, isWhole});
}

}  // namespace

void serveLoginBonus(GameServer& server) { server.atLoadComplete.push_back(greet); }
