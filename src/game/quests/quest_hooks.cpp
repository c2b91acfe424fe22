#include "game/quests/quest_hooks.h"

#include "data/enums/world_types.h"
#include "game/login/login_load.h"
#include "game/quests/achievement_helper.h"
#include "game/quests/achievement_icon.h"
#include "game/scenes/popup_helper.h"
#include "player/progress/achievement_manager.h"
#include "player/progress/quest_manager.h"
#include "player/user_db.h"
#include "protocol/client_packets.h"
#include "protocol/messages/quest_messages.h"
#include "protocol/network_util.h"
#include "ui/ui_mgr.h"

namespace SOCKET_QUEST {
namespace {

void Recv_START_QUEST_RES(const CPacket_START_QUEST_RES& answer) {
  PopupHelper::refused(answer.m_sErrorCode);
  kv_UserDB::QuestManager().RecvStartQuest(answer.m_QuestCID, answer.m_sErrorCode);
}

void Recv_COMPLETE_QUEST_RES(const CPacket_COMPLETE_QUEST_RES& answer) {
  PopupHelper::refused(answer.m_sErrorCode);
  kv_UserDB::QuestManager().RecvCompleteQuest(answer.m_QuestCID, answer.m_sErrorCode);
}

void Recv_UPDATE_QUEST_STATUS_NOTIFY(const CPacket_UPDATE_QUEST_STATUS_NOTIFY& notice) {
  kv_QuestManager& quests = kv_UserDB::QuestManager();
  quests.RecvUpdateQuestStatus(notice);
  for (const CQuestData& record : notice.m_QuestDataVec)  // one without actions is accomplished once it has started
    if (quests.VerifyingQuestStatus(record.m_QuestCID, QuestStatusType::Ongoing))
      quests.GetQuest(record.m_QuestCID)->CheckAccomplishedQuest();
}

void Recv_UPDATE_QUEST_ACTION_NOTIFY(const CPacket_UPDATE_QUEST_ACTION_NOTIFY& notice) {
  std::vector<int> updated;
  kv_UserDB::QuestManager().RecvUpdateQuestAction(notice, updated);
}

void Recv_UPDATE_QUEST_DELETE_NOTIFY(const CPacket_UPDATE_QUEST_DELETE_NOTIFY& notice) {
  kv_UserDB::QuestManager().RecvDeleteQuest(notice);
}

// --- Achievements ---

AchievementIcon_UI* awakeIcon() { return kv_AwakeScreen<AchievementIcon_UI>(UIFileCID::Achievement_icon); }
void refreshIcon() {
  if (auto* const icon = awakeIcon()) icon->UpdateState();
}

// The phone's game service knows its player since before these have come, and asks for none by itself.
void claimOfOutsideServices() {
  qd_AchievementHelper::CompletePyxAchievement();
  qd_AchievementHelper::CompleteGoogleAchievement();
}

void Recv_ACHIEVEMENT_INFO_RES(const CPacket_ACHIEVEMENT_INFO_RES& answer) {
  if (LoginLoad::refused(answer.m_sErrorCode)) return;
  kv_UserDB::AchievementManager().ClearAll();
  kv_UserDB::AchievementManager().InitAchievementDataList(answer);
  LoginLoad::arrived(ELOAD_STATE::ACHIEVEMENT);
  claimOfOutsideServices();
  refreshIcon();
}

void onClaimRefused(int achievementCid, int code) {
  if (kv_UserDB::AchievementManager().isOfOutsideService(achievementCid)) return;
  PopupHelper::OpenErrorMsgPopup(code);
  if (auto* const icon = awakeIcon()) icon->OnClaimRefused(achievementCid);
}

void Recv_ACHIEVEMENT_CLEAR_RES(const CPacket_ACHIEVEMENT_ACHIEVED_RES& answer) {
  if (answer.m_sErrorCode == 0) kv_UserDB::AchievementManager().AddToComplete(answer.m_AchievementData);
  else onClaimRefused(answer.m_AchievementData.m_AchievementCID, answer.m_sErrorCode);
  refreshIcon();
}

void Recv_ACHIEVEMENT_OPEN_NOTIFY(const CPacket_ACHIEVEMENT_OPEN_NOTIFY& notice) {
  kv_UserDB::AchievementManager().AddToProgressing(notice.m_AchievementData);
  refreshIcon();
}

void Recv_ACHIEVEMENT_UPDATE_NOTIFY(const CPacket_ACHIEVEMENT_UPDATE_NOTIFY& notice) {
  const CAchievementData& record = notice.m_AchievementData;
  kv_UserDB::AchievementManager().UpdateProgressing(record.m_AchievementCID, record.m_nActionCount);
  claimOfOutsideServices();
  refreshIcon();
}

void Recv_ACHIEVEMENT_DELETE_NOTIFY(const CPacket_ACHIEVEMENT_DELETE_NOTIFY& notice) {
  kv_UserDB::AchievementManager().recvDelete(notice);
  refreshIcon();
}

}  // namespace

void registerHooks(kv_DefClientPacket& packets) {
  packets.onAnswers(Recv_START_QUEST_RES, Recv_COMPLETE_QUEST_RES, Recv_UPDATE_QUEST_STATUS_NOTIFY,
                    Recv_UPDATE_QUEST_ACTION_NOTIFY, Recv_UPDATE_QUEST_DELETE_NOTIFY);
  packets.onAnswers(Recv_ACHIEVEMENT_INFO_RES, Recv_ACHIEVEMENT_CLEAR_RES, Recv_ACHIEVEMENT_OPEN_NOTIFY,
                    Recv_ACHIEVEMENT_UPDATE_NOTIFY, Recv_ACHIEVEMENT_DELETE_NOTIFY);
}

}  // namespace SOCKET_QUEST
