#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "data/enums/words.h"
#include "data/records/record_type.h"
#include "data/records/table.h"
#include "files/csv.h"

// Records in the cells of a CSV table. For source files only.

// Reads from the table's cursor on. A row that is too short goes on in the next one; past the last row every cell is
// empty.
class kv_CsvIn {
 public:
  kv_CsvIn(kv_CSV& csv, kv_Words& words) : m_csv(csv), m_words(words) {}

  template <class T>
  void read(T& record) {
    read(kv_TypeOf<T>(), &record);
  }
  void read(kv_Members members, void* record) {
    for (const kv_Member& member : members) read(member, record);
  }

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
  void read(const kv_Member& member, void* record);

  kv_CSV& m_csv;
  kv_Words& m_words;
  bool m_pastEnd = false;
};

// Gives the cells of one row. A list has its fixed places, with empty records where it has none.
class kv_CsvOut {
 public:
  std::vector<std::string> cells;
  std::string skipped;  // stands in cells that the record passes over

  void write(kv_Members members, const void* record) {
    for (const kv_Member& member : members) write(member, record);
  }

 private:
  void write(const kv_Member& member, const void* record);
};

// The row of a file that reads back as these cells.
std::string kv_CsvRow(const std::vector<std::string>& cells);

// Describes the cells of a row.
void kv_AddColumns(kv_Members members, const std::string& prefix, std::vector<kv_Column>& columns);
