/*
 * Reads and writes tables through virtual functions that the table of a row type provides. A
 * reader resolves the key of a row, gets its place from placeFor and has read fill that place with
 * the remaining members; the writers go through the rows in the order of m_keys. Keys and rows are
 * parallel lists, so a place that placeFor has just made must be filled before the next one is
 * asked for.
 */
#include "data/table.h"

#include <pugixml.hpp>

#include "data/table_reader.h"

namespace {

// "-5" is a number here; "1.5" isn't and is looked up as a name.
bool isNumber(std::string_view text) { return text.find_first_not_of("-0123456789") == text.npos; }

}  // namespace

int kv_CoreParser::placeOf(int key) const {
  return m_places.find(std::uint32_t(key), [&](int place) { return m_keys[std::size_t(place)] == key; });
}

std::size_t kv_CoreParser::placeFor(int key) {
  if (const int place = placeOf(key); place >= 0) return std::size_t(place);
  // Count() is the place that the key gets in the next line, so add has to come first. For a new
  // key the result equals the number of rows so far, by which fresh knows to append.
  m_places.add(std::uint32_t(key), Count());
  m_keys.push_back(key);
  return m_keys.size() - 1;
}

kv_CoreParser::Key kv_CoreParser::resolve(std::string_view text, int& key) {
  if (isNumber(text)) {
    key = kv_ToInt(kv_TextNumber(text));
    return Key::Known;
  }
  const kv_KeyParser& names = kv_KeyTable(m_form.kind);
  key = names.FindCid(text);
  if (key != names.unknown()) return Key::Known;
  problems.push_back("no id for the row \"" + std::string(text) + "\"");
  // Without names no other name could be resolved either, so the file is given up; otherwise this
  // row alone is left out.
  return names.count() == 0 ? Key::NoNames : Key::Unknown;
}

bool kv_CoreParser::readCsv(kv_CSV& csv) {
  const unsigned rows = csv.GetRowCount();
  if (csv.HasLostRows()) problems.push_back("no row: lines must end with CR LF");
  // An upper bound: skipped lines and repeated keys leave some of it unused.
  reserve(rows);
  m_keys.reserve(rows);
  kv_CsvIn in(csv, words);
  for (unsigned line = kv_CSV::SKIP_ROW; line < rows; ++line) {
    csv.setLine(line);
    if (m_form.layout == kv_TableLayout::Keyed) csv.GetToken();
    if (csv.Line() != line) continue;
    const std::string_view text = csv.GetToken();
    if (text.empty() || (m_form.layout == kv_TableLayout::Leading && csv.Line() != line)) continue;
    const Key found = resolve(text, words.row);
    if (found == Key::NoNames) return false;
    if (found == Key::Unknown) continue;
    read(placeFor(words.row), words.row, in);
    // A short row is reported but stays in the table.
    if (in.ranPast(line)) problems.push_back("row " + std::string(text) + " has too few cells");
  }
  return !words.namesMissing();
}

bool kv_CoreParser::readXml(pugi::xml_node_struct* root) {
  if (!m_form.hasXml || !root) return false;
  for (const pugi::xml_node element : pugi::xml_node(root)) {
    if (element.type() != pugi::node_element) continue;
    kv_XmlIn in(element.internal_object(), words);
    std::string text;
    in("Key", text);
    const Key found = resolve(text, words.row);
    if (found == Key::NoNames) return false;
    if (found == Key::Known) read(placeFor(words.row), words.row, in);
  }
  return !words.namesMissing();
}

bool kv_CoreParser::readBinary(std::string_view bytes) {
  kv_ByteReader from(bytes);
  kv_BinaryIn in(from);
  for (std::size_t rows = from.count(from.u32(), 4); rows > 0 && from.ok(); --rows) {
    const int key = from.i32();
    // Leading rows hold their key once, the others twice: first for the place, then for the
    // record's own member.
    const int own = m_form.layout == kv_TableLayout::Leading ? key : from.i32();
    read(placeFor(key), own, in);
  }
  return from.ok();
}

std::string kv_CoreParser::keyText(int key) const {
  const std::string_view name = kv_KeyTable(m_form.kind).FindStr(key);
  return name.empty() ? std::to_string(key) : std::string(name);
}

std::vector<std::string> kv_CoreParser::cells(int key) const {
  kv_CsvOut out;
  if (m_form.layout == kv_TableLayout::Leading) out.skipped = keyText(key);
  if (const int place = placeOf(key); place >= 0) write(std::size_t(place), out);
  // A plain return wouldn't move a member of a local object, so this saves a copy.
  return std::move(out.cells);
}

std::string kv_CoreParser::writeCsv() const {
  std::vector<std::string> row{"Index"};
  const bool keyed = m_form.layout == kv_TableLayout::Keyed;
  if (keyed) row.push_back("Key");
  for (const kv_Column& column : columns()) row.push_back(column.name);
  std::string text = kv_CsvRow(row) + "\r\n";
  for (const int key : m_keys) {
    row = cells(key);
    if (keyed) row.insert(row.begin(), keyText(key));
    row.insert(row.begin(), std::to_string(key));
    text += kv_CsvRow(row) + "\r\n";
  }
  return text;
}

std::string kv_CoreParser::writeBinary() const {
  kv_ByteWriter to;
  to.u32(std::uint32_t(m_keys.size()));
  kv_BinaryOut out(to);
  for (std::size_t place = 0; place < m_keys.size(); ++place) {
    to.i32(m_keys[place]);
    // Mirrors readBinary, which takes this second key for the record's own.
    if (m_form.layout != kv_TableLayout::Leading) to.i32(m_keys[place]);
    write(place, out);
  }
  return to.bytes;
}

KV_TABLE_ROWS(kv_RawRow);
