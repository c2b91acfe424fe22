/*
 * Applies KV_TABLE_ROWS to the rows of dragon forms, tiers, promotion and summoned dragons.
 */
#include "data/tables/characters/dragon_tables.h"

#include "data/records/table_reader.h"

KV_TABLE_ROWS(kv_DragonFormInfoType);
KV_TABLE_ROWS(kv_DragonFormTierUpInfoType);
KV_TABLE_ROWS(kv_DragonPromoteInfoType);
KV_TABLE_ROWS(kv_SummonDragonInfoType);
