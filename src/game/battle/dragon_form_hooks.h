#pragma once

class kv_DefClientPacket;

// Users who turn into dragons.
namespace SOCKET_DRAGON_FORM {

void registerHooks(kv_DefClientPacket& packets);

}  // namespace SOCKET_DRAGON_FORM
