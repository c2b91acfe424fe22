#include "data/data_factory.h"

#include "data/record.h"

namespace {

using kv_DataFactory::TableEntry;

#define KV_ENTRY(accessor, table, kind, layout, xml, Row) \
  {#accessor, #table, {CIDType::kind, kv_TableLayout::layout, xml}, kv_MakeTable<Row>},
#define KV_TABLE(accessor, table, kind, layout, xml) KV_ENTRY(accessor, table, kind, layout, xml, kv_##table##Type)
#define KV_RAW_TABLE(accessor, table, kind, layout, xml) KV_ENTRY(accessor, table, kind, layout, xml, kv_RawRow)
constexpr TableEntry TABLES[] = {
#include "data/tables.def"
};
#undef KV_RAW_TABLE
#undef KV_TABLE
#undef KV_ENTRY

enum Place {
#define KV_TABLE(accessor, ...) accessor##Place,
#define KV_RAW_TABLE KV_TABLE
#include "data/tables.def"
#undef KV_RAW_TABLE
#undef KV_TABLE
};

struct State {
  State() {
    for (const TableEntry& entry : TABLES) tables.push_back(entry.make(entry.form));
  }
  std::vector<std::unique_ptr<kv_CoreParser>> tables;
};
State& state() {
  static State& state = *new State;
  return state;
}

template <class Row>
const kv_Table<Row>& at(Place place) {
  return static_cast<const kv_Table<Row>&>(*state().tables[place]);
}

}  // namespace

namespace kv_DataFactory {

#define KV_TABLE(accessor, table, ...) \
  const kv_Table<kv_##table##Type>& accessor() { return at<kv_##table##Type>(accessor##Place); }
#define KV_RAW_TABLE(accessor, ...) \
  const kv_Table<kv_RawRow>& accessor() { return at<kv_RawRow>(accessor##Place); }
#include "data/tables.def"
#undef KV_RAW_TABLE
#undef KV_TABLE

std::span<const TableEntry> catalogue() { return TABLES; }
const kv_CoreParser& table(std::size_t place) { return *state().tables[place]; }

}  // namespace kv_DataFactory
