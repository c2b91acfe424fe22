#include "game/fillers/item_icon.h"

#include <gtest/gtest.h>

#include <pugixml.hpp>

#include "base/bytes.h"
#include "ui/core/control_factory.h"
#include "ui/core/ui_value.h"

namespace {

std::string fieldsOf(kv_ItemIcon& icon) {
  std::string text;
  for (const char* name : {"element", "grade", "stack", "stack_type", "category", "index"})
    text += icon.getProperty(name).text() + ' ';
  return text;
}

std::string readBytes(const std::string& bytes, std::uint32_t version) {
  kv_ByteReader in(bytes);
  const auto icon = kv_ControlFactory::Create<kv_ItemIcon>();
  return icon->DeserializeBinarys(in, version) ? fieldsOf(*icon) : "failed";
}

TEST(ItemIcon, ReadsItsFieldsFromXmlAndFromBothBinaryVersions) {
  pugi::xml_document xml;
  xml.load_string("<Component element='1' grade='2' stack='30' category='FELLOW' index='4'/>");
  const auto icon = kv_ControlFactory::Create<kv_ItemIcon>();
  icon->SetVisibleStackNum(false);
  ASSERT_TRUE(icon->DeserializeXMLs(xml.first_child()));
  kv_ByteWriter out;
  icon->SerializeBinarys(out);
  EXPECT_EQ(readBytes(out.bytes, kv_CoreControl::VER_2_0_1), "1 2 30 2 FELLOW 4 ");

  out.bytes.resize(out.bytes.size() - 7 * 2);  // its six numbers and the count of states
  for (const int number : {5, 6, 70000, 1}) out.i32(number);
  out.text("item_weapon"), out.i32(8), out.text("unused"), out.i16(0);
  EXPECT_EQ(readBytes(out.bytes, kv_CoreControl::VER_1_0_0), "5 6 70000 1 ITEM_WEAPON 8 ");
}

}  // namespace
