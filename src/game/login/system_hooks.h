#pragma once

#include <string>

#include "platform/notifier.h"

class kv_DefClientPacket;

// The server's date, and what the server says outside any feature.
namespace SOCKET_SYSTEM {

void registerHooks(kv_DefClientPacket& packets);

inline const kv_EventType<int> DISCONNECT{"disconnect"};        // with the reason's code, before the socket's CLOSE
inline const kv_EventType<std::string> EMERGENCY{"emergency"};  // the operators' words to all players
platform::Notifier& notices();

}  // namespace SOCKET_SYSTEM
