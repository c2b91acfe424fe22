/*
 * Loads tables in three stages: it opens the files, reads the names of each kind, then reads the
 * rows of each table. A stage sends out its jobs and m_waiting counts down their answers; the last
 * answer starts the next stage. Rows come after names because keys and words are looked up in the
 * name tables. Entry i has its path, its content and its table at index i. m_waiting is a plain
 * number, so the answers must come in on one thread.
 */
#include "data/records/table_loading.h"

#include <algorithm>
#include <chrono>
#include <numeric>
#include <pugixml.hpp>

#include "base/debugger.h"
#include "data/records/key_file.h"
#include "files/content.h"
#include "files/pack_factory.h"
#include "files/path_helper.h"
#include "objects/ref.h"
#include "platform/trace.h"
#include "platform/workers.h"

namespace {

// While a worker has a file's content, nobody else looks at it.
class Loading : public kv_IBase {
 public:
  Loading(std::span<const kv_TableEntry> entries, kv_Call<kv_LoadedTables&> done)
      : m_entries(entries), m_done(std::move(done)), m_tables(entries.size()) {}

  void openFiles();

 private:
  struct KeySource {
    std::size_t file;
    bool isTable;  // which has names only as text; a key file may have any form
  };
  std::size_t fileOf(const std::string& path);
  void readNames();
  void readTables();
  void tellFailure(std::size_t file) const;
  void last(auto next) {
    if (--m_waiting == 0) (this->*next)();
  }
  void finish();

  // Not owned: workers hold pointers to the entries, so these must live until the loading is over.
  std::span<const kv_TableEntry> m_entries;
  kv_Call<kv_LoadedTables&> m_done;
  kv_LoadedTables m_tables;
  std::vector<std::string> m_paths;  // of the tables, then of other files with names
  std::vector<kv_Content> m_contents;
  std::vector<KeySource> m_keySources;  // by kind
  std::size_t m_waiting = 0;
  // Keeps the object alive while answers are due, as kv_LoadTables doesn't hold on to it; finish
  // lets go.
  kv_Ref<Loading> m_self = this;
};

std::size_t Loading::fileOf(const std::string& path) {
  const std::string key = qd_PathHelper::ConvPathFormat(path);
  const auto same = [&](const std::string& other) { return qd_PathHelper::ConvPathFormat(other) == key; };
  const auto found = std::ranges::find_if(m_paths, same);
  if (found == m_paths.end()) m_paths.push_back(path);
  return std::size_t(found - m_paths.begin());
}

void Loading::openFiles() {
  for (const kv_TableEntry& entry : m_entries) m_paths.push_back(entry.path());
  for (int kind = 0; kv_HasNames(kind); ++kind) {
    const kv_KeyFile file = kv_KeyFileOf(kind);
    const std::string& path = file.chosen();
    // Told by address, so path must stay a reference: a copy would never be file.info itself.
    m_keySources.push_back({fileOf(path), &path == &file.info});
  }
  // Sized before the first file is opened, as the answers write by index and workers later keep
  // pointers into the list; it mustn't grow after this.
  m_contents.resize(m_paths.size());
  m_waiting = m_paths.size();
  for (std::size_t i = 0; i < m_paths.size(); ++i)
    kv_PackFactory::INST().OpenFileAsync(m_paths[i], {this, [this, i](int, const kv_Content& content) {
                                                        m_contents[i] = content;
                                                        last(&Loading::readNames);
                                                      }});
}

void Loading::readNames() {
  m_waiting = m_keySources.size();
  for (int kind = 0; kv_HasNames(kind); ++kind) {
    const KeySource source = m_keySources[std::size_t(kind)];
    const kv_Content* content = &m_contents[source.file];
    const auto read = [kind, content, source] {
      kv_KeyParser names;
      const bool ok = (content->csv || !source.isTable) && kv_ReadKeys(kind, *content, names);
      // A failed reading still gives an empty table, so the stage goes on and tables that need
      // these names find them missing.
      return ok ? std::move(names) : kv_KeyParser();
    };
    platform::inBackground<kv_KeyParser>(read, {this, [this, kind, source](kv_KeyParser& names) {
                                                  // A table that can't be read is told of in finish,
                                                  // so just the separate key files count here.
                                                  if (names.count() == 0 && !source.isTable) tellFailure(source.file);
                                                  kv_SetKeyTable(kind, std::move(names));
                                                  last(&Loading::readTables);
                                                }});
  }
}

bool read(kv_CoreParser& table, const kv_Content& content) {
  if (content.csv) return table.readCsv(*content.csv);
  if (content.xml) return table.readXml(content.xml->document_element().internal_object());
  return content.bytes && table.readBinary(*content.bytes);
}

void Loading::readTables() {
  const auto rows = [this](std::size_t i) { return m_contents[i].csv ? m_contents[i].csv->GetRowCount() : 0; };
  std::vector<std::size_t> order(m_entries.size());
  std::iota(order.begin(), order.end(), 0);
  // Only CSV files tell their rows; the others count as 0. Rows of 10, 0 and 500 give the order 2,
  // 0, 1.
  std::ranges::stable_sort(order, std::greater(), rows);  // so that no worker ends up alone with a long one

  m_waiting = m_entries.size();
  for (const std::size_t i : order) {
    const auto work = [entry = &m_entries[i], content = &m_contents[i]] {
      const auto begin = std::chrono::steady_clock::now();
      auto table = entry->make(entry->form);
      // An unusable table is still handed back, because finish logs its problems before dropping
      // it. The content can be emptied right after, as the names have been read and no other job
      // uses it.
      table->isUsable = read(*table, *content);
      table->readingTime = std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now() - begin).count();
      *content = {};
      return table;
    };
    using Table = std::unique_ptr<kv_CoreParser>;
    platform::inBackground<Table>(work, {this, [this, i](Table& table) {
                                           m_tables[i] = std::move(table);
                                           last(&Loading::finish);
                                         }});
  }
}

void Loading::finish() {
  for (std::size_t i = 0; i < m_tables.size(); ++i) {
    if (m_tables[i])
      for (const std::string& problem : m_tables[i]->problems) platform::trace(m_paths[i] + ": " + problem);
    if (m_tables[i] && m_tables[i]->isUsable) continue;
    tellFailure(i);
    m_tables[i] = nullptr;
  }
  m_done(m_tables);
  // This may destroy the object, so it has to stay the last statement.
  m_self = nullptr;
}

void Loading::tellFailure(std::size_t file) const {
  kv_Debugger::FatalPrint(kv_BugReportCategory::Resource, "Failed to load " + m_paths[file]);
}

}  // namespace

void kv_LoadTables(std::span<const kv_TableEntry> entries, kv_Call<kv_LoadedTables&> done) {
  kv_Make<Loading>(entries, std::move(done))->openFiles();
}
