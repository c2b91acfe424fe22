#pragma once

class kv_DefClientPacket;

// What the server knows of the player's catches.
namespace SOCKET_FISHING {

void registerHooks(kv_DefClientPacket& packets);

}  // namespace SOCKET_FISHING
