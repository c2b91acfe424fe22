/*
 * Applies KV_TABLE_ROWS to the rows for breakthroughs, reinforcement and combining, and for the
 * experience that used-up fellows give.
 */
#include "data/tables/characters/fellow_growth_tables.h"

#include "data/records/table_reader.h"

KV_TABLE_ROWS(kv_FellowClassUpgradeInfoType);
KV_TABLE_ROWS(kv_FellowClassLevelUpRarityInfoType);
KV_TABLE_ROWS(kv_FellowClassLevelUpTuneInfoType);
KV_TABLE_ROWS(kv_FellowSacrificeInfoType);
KV_TABLE_ROWS(kv_FellowBaseExpTypeInfoType);
KV_TABLE_ROWS(kv_FellowUpgradeInfoType);
