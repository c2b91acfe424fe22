/*
 * Opens client tables and hands the elements of XML ones to a callback, for the templates that
 * read them into rows.
 */
#include "data/tables/client/client_rows.h"

#include <fmt/format.h>

#include <pugixml.hpp>

#include "base/debugger.h"
#include "files/pack_factory.h"

kv_Content kv_OpenClientTable(std::string_view path) {
  kv_Content content = kv_PackFactory::INST().OpenFile(path);
  // A CSV that opened but lost rows is reported like a table that did not open, with the hint
  // about line endings added.
  const bool hasLostRows = content.csv && content.csv->HasLostRows();
  if (!content || hasLostRows)
    kv_Debugger::FatalPrint(
        kv_BugReportCategory::Resource,
        fmt::format("Failed to load {}{}", path, hasLostRows ? ": its lines must end in CR LF" : ""));
  return content;
}

void kv_ForEachRow(const kv_Content& table, kv_XmlRows place, const kv_UseElement& use) {
  // Without an XML document there is nothing to visit, so callers may come here with a CSV table
  // too.
  if (!table.xml) return;
  const pugi::xml_node root = table.xml->document_element();
  kv_ForEachChild((place == kv_XmlRows::InRoot ? root : root.first_child()).internal_object(), use);
}

void kv_ForEachChild(pugi::xml_node_struct* element, const kv_UseElement& use) {
  for (const pugi::xml_node child : pugi::xml_node(element)) use(child.internal_object());
}
