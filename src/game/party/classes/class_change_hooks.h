#pragma once

class kv_DefClientPacket;

// The player takes another class.
namespace SOCKET_CLASS_CHANGE {

void registerHooks(kv_DefClientPacket& packets);

}  // namespace SOCKET_CLASS_CHANGE
