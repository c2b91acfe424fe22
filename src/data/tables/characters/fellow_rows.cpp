/*
 * Finds table rows by the ids that a fellow's own data carries.
 */
#include "data/tables/characters/fellow_rows.h"

#include "data/actor_records.h"
#include "data/data_factory.h"
#include "data/tables/characters/class_tables.h"
#include "data/tables/characters/fellow_tables.h"

const kv_FellowNPCInfoType* fellowRow(const CFellowData* fellow) {
  return fellow ? kv_DataFactory::Fellow().Get(fellow->m_FellowCID) : nullptr;
}

const kv_ClassInfoType* fellowClass(const CFellowData* fellow) {
  // Uses the class in the fellow's data, which may differ from the basic class in its row.
  return fellow ? kv_DataFactory::Class().Get(fellow->m_ClassCID) : nullptr;
}
