/*
 * Tells the game server which achievements of the two outside services are reached. Those of the
 * PC portal are sent at once from their list, which is emptied in the same step. Those of the
 * phone's service are first unlocked there, and only its callback sends the report and takes the
 * row off the list.
 */
#include "game/quests/achievement_helper.h"

#include "data/tables/world/quest_tables.h"
#include "game/login/ane_helper.h"
#include "game/login/login_helper.h"
#include "player/progress/achievement_manager.h"
#include "player/user_db.h"
#include "protocol/messages/quest_messages.h"
#include "protocol/network_util.h"

namespace {

using Rows = kv_AchievementManager::Rows;

void report(int achievementCid) {
  kv_NetworkUtil::PhysicalSocket().Send(CPacket_ACHIEVEMENT_ACHIEVED_REQ{achievementCid});
}

// This runs as a callback, when the player's data may already be gone, so it checks for them
// again.
void onUnlocked(int achievementCid) {
  if (!kv_UserDB::exists()) return;
  report(achievementCid);
  std::erase_if(kv_UserDB::AchievementManager().readyToCompleteListGoogle(),
                [=](const auto* row) { return row->m_cidKey == achievementCid; });
}

}  // namespace

void qd_AchievementHelper::CompletePyxAchievement() {
  if (!kv_UserDB::exists() || qd_LoginHelper::GameSessionKey().empty()) return;
  // Taken out first, so that a pass inside this one finds nothing.
  for (const auto* row : std::exchange(kv_UserDB::AchievementManager().readyToCompleteListPyx(), {}))
    report(row->m_cidKey);
}

void qd_AchievementHelper::CompleteGoogleAchievement() {
  if (!kv_UserDB::exists()) return;
  // The loop runs over a copy, because onUnlocked erases from the list itself.
  for (const auto* row : Rows(kv_UserDB::AchievementManager().readyToCompleteListGoogle()))
    ANEHelper::CompleteAchievement(AchievementServiceType::GooglePlay, row->m_Service_ID,
                                   [id = int(row->m_cidKey)] { onUnlocked(id); });
}
