#pragma once

class kv_DefClientPacket;

// The balance of premium currency.
namespace SOCKET_CASH {

void registerHooks(kv_DefClientPacket& packets);

}  // namespace SOCKET_CASH
