#pragma once

class kv_DefClientPacket;

// The rooms of multi missions: the way in, who is there, the start, and the vote on another run.
namespace SOCKET_ROOM {

void registerHooks(kv_DefClientPacket& packets);

}  // namespace SOCKET_ROOM
