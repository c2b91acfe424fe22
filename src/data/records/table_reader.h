#pragma once

#include "data/records/record_type.h"
#include "data/records/table.h"

// What a source file needs to make tables of the rows that it knows:
//   KV_TABLE_ROWS(kv_CraftInfoType);

template <class Row>
const kv_ListType& kv_RowsType() {
  static_assert(kv_NameIn(kv_printedMembers<Row>[0]) == "m_cidKey", "every row begins with its id, m_cidKey");
  static const kv_ListType type = kv_ListTypeOf<kv_List<Row>>();
  return type;
}

template <class Row>
std::unique_ptr<kv_CoreParser> kv_MakeTable(kv_TableForm form) {
  return std::make_unique<kv_Table<Row>>(form);
}

#define KV_TABLE_ROWS(Row) template std::unique_ptr<kv_CoreParser> kv_MakeTable<Row>(kv_TableForm)
