#pragma once

#include <memory>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "data/records/table.h"
#include "objects/call.h"

struct kv_TableEntry {
  std::string_view accessor, name;
  kv_TableForm form;
  std::unique_ptr<kv_CoreParser> (*make)(kv_TableForm);

  std::string path() const { return "data_csv/" + std::string(name) + ".csv"; }
};

// Null where a file is missing or useless.
using kv_LoadedTables = std::vector<std::unique_ptr<kv_CoreParser>>;

// Reads each file once and on workers: all files, then the names of all kinds, then the rows of all tables. Answers on
// the main thread, exactly once, when the last table has been read or given up; the log has what was wrong with them.
void kv_LoadTables(std::span<const kv_TableEntry> entries, kv_Call<kv_LoadedTables&> done);
