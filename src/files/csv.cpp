#include "files/csv.h"

#include <algorithm>
#include <cstring>

namespace {

constexpr std::size_t BLOCK = 64;
constexpr char UNQUOTED = '\xff';  // parts the cells of rows whose cells may hold commas; no UTF-8 text contains it
constexpr std::string_view QUOTED_COMMA = "\xe2\x80\xbb";  // ※, which reads as a comma in rows with quotes

// A bit for each of the 64 bytes that is the wanted one.
std::uint64_t matches(const char* bytes, char wanted) {
  constexpr std::uint64_t ONES = 0x0101010101010101, LOW = 0x7f * ONES;
  std::uint64_t found = 0;
  for (unsigned i = 0; i < BLOCK; i += 8) {
    std::uint64_t word;
    std::memcpy(&word, bytes + i, 8);
    word ^= ONES * std::uint8_t(wanted);
    const std::uint64_t zeros = ~(((word & LOW) + LOW) | word | LOW) >> 7;
    found |= (zeros * 0x0102040810204080 >> 56) << i;
  }
  return found;
}

}  // namespace

void kv_CSV::dispose() {
  Load({});
  m_rows.clear();
  kv_IBase::dispose();
}

void kv_CSV::Load(std::string text) {
  m_text = std::move(text);
  m_rows.clear();
  std::size_t quote = m_text.find('"');
  for (std::size_t begin = 0; begin <= m_text.size();) {
    const std::size_t end = std::min(m_text.find("\r\n", begin), m_text.size());
    if (quote < begin) quote = m_text.find('"', begin);
    m_rows.push_back(quote < end ? unquoted(begin, end) : Row{begin, end, ','});
    begin = end + 2;
  }
  place(0, 0);
}

// Rewrites a row with quotes in its own place: it only gets shorter.
kv_CSV::Row kv_CSV::unquoted(std::size_t begin, std::size_t end) {
  const std::string_view row(m_text.data() + begin, end - begin);
  char* out = m_text.data() + begin;
  std::size_t limit = 0;     // a stretch that begins before it ends before it,
  std::size_t farthest = 0;  // and at this quote at the latest
  std::size_t stretchEnd = 0;
  for (std::size_t i = 0; i < row.size(); ++i) {
    if (row[i] == '"') {
      if (i >= limit) {
        limit = std::min(row.find('>', i), row.size() - 1);
        farthest = std::min(limit + 1, row.size() - 1);
        while (farthest > i && (row[farthest] != '"' || row[farthest - 1] == '<')) --farthest;
      }
      if (i >= stretchEnd && farthest >= i + 2) stretchEnd = farthest + 1;
    } else if (row.substr(i, QUOTED_COMMA.size()) == QUOTED_COMMA) {
      *out++ = ',';
      i += QUOTED_COMMA.size() - 1;
    } else {
      *out++ = row[i] == ',' && i >= stretchEnd ? UNQUOTED : row[i];
    }
  }
  return {begin, std::size_t(out - m_text.data()), UNQUOTED};
}

std::vector<std::string_view> kv_CSV::GetTokens(int row) const {
  std::vector<std::string_view> cells;
  if (row < 0 || std::size_t(row) >= m_rows.size()) return cells;
  const auto [begin, end, separator] = m_rows[std::size_t(row)];
  std::string_view rest(m_text.data() + begin, end - begin);
  for (std::size_t comma; (comma = rest.find(separator)) != rest.npos; rest.remove_prefix(comma + 1))
    cells.push_back(rest.substr(0, comma));
  cells.push_back(rest);
  return cells;
}

void kv_CSV::place(unsigned line, unsigned offset) {
  m_line = line;
  m_separators = 0;
  if (line < m_rows.size()) {
    m_at = m_rows[line].begin;
    look(m_rows[line], m_at);
    for (m_offset = 0; m_offset < offset && (m_separators != 0 || lookFurther());) GetToken();
    if (m_offset < offset) m_at = m_rows[line].end + 1;
  }
  m_offset = offset;
}

void kv_CSV::look(const Row& row, std::size_t block) {
  char tail[BLOCK] = {};
  const bool whole = m_text.size() - block >= BLOCK;
  if (!whole) m_text.copy(tail, BLOCK, block);
  m_block = block;
  m_separators = matches(whole ? m_text.data() + block : tail, row.separator);
  if (row.end - block < BLOCK) m_separators &= (std::uint64_t(1) << (row.end - block)) - 1;
}

// False when the next cell is the last of its row, or when there is none.
bool kv_CSV::lookFurther() {
  if (m_line >= m_rows.size()) return false;
  const Row& row = m_rows[m_line];
  while (m_separators == 0 && m_block + BLOCK < row.end) look(row, m_block + BLOCK);
  return m_separators != 0;
}

std::string_view kv_CSV::tokenAtRowEnd() {
  if (m_line >= m_rows.size()) return {};
  const std::size_t begin = m_at, end = m_rows[m_line].end;
  place(m_line + 1, 0);
  if (begin > end) return GetToken();
  return {m_text.data() + begin, end - begin};
}

void kv_CSV::SetToken(std::string_view token) {
  constexpr Row NOWHERE{0, 0, UNQUOTED};  // an empty row at the end would be left behind when the text is cut there
  m_rows.resize(std::max<std::size_t>(m_rows.size(), m_line + std::size_t(1)), NOWHERE);
  std::vector<std::string_view> cells = GetTokens(int(m_line));
  cells.resize(std::max<std::size_t>(cells.size(), m_offset + 1));
  cells[m_offset] = token;
  std::string text;
  for (std::string_view cell : cells) text.append(cell) += UNQUOTED;
  text.pop_back();

  // Rows are written one after another, so the row is nearly always the last of the text.
  Row& row = m_rows[m_line];
  if (row.end == m_text.size()) m_text.resize(row.begin);
  row = text.empty() ? NOWHERE : Row{m_text.size(), m_text.size() + text.size(), UNQUOTED};
  m_text += text;
  place(m_line, m_offset + 1);
}

std::string kv_CSV::toString() const {
  std::string text;
  for (const Row& row : m_rows) {
    if (&row != m_rows.data()) text += "\r\n";
    const auto begin = text.append(m_text, row.begin, row.end - row.begin).end() - std::ptrdiff_t(row.end - row.begin);
    if (row.separator == UNQUOTED) std::replace(begin, text.end(), UNQUOTED, ',');
  }
  return text;
}
