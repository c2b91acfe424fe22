#pragma once

class kv_DefClientPacket;

// What the server says of skills and state effects. A notice about an actor that the running scene does not have is
// ignored.
namespace SOCKET_SKILL {

void registerHooks(kv_DefClientPacket& packets);

}  // namespace SOCKET_SKILL
