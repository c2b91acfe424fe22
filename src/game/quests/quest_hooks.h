#pragma once

class kv_DefClientPacket;

// Quests, achievements, and the talks of NPCs.
namespace SOCKET_QUEST {

void registerHooks(kv_DefClientPacket& packets);

}  // namespace SOCKET_QUEST
