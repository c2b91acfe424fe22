/*
 * Opens achievements, counts towards them and pays for them. An achievement passes through three
 * states: absent from the account, on record with an achieve time of 0, and on record with the
 * date on which its reward was taken. Won missions and registered friend codes raise the action
 * count, and claim pays once that count has reached the number in the table. Taking a reward or
 * winning a mission can let further achievements open, so both end with tellOpened.
 */
#include "base/lists/lookup.h"
#include "data/data_factory.h"
#include "data/tables/world/quest_tables.h"
#include "protocol/messages/mission_messages.h"
#include "protocol/messages/quest_messages.h"
#include "server/game/belongings.h"
#include "server/game/features.h"
#include "server/game/quests/progress.h"
#include "server/game/refusals.h"

namespace {

const kv_AchievementInfoType& rowOf(const CAchievementData& record) {
  return *kv_DataFactory::AchievementInfo().Get(record.m_AchievementCID);
}

CAchievementData* find(Account& account, AchievementCID achievement) {
  return kv_FirstWith(account.m_vecAchievement, &CAchievementData::m_AchievementCID, achievement);
}

// Those that follow another one open when its reward is taken.
bool isOpen(Account& account, const kv_AchievementInfoType& row) {
  // The table links forward, so the achievement before this one is found by searching for the row
  // that names it as next.
  const auto* const before =
      kv_FirstWith(kv_DataFactory::AchievementInfo(), &kv_AchievementInfoType::m_cidNext_Achievement, row.m_cidKey);
  const auto* const record = before ? find(account, before->m_cidKey) : nullptr;
  return (!before || (record && record->m_nAchieveTime != 0)) && qualifies(account, row.m_vecOpenQualification);
}

// Friend codes count from the first, also for an achievement that has just opened.
int codesIn(const Account& account, const kv_AchievementInfoType& row) {
  const bool counts = kv_FirstWith(row.m_Purpose.m_vecPurpose_Action, &kv_AchievementActionType::m_eAction_Type,
                                   AchievementActionType::FriendCode);
  // Capped at the goal: 7 codes towards a goal of 5 count as 5.
  return counts ? std::min(account.m_Contacts.m_nCodeCount, row.m_Purpose.m_nPurpose_Number) : 0;
}

kv_List<CAchievementData> openAchievements(Session& session) {
  kv_List<CAchievementData> opened;
  Account& account = session.account();
  for (const kv_AchievementInfoType& row : kv_DataFactory::AchievementInfo())
    if (!find(account, row.m_cidKey) && isOpen(account, row))
      opened.push_back({.m_AchievementCID = row.m_cidKey,
                        .m_nActionCount = codesIn(account, row),
                        .m_nStartTime = session.server().settings().date()});
  // The new records are added after the loop, so the conditions of each row are judged against the
  // account as it was.
  account.m_vecAchievement.insert(account.m_vecAchievement.end(), opened.begin(), opened.end());
  return opened;
}

void tellOpened(Session& session) {
  for (const CAchievementData& record : openAchievements(session))
    session.send(CPacket_ACHIEVEMENT_OPEN_NOTIFY{record});
}

void listAchievements(Session& session, const CPacket_ACHIEVEMENT_INFO_REQ&) {
  // The return value is dropped because the full list that follows contains the new records.
  openAchievements(session);
  session.send(CPacket_ACHIEVEMENT_INFO_RES{.m_AchievementDataVec = session.account().m_vecAchievement});
}

void hearOfMission(Session& session, const CPacket_FINISH_MISSION_SINGLE_REQ& report) {
  for (CAchievementData& record : session.account().m_vecAchievement) {
    if (record.m_nAchieveTime != 0) continue;
    const kv_AchievementPurposeType& purpose = rowOf(record).m_Purpose;
    int total = record.m_nActionCount;
    for (const kv_AchievementActionType& action : purpose.m_vecPurpose_Action) {
      if (action.m_eAction_Type == AchievementActionType::Mission_Clear) ++total;
      if (action.m_eAction_Type == AchievementActionType::Monster_Hunt) total += killsIn(report);
    }
    // With 8 of 10 counted and 5 more kills the total is cut from 13 to 10; a record already at 10
    // is unchanged and sends nothing.
    total = std::min(total, purpose.m_nPurpose_Number);
    if (total == record.m_nActionCount) continue;
    record.m_nActionCount = total;
    session.send(CPacket_ACHIEVEMENT_UPDATE_NOTIFY{record});
  }
  // This waits until the loop is over, since it inserts into the list that the loop walks through.
  tellOpened(session);
}

// An absent player learns of it at the next login.
void hearOfCode(GameServer& server, Account& account) {
  for (CAchievementData& record : account.m_vecAchievement) {
    const int codes = codesIn(account, rowOf(record));
    // The count can only rise here, and a code total that brings nothing new sends no notice.
    if (record.m_nAchieveTime != 0 || codes <= record.m_nActionCount) continue;
    record.m_nActionCount = codes;
    if (Session* const online = server.sessionOf(account.m_strName))
      online->send(CPacket_ACHIEVEMENT_UPDATE_NOTIFY{record});
  }
}

void claim(Session& session, const CPacket_ACHIEVEMENT_ACHIEVED_REQ& request) {
  CAchievementData* const record = find(session.account(), request.m_AchievementCID);
  if (!record || record->m_nAchieveTime != 0 || record->m_nActionCount < rowOf(*record).m_Purpose.m_nPurpose_Number)
    return session.send(CPacket_ACHIEVEMENT_ACHIEVED_RES{NOT_ACHIEVED, {request.m_AchievementCID}});
  record->m_nAchieveTime = session.server().settings().date();
  for (const kv_AchievementRewardType& reward : rowOf(*record).m_vecReward)
    givePresent(session, reward.m_eReward_Type, reward.m_Reward_Target, reward.m_nReward_Number);
  session.send(CPacket_ACHIEVEMENT_ACHIEVED_RES{0, *record});
  // The record must not be used after this call, as inserting new achievements may move the list.
  tellOpened(session);
}

}  // namespace

void serveAchievements(GameServer& server) {
  server.on(listAchievements, claim);
  server.atMissionWon.push_back(hearOfMission);
  server.atCodeRegistered.push_back([&server](Account& account) { hearOfCode(server, account); });
}
