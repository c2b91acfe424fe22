/*
 * Takes the server's packets on quests, NPC interactions and achievements and hands them to the
 * quest manager, the interaction manager and the achievement manager. The handlers keep no
 * progress themselves: they check error codes and records, pass the data on and then start what
 * depends on it. The quest and achievement lists are also steps of the login, which are reported
 * as arrived once the data is in place. registerHooks() ties the handlers to the dispatcher.
 */
#include "game/quests/quest_hooks.h"

#include "base/stage_helper.h"
#include "data/enums/screen_ids.h"
#include "data/enums/world_types.h"
#include "data/text_l10n.h"
#include "game/login/login_load.h"
#include "game/quests/achievement_helper.h"
#include "game/quests/achievement_icon.h"
#include "game/quests/interaction_manager.h"
#include "game/scenes/popup_helper.h"
#include "player/progress/achievement_manager.h"
#include "player/progress/quest_manager.h"
#include "player/user_db.h"
#include "protocol/client_packets.h"
#include "protocol/messages/login_messages.h"
#include "protocol/messages/quest_messages.h"
#include "protocol/network_util.h"
#include "ui/popups/dialog_closer.h"
#include "ui/ui_mgr.h"

namespace SOCKET_QUEST {
namespace {

constexpr std::uint32_t TID_QUIT = 7110180;

kv_QuestManager& quests() { return kv_UserDB::QuestManager(); }

// A record that names no quest, or gives a new one no status, is passed over. One dialog at a time says so: a broken
// list may hold thousands.
void checkRecord(int quest, int status) {
  static kv_DialogCloser& shown = *new kv_DialogCloser;
  // A quest without a status passes if it is already held: id 12 with None is fine for a known
  // quest and reported for a new one, while id 0 is always reported. This function only tells the
  // player; the callers hand the records on to the manager either way.
  if (quest != 0 && (status != QuestStatusType::None || quests().GetQuest(quest))) return;
  if (!kv_PopupManager::INST || shown.dialog()) return;
  // The id is printed as unsigned, so -1 appears as 4294967295. One button quits the game, the
  // other only closes the dialog, after which a further bad record can open it again.
  shown.watch(kv_PopupManager::INST->PopupCommonDialog_Style_1(
      "", "", kv_TextL10N::INST().Get(TID_QUIT), shown.closing([] { qd_Helper::exit(); }),
      "QuestError : " + std::to_string(std::uint32_t(quest)), shown.closing(),
      {.buttonSize = kv_PopupManager::POPUP_BUTTONGROUP_SIZE_GRANDE}));
}

void Recv_QUEST_INFO_RES(const CPacket_QUEST_INFO_RES& answer) {
  if (LoginLoad::refused(answer.m_sErrorCode)) return;
  // The old quests must go before the records are checked, since checkRecord() asks whether a
  // quest is already held. The later packets of the same list must not clear what the first has
  // brought.
  if (LoginLoad::beginsList(ELOAD_STATE::QUEST, answer.m_sRemainCount)) quests().ClearAll();
  for (const CQuestData& record : answer.m_QuestDataVec) checkRecord(record.m_QuestCID, record.m_sStatus);
  quests().RecvInitQuestData(answer);
  // A remaining count other than 0 means that more packets follow. Accomplished quests are looked
  // for, and the login step is reported, only when the list is whole.
  if (answer.m_sRemainCount != 0) return;
  quests().CheckAccomplishedQuest();
  LoginLoad::arrived(ELOAD_STATE::QUEST);
}

void Recv_START_QUEST_RES(const CPacket_START_QUEST_RES& answer) {
  PopupHelper::refused(answer.m_sErrorCode);
  // The manager hears of a refusal as well, with its code, and not only of a success.
  quests().RecvStartQuest(answer.m_QuestCID, answer.m_sErrorCode);
}

void Recv_COMPLETE_QUEST_RES(const CPacket_COMPLETE_QUEST_RES& answer) {
  // The record is checked only after a success; a refusal has been shown by then and says nothing
  // about a broken list.
  if (!PopupHelper::refused(answer.m_sErrorCode)) checkRecord(answer.m_QuestCID, QuestStatusType::Complete);
  quests().RecvCompleteQuest(answer.m_QuestCID, answer.m_sErrorCode);
}

void Recv_UPDATE_QUEST_STATUS_NOTIFY(const CPacket_UPDATE_QUEST_STATUS_NOTIFY& notice) {
  // The check has to come before the update: afterwards a new quest could already be held, and its
  // missing status would go unnoticed.
  for (const CQuestData& record : notice.m_QuestDataVec) checkRecord(record.m_QuestCID, record.m_sStatus);
  quests().RecvUpdateQuestStatus(notice);
  for (const CQuestData& record : notice.m_QuestDataVec)  // one without actions is accomplished once it has started
    if (quests().VerifyingQuestStatus(record.m_QuestCID, QuestStatusType::Ongoing))
      quests().GetQuest(record.m_QuestCID)->CheckAccomplishedQuest();
}

void Recv_UPDATE_QUEST_ACTION_NOTIFY(const CPacket_UPDATE_QUEST_ACTION_NOTIFY& notice) {
  // The manager wants a list to write the updated quests into; nothing here needs it.
  std::vector<int> updated;
  quests().RecvUpdateQuestAction(notice, updated);
}

void Recv_UPDATE_QUEST_DELETE_NOTIFY(const CPacket_UPDATE_QUEST_DELETE_NOTIFY& notice) {
  quests().RecvDeleteQuest(notice);
}

// --- Talks ---

void Recv_NPC_INTERACTION_INFO_RES(const CPacket_NPC_INTERACTION_INFO_RES& answer) {
  // After an error the lists and offers stay as they were.
  if (!PopupHelper::refused(answer.m_sErrorCode))
    InteractionMgr::INST().SetInteractionInfo(answer.m_InteractionDataVec);
}

void Recv_ADD_NPC_INTERACTION_RES(const CPacket_ADD_NPC_INTERACTION_RES& answer) {
  // The error is not shown here, because failCompletion() does that itself, and only while the
  // report is awaited.
  if (answer.m_sErrorCode != 0) return InteractionMgr::INST().failCompletion(answer.m_sErrorCode);
  InteractionMgr::INST().SetCompleteInteractionInfo(answer.m_InteractionCID);
}

// --- Achievements ---

// The phone's game service knows its player since before these have come, and asks for none by itself.
void claimOfOutsideServices() {
  qd_AchievementHelper::CompletePyxAchievement();
  qd_AchievementHelper::CompleteGoogleAchievement();
}

void Recv_ACHIEVEMENT_INFO_RES(const CPacket_ACHIEVEMENT_INFO_RES& answer) {
  if (LoginLoad::refused(answer.m_sErrorCode)) return;
  kv_UserDB::AchievementManager().ClearAll();
  kv_UserDB::AchievementManager().InitAchievementDataList(answer);
  // The login step is reported only when the achievements are in, and the outside claims come last
  // because they depend on the same list.
  LoginLoad::arrived(ELOAD_STATE::ACHIEVEMENT);
  claimOfOutsideServices();
}

void Recv_ACHIEVEMENT_CLEAR_RES(const CPacket_ACHIEVEMENT_ACHIEVED_RES& answer) {
  kv_AchievementManager& achievements = kv_UserDB::AchievementManager();
  const int claimed = answer.m_AchievementData.m_AchievementCID;
  // Claims for outside services are made by claimOfOutsideServices() without the player's doing,
  // so their failure is kept quiet; any other is shown.
  if (answer.m_sErrorCode == 0) achievements.AddToComplete(answer.m_AchievementData);
  else if (!achievements.isOfOutsideService(claimed)) PopupHelper::OpenErrorMsgPopup(answer.m_sErrorCode);
  // The icon hears of a failure as well as a success, so that its claim does not stay open.
  if (auto* const icon = kv_AwakeScreen<AchievementIcon_UI>(UIFileCID::Achievement_icon))
    icon->OnClaimAnswered(claimed);
}

void Recv_ACHIEVEMENT_OPEN_NOTIFY(const CPacket_ACHIEVEMENT_OPEN_NOTIFY& notice) {
  kv_UserDB::AchievementManager().AddToProgressing(notice.m_AchievementData);
  claimOfOutsideServices();
}

void Recv_ACHIEVEMENT_UPDATE_NOTIFY(const CPacket_ACHIEVEMENT_UPDATE_NOTIFY& notice) {
  const CAchievementData& record = notice.m_AchievementData;
  kv_UserDB::AchievementManager().UpdateProgressing(record.m_AchievementCID, record.m_nActionCount);
  claimOfOutsideServices();
}

void Recv_ACHIEVEMENT_DELETE_NOTIFY(const CPacket_ACHIEVEMENT_DELETE_NOTIFY& notice) {
  kv_UserDB::AchievementManager().recvDelete(notice);
}

}  // namespace

void registerHooks(kv_DefClientPacket& packets) {
  packets.onAnswers(Recv_QUEST_INFO_RES, Recv_START_QUEST_RES, Recv_COMPLETE_QUEST_RES, Recv_UPDATE_QUEST_STATUS_NOTIFY,
                    Recv_UPDATE_QUEST_ACTION_NOTIFY, Recv_UPDATE_QUEST_DELETE_NOTIFY);
  packets.onAnswers(Recv_NPC_INTERACTION_INFO_RES, Recv_ADD_NPC_INTERACTION_RES);
  packets.onAnswers(Recv_ACHIEVEMENT_INFO_RES, Recv_ACHIEVEMENT_CLEAR_RES, Recv_ACHIEVEMENT_OPEN_NOTIFY,
                    Recv_ACHIEVEMENT_UPDATE_NOTIFY, Recv_ACHIEVEMENT_DELETE_NOTIFY);
}

}  // namespace SOCKET_QUEST
