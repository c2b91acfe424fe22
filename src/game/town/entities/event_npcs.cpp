/*
 * Makes the NPCs of game events and gives each a place from a table of constants. A running
 * counter picks where the search begins, and a list keeps the key of whoever stands on each place.
 * That list is not tied to the entities, so a place stays taken until one of the two freeing
 * functions is called.
 */
#include "game/town/entities/event_npcs.h"

#include <algorithm>

#include "data/constants/constant_table.h"
#include "data/data_factory.h"
#include "data/enums/character_types.h"
#include "game/actors/entities/entity_making.h"
#include "game/town/entities/home_npc.h"
#include "objects/client_state.h"

namespace {

std::uint32_t& _gameEventNpcCount = kv_ClientState<std::uint32_t>();  // places tried so far
auto& m_listPosIndex = kv_ClientState<std::vector<int>>();            // who stands on each; 0: nobody

// The number of a free place, or -1. Whoever comes upon its own place gets no second one.
int nextPlace(int npcCid) {
  // Follows the size of the table; added places start at 0 and so are free.
  m_listPosIndex.resize(kv_ConstantTable::INST().m_GameEventNPCPos.size());
  const std::size_t count = m_listPosIndex.size();
  for (std::size_t tries = 0; tries < count; ++tries) {
    // With 3 places and the counter at 4, place 1 is tried first, then 2, then 0.
    const std::size_t place = _gameEventNpcCount++ % count;
    if (m_listPosIndex[place] == npcCid) return -1;
    if (m_listPosIndex[place] == 0) return int(place);
  }
  // A full round ends where it began, so one step more lets the next call start one place further
  // on.
  if (count > 0) ++_gameEventNpcCount;
  return -1;
}

}  // namespace

namespace EntityHelper {

kv_Ref<GameEvent_Home_Npc> Create_GameEvent_HOME_NPC(std::uint32_t uid, int npcCid) {
  const kv_NPCInfoType* const row = kv_DataFactory::NPC().Get(npcCid);
  if (!row) return nullptr;
  const auto npc = ActorCreateHelper::withModel<GameEvent_Home_Npc>(
      row->m_NPC_Resource, {}, ActorCreateHelper::orFresh(uid, EntityType::NPC), npcCid);
  if (!npc) return nullptr;
  const int place = nextPlace(npcCid);
  // The NPC is in no registry yet, so it has to be disposed here. A place is booked only after
  // this, which is why a failed creation never takes one up.
  if (place < 0) {
    npc->dispose();
    return nullptr;
  }
  m_listPosIndex[std::size_t(place)] = npcCid;
  npc->ResetPosFromPoint(kv_ConstantTable::INST().m_GameEventNPCPos[std::size_t(place)]);
  return npc;
}

void Delete_GameEvent_HOME_NPC_POS(int npcCid) {
  const auto place = std::ranges::find(m_listPosIndex, npcCid);
  if (place != m_listPosIndex.end()) *place = 0;
}

void Clear_GameEvent_HOME_NPC_POS() { std::ranges::fill(m_listPosIndex, 0); }

}  // namespace EntityHelper
