#include "game/quests/quest_hooks.h"

#include "game/login/login_load.h"
#include "player/progress/achievement_manager.h"
#include "player/progress/quest_manager.h"
#include "player/user_db.h"
#include "protocol/client_packets.h"
#include "protocol/messages/quest_messages.h"
#include "protocol/network_util.h"

namespace SOCKET_QUEST {
namespace {

void Recv_COMPLETE_QUEST_RES(const CPacket_COMPLETE_QUEST_RES& answer) {
  kv_UserDB::QuestManager().RecvCompleteQuest(answer.m_QuestCID, answer.m_sErrorCode);
}

void Recv_UPDATE_QUEST_STATUS_NOTIFY(const CPacket_UPDATE_QUEST_STATUS_NOTIFY& notice) {
  kv_UserDB::QuestManager().RecvUpdateQuestStatus(notice);
}

void Recv_UPDATE_QUEST_ACTION_NOTIFY(const CPacket_UPDATE_QUEST_ACTION_NOTIFY& notice) {
  std::vector<int> updated;
  kv_UserDB::QuestManager().RecvUpdateQuestAction(notice, updated);
}

void Recv_UPDATE_QUEST_DELETE_NOTIFY(const CPacket_UPDATE_QUEST_DELETE_NOTIFY& notice) {
  kv_UserDB::QuestManager().RecvDeleteQuest(notice);
}

void Recv_ACHIEVEMENT_INFO_RES(const CPacket_ACHIEVEMENT_INFO_RES& answer) {
  if (LoginLoad::refused(answer.m_sErrorCode)) return;
  kv_UserDB::AchievementManager().ClearAll();
  kv_UserDB::AchievementManager().InitAchievementDataList(answer);
  LoginLoad::arrived(ELOAD_STATE::ACHIEVEMENT);
}

void Recv_ACHIEVEMENT_OPEN_NOTIFY(const CPacket_ACHIEVEMENT_OPEN_NOTIFY& notice) {
  kv_UserDB::AchievementManager().AddToProgressing(notice.m_AchievementData);
}

void Recv_ACHIEVEMENT_UPDATE_NOTIFY(const CPacket_ACHIEVEMENT_UPDATE_NOTIFY& notice) {
  const CAchievementData& record = notice.m_AchievementData;
  kv_UserDB::AchievementManager().UpdateProgressing(record.m_AchievementCID, record.m_nActionCount);
}

void Recv_ACHIEVEMENT_DELETE_NOTIFY(const CPacket_ACHIEVEMENT_DELETE_NOTIFY& notice) {
  kv_UserDB::AchievementManager().recvDelete(notice);
}

}  // namespace

void registerHooks(kv_DefClientPacket& packets) {
  packets.onAnswers(Recv_COMPLETE_QUEST_RES, Recv_UPDATE_QUEST_STATUS_NOTIFY, Recv_UPDATE_QUEST_ACTION_NOTIFY, Recv_UPDATE_QUEST_DELETE_NOTIFY);
  packets.onAnswers(Recv_ACHIEVEMENT_INFO_RES, Recv_ACHIEVEMENT_OPEN_NOTIFY, Recv_ACHIEVEMENT_UPDATE_NOTIFY,
                    Recv_ACHIEVEMENT_DELETE_NOTIFY);
}

}  // namespace SOCKET_QUEST
