#include "game/battle/entity_hooks.h"

#include "player/status_model.h"
#include "player/user_db.h"
#include "protocol/client_packets.h"
#include "protocol/messages/entity_messages.h"

namespace SOCKET_ENTITY {
namespace {

// Status notices name any actor. The player's go to the model before its actor hears them, which reads money and energy
// back from there.
kv_UserStatusModel* modelOf(std::uint32_t uid) {
  kv_UserStatusModel& player = kv_UserDB::UserStatusModel();
  return uid == player.UID() ? &player : nullptr;
}

void Recv_UPDATE_STATUS(const CPacket_UPDATE_STATUS& notice) {
  if (auto* player = modelOf(notice.m_UserUID)) player->UpdateStatusForPServer(notice);
}

void Recv_UPDATE_STATUS_EX(const CPacket_UPDATE_STATUS_EX& notice) {
  if (auto* player = modelOf(notice.m_ActorUID)) player->UpdateStatusEx(notice);
}

void Recv_LEVEL_UP(const CPacket_LEVEL_UP& notice) {
  if (auto* player = modelOf(notice.m_UserUID)) player->UpdateLevelUp(notice.m_LoginUserData);
}

}  // namespace

void registerHooks(kv_DefClientPacket& packets) {
  packets.onAnswers(Recv_UPDATE_STATUS, Recv_UPDATE_STATUS_EX, Recv_LEVEL_UP);
}

}  // namespace SOCKET_ENTITY
