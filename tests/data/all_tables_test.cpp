/*
 * Checks that each table in the catalogue of kv_DataFactory reads one row alike from XML, CSV and
 * binary data. The test builds the row from the table's own columns, reads it in the forms the
 * entry has and compares what writeCsv gives back with a single expected text. The binary data is
 * written by the table that was just read from CSV, so that step has to succeed first. Names in
 * key cells resolve through tables set outside the fixture, which fills them before a test and
 * empties them after it.
 */
#include <gtest/gtest.h>

#include <pugixml.hpp>

#include "data/data_factory.h"
#include "data/records/csv_record.h"
#include "data/records/table_reader.h"

namespace {

// The place wraps around the list: with 3 names, place 4 gives the second one. A list without
// names would divide by zero.
std::string wordOf(const kv_Names& names, std::size_t place) {
  std::vector<std::string> words;
  names.forEach([&](std::string_view name, int) { words.emplace_back(name); });
  return words[place % words.size()];
}

// Something else in every cell than what it usually holds, as far as its kind has that many.
std::vector<std::string> filled(const std::vector<kv_Column>& columns, std::string_view skipped) {
  std::vector<std::string> cells;
  for (std::size_t i = 0; i < columns.size(); ++i)
    if (columns[i].isSkipped) cells.emplace_back(skipped);
    else if (columns[i].names) cells.push_back(wordOf(*columns[i].names, i));
    else if (columns[i].usual == "true" || columns[i].usual == "false")
      cells.push_back(columns[i].usual == "true" ? "false" : "true");
    else cells.push_back(std::to_string(i + 1));
  return cells;
}

// Writes "Craft_Material[2].ItemCID" as an attribute of the second child element of that name.
void set(pugi::xml_node element, std::string_view path, const std::string& value) {
  const auto point = path.find('.');
  const std::string name(path.substr(0, path.find_first_of(".[")));
  if (point == path.npos) return void(element.append_attribute(name.c_str()) = value.c_str());
  const std::string_view step = path.substr(0, point);
  // For "Craft_Material[2].ItemCID" the step is "Craft_Material[2]" and the text behind the
  // bracket is "2]", of which stoi reads the 2. A step without brackets means the first child.
  const int place = step.ends_with(']') ? std::stoi(std::string(step.substr(name.size() + 1))) : 1;
  pugi::xml_node child = element.child(name.c_str());
  // A child that is not there yet is appended as the last one, so the columns have to name [1]
  // before [2].
  for (int i = 1; child && i < place; ++i) child = child.next_sibling(name.c_str());
  set(child ? child : element.append_child(name.c_str()), path.substr(point + 1), value);
}

class AllTables : public testing::TestWithParam<kv_TableEntry> {
 protected:
  AllTables() {
    kv_KeyParser names;
    // The count before each add makes the keys 0, 10, 20 and 30, so "two" is the 20 that the test
    // uses as index.
    for (const char* name : {"None", "one", "two", "three"}) names.add(name, 10 * names.count());
    name(names);
  }
  ~AllTables() override { name({}); }

 private:
  static void name(const kv_KeyParser& names) {
    for (int kind = 0; kind < CIDType::MAX; ++kind) kv_SetKeyTable(kind, names);
  }
};

TEST_P(AllTables, ReadAlikeFromEveryForm) {
  const kv_TableEntry& entry = GetParam();
  const bool keyed = entry.form.layout == kv_TableLayout::Keyed;
  const auto columns = entry.make(entry.form)->columns();
  std::vector<std::string> header{"Index"}, row = filled(columns, keyed ? "" : "two");
  if (keyed) header.emplace_back("Key"), row.emplace(row.begin(), "two");
  for (const kv_Column& column : columns) header.push_back(column.name);
  // A keyed row now begins with 20 and two, another one with 20 alone; the XML loop skips these 2
  // cells or 1.
  row.emplace(row.begin(), "20");
  const std::string expected = kv_CsvRow(header) + "\r\n" + kv_CsvRow(row) + "\r\n";

  if (entry.form.hasXml) {
    pugi::xml_document document;
    pugi::xml_node element = document.append_child("All").append_child("Row");
    element.append_attribute("Key") = 20;
    for (std::size_t i = 0; i < columns.size(); ++i) set(element, columns[i].name, row[i + (keyed ? 2 : 1)]);
    const auto fromXml = entry.make(entry.form);
    ASSERT_TRUE(fromXml->readXml(document.first_child().internal_object()));
    EXPECT_EQ(fromXml->writeCsv(), expected);
  }
  const auto fromCsv = entry.make(entry.form), fromBinary = entry.make(entry.form);
  kv_CSV csv(expected);
  ASSERT_TRUE(fromCsv->readCsv(csv));
  EXPECT_EQ(fromCsv->problems, std::vector<std::string>());
  EXPECT_EQ(fromCsv->writeCsv(), expected);
  ASSERT_TRUE(fromBinary->readBinary(fromCsv->writeBinary()));
  EXPECT_EQ(fromBinary->writeCsv(), expected);
}

INSTANTIATE_TEST_SUITE_P(Tables, AllTables,
                         testing::ValuesIn(kv_DataFactory::catalogue().begin(), kv_DataFactory::catalogue().end()),
                         [](const auto& info) { return std::string(info.param.name); });

}  // namespace
