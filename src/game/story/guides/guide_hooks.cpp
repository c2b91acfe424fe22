#include "game/story/guides/guide_hooks.h"

#include "game/story/information_manager.h"
#include "player/progress/information_model.h"
#include "player/user_db.h"
#include "protocol/client_packets.h"
#include "protocol/messages/login_messages.h"

namespace SOCKET_INFORMATION {
namespace {

// Also after a refusal, which may name no guide: this one has been seen, and must not hold the player.
void Recv_INFORMATION_COMPLETE_RES(const CPacket_INFORMATION_COMPLETE_RES& answer) {
  const int group = answer.m_GroupCID ? int(answer.m_GroupCID) : kv_InformationManager::RunningInfoGroup();
  if (group) kv_UserDB::InformationModel().UpdateInfoGroupState(group, kv_EInformationGroupState::E_COMPLETE);
}

}  // namespace

void registerHooks(kv_DefClientPacket& packets) { packets.onAnswers(Recv_INFORMATION_COMPLETE_RES); }

}  // namespace SOCKET_INFORMATION
