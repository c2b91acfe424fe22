#include "game/friends/friend_hooks.h"

#include "game/results/pages/friend_page.h"
#include "game/scenes/popup_helper.h"
#include "player/social/friend_model.h"
#include "player/user_db.h"
#include "protocol/client_packets.h"
#include "protocol/messages/friend_messages.h"
#include "ui/ui_mgr.h"

namespace SOCKET_FRIEND {
namespace {

void Recv_OTHER_USER_INFO_LIST_RES(const CPacket_OTHER_USER_INFO_LIST_RES& answer) {
  kv_UserDB::FriendModel().RecvUpdateRandomUserList(answer);
}

// Without one the page stays empty.
void Recv_OTHER_USER_INFO_RES(const CPacket_OTHER_USER_INFO_RES& answer) {
  if (answer.m_sErrorCode != 0) return;
  if (auto* const page = kv_AwakeScreen<MissionRewardResult_Friend>(UIFileCID::RewardResult_Friend_Single))
    page->RecvOtherUserInfoResponse(answer);
}

void Recv_FRIEND_CONTACT_RES(const CPacket_FRIEND_CONTACT_RES& answer) { PopupHelper::refused(answer.m_sErrorCode); }

}  // namespace

void registerHooks(kv_DefClientPacket& packets) {
  packets.onAnswers(Recv_OTHER_USER_INFO_LIST_RES, Recv_OTHER_USER_INFO_RES, Recv_FRIEND_CONTACT_RES);
}

}  // namespace SOCKET_FRIEND
