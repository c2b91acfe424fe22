#include "app/features.h"

#include <span>

#include "game/battle/entity_hooks.h"
#include "game/items/item_hooks.h"
#include "game/login/login_hooks.h"
#include "game/login/system_hooks.h"
#include "game/quests/quest_hooks.h"
#include "protocol/client_packets.h"

// A line for each file of hooks. game/login/system_hooks.cpp is a short one to begin from.
void registerFeatures() {
  kv_DefClientPacket& packets = kv_DefClientPacket::INST();
  SOCKET_ENTITY::registerHooks(packets);
  SOCKET_ITEM::registerHooks(packets);
  SOCKET_LOGIN::registerHooks(packets);
  SOCKET_QUEST::registerHooks(packets);
  SOCKET_SYSTEM::registerHooks(packets);
}

std::vector<ScreenDef> gameScreens() {
  const std::vector<std::span<const ScreenDef>> tables = {
      // A line for each feature that has screens: itemScreens(),
  };
  std::vector<ScreenDef> rows;
  for (const auto table : tables) rows.insert(rows.end(), table.begin(), table.end());
  return rows;
}
