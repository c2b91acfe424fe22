/*
 * Lists an account's quests and achievements on request, and moves shadow quests along when a
 * mission is won or a story scene ends. Both events come to completeShadowQuests as an action and
 * a target name, which are compared with the purposes of each ongoing shadow quest. A match goes
 * to complete, which closes the quest and puts the one after it on the account.
 */
#include "base/lookup.h"
#include "data/data_factory.h"
#include "data/tables/world/quest_tables.h"
#include "protocol/messages/login_messages.h"
#include "protocol/messages/quest_messages.h"
#include "server/game/features.h"

namespace {

void listQuests(Session& session, const CPacket_QUEST_INFO_REQ&) {
  const Account& account = session.account();
  // Each part takes along the objectives of just its own quests.
  session.sendInParts(account.m_vecQuest, [&](auto part, int left) {
    CPacket_QUEST_INFO_RES answer{.m_QuestDataVec = part, .m_sRemainCount = left};
    for (const CQuestData& quest : part)
      for (const CQuestActionData& objective : account.m_vecObjective)
        if (objective.m_QuestCID == quest.m_QuestCID) answer.m_QuestActionDataVec.push_back(objective);
    return answer;
  });
}

void listAchievements(Session& session, const CPacket_ACHIEVEMENT_INFO_REQ&) {
  session.send(CPacket_ACHIEVEMENT_INFO_RES{.m_AchievementDataVec = session.account().m_vecAchievement});
}

// --- Shadow quests, which the player never sees: they end by themselves, and lead from one thing to the next ---

void complete(Session& session, const kv_QuestInfoType& row) {
  kv_List<CQuestData>& quests = session.account().m_vecQuest;
  kv_FirstWith(quests, &CQuestData::m_QuestCID, row.m_cidKey)->m_sStatus = QuestStatusType::Complete;
  session.send(CPacket_COMPLETE_QUEST_RES{0, row.m_cidKey});
  const auto* const next = kv_DataFactory::Quest().Get(row.m_cidNext_Quest);
  // Without this check a quest that is already on the account would be entered a second time.
  if (!next || kv_FirstWith(quests, &CQuestData::m_QuestCID, next->m_cidKey)) return;
  // A shadow quest has no one to accept it, so it starts as ongoing.
  const int status = next->m_eType == QuestType::Shadow ? QuestStatusType::Ongoing : QuestStatusType::Open;
  quests.push_back({next->m_cidKey, status});
  session.send(CPacket_UPDATE_QUEST_STATUS_NOTIFY{{quests.back()}});
}

void completeShadowQuests(Session& session, int action, std::string_view target) {
  // A copy, because complete may append to the account's list during the loop. A quest added that
  // way is not tried against the same event.
  const auto ongoing = session.account().m_vecQuest;
  for (const CQuestData& quest : ongoing) {
    const auto* const row = kv_DataFactory::Quest().Get(quest.m_QuestCID);
    if (quest.m_sStatus == QuestStatusType::Ongoing && row->m_eType == QuestType::Shadow &&
        std::ranges::any_of(row->m_vecPurpose, [&](const kv_PurposeType& purpose) {
          return purpose.m_ePurpose_Action == action && purpose.m_Purpose_Target == target;
        }))
      complete(session, *row);
  }
}

void hearOfMission(Session& session, MissionCID mission) {
  completeShadowQuests(session, QuestActionType::Mission_Clear, MissionCID::names().name(mission));
}

void completeScene(Session& session, const CPacket_COMPLETE_STORY_SCENE_REQ& request) {
  completeShadowQuests(session, QuestActionType::Story, StorySceneCID::names().name(request.m_StorySceneCID));
  session.send(CPacket_COMPLETE_STORY_SCENE_RES{});
}

}  // namespace

void serveQuests(GameServer& server) {
  server.on(listQuests, listAchievements, completeScene);
  server.atMissionWon.push_back(hearOfMission);
}
