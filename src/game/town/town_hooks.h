#pragma once

class kv_DefClientPacket;

// What the server says of the player's town while the game runs. The town that stands follows the model.
namespace SOCKET_HOMETOWN {

void registerHooks(kv_DefClientPacket& packets);  // and what the rules ask of the towns

}  // namespace SOCKET_HOMETOWN
