/*
 * Exercises kv_Table with small row types declared here: reading and writing CSV, XML and binary,
 * finding the key of each row, and selecting rows by a field. The members of a row type, in their
 * order, make up its columns. Keys and ids in fields are resolved through the global key tables,
 * which the fixture fills before a test reads any row.
 */
#include "data/records/table.h"

#include <gtest/gtest.h>

#include <cmath>
#include <pugixml.hpp>

#include "data/records/table_reader.h"
#include "data/tables/shared_records.h"
#include "files/csv.h"

namespace {

KV_ENUM(Grade, None, Rank01, Rank02);

struct Material {
  ItemCID m_cidItemCID;
  int m_nItemCount = 1;
};
struct Place {
  double m_fX = 0;
  bool m_Is_Open = false;
};
// Holds one field of nearly every kind a row can have. The column names are the member names
// without prefix: m_nCraft_Brem is Craft_Brem. The values given here are what a row keeps for
// cells its source lacks.
struct Recipe {
  CraftCID m_cidKey;
  Grade m_eGrade = Grade::Rank01;
  int m_nCraft_Brem = 7;
  // XML gives this one as a number, Limit='2', while CSV has the word Rank02.
  kv_NumberInXml<Grade> m_eLimit;
  std::string m_Sound;
  // Keeps its column in the file, but is written as an empty cell.
  kv_SkippedCell m_remark;
  Place m_Place;
  kv_IconInfoType m_Icon_Info;
  kv_List<Material, 3> m_vecCraft_Material;
  std::array<int, 2> m_nExp_Type{};
  // Must hold 4294967295, which does not fit a signed int.
  std::uint32_t m_nColour = 0;
};

struct Level {
  int m_cidKey = 0;
  double m_fRate = 1;
};

// Each row has 500 places of two cells, so a line of three characters asks for a thousand fields.
struct Wide {
  int m_cidKey = 0;
  kv_List<Place, 500> m_vecPlace;
};

class TableTest : public testing::Test {
 protected:
  // Cake is 12 and Bread 9; the tests use these numbers as keys too.
  TableTest() {
    kv_KeyParser items, crafts;
    items.add("None", 0), items.add("Flour", 4), items.add("Egg", 5);
    crafts.add("None", 0), crafts.add("Bread", 9), crafts.add("Cake", 12);
    kv_SetKeyTable(CIDType::ItemCID, items);
    kv_SetKeyTable(CIDType::CraftCID, crafts);
  }
  static const kv_TableForm recipes, numbered;
};
const kv_TableForm TableTest::recipes{.kind = CIDType::CraftCID};
const kv_TableForm TableTest::numbered{.layout = kv_TableLayout::Numbered};

// Reads the text while it is constructed, so a test can have a const table together with the
// result in ok. The kv_CSV is gone afterwards, hence the rows must not refer to it.
template <class Row>
struct Read : kv_Table<Row> {
  Read(kv_TableForm form, std::string csv) : kv_Table<Row>(form) {
    kv_CSV file(std::move(csv));
    ok = this->readCsv(file);
  }
  bool ok;
};

TEST_F(TableTest, ShortLinesCannotAskForRowsWithoutEnd) {
  std::string text;
  for (int i = 0; i < 10'000; ++i) text += std::to_string(i) + ",1\r\n";
  // The same lines are fine for Level, so the refusal comes from the size of the rows and not from
  // their number.
  EXPECT_FALSE(Read<Wide>(numbered, text).ok);
  EXPECT_TRUE(Read<Level>(numbered, text).ok);
}

TEST_F(TableTest, AllThreeFormsGiveEqualRows) {
  pugi::xml_document document;
  // Prefixes of elements and attributes are ignored, a key may be a name or digits, and 1.9
  // becomes 1 in an int.
  document.load_string(
      "<a:All xmlns:a='a'><!-- x --><a:Recipe a:Key='Bread' Grade='Rank02' Limit='2' Sound='cling, clang'>"
      "  <a:Craft_Material ItemCID='Flour'/><a:Craft_Material ItemCID='Egg' ItemCount='3'/><Place X='0.1' "
      "Is_Open='true'/><Icon_Info Type='FISH' Index='3'/>"
      "</a:Recipe><Recipe Key='12' Exp_Type1='5' Exp_Type2='1.9' Colour='4294967295'/></a:All>");
  kv_Table<Recipe> fromXml(recipes), fromBinary(recipes);
  ASSERT_TRUE(fromXml.readXml(document.first_child().internal_object()));
  const std::string csv = fromXml.writeCsv();
  // Lists are written at full length, the missing third material as None,1. A comma inside text
  // would split the cell, so it is written as ※ with a quotation mark at the end, and reading
  // turns it back.
  EXPECT_EQ(
      csv,
      "Index,Key,Grade,Craft_Brem,Limit,Sound,remark,Place.X,Place.Is_Open,Icon_Info.Type,Icon_Info.Index,"
      "Craft_Material[1].ItemCID,Craft_Material[1].ItemCount,Craft_Material[2].ItemCID,Craft_Material[2].ItemCount,"
      "Craft_Material[3].ItemCID,Craft_Material[3].ItemCount,Exp_Type1,Exp_Type2,Colour\r\n"
      "9,Bread,Rank02,7,Rank02,cling※ clang\",,0.1,true,FISH,3,Flour,1,Egg,3,None,1,0,0,0\r\n"
      "12,Cake,Rank01,7,None,,,0,false,None,0,None,1,None,1,None,1,5,1,4294967295\r\n");
  const Read<Recipe> fromCsv(recipes, csv);
  EXPECT_TRUE(fromCsv.ok);
  EXPECT_EQ(fromCsv.writeCsv(), csv);
  EXPECT_EQ(fromCsv.Get(9)->m_Sound, "cling, clang");
  EXPECT_EQ(fromCsv.Get(9)->m_vecCraft_Material[99].m_nItemCount, 1);  // safe to ask, though there are only 3

  const std::string binary = fromCsv.writeBinary();
  EXPECT_TRUE(fromBinary.readBinary(binary));
  EXPECT_EQ(fromBinary.writeCsv(), csv);
  // Every shorter piece must be refused, wherever the cut falls.
  for (std::size_t size = 0; size < binary.size(); ++size)
    EXPECT_FALSE(kv_Table<Recipe>(recipes).readBinary(binary.substr(0, size))) << size;
}

TEST_F(TableTest, WordsThatNobodyKnows) {
  // This row has 14 of 20 cells. That is reported, but the row stays.
  const Read<Recipe> table(recipes, "Index,Key\r\n1,Bread,rank01,x,,,,,TRUE,,,Salt,,12\r\n");
  const Recipe& bread = *table.Get(9);
  EXPECT_TRUE(table.ok);
  EXPECT_EQ(bread.m_eGrade, Grade::NIL);
  // The cell is there, so it gives 0 and not the 7 a missing cell would leave.
  EXPECT_EQ(bread.m_nCraft_Brem, 0);
  EXPECT_EQ(bread.m_Place.m_fX, 0);
  EXPECT_TRUE(bread.m_Place.m_Is_Open);
  EXPECT_EQ(bread.m_vecCraft_Material[0].m_cidItemCID, -1);
  EXPECT_EQ(bread.m_vecCraft_Material[1].m_cidItemCID, -1);  // ids in fields are names, never digits
  EXPECT_EQ(table.problems, std::vector<std::string>{"row Bread has too few cells"});
}

TEST_F(TableTest, Keys) {
  // Rows without a key vanish silently, so Pie is the first problem. The last row names Bread by
  // its id 9 and replaces the row before it.
  const Read<Recipe> keyed(recipes, "Index,Key\r\n1\r\n2,\r\n,,,\r\n3,Pie,Rank01\r\n4,Bread,Rank01\r\n5,9,Rank02\r\n");
  EXPECT_TRUE(keyed.ok);
  EXPECT_EQ(keyed.Count(), 1);
  EXPECT_EQ(keyed.Get(9)->m_eGrade, Grade::Rank02);
  EXPECT_EQ(keyed.Get(-1), nullptr);
  EXPECT_EQ(keyed.problems[0], "no id for the row \"Pie\"");

  std::string binary = keyed.writeBinary(), rows = binary.substr(4);
  kv_Table<Recipe> fromBinary(recipes);
  // The first four bytes count the rows and each row begins with its id. The count becomes 2 and a
  // copy of the row with the id -1 goes in front, which must be skipped.
  EXPECT_TRUE(fromBinary.readBinary("\2" + binary.substr(1, 3) + rows.replace(0, 4, 4, '\xff') + binary.substr(4)));
  EXPECT_EQ(fromBinary.writeCsv(), keyed.writeCsv());

  // 007 is 7, 1-2 is no number and gives 0, and the second 7 replaces the first row but keeps its
  // place at the front.
  const Read<Level> numbers(numbered, "Index\r\n007,1\r\n-5,2\r\n1-2,3\r\n7,4x\r\n");
  EXPECT_EQ(numbers.Get(7)->m_fRate, 4);
  EXPECT_EQ(numbers.Get(-5)->m_fRate, 2);
  EXPECT_EQ(numbers.Get(0)->m_fRate, 3);
  EXPECT_EQ(numbers.begin()->m_cidKey, 7);
  EXPECT_FALSE(Read<Level>(numbered, "Index\r\nBread,1\r\n").ok);
}

TEST_F(TableTest, RowsByAFieldInTheOrderOfTheFile) {
  // The last line replaces row 4, which keeps its second place. No row has Rank01 any more, since
  // only the replaced one had it.
  const Read<Recipe> table(recipes,
                           "Index,Key\r\n1,9,Rank02,3\r\n2,4,Rank01,3\r\n3,7,Rank02,3\r\n4,12,Rank02,1\r\n"
                           "5,1,Rank02,3\r\n5,4,Rank02,3\r\n");
  const auto keys = [](const auto& rows) {
    std::vector<int> keys;
    for (const Recipe* row : rows) keys.push_back(row->m_cidKey);
    return keys;
  };
  EXPECT_EQ(keys(table.With<&Recipe::m_nCraft_Brem>(3)), (std::vector{9, 4, 7, 1}));
  EXPECT_EQ(keys(table.With<&Recipe::m_eGrade>(Grade::Rank01)), std::vector<int>());
  EXPECT_EQ(keys(table.With<[](const Recipe& recipe) { return recipe.m_cidKey % 2; }>(0)), (std::vector{4, 12}));
}

TEST_F(TableTest, AFileWithOtherLineEndsIsNoticed) {
  // Lines end with \r\n, so this whole text is one header line without rows. The bare header below
  // has nothing to report.
  const Read<Level> table(numbered, "Index\n1,1\n2,2\n");
  EXPECT_EQ(table.Count(), 0);
  EXPECT_EQ(table.problems.size(), 1U);
  EXPECT_TRUE(Read<Level>(numbered, "Index").problems.empty());
}

}  // namespace
