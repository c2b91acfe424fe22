#pragma once

#include <algorithm>
#include <concepts>
#include <string>
#include <string_view>
#include <vector>

#include "base/numbers.h"
#include "data/record.h"
#include "data/record_members.h"
#include "data/table.h"
#include "data/words.h"
#include "files/csv.h"

// Records in the cells of a CSV table. For source files only.

// Reads from the table's cursor on. A row that is too short goes on in the next one; past the last row every cell is
// empty.
class kv_CsvIn {
 public:
  kv_CsvIn(kv_CSV& csv, kv_Words& words) : m_csv(csv), m_words(words) {}

  void operator()(std::string_view, std::integral auto& m) { m = kv_LeadingInt(cell()); }
  void operator()(std::string_view, double& m) { m = kv_LeadingNumber(cell()); }
  void operator()(std::string_view, bool& m) {
    m = std::ranges::equal(cell(), std::string_view("true"), {}, [](char c) { return char(c | 32); });
  }
  void operator()(std::string_view, std::string& m) { m = cell(); }
  void operator()(std::string_view name, kv_Named auto& m) { m = m_words.value(name, cell(), m.names()); }
  void operator()(std::string_view, kv_SkippedCell&) { cell(); }
  void operator()(std::string_view, kv_RawRow::Cells& m) {
    if (m_csv.Offset() == 0) return;  // the row ended with its key
    for (const unsigned line = m_csv.Line(); m_csv.Line() == line;) m.emplace_back(cell());
  }
  template <class T, int SLOTS>
  void operator()(std::string_view, kv_List<T, SLOTS>& m) {
    m.assign(SLOTS, T());
    for (T& record : m) kv_Visit(record, *this);
  }
  template <class T, std::size_t SIZE>
  void operator()(std::string_view name, std::array<T, SIZE>& m) {
    for (T& value : m) (*this)(name, value);
  }
  void operator()(std::string_view, auto& record) { kv_Visit(record, *this); }

  // Whether a record that began in that line found too few cells there.
  bool ranPast(unsigned line) const {
    return m_pastEnd || m_csv.Line() > line + 1 || (m_csv.Line() == line + 1 && m_csv.Offset() > 0);
  }

 private:
  std::string_view cell() {
    const std::string_view text = m_csv.GetToken();
    m_pastEnd |= text.data() == nullptr;
    return text;
  }
  kv_CSV& m_csv;
  kv_Words& m_words;
  bool m_pastEnd = false;
};

// Gives the cells of one row. A list has its fixed places, with empty records where it has none.
class kv_CsvOut {
 public:
  std::vector<std::string> cells;
  std::string skipped;  // stands in cells that the record passes over

  void operator()(std::string_view, const std::integral auto& m) { cells.push_back(std::to_string(m)); }
  void operator()(std::string_view, const double& m);
  void operator()(std::string_view, const bool& m) { cells.push_back(m ? "true" : "false"); }
  void operator()(std::string_view, const std::string& m) { cells.push_back(m); }
  void operator()(std::string_view, const kv_Named auto& m) { cells.emplace_back(m.names().name(m)); }
  void operator()(std::string_view, const kv_SkippedCell&) { cells.push_back(skipped); }
  void operator()(std::string_view, const kv_RawRow::Cells& m) { cells.insert(cells.end(), m.begin(), m.end()); }
  template <class T, int SLOTS>
  void operator()(std::string_view, const kv_List<T, SLOTS>& m) {
    for (int i = 0; i < SLOTS; ++i) kv_Visit(m[std::size_t(i)], *this);
  }
  template <class T, std::size_t SIZE>
  void operator()(std::string_view name, const std::array<T, SIZE>& m) {
    for (const T& value : m) (*this)(name, value);
  }
  void operator()(std::string_view, const auto& record) { kv_Visit(record, *this); }
};

// The row of a file that reads back as these cells.
std::string kv_CsvRow(const std::vector<std::string>& cells);

// Describes the cells of a row.
class kv_CsvColumns {
 public:
  std::vector<kv_Column> all;

  void operator()(std::string_view, const kv_RawRow::Cells&) {}
  template <class T, int SLOTS>
  void operator()(std::string_view name, const kv_List<T, SLOTS>&) {
    for (int i = 1; i <= SLOTS; ++i) record<T>(name, "[" + std::to_string(i) + "]");
  }
  template <class T, std::size_t SIZE>
  void operator()(std::string_view name, const std::array<T, SIZE>&) {
    for (std::size_t i = 1; i <= SIZE; ++i) cell<T>(name, std::to_string(i));
  }
  template <class T>
  void operator()(std::string_view name, const T&) {
    if constexpr (std::is_aggregate_v<T> && !std::same_as<T, kv_SkippedCell>) record<T>(name, "");
    else cell<T>(name, "");
  }

 private:
  template <class T>
  void record(std::string_view name, const std::string& number) {
    const std::string outer = m_prefix;
    m_prefix.append(kv_FileName(name)).append(number) += '.';
    const T empty{};
    kv_Visit(empty, *this);
    m_prefix = outer;
  }
  template <class T>
  void cell(std::string_view name, const std::string& number) {
    kv_Column& column = all.emplace_back();
    column.name = m_prefix + std::string(kv_FileName(name)) + number;
    if constexpr (kv_Named<T>) column.names = &T::names();
    if constexpr (requires { T::KIND; }) column.kind = T::KIND;
    column.isSkipped = std::same_as<T, kv_SkippedCell>;
  }
  std::string m_prefix;
};
