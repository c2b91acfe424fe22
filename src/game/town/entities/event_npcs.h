#pragma once

#include <cstdint>

#include "objects/ref.h"

class GameEvent_Home_Npc;

// The visitors of game events stand on places of their own, which are given out in turn.
namespace EntityHelper {

// Dressed, and in no registry yet. Nothing without a row or a model, when no place is free, and often when that NPC has
// one already.
kv_Ref<GameEvent_Home_Npc> Create_GameEvent_HOME_NPC(std::uint32_t uid, int npcCid);
void Delete_GameEvent_HOME_NPC_POS(int npcCid);
void Clear_GameEvent_HOME_NPC_POS();

}  // namespace EntityHelper
