#pragma once

class kv_DefClientPacket;

// The gift box. What an accepted present gives comes by notices of its own, so these hooks change no model.
namespace SOCKET_PRESENT {

void registerHooks(kv_DefClientPacket& packets);

}  // namespace SOCKET_PRESENT
