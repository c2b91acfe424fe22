/*
 * Looks up an account's records for a mission or quest that a table gives by name.
 */
#include "server/game/progress.h"

#include "base/lookup.h"
#include "data/enums/world_types.h"
#include "server/world.h"

bool hasClearedMission(const Account& account, std::string_view mission) {
  return kv_FirstWith(account.m_vecClearedMission, &CMissionHistoryData::m_ncid, MissionCID::names().value(mission));
}

bool hasCompletedQuest(const Account& account, std::string_view quest) {
  const auto* record = kv_FirstWith(account.m_vecQuest, &CQuestData::m_QuestCID, QuestCID::names().value(quest));
  // A quest on record that is still open or ongoing does not count.
  return record && record->m_sStatus == QuestStatusType::Complete;
}
