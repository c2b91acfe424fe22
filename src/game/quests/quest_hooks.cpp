#include "game/quests/quest_hooks.h"

#include "game/login/login_load.h"
#include "protocol/client_packets.h"
#include "protocol/messages/quest_messages.h"
#include "protocol/network_util.h"

namespace SOCKET_QUEST {
namespace {

void Recv_ACHIEVEMENT_INFO_RES(const CPacket_ACHIEVEMENT_INFO_RES& answer) {
  if (LoginLoad::refused(answer.m_sErrorCode)) return;
  LoginLoad::arrived(ELOAD_STATE::ACHIEVEMENT);
}

}  // namespace

void registerHooks(kv_DefClientPacket& packets) { packets.onAnswers(Recv_ACHIEVEMENT_INFO_RES); }

}  // namespace SOCKET_QUEST
