#pragma once

class kv_DefClientPacket;

// What the server says of the player's catches and lure, and of the play.
namespace SOCKET_FISHING {

void registerHooks(kv_DefClientPacket& packets);

}  // namespace SOCKET_FISHING
