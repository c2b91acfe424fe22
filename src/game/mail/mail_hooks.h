#pragma once

class kv_DefClientPacket;

// Letters between players.
namespace SOCKET_MAIL {

void registerHooks(kv_DefClientPacket& packets);

}  // namespace SOCKET_MAIL
