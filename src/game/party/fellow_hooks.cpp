#include "game/party/fellow_hooks.h"

#include "game/scenes/popup_helper.h"
#include "player/fellows/fellow_model.h"
#include "player/user_db.h"
#include "protocol/client_packets.h"
#include "protocol/messages/fellow_messages.h"

namespace SOCKET_FELLOW {
namespace {

void Recv_ADD_FELLOW_RES(const CPacket_ADD_FELLOW_RES& answer) {
  if (PopupHelper::refused(answer.m_sErrorCode)) return;
  kv_UserDB::FellowModel().AddFellowData(answer.m_FellowData);
  kv_UserDB::FellowModel().DispatchEventNow(kv_EventType_Fellow::ADD_FELLOWDATA);
}

void Recv_DEL_FELLOW_RES(const CPacket_DEL_FELLOW_RES& answer) {
  if (PopupHelper::refused(answer.m_sErrorCode)) return;
  kv_UserDB::FellowModel().DeleteFellowData({.m_FellowUID = answer.m_FellowUID});
  kv_UserDB::FellowModel().removeFromFormations(answer.m_FellowUID);
}

}  // namespace

void registerHooks(kv_DefClientPacket& packets) { packets.onAnswers(Recv_ADD_FELLOW_RES, Recv_DEL_FELLOW_RES); }

}  // namespace SOCKET_FELLOW
