#pragma once

#include <span>
#include <string_view>

#include "data/table.h"
#include "objects/call.h"

// The game's static data. A table is asked by its name:
//   if (const auto* skill = kv_DataFactory::Skill().Get(id)) …
// It is empty before Initialize() has answered, and when its file could not be read.

struct kv_RawRow;
#define KV_TABLE(accessor, table, ...) struct kv_##table##Type;
#define KV_RAW_TABLE(...)
#include "data/tables.def"
#undef KV_RAW_TABLE
#undef KV_TABLE

namespace kv_DataFactory {

#define KV_TABLE(accessor, table, ...) const kv_Table<kv_##table##Type>& accessor();
#define KV_RAW_TABLE(accessor, ...) const kv_Table<kv_RawRow>& accessor();
#include "data/tables.def"
#undef KV_RAW_TABLE
#undef KV_TABLE

// For developers' tools: what there is, and each table without its rows' type.
struct TableEntry {
  std::string_view accessor, name;
  kv_TableForm form;
  std::unique_ptr<kv_CoreParser> (*make)(kv_TableForm);
};
std::span<const TableEntry> catalogue();
const kv_CoreParser& table(std::size_t place);

}  // namespace kv_DataFactory
