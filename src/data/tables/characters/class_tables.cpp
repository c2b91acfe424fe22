/*
 * Applies KV_TABLE_ROWS to the rows of classes, roles and class changes.
 */
#include "data/tables/characters/class_tables.h"

#include "data/records/table_reader.h"

KV_TABLE_ROWS(kv_ClassInfoType);
KV_TABLE_ROWS(kv_ClassRoleInfoType);
KV_TABLE_ROWS(kv_PCClassChangeInfoType);
