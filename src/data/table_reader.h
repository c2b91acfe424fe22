/*
 * Connects the table readers and writers to one row type. kv_TableOf walks the members of a row
 * with kv_Visit and hands them, without the key, to the reader or writer at hand, so the same walk
 * serves CSV, XML and binary. Before reading, fresh prepares the row at that place. A source file
 * that knows the row type uses KV_TABLE_ROWS to have the table's code made there.
 */
#pragma once

#include "data/binary_record.h"
#include "data/csv_record.h"
#include "data/table.h"
#include "data/xml_record.h"

// What a source file needs to make tables of the rows that it knows, in all forms:
//   KV_TABLE_ROWS(kv_CraftInfoType);

template <class Row>
class kv_TableOf : public kv_Table<Row> {
 public:
  using kv_Table<Row>::kv_Table;

  std::vector<kv_Column> columns() const override {
    const Row empty{};
    kv_CsvColumns columns;
    kv_CsvOut usual;
    fields(empty, columns), fields(empty, usual);
    // Both visits go over the same members in the same order, so cell i belongs to column i.
    for (std::size_t i = 0; i < usual.cells.size(); ++i) columns.all[i].usual = usual.cells[i];
    return std::move(columns.all);
  }

 private:
  // The key was resolved before, so the record's own cell for it is passed over.
  static void fields(auto& row, auto& form) {
    kv_Visit(row, [&](std::string_view name, auto& member) {
      if (name != "m_cidKey") form(name, member);
    });
  }
  // place is at most the number of rows. A row that is there already is reset to its defaults, so
  // a second row with the same key keeps nothing of the first.
  Row& fresh(std::size_t place, int key) {
    if (place == this->m_rows.size()) this->m_rows.emplace_back();
    else this->m_rows[place] = Row();
    this->m_rows[place].m_cidKey = key;
    return this->m_rows[place];
  }

  void reserve(std::size_t rows) override { this->m_rows.reserve(rows); }
  void read(std::size_t place, int key, kv_CsvIn& in) override { fields(fresh(place, key), in); }
  void read(std::size_t place, int key, kv_XmlIn& in) override { fields(fresh(place, key), in); }
  void read(std::size_t place, int key, kv_BinaryIn& in) override { fields(fresh(place, key), in); }
  void write(std::size_t place, kv_CsvOut& out) const override { fields(this->m_rows[place], out); }
  void write(std::size_t place, kv_BinaryOut& out) const override { fields(this->m_rows[place], out); }
};

template <class Row>
std::unique_ptr<kv_CoreParser> kv_MakeTable(kv_TableForm form) {
  return std::make_unique<kv_TableOf<Row>>(form);
}

#define KV_TABLE_ROWS(Row) template std::unique_ptr<kv_CoreParser> kv_MakeTable<Row>(kv_TableForm)
