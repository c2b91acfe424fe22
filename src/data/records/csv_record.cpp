/*
 * Moves records between memory and the cells of CSV rows by walking a list of members in order and
 * switching on the kind of each. Reading takes cells from the cursor, writing appends them, and
 * nested records and lists recurse through the same walk. The column list is built in that order
 * too, so all three must keep the same number of cells for a kind, or names and values drift
 * apart.
 */
#include "data/records/csv_record.h"

#include <algorithm>
#include <charconv>
#include <utility>

#include "base/maths/geometry.h"
#include "base/maths/numbers.h"

namespace {

bool isTrue(std::string_view cell) {
  // Setting bit 32 folds ASCII capitals to small letters, so "TRUE" and "True" count, while "1"
  // and an empty cell are false.
  return std::ranges::equal(cell, std::string_view("true"), {}, [](char c) { return char(c | 32); });
}

// As many digits as the binary form keeps, so that a table reads alike from either.
std::string realText(double value) {
  char digits[32];
  // The shortest digits that read back as the same float: 0.10000000149011612 becomes 0.1.
  return {digits, std::to_chars(digits, std::end(digits), float(value)).ptr};
}

}  // namespace

void kv_CsvIn::read(const kv_Member& member, void* record) {
  switch (member.kind) {
    case kv_Member::Int:
    case kv_Member::Uint:
      return member.setNumber(record, kv_LeadingInt(cell()));
    case kv_Member::Word:
    case kv_Member::NumberInXml:
      return member.setNumber(record, m_words.value(member.name, cell(), *member.names));
    case kv_Member::Real:
      return member.setReal(record, kv_LeadingNumber(cell()));
    case kv_Member::Flag:
      member.as<bool>(record) = isTrue(cell());
      return;
    case kv_Member::Text:
      member.as<std::string>(record) = cell();
      return;
    case kv_Member::Point:
      member.as<kv_Point>(record).x = kv_LeadingInt(cell());
      member.as<kv_Point>(record).y = kv_LeadingInt(cell());
      return;
    case kv_Member::SkippedCell:
      // The value is dropped, but the cursor must still move past it, or later members would read
      // the wrong cells.
      cell();
      return;
    case kv_Member::Record:
      return read(*member.record, member.in(record));
    case kv_Member::List:
      void* const list = member.in(record);
      // The list gets all its slots before one is filled, whatever it held. Three slots of a
      // two-cell record use up six cells, blank ones too.
      member.list.make(list, member.list.slots);
      for (std::size_t i = 0; i < member.list.slots; ++i) read(*member.list.record, member.list.at(list, i));
  }
}

void kv_CsvOut::write(const kv_Member& member, const void* record) {
  switch (member.kind) {
    case kv_Member::Int:
      cells.push_back(std::to_string(member.number(record)));
      return;
    case kv_Member::Uint:
      // number() gives the bits as an int, so without the cast 4294967295 would be written as -1.
      cells.push_back(std::to_string(std::uint32_t(member.number(record))));
      return;
    case kv_Member::Word:
    case kv_Member::NumberInXml:
      cells.emplace_back(member.names->name(member.number(record)));
      return;
    case kv_Member::Real:
      cells.push_back(realText(member.as<double>(record)));
      return;
    case kv_Member::Flag:
      cells.emplace_back(member.as<bool>(record) ? "true" : "false");
      return;
    case kv_Member::Text:
      cells.push_back(member.as<std::string>(record));
      return;
    case kv_Member::Point:
      cells.push_back(std::to_string(kv_ToInt(member.as<kv_Point>(record).x)));
      cells.push_back(std::to_string(kv_ToInt(member.as<kv_Point>(record).y)));
      return;
    case kv_Member::SkippedCell:
      cells.push_back(skipped);
      return;
    case kv_Member::Record:
      return write(*member.record, member.in(record));
    case kv_Member::List:
      // Goes by the slots and not by the list's length, so that the members after it keep their
      // columns.
      for (std::size_t i = 0; i < member.list.slots; ++i)
        write(*member.list.record, member.list.at(member.in(record), i));
  }
}

// In a row with a quote "※" reads as a comma, and a single quote does nothing else: so any number of cells may hold
// commas, where two quoted ones would become one.
std::string kv_CsvRow(const std::vector<std::string>& cells) {
  std::string row;
  bool hasQuote = false;
  for (const std::string& cell : cells) {
    // Compares addresses, since a later cell may have the same text as the first.
    if (&cell != &cells.front()) row += ',';
    const bool hasComma = cell.find(',') != cell.npos;
    for (const char c : cell)
      if (c == ',') row += "※";
      else row += c;
    // Only the first cell with a comma gets the quote, at its end: the cells "a,b", "c" and "d,e"
    // give a※b",c,d※e.
    if (hasComma && !std::exchange(hasQuote, true)) row += '"';
  }
  return row;
}

void kv_AddColumns(kv_Members members, const std::string& prefix, std::vector<kv_Column>& columns) {
  for (const kv_Member& member : members) {
    const std::string name = prefix + member.name;
    if (member.kind == kv_Member::Record) {
      kv_AddColumns(*member.record, name + '.', columns);
    } else if (member.kind == kv_Member::List) {
      // Slots count from 1 in names: a list Goods with two slots, whose record has a Count, gives
      // Goods[1].Count and Goods[2].Count.
      for (std::size_t i = 1; i <= member.list.slots; ++i)
        kv_AddColumns(*member.list.record, name + '[' + std::to_string(i) + "].", columns);
    } else if (member.kind == kv_Member::Point) {
      for (const char* part : {".X", ".Y"}) columns.push_back({.name = name + part});
    } else {
      columns.push_back({.name = name,
                         .names = member.names,
                         .kind = member.cidKind,
                         .isSkipped = member.kind == kv_Member::SkippedCell,
                         .isText = member.isText});
    }
  }
}
