/*
 * Applies KV_TABLE_ROWS to the experience rows and finds the highest player level.
 */
#include "data/tables/characters/experience_tables.h"

#include <algorithm>

#include "data/records/table_reader.h"

KV_TABLE_ROWS(kv_PCBaseExpInfoType);
KV_TABLE_ROWS(kv_PCClassExpInfoType);
KV_TABLE_ROWS(kv_FellowBaseExpInfoType);
KV_TABLE_ROWS(kv_DragonFormExpInfoType);

int PCMaxLv(const kv_Table<kv_PCBaseExpInfoType>& levels) {
  // The maximum of an empty range is undefined, hence the 0. Keys 1, 2 and 5 give 5, though
  // Count() is 3.
  return levels.Count() == 0 ? 0 : std::ranges::max(levels.Keys());
}
