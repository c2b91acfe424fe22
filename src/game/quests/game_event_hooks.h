#pragma once

class kv_DefClientPacket;

// The content that the server offers for a time, and its banners.
namespace SOCKET_GAMEEVENT {

void registerHooks(kv_DefClientPacket& packets);

}  // namespace SOCKET_GAMEEVENT
