/*
 * Takes the server's answers about friends, profiles and friend codes and turns them into changes
 * of the models, calls on open screens, or messages to the player. registerHooks hands the
 * handlers to the packet table; they run when a packet is sent or answered. Changes to the friend
 * list are made only once the server has agreed, and the alarm on the HUD is updated after the
 * model. The profile handlers share two variables, asked and opensProfile, which are set on
 * sending and read on the answer.
 */
#include "game/friends/friend_hooks.h"

#include "base/events/event_helper.h"
#include "data/constants/const_tids.h"
#include "data/constants/const_vars.h"
#include "data/data_factory.h"
#include "data/enums/screen_ids.h"
#include "data/tables/client/message_tables.h"
#include "game/chat/chat_hooks.h"
#include "game/friends/add_friend_window.h"
#include "game/friends/friend_code_helper.h"
#include "game/friends/friend_code_popup.h"
#include "game/friends/friend_helper.h"
#include "game/friends/friend_receivers.h"
#include "game/friends/profile_screen.h"
#include "game/scenes/loading/loading_bar_helper.h"
#include "game/scenes/panel.h"
#include "game/scenes/popup_helper.h"
#include "player/social/friend_model.h"
#include "player/social/guild_model.h"
#include "player/status_model.h"
#include "player/user_db.h"
#include "protocol/client_packets.h"
#include "protocol/messages/friend_messages.h"
#include "ui/popups/dialog_closer.h"
#include "ui/ui_mgr.h"

using qd_UIDataSettingHelper::localText;

namespace SOCKET_FRIEND {
namespace {

kv_FriendModel& friends() { return kv_UserDB::FriendModel(); }

// The result follows the code and not the popup. For -27195 the player hears nothing, yet it
// counts as refused, so the caller still leaves the model alone.
bool refused(int code, const std::string& name = {}) {
  FriendHelper::PopupError(code, name);
  return code != 0;
}

// --- The list of friends and requests ---

void Recv_FRIEND_INFO_RES(const CPacket_FRIEND_INFO_RES& answer) {
  // The model must have the new list first, since the alarm counts what is new in it. The same
  // order holds in the handlers below.
  friends().InitFriendList(answer);
  FriendHelper::UpdateAlarmDisplay();
}

void Recv_FRIEND_NOTICE_RES(const CPacket_FRIEND_NOTICE_RES& answer) {
  if (refused(answer.m_sErrorCode)) return;
  friends().RemoveNewMarkAll();
  FriendHelper::UpdateAlarmDisplay();
}

void Recv_FRIEND_CONTACT_CONFIRM_RES(const CPacket_FRIEND_CONTACT_CONFIRM_RES& answer) {
  // The name comes from the answer itself, so nothing has to be remembered between the request and
  // this point.
  if (refused(answer.m_sErrorCode, answer.m_wstrUserName)) return;
  if (answer.m_bbAccept) friends().AcceptContact(answer.m_wstrUserName);
  else friends().RejectContact(answer.m_wstrUserName);
  FriendHelper::UpdateAlarmDisplay();
}

void Recv_FRIEND_REMOVE_RES(const CPacket_FRIEND_REMOVE_RES& answer) {
  if (refused(answer.m_sErrorCode, answer.m_wstrUserName)) return;
  friends().RemoveFriend(answer.m_wstrUserName);
  FriendHelper::UpdateAlarmDisplay();
  auto* const profile = kv_OpenScreen<UserInfo_UI>(UIFileCID::UserInfo);
  // Only the profile of the removed player closes. One that shows somebody else has not changed
  // and stays.
  if (profile && profile->shownUser() == answer.m_wstrUserName) profile->close();
}

// --- Finding and asking others ---

void Recv_FRIEND_CODE_SEARCH_RES(const CPacket_FRIEND_CODE_SEARCH_RES& answer) {
  AddFriendWindow::Recv_FRIEND_CODE_SEARCH_REQ(answer);
}

void Recv_FRIEND_CONTACT_RES(const CPacket_FRIEND_CONTACT_RES& answer) {
  AddFriendWindow::Recv_FRIEND_CONTACT_RES(answer);
}

void Recv_OTHER_USER_INFO_LIST_RES(const CPacket_OTHER_USER_INFO_LIST_RES& answer) {
  friends().RecvUpdateRandomUserList(answer);
}

// --- Profiles. The one request waits for its answer, which does not tell who has asked. ---

CPacket_OTHER_USER_INFO_REQ& asked = *new CPacket_OTHER_USER_INFO_REQ;
bool opensProfile = true;  // not for a whisper, which asks for the name only, nor for a page that shows the user itself

// Null when the page is not awake or waits for another player, so callers need a single test.
ProfileReceiver* pageThatAwaits(const std::string& name) {
  auto* const page = kv_AwakeScreen<ProfileReceiver>(UIFileCID::RewardResult_Friend_Single);
  return page && page->awaits(name) ? page : nullptr;
}

void Send_OTHER_USER_INFO_REQ(CPacket_OTHER_USER_INFO_REQ& request) {
  // Kept because a failing answer is not relied on for the name, and because the guild flag is
  // read from the request.
  asked = request;
  // Decided once, on sending, since the chat's flag and the page may have changed by the time the
  // answer comes.
  opensProfile = !SOCKET_CHAT::asksForNameOnly && !pageThatAwaits(request.m_wstrOtherUserName);
  if (opensProfile) qd_LoadingBarHelper::AwaitAnswer();  // or it would open over what is tapped meanwhile
}

void Recv_OTHER_USER_INFO_RES(const CPacket_OTHER_USER_INFO_RES& answer) {
  // Must test the same flag that let AwaitAnswer run on sending, or the indicator would be ended
  // without having been started, or would stay.
  if (opensProfile) qd_LoadingBarHelper::EndSemiLoading();
  const COtherUserData& user = answer.m_OtherUserData;
  const std::string name = answer.m_sErrorCode == 0 ? user.m_wstrOtherUserName : asked.m_wstrOtherUserName;
  // Stands before the check for errors, so the guild model hears of failures too.
  if (asked.m_bisGuild) kv_UserDB::GuildModel().OnRecvMemberInfo(answer);
  // Looked up again, as the page may have closed or opened since the request. It receives errors
  // as well and deals with them itself. If it has gone, opensProfile is still false and no profile
  // opens in its place.
  if (ProfileReceiver* const page = pageThatAwaits(name)) return page->RecvOtherUserInfoResponse(answer);
  if (!opensProfile || refused(answer.m_sErrorCode, name)) return;
  // One that is open stays below the question that it may have asked.
  auto* const open = kv_OpenScreen<UserInfo_UI>(UIFileCID::UserInfo);
  if (open && !kv_UIMgr::INST->isLeaving(open->GetID())) return open->SetOtherUserData(user, answer.m_bIsFriend);
  // The callback holds copies of the user and the flag, so it does not depend on how long the
  // answer lives.
  kv_UIMgr::INST->ckey_active<UserInfo_UI>(
      UIFileCID::UserInfo, kv_UIMgr::INST,
      [user, isFriend = answer.m_bIsFriend](UserInfo_UI& profile) { profile.SetOtherUserData(user, isFriend); });
}

void Recv_USER_COMMENT_UPDATE_RES(const CPacket_USER_COMMENT_UPDATE_RES& answer) {
  if (!refused(answer.m_sErrorCode)) kv_UserDB::UserStatusModel().UpdateComment(answer);
}

// --- Friend codes ---

void tellWrongCode(int error, kv_Call<> then) {
  // An error without a row in the table still gets a text, the general one for friend codes.
  const auto* const row = kv_DataFactory::ErrorMessgeInfo().Get(error);
  kv_DialogCloser::tell("", row ? localText(row->m_nError_TID) : kv_ConstVars::SOCKET_FRIEND_TXT_FRIENDCODE_01,
                        localText(kv_ConstTIDs::ERROR_BTN_OK), std::move(then));
}

void Recv_Register_Friend_Code_RES(const CPacket_REGISTER_FRIEND_CODE_RES& answer) {
  auto* const popup = kv_AwakeScreen<FriendCodePopup_UI>(UIFileCID::FriendCodePopup);
  // Taken out of the popup before the outcome is looked at, because both outcomes go on with it:
  // success at once, failure by way of the message.
  const kv_Call<> goOn = popup ? popup->takeOnDone() : nullptr;
  if (answer.m_sErrorCode == 0) return goOn();
  const auto tell = [error = answer.m_sErrorCode, goOn] { tellWrongCode(error, goOn); };
  // The message can be shown right away unless a loading is under way; then it is put off until
  // that is over.
  if (!qd_LoadingBarHelper::NowLoading()) return tell();
  constexpr double UNTIL_ITS_WINDOWS_ARE_OPEN_MS = 1000;  // late: in the next place, and not below its brief
  qd_LoadingBarHelper::StartLoading(nullptr,
                                    [tell] { qd_EventHelper::DispatchEvent(UNTIL_ITS_WINDOWS_ARE_OPEN_MS, tell); });
}

void Recv_My_Friend_Code_Info_RES(const CPacket_MY_FRIEND_CODE_INFO_RES& answer) {
  // On an error the code and the count stay as they were, without a message.
  if (answer.m_sErrorCode == 0)
    FriendCodeHelper::SetFriendCodeInfo(answer.m_sRegisterFriendCount, answer.m_wstrFriendCode);
}

void Recv_FRIEND_CODE_VALIDATION_RES(const CPacket_FRIEND_CODE_VALIDATION_RES& answer) {
  // This is PopupHelper's function and not the local one of the same name. Success needs no step
  // here.
  PopupHelper::refused(answer.m_sErrorCode);
}

}  // namespace

// The handlers have internal linkage, so this is the only way to them from outside. A new handler
// has to be added to one of the two calls.
void registerHooks(kv_DefClientPacket& packets) {
  packets.onSends(Send_OTHER_USER_INFO_REQ);
  packets.onAnswers(Recv_FRIEND_INFO_RES, Recv_FRIEND_NOTICE_RES, Recv_FRIEND_CONTACT_CONFIRM_RES,
                    Recv_FRIEND_REMOVE_RES, Recv_FRIEND_CODE_SEARCH_RES, Recv_FRIEND_CONTACT_RES,
                    Recv_OTHER_USER_INFO_LIST_RES, Recv_OTHER_USER_INFO_RES, Recv_USER_COMMENT_UPDATE_RES,
                    Recv_Register_Friend_Code_RES, Recv_My_Friend_Code_Info_RES, Recv_FRIEND_CODE_VALIDATION_RES);
}

}  // namespace SOCKET_FRIEND
