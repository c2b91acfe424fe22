#pragma once

class kv_DefClientPacket;

// The scenes of the story.
namespace SOCKET_NARRATION {

void registerHooks(kv_DefClientPacket& packets);

}  // namespace SOCKET_NARRATION
