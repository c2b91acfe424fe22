/*
 * Builds the two tables and sorts the known message types into them by direction, without hooks as
 * yet. The request locks are set on the locker last.
 */
#include "protocol/client_packets.h"

#include "protocol/sockets/request_locks.h"
#include "protocol/sockets/send_locker.h"

kv_DefClientPacket& kv_DefClientPacket::INST() {
  static auto& instance = *new kv_Ref<kv_DefClientPacket>;
  // A replacement drops this holder's reference to the disposed object, so don't keep the result
  // of INST() across dispose().
  if (!instance || instance->IsGone()) instance = kv_Make<kv_DefClientPacket>();
  return *instance;
}

kv_DefClientPacket::kv_DefClientPacket()
    : m_locker(kv_Make<kv_NetSendLocker>()),
      m_tableC2S(kv_Make<kv_CorePktTable>(vs_C2S::MAX)),
      m_tableS2C(kv_Make<kv_CorePktTable>(vs_S2C::MAX)) {
  RegisterProtocolAll();
}

void kv_DefClientPacket::dispose() {
  m_locker->dispose();
  m_tableC2S->dispose();
  m_tableS2C->dispose();
  kv_IBase::dispose();
}

void kv_DefClientPacket::RegisterProtocolAll() {
  for (const kv_MessageType& type : kv_MessageTypes()) {
    if (type.id == toClient(vs_S2C::VS_MISSION_RETIRE_RES)) continue;  // nobody waits for it, so it is dropped
    (type.id.direction == kv_MessageId::ToServer ? TableC2S() : TableS2C()).Regist(type);
  }
  kv_RegisterRequestLocks(*m_locker);
}
