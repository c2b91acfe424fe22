#pragma once

#include <fmt/format.h>

#include <pugixml.hpp>

#include "base/debugger.h"
#include "data/csv_record.h"
#include "data/xml_record.h"
#include "files/pack_factory.h"

// Reads the small tables that the client has for itself. Their rows have no key, and a word that no enumeration knows
// is its 0. For source files only.

template <class Enumeration>
struct kv_OrNone : Enumeration {
  using Enumeration::Enumeration;
  static const kv_Names& names() {
    static const kv_Names names = Enumeration::names().orElse(0);
    return names;
  }
};

template <class Row>
void kv_ReadClientElement(Row& row, pugi::xml_node element) {
  kv_Words words;
  kv_XmlIn in(element.internal_object(), words);
  kv_Visit(row, in);
}

// Calls use(row) for each row below the header, which begins at the table's second cell. A blank line is none.
template <class Row>
void kv_ReadClientCells(kv_CSV& csv, auto&& use) {
  for (unsigned line = kv_CSV::SKIP_ROW; line < csv.GetRowCount(); ++line) {
    if (csv.GetTokens(int(line)).size() < 2) continue;
    csv.setLine(line), csv.setOffset(kv_CSV::SKIP_COL);
    kv_Words words;
    kv_CsvIn in(csv, words);
    Row row{};
    kv_Visit(row, in);
    use(row);
  }
}

// Opens a table. Without one the game goes on with the values that stand in the code, so the log must say it.
inline kv_Content kv_OpenClientTable(std::string_view path) {
  kv_Content content = kv_PackFactory::INST().OpenFile(path);
  const bool hasLostRows = content.csv && content.csv->HasLostRows();
  if (!content || hasLostRows)
    kv_Debugger::FatalPrint(
        kv_BugReportCategory::Resource,
        fmt::format("Failed to load {}{}", path, hasLostRows ? ": its lines must end in CR LF" : ""));
  return content;
}

// Where the rows stand in an XML table.
enum class kv_XmlRows { InRoot, InFirstElement };

template <class Row>
bool kv_ReadClientTable(std::string_view path, kv_XmlRows place, auto&& use) {
  const kv_Content content = kv_OpenClientTable(path);
  if (content.csv) kv_ReadClientCells<Row>(*content.csv, use);
  if (content.xml) {
    const pugi::xml_node root = content.xml->document_element();
    for (const pugi::xml_node element : place == kv_XmlRows::InRoot ? root : root.first_child()) {
      Row row{};
      kv_ReadClientElement(row, element);
      use(row);
    }
  }
  return content.csv || content.xml;
}

// Tables whose rows have any number of cells of one kind. In XML these are the children of the row, whatever their
// name.
template <class Row, class Cells>
bool kv_ReadClientTable(std::string_view path, Cells Row::*cells, auto&& use) {
  const kv_Content content = kv_OpenClientTable(path);
  if (content.csv) kv_ReadClientCells<Row>(*content.csv, use);
  if (content.xml)
    for (const pugi::xml_node element : content.xml->document_element()) {
      Row row{};
      kv_ReadClientElement(row, element);
      (row.*cells).clear();
      for (const pugi::xml_node cell : element) kv_ReadClientElement((row.*cells).emplace_back(), cell);
      use(row);
    }
  return content.csv || content.xml;
}
