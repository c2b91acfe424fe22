#pragma once

class kv_DefClientPacket;

// Fellows come and go.
namespace SOCKET_FELLOW {

void registerHooks(kv_DefClientPacket& packets);

}  // namespace SOCKET_FELLOW
