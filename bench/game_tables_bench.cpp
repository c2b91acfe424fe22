/*
 * Writes made-up CSV files for every table in the catalogue, then times how long loading them all
 * takes and how fast the goods of one store are found. writeFiles() has to come before load(), as
 * it points kv_DOMAIN at the folder with the files. The cells depend only on column and row, so
 * every run reads the same text.
 */
#include <benchmark/benchmark.h>
#include <fmt/format.h>
#include <malloc.h>

#include <filesystem>
#include <fstream>
#include <map>

#include "data/data_factory.h"
#include "data/records/csv_record.h"
#include "data/records/key_file.h"
#include "data/tables/items/store_tables.h"
#include "files/domain.h"
#include "fresh_folder.h"
#include "platform/loop.h"

// The tables of a large game as they are: 3,000 items with all that belongs to them, 1,000 missions, 2,000 scenes,
// 20,000 lines of dialogue, 200 lotteries.

namespace {

int rowsOf(std::string_view table) {
  static const std::map<std::string_view, int> ROWS = {
      {"ItemBaseInfo", 3000},   {"ItemAppearanceInfo", 3000}, {"ItemEquipmentEffectInfo", 3000},
      {"CraftInfo", 1500},      {"StoreGoodsInfo", 1500},     {"MissionExInfo", 1000},
      {"StorySceneInfo", 2000}, {"NPCDialogInfo", 20000},     {"GachaInfo", 200}};
  const auto found = ROWS.find(table);
  return found == ROWS.end() ? 100 : found->second;
}

// Two thirds of a long row are empty slots, as in real ones.
std::string cell(const kv_Column& column, std::size_t place, std::size_t columns, int row) {
  // With 40 columns the places 0 to 13 are filled and the 26 after them are empty.
  const bool isEmpty = columns > 30 && place > columns / 3;
  // References go to the names 1 to 100, which exist in every keyed table at 100 percent, because
  // no table has fewer than 100 rows then.
  if (column.kind != CIDType::NIL) return isEmpty ? "None" : fmt::format("row_with_a_name_{}", row % 100 + 1);
  if (column.names || isEmpty) return column.usual;
  return column.usual.empty() ? "media/some/folder/picture.png" : std::to_string(row % 1000);
}

std::string fileOf(const kv_TableEntry& entry, int percent) {
  const auto columns = entry.make(entry.form)->columns();
  const bool isKeyed = entry.form.layout == kv_TableLayout::Keyed;
  std::string text = "Index,Key\r\n";
  // Whole-number division: at 1 percent a table of 200 rows keeps 2 and one of 100 keeps 1.
  for (int row = 1; row <= rowsOf(entry.name) * percent / 100; ++row) {
    std::vector<std::string> cells{std::to_string(row)};
    if (isKeyed) cells.push_back(fmt::format("row_with_a_name_{}", row));
    for (std::size_t i = 0; i < columns.size(); ++i) cells.push_back(cell(columns[i], i, columns.size(), row));
    text += kv_CsvRow(cells) + "\r\n";
  }
  return text;
}

// So much of the large game. Gives the megabytes.
double writeFiles(int percent) {
  // Static, so all calls share one folder that stays until the program ends. A later call
  // overwrites the same file names.
  static const FreshFolder own;
  const std::filesystem::path folder = own.path();
  std::filesystem::create_directories(folder / "data_csv");
  std::size_t bytes = 0;
  for (const kv_TableEntry& entry : kv_DataFactory::catalogue()) {
    const std::string text = fileOf(entry, percent);
    std::ofstream(folder / entry.path(), std::ios::binary) << text;
    bytes += text.size();
  }
  kv_DOMAIN::SetFolders(folder.string(), "");
  return double(bytes) / 1e6;
}

kv_LoadedTables load() {
  bool done = false;
  kv_LoadedTables loaded;
  // The callback writes to locals by reference, which is sound only because load() doesn't return
  // before it has run.
  kv_LoadTables(kv_DataFactory::catalogue(), [&](kv_LoadedTables& tables) { loaded = std::move(tables), done = true; });
  while (!done) platform::turn(10);
  return loaded;
}

void BM_ReadAll(benchmark::State& state) {
  const double megabytes = writeFiles(int(state.range(0)));
  // The result is dropped. Whatever the first load leaves behind for good is then part of "before"
  // and not charged to the tables.
  load();
  malloc_trim(0);
  // Large blocks are mapped outside the heap arenas and appear only in hblkhd, so both numbers are
  // needed.
  const std::size_t before = mallinfo2().uordblks + mallinfo2().hblkhd;
  kv_LoadedTables tables;
  // The assignment frees the tables of the round before, so one set is left when the memory is
  // counted.
  for (auto _ : state) tables = load();
  state.counters["MB in files"] = megabytes;
  state.counters["MB in memory"] = double(mallinfo2().uordblks + mallinfo2().hblkhd - before) / 1e6;
  int rows = 0;
  for (const auto& table : tables) rows += table ? table->Count() : 0;
  state.counters["rows"] = rows;
}
BENCHMARK(BM_ReadAll)->ArgName("percent")->Arg(1)->Arg(10)->Arg(100)->UseRealTime()->Unit(benchmark::kMillisecond);

const kv_Table<kv_StoreGoodsInfoType>& goods(const kv_LoadedTables& tables) {
  // Loaded tables stand in the catalogue's order, so one index serves both. The cast relies on
  // this name belonging to this row type.
  for (std::size_t i = 0; i < tables.size(); ++i)
    if (kv_DataFactory::catalogue()[i].name == "StoreGoodsInfo")
      return static_cast<const kv_Table<kv_StoreGoodsInfoType>&>(*tables[i]);
  std::abort();
}

void BM_GoodsOfAStore(benchmark::State& state) {
  writeFiles(100);
  const kv_LoadedTables tables = load();
  for (auto _ : state) {
    int sum = 0;
    for (const auto* row : goods(tables).With<&kv_StoreGoodsInfoType::m_cidStore_CID>(7)) sum += row->m_cidKey;
    benchmark::DoNotOptimize(sum);
  }
}
BENCHMARK(BM_GoodsOfAStore);

}  // namespace
