/*
 * Applies KV_TABLE_ROWS to the rows of NPCs, dialogue lines and interactions.
 */
#include "data/tables/characters/npc_tables.h"

#include "data/records/table_reader.h"

KV_TABLE_ROWS(kv_NPCInfoType);
KV_TABLE_ROWS(kv_NPCDialogInfoType);
KV_TABLE_ROWS(kv_NPCInteractionInfoType);
