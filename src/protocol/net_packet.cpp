/*
 * Turns message bodies into bytes and back by the member list of their type, and copies them into
 * owned packets.
 */
#include "protocol/net_packet.h"

#include "data/records/binary_record.h"

void kv_MessageView::Write(kv_ByteWriter& out) const {
  kv_BinaryOut(out, kv_BinaryForm::Message).write(*m_type->members, m_body);
}

bool kv_MessageRef::Read(std::string_view bytes) const {
  kv_ByteReader in(bytes);
  kv_BinaryIn(in, kv_BinaryForm::Message).read(*type().members, body());
  return in.ok();
}

void kv_NetPacket::assign(kv_MessageView message) {
  // A moved-from packet has no body, so it too gets a new one before the copy.
  if (!m_body || m_type != &message.type()) *this = kv_NetPacket(message.type());
  m_type->copy(m_body, message.body());
}
