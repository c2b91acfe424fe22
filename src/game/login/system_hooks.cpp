/*
 * Links the packets for the date and the server's notices to the rest of the client: the date goes
 * through the time helper, and both kinds of notice are passed on to whoever listens at one shared
 * notifier.
 */
#include "game/login/system_hooks.h"

#include "base/time/time_helper.h"
#include "protocol/client_packets.h"
#include "protocol/messages/system_messages.h"

namespace SOCKET_SYSTEM {
namespace {

void Send_CURRENT_DATE_REQ(CPacket_CURRENT_DATE_REQ&) { qd_TimeHelper::ReqServerTimeStamp(); }

void Recv_CURRENT_DATE_RES(const CPacket_CURRENT_DATE_RES& answer) {
  qd_TimeHelper::RecvServerTimeStamp(answer.m_ncurretDate);
}

void Recv_DISCONNECT_NOTIFY(const CPacket_DISCONNECT_NOTIFY& notice) {
  notices().dispatch(DISCONNECT, notice.m_sErrorCode);
}

void Recv_EMERGENCY_NOTIFY(const CPacket_EMERGENCY_NOTIFY& notice) {
  notices().dispatch(EMERGENCY, notice.m_wstrMessage);
}

}  // namespace

void registerHooks(kv_DefClientPacket& packets) {
  packets.onSends(Send_CURRENT_DATE_REQ);
  packets.onAnswers(Recv_CURRENT_DATE_RES, Recv_DISCONNECT_NOTIFY, Recv_EMERGENCY_NOTIFY);
}

// Made on the first call and kept for good, so the reference stays valid even while other statics
// are being destroyed.
platform::Notifier& notices() {
  static const auto& notifier = *new kv_Ref(kv_Make<platform::Notifier>());
  return *notifier;
}

}  // namespace SOCKET_SYSTEM
