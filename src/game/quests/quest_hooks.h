#pragma once

class kv_DefClientPacket;

// Quests and achievements.
namespace SOCKET_QUEST {

void registerHooks(kv_DefClientPacket& packets);

}  // namespace SOCKET_QUEST
