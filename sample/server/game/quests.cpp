#include "protocol/messages/login_messages.h"
#include "protocol/messages/quest_messages.h"
#include "server/game/features.h"

namespace {

void listQuests(Session& session, const CPacket_QUEST_INFO_REQ&) {
  const Account& account = session.account();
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

void completeScene(Session& session, const CPacket_COMPLETE_STORY_SCENE_REQ&) {
  session.send(CPacket_COMPLETE_STORY_SCENE_RES{});
}

}  // namespace

void serveQuests(GameServer& server) { server.on(listQuests, listAchievements, completeScene); }
