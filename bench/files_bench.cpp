/*
 * Measures the way of game files from packs and disk to their cells. Two benchmarks deal with many
 * small files, looking them up by key and installing them from a pack; two deal with one large
 * table, inflating it alone and then reading it in full. Keys come from keyOf and the table from
 * table(), both the same in each run. Every benchmark works in a folder of its own if it touches
 * the disk.
 */
#include <benchmark/benchmark.h>
#include <fmt/format.h>

#include <random>

#include "files/content.h"
#include "files/domain.h"
#include "files/installed_files.h"
#include "files/pack_factory.h"
#include "files/path_helper.h"
#include "fresh_folder.h"
#include "platform/deflate.h"
#include "platform/files.h"

namespace {

// Spreads the files over 200 folders: 1234 becomes media/folder34/picture1234.png.
std::string keyOf(int i) { return fmt::format("media/folder{}/picture{}.png", i % 200, i); }

// 50,000 files, half of them installed; every tenth key asked for is not there.
void OpenTestOfKeys(benchmark::State& state) {
  const FreshFolder folder;
  platform::setStorageFolder(folder.path() + "/storage");
  kv_DOMAIN::SetFolders(folder.path() + "/asset", "");
  std::vector<kv_FileHistoryInfo> installed;
  std::vector<std::string> keys;
  for (int i = 0; i < 50'000; ++i) {
    const std::string key = keyOf(i);
    if (i % 2) platform::writeFile(folder.path() + "/asset/" + key, "");
    else if (kv_InstalledFiles::Install({.m_Key = key})) installed.push_back({.key = key});
    // The missing keys all fall on even numbers, so they thin out the installed half: 25,000 keys
    // lead to the asset folder, 20,000 to installed files and 5,000 nowhere.
    keys.push_back(i % 10 ? key : key + "x");
  }
  // A fixed seed, so repeated runs ask in the same order.
  std::shuffle(keys.begin(), keys.end(), std::mt19937(1));
  kv_PackFactory& pack = kv_PackFactory::INST();
  int found = 0;
  for (auto _ : state) {
    pack.Reset(installed);
    // Starts anew in each pass, so the counter shows one pass. Each key is asked for 20 times,
    // which makes 900,000 if every install succeeded.
    found = 0;
    for (int i = 0; i < 1'000'000; ++i) found += pack.IsExistFile(keys[std::size_t(i) % keys.size()]);
  }
  state.counters["found"] = found;
}
BENCHMARK(OpenTestOfKeys)->Unit(benchmark::kMillisecond);

// 200 MB in 20,000 entries: checking all of the pack, then writing the files.
void InstallPack(benchmark::State& state) {
  const FreshFolder folder;
  platform::setStorageFolder(folder.path() + "/storage");
  const std::string content(10'000, 'x');
  std::vector<std::string> keys;
  for (int i = 0; i < 20'000; ++i) keys.push_back(keyOf(i));
  kv_PackFile made;
  for (const std::string& key : keys) made.chunks.push_back({.m_Key = key, .content = content});
  // The pack is made and written before the loop, so only reading and installing it are timed.
  // Later passes install the same keys into the same storage again.
  const std::string bytes = made.write();
  for (auto _ : state) {
    const kv_PackFile pack = kv_PackFile::read(bytes);
    for (const kv_PackFileChunk& chunk : pack.chunks)
      if (!kv_InstalledFiles::Install(chunk)) state.SkipWithError("not installed");
  }
}
BENCHMARK(InstallPack)->Unit(benchmark::kMillisecond);

// 10 MB of CSV: 100,000 rows of 40 cells.
const std::string& table() {
  // Built at the first call and then shared, so inflating and reading are timed on the same text.
  static const std::string text = [] {
    std::mt19937 random(1);
    std::string made;
    for (int row = 0; row < 100'000; ++row) {
      made += fmt::format("{},Key_{}", row, row);
      for (int cell = 2; cell < 40; ++cell) {
        // Of 16 throws, 8 give a single digit, 3 a number below 10,000, 1 the word None, and the
        // other 4 leave the cell empty.
        const unsigned dice = random() % 16;
        made += ',';
        if (dice < 8) made += char('0' + random() % 10);
        else if (dice < 11) made += std::to_string(random() % 10'000);
        else if (dice == 11) made += "None";
      }
      made += "\r\n";
    }
    return made;
  }();
  return text;
}

void InflateTable(benchmark::State& state) {
  // Done outside the loop, so packing does not count.
  const std::string deflated = platform::deflate(table());
  for (auto _ : state) benchmark::DoNotOptimize(platform::inflate(deflated));
  state.counters["MB"] = double(table().size()) / 1e6;
}
BENCHMARK(InflateTable)->Unit(benchmark::kMillisecond);

// The whole way from the disk to every cell; the goal is twice the time of inflating alone.
void OpenAndReadTable(benchmark::State& state) {
  const FreshFolder folder;
  platform::writeFile(folder.path() + "/table", platform::deflate(table()));
  std::size_t cells = 0;
  for (auto _ : state) {
    std::string message;
    const kv_Content content = kv_Decode(platform::readFile(folder.path() + "/table").value(),
                                         {kv_ECompressType::DEFLATED, kv_EPatchFileType::CSV}, message);
    cells = 0;
    std::size_t bytes = 0;
    // The end is a token whose data() is null. An empty cell has a size of 0 but a pointer that is
    // not null, so it is counted and does not stop the loop; testing for empty() would end at the
    // first blank cell.
    for (std::string_view cell; (cell = content.csv->GetToken()).data(); ++cells) bytes += cell.size();
    benchmark::DoNotOptimize(bytes);
  }
  state.counters["cells"] = double(cells);
}
BENCHMARK(OpenAndReadTable)->Unit(benchmark::kMillisecond);

}  // namespace
