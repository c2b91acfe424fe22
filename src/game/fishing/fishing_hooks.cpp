#include "game/fishing/fishing_hooks.h"

#include "player/pastimes/fishing_model.h"
#include "player/user_db.h"
#include "protocol/client_packets.h"
#include "protocol/messages/fishing_messages.h"

namespace SOCKET_FISHING {
namespace {

void Recv_FISHING_INFO_RES(const CPacket_FISHING_INFO_RES& answer) {
  if (answer.m_sErrorCode == 0) kv_UserDB::FishingModel().UpdateFishInfoList(answer);
}

}  // namespace

void registerHooks(kv_DefClientPacket& packets) { packets.onAnswers(Recv_FISHING_INFO_RES); }

}  // namespace SOCKET_FISHING
