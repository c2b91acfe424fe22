#pragma once

#include <bit>
#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "objects/object.h"

// A table of texts with a cursor: how every data table of the game is read. Row 0 is a header; in the rows below it the
// record begins at cell SKIP_COL.
// The table stays one text with the places of its rows, and cells are cut out of it while they are read. So a cell is a
// view that holds until the table is changed or let go of.
class kv_CSV : public kv_IBase {
 public:
  static constexpr unsigned SKIP_ROW = 1;
  static constexpr unsigned SKIP_COL = 1;

  kv_CSV() = default;
  explicit kv_CSV(std::string text) { Load(std::move(text)); }
  void dispose() override;

  // Rows end at CR LF only. A quoted stretch keeps its commas; it reaches to the farthest quote that fits, which the
  // tables rely on, and there is no escape for a quote.
  void Load(std::string text);

  unsigned GetRowCount() const { return unsigned(m_rows.size()); }
  bool HasLostRows() const { return m_rows.size() == 1 && m_text.find('\n') != m_text.npos; }  // lines without CR
  std::vector<std::string_view> GetTokens(int row) const;  // at least one cell; none where there is no such row

  unsigned Line() const { return m_line; }
  void setLine(unsigned line) { place(line, 0); }
  unsigned Offset() const { return m_offset; }
  void setOffset(unsigned offset) { place(m_line, offset); }

  // The next cell. After the last cell of a row the cursor stands on the next row: a reader that compares Line() before
  // each cell sees that its row is too short. Past the last row the view's data() is null.
  std::string_view GetToken() {
    if (m_separators == 0 && !lookFurther()) return tokenAtRowEnd();
    const std::size_t begin = m_at, end = m_block + std::size_t(std::countr_zero(m_separators));
    m_separators &= m_separators - 1;
    m_at = end + 1;
    ++m_offset;
    return {m_text.data() + begin, end - begin};
  }

  // Writes a cell at the cursor and moves on by one cell; what is missing before it becomes empty. The next row is
  // begun by setLine(Line() + 1).
  void SetToken(std::string_view token);
  std::string toString() const;  // cells are written as they are: a comma in one makes two

 private:
  struct Row {
    std::size_t begin, end;
    char separator;
  };
  Row unquoted(std::size_t begin, std::size_t end);
  void place(unsigned line, unsigned offset);
  void look(const Row& row, std::size_t block);
  bool lookFurther();
  std::string_view tokenAtRowEnd();

  std::string m_text;
  std::vector<Row> m_rows;

  unsigned m_line = 0;
  unsigned m_offset = 0;
  std::size_t m_at = 0;            // where the next cell begins
  std::size_t m_block = 0;         // the 64 bytes that were looked through,
  std::uint64_t m_separators = 0;  // and in them the ends of cells that are still to come in this row
};
