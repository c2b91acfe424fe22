/*
 * Checks an account against conditions from the tables and adds up the kills of a mission report.
 * qualifies takes a whole list of conditions and meets a single one, and both rest on the same
 * lookups of cleared missions and completed quests. Nothing here changes the account.
 */
#include "server/game/quests/progress.h"

#include "base/lists/lookup.h"
#include "base/maths/numbers.h"
#include "data/enums/world_types.h"
#include "data/tables/world/quest_tables.h"
#include "protocol/messages/mission_messages.h"
#include "server/world.h"

bool hasClearedMission(const Account& account, std::string_view mission) {
  return kv_FirstWith(account.m_vecClearedMission, &CMissionHistoryData::m_ncid, MissionCID::names().value(mission));
}

bool hasCompletedQuest(const Account& account, std::string_view quest) {
  // The explicit QuestCID picks the overload below, which does the search.
  return hasCompletedQuest(account, QuestCID(QuestCID::names().value(quest)));
}

bool hasCompletedQuest(const Account& account, QuestCID quest) {
  const auto* record = kv_FirstWith(account.m_vecQuest, &CQuestData::m_QuestCID, quest);
  return record && record->m_sStatus == QuestStatusType::Complete;
}

bool qualifies(const Account& account, std::span<const kv_OpenQualificationType> conditions) {
  // An empty list of conditions qualifies everyone.
  return std::ranges::all_of(conditions, [&](const kv_OpenQualificationType& condition) {
    switch (condition.m_eOpen_Type) {
      case QuestOpenType::Level:
        return account.m_User.m_UserBasicInfo.m_sLevel >= kv_LeadingInt(condition.m_Open_Value);
      case QuestOpenType::Quest:
        return hasCompletedQuest(account, condition.m_Open_Value);
      case QuestOpenType::Mission:
        return hasClearedMission(account, condition.m_Open_Value);
      // A type without a case does not stand in the way.
      default:
        return true;
    }
  });
}

bool meets(const Account& account, int condition, std::string_view name, int level) {
  switch (condition) {
    case MissionConditionType::BaseLv:
      return account.m_User.m_UserBasicInfo.m_sLevel >= level;
    case MissionConditionType::QuestProperty:
      return hasCompletedQuest(account, name);
    case MissionConditionType::MissionClearLog:
      return hasClearedMission(account, name);
    default:
      return true;
  }
}

// With 3 kills of one kind and 4 of another, kind 0 gives 7 and the first kind gives 3. Negative
// counts are taken as 0.
int killsIn(const CPacket_FINISH_MISSION_SINGLE_REQ& report, MonsterCID kind) {
  int kills = 0;
  for (const CMissionMonsterData& monster : report.m_MonsterListVec)
    if (kind == 0 || monster.m_MonsterCID == kind) kills += std::max(monster.m_sKillCount, 0);
  return kills;
}
