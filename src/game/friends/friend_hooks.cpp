#include "game/friends/friend_hooks.h"

#include "player/social/friend_model.h"
#include "player/user_db.h"
#include "protocol/client_packets.h"
#include "protocol/messages/friend_messages.h"

namespace SOCKET_FRIEND {
namespace {

void Recv_OTHER_USER_INFO_LIST_RES(const CPacket_OTHER_USER_INFO_LIST_RES& answer) {
  kv_UserDB::FriendModel().RecvUpdateRandomUserList(answer);
}

}  // namespace

void registerHooks(kv_DefClientPacket& packets) { packets.onAnswers(Recv_OTHER_USER_INFO_LIST_RES); }

}  // namespace SOCKET_FRIEND
