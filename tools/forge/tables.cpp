/*
 * Turns the XML rows in a folder into one CSV for each table of the catalogue, and the texts found
 * in text id columns into a text file. The constructor gathers the rows of all files by table.
 * Then write() registers the key names of all the tables before it converts the first one, and the
 * conversion fills m_texts, so the texts are written last. Mistakes in names, keys and attributes
 * are collected on the way and thrown together before anything is written.
 */
#include <fmt/format.h>

#include <map>
#include <pugixml.hpp>
#include <stdexcept>

#include "base/text/string_helper.h"
#include "data/data_factory.h"
#include "data/records/key_file.h"
#include "forge/format.h"
#include "forge/io.h"
#include "forge/text_body.h"

// Each file may hold rows of any tables, with only what differs from the usual:
//   <Tables>
//     <SkillInfo>
//       <Row Key="fireball" Elemental_Type="Fire"><Text_Info Name_TID="Fireball"/></Row>
// A row's id is the one after the row before, or its Index: new rows go last, so that all others keep theirs. Where a
// text's id belongs, the text itself may stand.

namespace {

constexpr std::uint32_t FIRST_TEXT_ID = 7500001;

// The kind of id whose names stand in the table, or NIL.
int kindNamedIn(const kv_TableEntry& entry) {
  // Entries are compared by address, so the caller must pass the catalogue's own entry and not a
  // copy. A kind without a table has a negative place and is passed over.
  for (int kind = 0; kv_HasNames(kind); ++kind)
    if (const int place = kv_DataFactory::placeOfKind(kind);
        place >= 0 && &kv_DataFactory::catalogue()[place] == &entry)
      return kind;
  return CIDType::NIL;
}

class Tables {
 public:
  explicit Tables(const std::string& source);
  void write(const std::string& folder);

 private:
  struct Table {
    // Points into the catalogue; kindNamedIn relies on this address.
    const kv_TableEntry* entry;
    // The order matters: checkAttributes searches it for the first name with a given prefix.
    std::map<std::string, kv_Column> columns;  // by their names
    pugi::xml_node rows;                       // of all files
  };
  void take(pugi::xml_node part, const std::string& file);
  void giveIds(const Table& table);
  void checkAttributes(const Table& table, pugi::xml_node element, const std::string& path, const std::string& row);
  std::string toCsv(const Table& table);
  std::string textId(const std::string& text);

  // Owns the nodes to which each Table's rows is only a handle, so it must live as long as
  // m_tables is used.
  pugi::xml_document m_rows;
  std::vector<Table> m_tables;
  // From text to id, so that equal texts share one id.
  std::map<std::string, std::uint32_t> m_texts;
  std::vector<std::string> m_mistakes;
};

Tables::Tables(const std::string& source) {
  for (const kv_TableEntry& entry : kv_DataFactory::catalogue()) {
    // The reference holds only until the next emplace_back, which may move the tables.
    Table& table = m_tables.emplace_back(Table{&entry, {}, m_rows.append_child("Rows")});
    for (const kv_Column& column : entry.make(entry.form)->columns()) table.columns[column.name] = column;
  }
  for (const auto& [name, isFolder] : platform::listFolder(source)) {
    const pugi::xml_document document = readXmlOrThrow(source + "/" + name);
    // Rows are kept in the order in which the folder lists its files, and that decides the ids of
    // rows without an Index.
    for (const pugi::xml_node part : document.document_element().children()) take(part, name);
  }
}

void Tables::take(pugi::xml_node part, const std::string& file) {
  if (part.type() != pugi::node_element) return;
  for (Table& table : m_tables)
    if (table.entry->name == part.name()) {
      // The rows are copied because the file's document is gone after this turn of the
      // constructor's loop.
      for (const pugi::xml_node row : part.children("Row")) table.rows.append_copy(row);
      return;
    }
  m_mistakes.push_back(fmt::format("{}: no table is called {}", file, part.name()));
}

void Tables::giveIds(const Table& table) {
  const int kind = kindNamedIn(*table.entry);
  if (kind == CIDType::NIL) return;
  kv_KeyParser names;
  // Id 0 belongs to "None", so the rows count from 1.
  names.add("None", 0);
  int id = 0;
  for (const pugi::xml_node row : table.rows) {
    const char* key = row.attribute("Key").value();
    // Three rows of which the second has Index="10" get the ids 1, 10 and 11.
    id = row.attribute("Index").as_int(id + 1);
    if (names.value(key, 0) != 0 || !names.name(id).empty())
      m_mistakes.push_back(fmt::format("{} {} {}: its name or its id stands twice", table.entry->name, key, id));
    // A row that stands twice is added all the same, so that the loop goes on and finds the other
    // mistakes too.
    names.add(key, id);
  }
  kv_SetKeyTable(kind, std::move(names));
}

// Digits are taken for an id and returned as they are. The first other text gets 7500001, the next
// new one 7500002. For a known text try_emplace changes nothing and the old id comes back, so the
// unused number goes to the next new text.
std::string Tables::textId(const std::string& text) {
  if (qd_StringHelper::isDigitNumber(text)) return text;
  const auto id = std::uint32_t(FIRST_TEXT_ID + m_texts.size());
  return std::to_string(m_texts.try_emplace(text, id).first->second);
}

// A reader passes over what it doesn't know, and so over every slip of the pen.
void Tables::checkAttributes(const Table& table, pugi::xml_node element, const std::string& path,
                             const std::string& row) {
  const auto complain = [&](std::string_view name) {
    m_mistakes.push_back(fmt::format("{} {}: it has no place for {}{}", table.entry->name, row, path, name));
  };
  // The attribute is a handle into m_rows: assigning to it replaces the text in the tree by its
  // id, which readXml later reads.
  for (pugi::xml_attribute attribute : element.attributes()) {
    const std::string_view name = attribute.name();
    // Only the row itself has these two; in an inner element they must be columns like any other.
    if (path.empty() && (name == "Key" || name == "Index")) continue;
    const auto column = table.columns.find(path + std::string(name));
    if (column == table.columns.end()) complain(name);
    else if (column->second.isTextId()) attribute = textId(attribute.value()).c_str();
  }
  const auto isPlace = [&](const std::string& inner) {
    // If any column begins with the prefix, the first one not less than it does: "Text_Info."
    // finds "Text_Info.Name_TID".
    const auto column = table.columns.lower_bound(inner);
    return column != table.columns.end() && column->first.starts_with(inner);
  };
  std::map<std::string, int> counts;
  for (const pugi::xml_node child : element.children()) {
    if (child.type() != pugi::node_element) continue;
    // The first <Text_Info> of a row is looked for as "Text_Info[1]." and then as "Text_Info.", so
    // numbered columns win over plain ones. The counts start afresh in each parent element.
    const std::string name = child.name(), single = path + name + ".",
                      one = fmt::format("{}{}[{}].", path, name, ++counts[name]);
    if (isPlace(one)) checkAttributes(table, child, one, row);
    else if (isPlace(single)) checkAttributes(table, child, single, row);
    else complain(name);
  }
}

std::string Tables::toCsv(const Table& table) {
  kv_TableForm form = table.entry->form;
  form.hasXml = true;  // also of the few that the client reads from cells only
  const auto rows = table.entry->make(form);
  // Must come before readXml, since it puts ids where texts stood.
  for (const pugi::xml_node row : table.rows) checkAttributes(table, row, "", row.attribute("Key").value());
  rows->readXml(table.rows.internal_object());
  for (const std::string& problem : rows->problems)
    m_mistakes.push_back(fmt::format("{}: {}", table.entry->name, problem));
  for (const auto& [row, member, word] : rows->words.unknown)
    m_mistakes.push_back(fmt::format("{} {}: nobody knows the {} \"{}\"", table.entry->name,
                                     kv_KeyTable(form.kind).FindStr(row), member, word));
  return rows->writeCsv();
}

void Tables::write(const std::string& folder) {
  // Set before any rows are read, for toCsv reports the unknown words afterwards.
  kv_Words::keepsUnknown = true;
  for (const Table& table : m_tables) giveIds(table);
  std::map<std::string, std::string> files;
  for (const Table& table : m_tables) files[table.entry->path()] = toCsv(table);
  // Up to here nothing has been written, so a mistake leaves the folder as it was.
  if (!m_mistakes.empty()) throw std::runtime_error(fmt::format("{}", fmt::join(m_mistakes, "\n")));

  for (const auto& [path, csv] : files) writeOrThrow(folder + "/" + path, csv);
  std::map<std::uint32_t, std::string> texts;
  for (const auto& [text, id] : m_texts) texts[id] = text;
  writeTextBody(folder, "table_texts.xml", texts);
}

}  // namespace

void forgeTables(const std::string& source, const std::string& folder) { Tables(source).write(folder); }
