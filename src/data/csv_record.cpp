#include "data/csv_record.h"

#include <charconv>
#include <cmath>
#include <utility>

// As many digits as the binary form keeps, so that a table reads alike from either.
void kv_CsvOut::operator()(std::string_view, const double& m) {
  char digits[32];
  const char* end = std::isnan(m) ? digits : std::to_chars(digits, std::end(digits), float(m)).ptr;
  cells.emplace_back(digits, std::size_t(end - digits));
}

// In a row with a quote "※" reads as a comma, and a single quote does nothing else: so any number of cells may hold
// commas, where two quoted ones would become one.
std::string kv_CsvRow(const std::vector<std::string>& cells) {
  std::string row;
  bool hasQuote = false;
  for (const std::string& cell : cells) {
    if (&cell != &cells.front()) row += ',';
    const bool hasComma = cell.find(',') != cell.npos;
    for (const char c : cell)
      if (c == ',') row += "※";
      else row += c;
    if (hasComma && !std::exchange(hasQuote, true)) row += '"';
  }
  return row;
}
