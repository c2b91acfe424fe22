/*
 * Reads and writes tables of comma-separated text and checks the two ways to their cells:
 * GetTokens() for a whole row, and a cursor of line and offset that GetToken() and SetToken()
 * share and move on. Rows end at CR LF only. The end of the table is told by a null data(),
 * because an empty cell is a valid result.
 */
#include "files/csv.h"

#include <gtest/gtest.h>

#include "objects/ref.h"

namespace {

std::string joined(const std::vector<std::string_view>& cells) {
  std::string text;
  // The first cell is known by its address, so a row that starts with an empty cell still gets its
  // separator.
  for (const auto& cell : cells) text.append(&cell == &cells.front() ? "" : " | ").append(cell);
  return text;
}

TEST(Csv, CutsRowsIntoCells) {
  // Commas between the first and the last quote of a row stay in the cell, except where quotes
  // touch the comma on both sides, as in "a","b". The quotes themselves go. A ※ is kept in a row
  // without quotes and becomes a comma in a row with them.
  struct {
    const char *row, *cells;
  } const cases[] = {
      {"", ""},
      {",,", " |  | "},
      {"a,※,b", "a | ※ | b"},
      {"1,2\n3,4\r5", "1 | 2\n3 | 4\r5"},
      {R"(1,"a,b",2)", "1 | a,b | 2"},
      {R"(1,"a","b",2)", "1 | a,b | 2"},
      {R"(1,"a,b",2,"c,d")", "1 | a,b,2,c,d"},
      {R"("x,y>","p,q")", "x,y> | p,q"},
      {R"(x,"a>b",y)", "x | a>b | y"},
      {R"("a,<",b",c)", R"(a,<,b | c)"},
      {R"(say "hi",x)", "say hi | x"},
      {R"(5" tall,x)", "5 tall | x"},
      {R"("say ""hi""")", "say hi"},
      {R"("",a,"b,c")", ",a,b,c"},
      {R"("<",a,"b>c")", "<,a,b>c"},
      {R"("a",※)", "a | ,"},
  };
  for (const auto& [row, cells] : cases) {
    // Beside it a row without and one with quotes: what holds for one must not reach the next.
    const auto table = kv_Make<kv_CSV>("h,i\r\n" + std::string(row) + "\r\n\"j,k\",l");
    ASSERT_EQ(table->GetRowCount(), 3u);
    EXPECT_EQ(joined(table->GetTokens(1)), cells);
    EXPECT_EQ(joined(table->GetTokens(2)), "j,k | l");
    table->setLine(1);
    std::vector<std::string_view> read;
    while (table->Line() == 1) read.push_back(table->GetToken());
    EXPECT_EQ(joined(read), cells);
  }
}

TEST(Csv, EveryCellOfLongRowsComesThroughTheCursor) {
  std::string text;
  for (int row = 0; row < 200; ++row) {
    for (int cell = 0; cell < row; ++cell)
      text.append(std::size_t(row * 7 + cell * 13) % 90, char('a' + cell % 26)) += ',';
    // Each third row ends in a quoted cell, so both ways of cutting alternate.
    text += row % 3 ? "end\r\n" : "\"e,d\"\r\n";
  }
  const auto table = kv_Make<kv_CSV>(text);
  // Goes up to 200 because the last CR LF opens one more row, with a single empty cell.
  for (int row = 0; row <= 200; ++row)
    for (auto cell : table->GetTokens(row)) {
      EXPECT_EQ(int(table->Line()), row);
      EXPECT_EQ(table->GetToken(), cell);
    }
  EXPECT_EQ(table->GetToken().data(), nullptr);
}

TEST(Csv, CursorGoesOnInTheNextRow) {
  const auto table = kv_Make<kv_CSV>("h1,h2\r\n1,2\r\n");
  EXPECT_EQ(table->GetRowCount(), 3u);
  EXPECT_TRUE(table->GetTokens(3).empty());
  EXPECT_TRUE(table->GetTokens(-1).empty());
  table->setLine(1);
  table->setOffset(1);
  EXPECT_EQ(table->GetToken(), "2");
  EXPECT_EQ(table->Line(), 2u);
  EXPECT_EQ(table->Offset(), 0u);
  EXPECT_NE(table->GetToken().data(), nullptr);  // the empty cell of the row behind the last CR LF
  EXPECT_EQ(table->GetToken().data(), nullptr);
  EXPECT_EQ(table->Line(), 3u);

  table->setLine(0);
  // The read skips to the start of row 1.
  table->setOffset(2);  // past the end of its row
  EXPECT_EQ(table->GetToken(), "1");
  table->setLine(7);
  EXPECT_EQ(table->GetToken().data(), nullptr);
}

TEST(Csv, IsBuiltCellByCell) {
  const auto table = kv_Make<kv_CSV>();
  EXPECT_EQ(table->GetRowCount(), 0u);
  table->setLine(2);
  table->setOffset(1);
  table->SetToken("a,b");
  table->SetToken("c");
  // setLine() also puts the offset back to 0, so "d" becomes the first cell of its row.
  table->setLine(table->Line() + 1);
  table->SetToken("d");
  table->setLine(2);
  table->SetToken("first");
  // The cell skipped at offset 0 is filled in later without moving its neighbours.
  EXPECT_EQ(joined(table->GetTokens(2)), "first | a,b | c");
  EXPECT_EQ(table->GetToken(), "a,b");
  // Rows never written come out empty, and cells are joined without quotes, so "a,b" no longer
  // shows as one cell.
  EXPECT_EQ(table->toString(), "\r\n\r\nfirst,a,b,c\r\nd");

  // Load() replaces all earlier rows.
  table->Load("x,\"y,z\"\r\n1,2");
  table->setLine(1);
  table->SetToken("3");
  EXPECT_EQ(table->toString(), "x,y,z\r\n3,2");
}

TEST(Csv, RowsCanBeWrittenAgainInAnyOrder) {
  const auto table = kv_Make<kv_CSV>();
  // Row 0 gets a shorter text, row 2 an empty one and then a new one; the last text of each row
  // counts.
  for (const auto& [line, text] : {std::pair(0, "a long text"), {2, "b"}, {1, ""}, {2, ""}, {0, "c"}, {2, "d"}}) {
    table->setLine(unsigned(line));
    table->SetToken(text);
  }
  EXPECT_EQ(table->toString(), "c\r\n\r\nd");
}

}  // namespace
