/*
 * Builds a map's NPC, finding its table row once, by content id, and keeping it.
 */
#include "game/actors/entities/local_npc.h"

#include "data/data_factory.h"
#include "data/enums/character_types.h"
#include "data/tables/characters/npc_tables.h"

Local_Npc::Local_Npc(std::uint32_t id, int cid)
    : Local_CoreEntity(id, cid, EntityType::NPC, AllianceType::None), m_info(kv_DataFactory::NPC().Get(cid)) {}
