#include "app/features.h"

#include "game/login/login_hooks.h"
#include "game/login/system_hooks.h"
#include "game/quests/quest_hooks.h"
#include "protocol/client_packets.h"

// A line for each file of hooks. game/login/system_hooks.cpp is a short one to begin from.
void registerFeatures() {
  kv_DefClientPacket& packets = kv_DefClientPacket::INST();
  SOCKET_LOGIN::registerHooks(packets);
  SOCKET_QUEST::registerHooks(packets);
  SOCKET_SYSTEM::registerHooks(packets);
}
