#include "game/story/guides/guide_hooks.h"

#include "player/progress/information_model.h"
#include "player/user_db.h"
#include "protocol/client_packets.h"
#include "protocol/messages/login_messages.h"

namespace SOCKET_INFORMATION {
namespace {

// Also after a refusal: the guide has been seen, and must not hold the player.
void Recv_INFORMATION_COMPLETE_RES(const CPacket_INFORMATION_COMPLETE_RES& answer) {
  kv_UserDB::InformationModel().UpdateInfoGroupState(answer.m_GroupCID, kv_EInformationGroupState::E_COMPLETE);
}

}  // namespace

void registerHooks(kv_DefClientPacket& packets) { packets.onAnswers(Recv_INFORMATION_COMPLETE_RES); }

}  // namespace SOCKET_INFORMATION
