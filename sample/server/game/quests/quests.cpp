/*
 * Runs quests from opening to completion. openQuests puts on the account what its conditions
 * allow, recount brings the objectives up to date after a mission, a story scene or a change in
 * the bag, and complete pays and closes. Ordinary quests wait for the player's requests to start
 * and finish, while accomplished shadow quests are completed right after a mission or scene has
 * been counted. All of it works on two lists in the account, m_vecQuest for statuses and
 * m_vecObjective for counts, joined by the quest's id.
 */
#include "server/game/quests/quests.h"

#include "base/lists/lookup.h"
#include "data/data_factory.h"
#include "data/tables/world/quest_tables.h"
#include "protocol/messages/login_messages.h"
#include "protocol/messages/mission_messages.h"
#include "protocol/messages/quest_messages.h"
#include "server/game/belongings.h"
#include "server/game/features.h"
#include "server/game/quests/progress.h"
#include "server/game/quests/quest_rewards.h"
#include "server/game/refusals.h"

namespace {

// Every quest on the account must have a row in the table.
const kv_QuestInfoType& rowOf(const CQuestData& quest) { return *kv_DataFactory::Quest().Get(quest.m_QuestCID); }
bool isShadow(const kv_QuestInfoType& row) { return row.m_eType == QuestType::Shadow; }

CQuestData* find(Account& account, QuestCID quest) {
  return kv_FirstWith(account.m_vecQuest, &CQuestData::m_QuestCID, quest);
}

// --- Opening. Nobody is asked about a shadow quest, so it starts at once. ---

kv_List<CQuestData> openQuests(Account& account) {
  kv_List<CQuestData> opened;
  for (const kv_QuestInfoType& row : kv_DataFactory::Quest())
    if (!find(account, row.m_cidKey) && qualifies(account, row.m_vecOpenQualification))
      opened.push_back({row.m_cidKey, isShadow(row) ? QuestStatusType::Ongoing : QuestStatusType::Open});
  // Added after the loop: conditions are judged against the list as it was, and the insertion may
  // move it, so pointers from find do not outlast this call.
  account.m_vecQuest.insert(account.m_vecQuest.end(), opened.begin(), opened.end());
  return opened;
}

void tellStatuses(Session& session, const kv_List<CQuestData>& quests) {
  if (!quests.empty()) session.send(CPacket_UPDATE_QUEST_STATUS_NOTIFY{quests});
}

void listQuests(Session& session, const CPacket_QUEST_INFO_REQ&) {
  Account& account = session.account();
  openQuests(account);  // also those that the tables have got since the last login
  session.sendInParts(account.m_vecQuest, [&](auto part, int left) {
    CPacket_QUEST_INFO_RES answer{.m_QuestDataVec = part, .m_sRemainCount = left};
    for (const CQuestData& quest : part)
      for (const CQuestActionData& objective : account.m_vecObjective)
        if (objective.m_QuestCID == quest.m_QuestCID) answer.m_QuestActionDataVec.push_back(objective);
    return answer;
  });
}

// --- Counting ---

CQuestActionData* objectiveOf(Account& account, const CQuestData& quest, int index) {
  for (CQuestActionData& objective : account.m_vecObjective)
    if (objective.m_QuestCID == quest.m_QuestCID && objective.m_sIndex == index) return &objective;
  return nullptr;
}

bool isAccomplished(Account& account, const CQuestData& quest) {
  // A purpose without a record has not been counted yet and stands at 0; a quest without purposes
  // is accomplished at once.
  return std::ranges::all_of(rowOf(quest).m_vecPurpose, [&](const kv_PurposeType& purpose) {
    const auto* const objective = objectiveOf(account, quest, purpose.m_nPurpose_Index);
    return (objective ? objective->m_sCount : 0) >= purpose.m_nPurpose_Number;
  });
}

// `count` makes the new total of a purpose from the old one.
template <class Count>
void recount(Session& session, Count count) {
  Account& account = session.account();
  kv_List<CQuestActionData> changed;
  for (const CQuestData& quest : account.m_vecQuest) {
    if (quest.m_sStatus != QuestStatusType::Ongoing) continue;
    for (const kv_PurposeType& purpose : rowOf(quest).m_vecPurpose) {
      CQuestActionData* objective = objectiveOf(account, quest, purpose.m_nPurpose_Index);
      const int before = objective ? objective->m_sCount : 0;
      // With 8 of 10 done and 5 more, 13 is cut to 10. Once at 10 the total equals the old one and
      // is neither stored nor sent.
      const int total = std::clamp(count(purpose, before), 0, purpose.m_nPurpose_Number);
      if (total == before) continue;
      // A record is made at the first count that differs from 0.
      if (!objective)
        objective = &account.m_vecObjective.emplace_back(CQuestActionData{quest.m_QuestCID, purpose.m_nPurpose_Index});
      objective->m_sCount = total;
      // Shadow quests are counted as well, but the client is not told.
      if (!isShadow(rowOf(quest))) changed.push_back(*objective);
    }
  }
  if (!changed.empty()) session.send(CPacket_UPDATE_QUEST_ACTION_NOTIFY{changed});
}

void countBag(Session& session) {
  recount(session, [&](const kv_PurposeType& purpose, int before) {
    if (purpose.m_ePurpose_Action != QuestActionType::Get_Item) return before;
    // The bag's content replaces the old total, so the count also falls when items leave.
    return held(session.account(), ItemCID::names().value(purpose.m_Purpose_Target));
  });
}

// --- Completing ---

void complete(Session& session, CQuestData& quest) {
  Account& account = session.account();
  const kv_QuestInfoType& row = rowOf(quest);
  // Set before payment, so that a recount while items change hands passes over this quest.
  quest.m_sStatus = QuestStatusType::Complete;
  // Without this a repeated quest would start with its old counts.
  std::erase_if(account.m_vecObjective, [&](const auto& objective) { return objective.m_QuestCID == row.m_cidKey; });
  payQuest(session, row);
  session.send(CPacket_COMPLETE_QUEST_RES{0, row.m_cidKey});
}

// A repeatable quest is deleted first, which makes the client forget its counts.
void openWhatFollows(Session& session, const kv_QuestInfoType* done = nullptr) {
  Account& account = session.account();
  // This comes before the status is set back to Open below, because quests that wait for this one
  // look for Complete.
  kv_List<CQuestData> opened = openQuests(account);
  if (done && done->m_Quest_Repeat) {
    session.send(CPacket_UPDATE_QUEST_DELETE_NOTIFY{.m_QuestCID = done->m_cidKey});
    // Looked up after openQuests, which may have moved the list.
    CQuestData& again = *find(account, done->m_cidKey);
    again.m_sStatus = QuestStatusType::Open;
    opened.push_back(again);
  }
  tellStatuses(session, opened);
}

// They end by themselves, and lead from one thing to the next.
void completeShadowQuests(Session& session) {
  // complete itself adds no quests, so the loop may hold references into the list; opening new
  // ones is left to the caller.
  for (CQuestData& quest : session.account().m_vecQuest)
    if (quest.m_sStatus == QuestStatusType::Ongoing && isShadow(rowOf(quest)) &&
        isAccomplished(session.account(), quest))
      complete(session, quest);
}

void hearOfMission(Session& session, const CPacket_FINISH_MISSION_SINGLE_REQ& report) {
  recount(session, [&](const kv_PurposeType& purpose, int total) {
    // The comparison adds 1 for the right mission and 0 for another.
    if (purpose.m_ePurpose_Action == QuestActionType::Mission_Clear)
      return total + (MissionCID::names().value(purpose.m_Purpose_Target) == report.m_Mission);
    if (purpose.m_ePurpose_Action == QuestActionType::Monster_Hunt)
      return total + killsIn(report, MonsterCID::names().value(purpose.m_Purpose_Target));
    return total;
  });
  // Completed quests can fulfil the conditions of others, so opening comes second.
  completeShadowQuests(session);
  openWhatFollows(session);
}

void completeScene(Session& session, const CPacket_COMPLETE_STORY_SCENE_REQ& request) {
  recount(session, [&](const kv_PurposeType& purpose, int total) {
    return total + (purpose.m_ePurpose_Action == QuestActionType::Story &&
                    StorySceneCID::names().value(purpose.m_Purpose_Target) == request.m_StorySceneCID);
  });
  completeShadowQuests(session);
  openWhatFollows(session);
  session.send(CPacket_COMPLETE_STORY_SCENE_RES{});
}

// --- What the player asks for ---

void startQuest(Session& session, const CPacket_START_QUEST_REQ& request) {
  CQuestData* const quest = find(session.account(), request.m_QuestCID);
  if (!quest || quest->m_sStatus != QuestStatusType::Open)
    return session.send(CPacket_START_QUEST_RES{QUEST_CLOSED, request.m_QuestCID});
  quest->m_sStatus = QuestStatusType::Ongoing;
  session.send(CPacket_START_QUEST_RES{0, request.m_QuestCID});
  tellStatuses(session, {*quest});
  // The status has to be Ongoing by now, as recount skips others; items already in the bag count
  // from the start.
  countBag(session);
}

void finishQuest(Session& session, const CPacket_COMPLETE_QUEST_REQ& request) {
  CQuestData* const quest = find(session.account(), request.m_QuestCID);
  if (!quest || quest->m_sStatus != QuestStatusType::Ongoing || !isAccomplished(session.account(), *quest))
    return session.send(CPacket_COMPLETE_QUEST_RES{QUEST_NOT_DONE, request.m_QuestCID});
  complete(session, *quest);
  // rowOf gives the row in the table, not in the account, so it stays valid while the quest list
  // grows.
  openWhatFollows(session, &rowOf(*quest));
}

}  // namespace

void tellQuest(Session& session, QuestCID quest) {
  const CQuestData* const held = find(session.account(), quest);
  // A quest that is not on the account gives a notice with an empty list.
  session.send(CPacket_UPDATE_QUEST_STATUS_NOTIFY{held ? kv_List<CQuestData>{{*held}} : kv_List<CQuestData>{}});
}

void serveQuests(GameServer& server) {
  server.on(listQuests, startQuest, finishQuest, completeScene);
  server.atMissionWon.push_back(hearOfMission);
  server.atBagChanged.push_back(countBag);
}
