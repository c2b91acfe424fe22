#include "data/csv_record.h"

#include <charconv>

// As many digits as the binary form keeps, so that a table reads alike from either.
void kv_CsvOut::operator()(std::string_view, const double& m) {
  char digits[32];
  const char* end = std::isnan(m) ? digits : std::to_chars(digits, std::end(digits), float(m)).ptr;
  cell({digits, std::size_t(end - digits)});
}

// In a row with a quote "※" reads as a comma, and a single quote does nothing else: so any number of cells may hold
// commas, where two quoted ones would become one.
void kv_CsvOut::cell(std::string_view text) {
  if (!row.empty()) row += ',';
  const bool hasComma = text.find(',') != text.npos;
  for (const char c : text)
    if (c == ',') row += "※";
    else row += c;
  if (hasComma && !std::exchange(m_hasQuote, true)) row += '"';
}
