#pragma once

#include "protocol/packet_table.h"

// The server's vocabulary: the requests that it serves, each with its handler, and one packet for each thing it says.
class vs_DefVServerPacket final : public kv_IBase {
 public:
  static vs_DefVServerPacket& INST();  // a new one after dispose()

  vs_DefVServerPacket() { RegisterProtocolAll(); }
  void dispose() override;

  kv_CorePktTable& TableC2S() const { return *m_tableC2S; }
  kv_CorePktTable& TableS2C() const { return *m_tableS2C; }

 private:
  void RegisterProtocolAll();

  const kv_Ref<kv_CorePktTable> m_tableC2S = kv_Make<kv_CorePktTable>(vs_C2S::MAX);
  const kv_Ref<kv_CorePktTable> m_tableS2C = kv_Make<kv_CorePktTable>(vs_S2C::MAX);
};
