/*
 * Compares two ways of loading a full set of generated tables: through kv_LoadTables, and step by
 * step in a single loop. Both take their list from entries() and their files from writeFiles(),
 * which must come first because it also points the file domain at the generated folder. Each pass
 * hands its tables to letGo, which counts the rows and frees them off the clock. A third benchmark
 * times looking up names alone.
 */
#include <benchmark/benchmark.h>

#include <filesystem>
#include <fstream>

#include "data/data_factory.h"
#include "data/enums/screen_types.h"
#include "data/records/key_file.h"
#include "data/records/table_reader.h"
#include "files/domain.h"
#include "files/pack_factory.h"
#include "fresh_folder.h"
#include "platform/loop.h"

// The start of the static data: 92 tables with 60,000 rows of 40 cells, 30 MB.

namespace {

struct Effect {
  SkillCID m_cidSkill;
  int m_nChance = 0;
  double m_fRate = 0;
};
struct Row {
  SkillCID m_cidKey;
  IconType m_eIcon;
  std::string m_Path, m_Remark;
  bool m_Is_Open = false;
  kv_List<Effect, 7> m_vecEffect;
  std::array<int, 14> m_nLevel_Type{};
};

constexpr int SMALL = 300, LARGE = 3000;  // a few tables hold most of the rows

std::vector<kv_TableEntry> entries() {
  // A copy, so the shared catalogue keeps its own forms and makers. Paths and names stay real,
  // while every table gets the same kind of row.
  std::vector<kv_TableEntry> all(kv_DataFactory::catalogue().begin(), kv_DataFactory::catalogue().end());
  for (kv_TableEntry& entry : all) {
    entry.form = {.kind = CIDType::SkillCID};
    entry.make = kv_MakeTable<Row>;
  }
  return all;
}

std::string text(int rows) {
  std::string csv = "Index,Key\r\n";
  for (int i = 1; i <= rows; ++i) {
    csv += std::to_string(i) + ",skill_of_some_length_" + std::to_string(i) + ",ITEM_MATERIAL";
    csv += ",media/character/some_folder/picture_" + std::to_string(i) + ".png,a remark for whoever reads the file";
    csv += ",media and more words that make the row as long as real ones are, since texts take most of it,true";
    // All seven effects of a row name the same skill: row 43 of 300 names number 301 % 300 = 1.
    for (int e = 0; e < 7; ++e) csv += ",skill_of_some_length_" + std::to_string(i * 7 % rows) + ",2500,0.125";
    for (int n = 0; n < 13; ++n) csv += ',' + std::to_string(i * 131 + n);
    csv += "\r\n";
  }
  return csv;
}

void writeFiles() {
  // The static makes the files once per process, whichever benchmark asks first. The folder inside
  // is static too, so it stays until the process ends.
  static const bool written = [] {
    static const FreshFolder own;
    const std::filesystem::path folder = own.path();
    std::filesystem::create_directories(folder / "data_csv");
    int place = 0;
    // Every eighth table is large, and SkillInfo wherever it stands. With 92 tables, places 8 to
    // 88 give 11 large ones; if SkillInfo is a twelfth, that makes 12 * 3000 + 80 * 300 = 60,000
    // rows.
    for (const auto& entry : entries())
      std::ofstream(folder / entry.path(), std::ios::binary)
          << text(++place % 8 == 0 || entry.name == "SkillInfo" ? LARGE : SMALL);
    kv_DOMAIN::SetFolders(folder.string(), "");
    return true;
  }();
  benchmark::DoNotOptimize(written);
}

// The game keeps its tables, so letting go of them is no part of the start.
void letGo(benchmark::State& state, kv_LoadedTables& tables) {
  state.PauseTiming();
  int rows = 0;
  // Must run before the tables are cleared. An entry without a table counts as no rows.
  for (const auto& table : tables) rows += table ? table->Count() : 0;
  state.counters["rows"] = rows;
  tables.clear();
  state.ResumeTiming();
}

void BM_StartOnWorkers(benchmark::State& state) {
  writeFiles();
  const auto all = entries();
  for (auto _ : state) {
    // Stays empty until the callback moves the tables in, which is what ends the waiting loop. The
    // callback holds a reference to this local, so the pass must not go on before it has run.
    kv_LoadedTables loaded;
    kv_LoadTables(all, [&](kv_LoadedTables& tables) { loaded = std::move(tables); });
    while (loaded.empty()) platform::turn(10);
    letGo(state, loaded);
  }
}
// Elapsed time decides here, since the library otherwise goes by the main thread's processor time,
// which leaves out waiting.
BENCHMARK(BM_StartOnWorkers)->UseRealTime()->Unit(benchmark::kMillisecond);

void BM_StartOnOneCore(benchmark::State& state) {
  writeFiles();
  const auto all = entries();
  for (auto _ : state) {
    std::vector<kv_Content> contents;
    for (const auto& entry : all) contents.push_back(kv_PackFactory::INST().OpenFile(entry.path()));
    // All names are registered before the first table is read, since rows refer to skills by name.
    // One parser gathers a kind's names from each file whose path matches, and is then moved into
    // place.
    for (int kind = 0; kv_HasNames(kind); ++kind) {
      kv_KeyParser names;
      for (std::size_t i = 0; i < all.size(); ++i)
        if (all[i].path() == kv_KeyFileOf(kind).info) kv_ReadKeys(kind, contents[i], names);
      kv_SetKeyTable(kind, std::move(names));
    }
    kv_LoadedTables tables;
    for (std::size_t i = 0; i < all.size(); ++i) {
      tables.push_back(all[i].make(all[i].form));
      tables.back()->readCsv(*contents[i].csv);
      // Lets go of each text once its table is read. It could not go earlier, as the names were
      // read from the same contents.
      contents[i] = {};
    }
    letGo(state, tables);
  }
}
BENCHMARK(BM_StartOnOneCore)->UseRealTime()->Unit(benchmark::kMillisecond);

void BM_Names(benchmark::State& state) {
  kv_KeyParser names;
  std::vector<std::string> asked;
  for (int i = 0; i < 3000; ++i) {
    // 7 and 3000 share no factor, so each name is asked for exactly once per pass, in steps of
    // seven: 0, 7, 14 and, after 2996, 3.
    asked.push_back("skill_of_some_length_" + std::to_string(i * 7 % 3000));
    names.add("skill_of_some_length_" + std::to_string(i), i);
  }
  for (auto _ : state)
    for (const auto& name : asked) benchmark::DoNotOptimize(names.FindCid(name));
  state.SetItemsProcessed(state.iterations() * 3000);
}
BENCHMARK(BM_Names);

}  // namespace

KV_TABLE_ROWS(Row);
