/*
 * Fills a table from CSV, XML or binary data and writes it out again as CSV or binary. A reader
 * first gives the row list its size through m_type.make, then takes one key after another and
 * reads the other members into the row that rowFor gives. Keys and rows share their places:
 * m_keys[i] belongs to the row at i, and m_places finds i by key. The readers add to m_keys
 * without clearing it, so a table is to be read into once.
 */
#include "data/records/table.h"

#include <map>
#include <pugixml.hpp>
#include <utility>

#include "base/maths/numbers.h"
#include "base/text/string_helper.h"
#include "data/records/binary_record.h"
#include "data/records/csv_record.h"
#include "data/records/key_file.h"
#include "data/records/table_reader.h"
#include "data/records/xml_record.h"

namespace {

// A row takes the room of all its cells, however few of them its line has.
bool hasTooManyCells(kv_Members fields, std::size_t rows) {
  // Both limits are inclusive: 5000 rows pass with any number of columns, and 80000 rows of 100
  // columns make exactly 8000000 cells and pass, while 80001 rows are refused.
  constexpr std::size_t FEW_ROWS = 5000, MOST_CELLS = 8'000'000;
  if (rows <= FEW_ROWS) return false;
  std::vector<kv_Column> columns;
  kv_AddColumns(fields, "", columns);
  return rows * columns.size() > MOST_CELLS;
}

std::string missingNames(int kind) {
  return "the names of " + std::string(CIDType::names().name(kind)) + " are missing";
}

}  // namespace

// rows is the address of a member of the derived table, which isn't constructed yet when this
// runs, so it may only be stored here.
kv_CoreParser::kv_CoreParser(kv_TableForm form, const kv_ListType& type, void* rows)
    : m_form(form), m_type(type), m_rows(rows) {}

kv_CoreParser::~kv_CoreParser() = default;

// The members without the key, which is resolved before.
kv_Members kv_CoreParser::fields() const { return kv_Members(*m_type.record).subspan(1); }
kv_Members kv_CoreParser::binaryFields() const {
  return m_form.layout == kv_TableLayout::Leading ? fields() : kv_Members(*m_type.record);
}

int kv_CoreParser::placeOf(int key) const {
  return m_places.find(std::uint32_t(key), [&](int place) { return m_keys[std::size_t(place)] == key; });
}

// The row of that key, which is every row's first member. There must be room for it.
void* kv_CoreParser::rowFor(int key) {
  int place = placeOf(key);
  if (place < 0) {
    // The place is taken before the key is appended, so the first key gets 0. A key that is there
    // already keeps its place and its row.
    place = Count();
    m_places.add(std::uint32_t(key), place);
    m_keys.push_back(key);
  }
  void* const row = m_type.at(m_rows, std::size_t(place));
  m_type.record->front().setNumber(row, key);
  return row;
}

kv_CoreParser::Key kv_CoreParser::resolve(std::string_view text, int& key) {
  if (qd_StringHelper::isDigitNumber(text)) {
    key = kv_ToInt(kv_TextNumber(text));
    return Key::Known;
  }
  const kv_KeyParser& names = kv_KeyTable(m_form.kind);
  key = names.FindCid(text);
  if (key != names.unknown()) return Key::Known;
  const bool areNamesMissing = kv_HasNames(m_form.kind) && names.count() == 0;
  problems.push_back(areNamesMissing ? missingNames(m_form.kind) : "no id for the row \"" + std::string(text) + "\"");
  // An empty name table can't resolve any name, so the readers give up the file; with names
  // present just this row is left out.
  return names.count() == 0 ? Key::NoNames : Key::Unknown;
}

// Whether all tables are there whose rows this one names.
bool kv_CoreParser::hadNames() {
  for (int kind = 0; words.missingNames() && kind < CIDType::MAX; ++kind)
    if (words.missingNames() == &kv_KeyTable(kind)) problems.push_back(missingNames(kind));
  return !words.missingNames();
}

bool kv_CoreParser::readCsv(kv_CSV& csv) {
  const unsigned rows = csv.GetRowCount();
  if (csv.HasLostRows()) problems.push_back("no row: lines must end with CR LF");
  if (hasTooManyCells(fields(), rows)) return problems.push_back("too many rows"), false;
  m_type.make(m_rows, rows);
  kv_CsvIn in(csv, words);
  for (unsigned line = kv_CSV::SKIP_ROW; line < rows; ++line) {
    csv.setLine(line);
    if (m_form.layout == kv_TableLayout::Keyed) csv.GetToken();
    // Taking a cell can move the reader on to another line; then this line ended before its key.
    if (csv.Line() != line) continue;
    const std::string_view text = csv.GetToken();
    if (text.empty() || (m_form.layout == kv_TableLayout::Leading && csv.Line() != line)) continue;
    const Key found = resolve(text, words.row);
    if (found == Key::NoNames) return false;
    if (found == Key::Unknown) continue;
    in.read(fields(), rowFor(words.row));
    if (in.ranPast(line)) problems.push_back("row " + std::string(text) + " has too few cells");
  }
  return hadNames();
}

bool kv_CoreParser::readXml(pugi::xml_node_struct* root) {
  if (!m_form.hasXml || !root) return false;
  std::map<int, pugi::xml_node_struct*> elements;  // by key
  std::vector<int> order;
  for (const pugi::xml_node element : pugi::xml_node(root)) {
    if (element.type() != pugi::node_element) continue;
    int key = 0;
    const Key found = resolve(kv_XmlIn(element.internal_object(), words).attribute("Key").value_or(""), key);
    if (found == Key::NoNames) return false;
    // exchange gives null for the first element of a key, so the key is noted once while the later
    // element wins: keys 5, 8, 5 give the order 5, 8 and the second element for 5. Reading both
    // into one row would keep values of the first where the second lacks an attribute.
    if (found == Key::Known && !std::exchange(elements[key], element.internal_object())) order.push_back(key);
  }
  m_type.make(m_rows, order.size());
  for (const int key : order) {
    words.row = key;
    kv_XmlIn(elements[key], words).read(fields(), rowFor(key));
  }
  return hadNames();
}

bool kv_CoreParser::readBinary(std::string_view bytes) {
  kv_ByteReader from(bytes);
  kv_BinaryIn in(from);
  const std::size_t rows = from.count(from.u32(), 4 + kv_SmallestSize(binaryFields()));
  m_type.make(m_rows, rows);
  for (std::size_t i = 0; i < rows && from.ok(); ++i) {
    const int key = from.i32();
    const bool hadNoId = key == -1 && kv_HasNames(m_form.kind);  // when the file was made; the next row takes its place
    // With the keys 7, -1, 9 the second row is read into place 1 just to get past its bytes, and 9
    // then gets place 1 too. There are at most i keys at this point, so the place lies within the
    // list.
    in.read(binaryFields(), hadNoId ? m_type.at(m_rows, m_keys.size()) : rowFor(key));
  }
  return from.ok();
}

std::string kv_CoreParser::keyText(int key) const {
  const std::string_view name = kv_KeyTable(m_form.kind).FindStr(key);
  return name.empty() ? std::to_string(key) : std::string(name);
}

std::vector<kv_Column> kv_CoreParser::columns() const {
  std::vector<kv_Column> columns;
  kv_AddColumns(fields(), "", columns);
  kv_CsvOut usual;
  usual.write(fields(), m_type.at(m_rows, std::size_t(-1)));  // no row stands there, so it is an empty one
  // Both lists come from the same members in the same order, so cell i is the usual text of column
  // i.
  for (std::size_t i = 0; i < columns.size(); ++i) columns[i].usual = usual.cells[i];
  return columns;
}

std::vector<std::string> kv_CoreParser::cells(int key) const {
  kv_CsvOut out;
  if (m_form.layout == kv_TableLayout::Leading) out.skipped = keyText(key);
  if (const int place = placeOf(key); place >= 0) out.write(fields(), m_type.at(m_rows, std::size_t(place)));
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
    // Both are put in front, so the one added last comes first: key 12 with the name Axe begins
    // with 12,Axe when Keyed, and with 12 alone otherwise.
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
    out.write(binaryFields(), m_type.at(m_rows, place));
  }
  return to.bytes;
}
