#pragma once

class kv_DefClientPacket;

// The player's guild.
namespace SOCKET_GUILD {

void registerHooks(kv_DefClientPacket& packets);

}  // namespace SOCKET_GUILD
