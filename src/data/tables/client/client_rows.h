#pragma once

#include <functional>
#include <string>
#include <string_view>

#include "data/records/csv_record.h"
#include "data/records/xml_record.h"
#include "files/content.h"
#include "platform/trace.h"

// Reads the small tables that the client has for itself. Their rows have no key, and a word that no enumeration knows
// is its 0; the log tells it. For source files only.

template <class Enumeration>
struct kv_OrNone : Enumeration {
  using Enumeration::Enumeration;
  static const kv_Names& names() {
    static const kv_Names names = Enumeration::names().orElse(0);
    return names;
  }
};

template <class Row>
void kv_ReadClientElement(std::string_view path, Row& row, pugi::xml_node_struct* element) {
  kv_Words words{std::string(path)};
  kv_XmlIn in(element, words);
  in.read(row);
}

// Calls use(row) for each row below the header, which begins at the table's second cell. A blank line is none.
template <class Row>
void kv_ReadClientCells(std::string_view path, kv_CSV& csv, auto&& use) {
  for (unsigned line = kv_CSV::SKIP_ROW; line < csv.GetRowCount(); ++line) {
    if (csv.GetTokens(int(line)).size() < 2) continue;
    csv.setLine(line), csv.setOffset(kv_CSV::SKIP_COL);
    const std::string place = std::string(path) + " row " + std::to_string(line);
    kv_Words words(place);
    kv_CsvIn in(csv, words);
    Row row{};
    in.read(row);
    if (in.ranPast(line)) platform::trace(place + " has too few cells");
    use(row);
  }
}

// Opens a table. Without one the game goes on with the values that stand in the code, so the log must say it.
kv_Content kv_OpenClientTable(std::string_view path);

// Where the rows stand in an XML table.
enum class kv_XmlRows { InRoot, InFirstElement };
using kv_UseElement = std::function<void(pugi::xml_node_struct*)>;
void kv_ForEachRow(const kv_Content& table, kv_XmlRows place, const kv_UseElement& use);
void kv_ForEachChild(pugi::xml_node_struct* element, const kv_UseElement& use);

template <class Row>
bool kv_ReadClientTable(std::string_view path, kv_XmlRows place, auto&& use) {
  const kv_Content content = kv_OpenClientTable(path);
  if (content.csv) kv_ReadClientCells<Row>(path, *content.csv, use);
  kv_ForEachRow(content, place, [&](auto* element) {
    Row row{};
    kv_ReadClientElement(path, row, element);
    use(row);
  });
  return content.csv || content.xml;
}

// Tables whose rows have any number of cells of one kind. In XML these are the children of the row, whatever their
// name.
template <class Row, class Cells>
bool kv_ReadClientTable(std::string_view path, Cells Row::*cells, auto&& use) {
  const kv_Content content = kv_OpenClientTable(path);
  if (content.csv) kv_ReadClientCells<Row>(path, *content.csv, use);
  kv_ForEachRow(content, kv_XmlRows::InRoot, [&](auto* element) {
    Row row{};
    kv_ReadClientElement(path, row, element);
    (row.*cells).clear();
    kv_ForEachChild(element, [&](auto* cell) { kv_ReadClientElement(path, (row.*cells).emplace_back(), cell); });
    use(row);
  });
  return content.csv || content.xml;
}
