/*
 * Writes a row as indented text and goes on to the rows that it names. showRow turns the key into
 * an id and starts at depth 0, either with the tables of a kind or with one table alone. printRow
 * prints the columns that differ from their usual value, collects the ids they name and hands each
 * to printKind one level deeper, which calls printRow again. All these calls share one set of
 * printed rows, which ends circles.
 */
#include "tables/row_printer.h"

#include <fmt/format.h>

#include <algorithm>
#include <set>
#include <sstream>
#include <stdexcept>

#include "base/numbers.h"
#include "base/string_helper.h"
#include "data/data_factory.h"
#include "data/text_l10n.h"
#include "tables/checks.h"
#include "tables/descriptions.h"
#include "tables/named_text.h"

namespace {

// Digits are taken as the id itself, and only other keys are looked up by name: "5" is row 5.
int idOf(int kind, std::string_view key) {
  return qd_StringHelper::isDigitNumber(key) ? kv_LeadingInt(key) : kv_KeyTable(kind).FindCid(key);
}

class RowPrinter {
 public:
  std::string text;
  void printKind(int kind, int id, int depth);
  void printRow(std::size_t place, int id, int depth);

 private:
  std::set<std::pair<std::size_t, int>> m_printed;
};

// A kind's rows may stand in several tables: what a skill does, how it looks, what is said along with it. The levels of
// fishing, which are numbered, belong to no fish.
void RowPrinter::printKind(int kind, int id, int depth) {
  for (std::size_t i = 0; i < kv_DataFactory::catalogue().size(); ++i)
    if (const kv_TableForm& form = kv_DataFactory::catalogue()[i].form;
        form.kind == kind && form.layout != kv_TableLayout::Numbered)
      printRow(i, id, depth);
}

void RowPrinter::printRow(std::size_t place, int id, int depth) {
  const kv_CoreParser* table = kv_DataFactory::table(place);
  if (!table || !table->has(id)) return;
  // Two rows that name each other would otherwise recurse without end. A row named twice is
  // printed in full only where it is met first.
  if (!m_printed.emplace(place, id).second) return;
  const std::string_view name = kv_DataFactory::catalogue()[place].name;
  const std::string indent(std::size_t(depth) * 2, ' ');
  text += fmt::format("{}{} ({})\n", indent, rowName(name, id), id);
  std::istringstream words(describe(name, id));
  for (std::string line; std::getline(words, line);) text += fmt::format("{}  {}\n", indent, line);

  const std::vector<kv_Column> columns = table->columns();
  const NamedTexts texts(name, columns);
  const std::vector<std::string> cells = table->cells(id);
  std::vector<std::pair<int, int>> named;  // kind, id
  for (std::size_t i = 0; i < columns.size(); ++i) {
    const kv_Column& column = columns[i];
    // A usual value is left out along with the row it may name.
    if (cells[i] == column.usual) continue;
    text += fmt::format("{}  {}: {}", indent, column.name, cells[i]);
    if (column.isTextId())
      text += fmt::format(" \"{}\"", kv_TextL10N::INST().Get(std::uint32_t(kv_LeadingInt(cells[i]))));
    text += '\n';
    if (column.kind != CIDType::NIL) named.emplace_back(column.kind, column.names->value(cells[i]));
    else if (const int kind = texts.kindAt(i, cells); kind != CIDType::NIL)
      named.emplace_back(kind, idOf(kind, cells[i]));
  }
  // Waits until the columns are through, so that other rows don't split this one.
  for (const auto& [kind, other] : named) printKind(kind, other, depth + 1);
}

}  // namespace

std::string showRow(std::string_view kindOrTable, std::string_view key) {
  RowPrinter printer;
  const auto& entries = kv_DataFactory::catalogue();
  // A kind takes precedence over a table; a negative value means that there is no kind of that
  // name.
  if (const int kind = CIDType::names().value(kindOrTable); kind >= 0) printer.printKind(kind, idOf(kind, key), 0);
  else if (const auto entry = std::ranges::find(entries, kindOrTable, &kv_TableEntry::name); entry != entries.end())
    printer.printRow(std::size_t(entry - entries.begin()), idOf(entry->form.kind, key), 0);
  else throw std::runtime_error(fmt::format("there is no kind of id and no table {}", kindOrTable));
  // printRow skips a missing row silently, so an empty text is how it shows.
  if (printer.text.empty()) throw std::runtime_error(fmt::format("{} has no row {}", kindOrTable, key));
  return printer.text;
}
