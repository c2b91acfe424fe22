/*
 * Writes a record with a point and a list of ids to raw XML and reads it back, to pin down how
 * they turn into attributes. The key table behind ItemCID is shared state, set before writing and
 * again before reading.
 */
#include "data/records/xml_record.h"

#include <gtest/gtest.h>

#include <pugixml.hpp>
#include <sstream>

#include "base/maths/geometry.h"

namespace {

struct Stack {
  ItemCID m_ItemCID;
};
struct Chest {
  std::uint32_t m_ChestUID = 0;
  kv_Point m_vPos;
  kv_List<Stack> m_StackVec;
};

void nameThePotion(int id) {
  kv_KeyParser names;
  names.add("Potion", id);
  kv_SetKeyTable(CIDType::ItemCID, std::move(names));
}

TEST(XmlRecord, SavedIdsFollowTheirKeysAndKeepANumberThatHasNone) {
  nameThePotion(1);
  pugi::xml_document xml;
  kv_XmlOut(xml.append_child("Chest").internal_object()).write(Chest{4000000000, {1, -2}, {{1}, {77}}});
  std::ostringstream text;
  xml.document_element().print(text, "", pugi::format_raw);
  EXPECT_EQ(text.str(), R"(<Chest ChestUID="4000000000"><Pos X="1" Y="-2"/>)"
                        R"(<StackVec ItemCID="Potion"/><StackVec ItemCID="77"/></Chest>)");

  // The text holds the key, not the id: Potion was written for 1 and now reads as 5. 77 has no
  // key, so Saved keeps the number and Table gives -1.
  nameThePotion(5);
  for (const kv_XmlForm form : {kv_XmlForm::Saved, kv_XmlForm::Table}) {
    Chest chest;
    kv_Words words;
    kv_XmlIn(xml.document_element().internal_object(), words, form).read(chest);
    EXPECT_EQ(chest.m_StackVec[0].m_ItemCID, 5);
    EXPECT_EQ(chest.m_StackVec[1].m_ItemCID, form == kv_XmlForm::Saved ? 77 : -1);
  }
}

TEST(XmlRecord, APointThatIsNoneLiesAtTheOrigin) {
  pugi::xml_document xml;
  // 1e999 is beyond a double, so neither value is a finite number. Starting at (3, 4) shows that
  // the point is overwritten, not skipped.
  xml.load_string(R"(<Chest><Pos X="left" Y="1e999"/></Chest>)");
  Chest chest{.m_vPos = {3, 4}};
  kv_Words words;
  kv_XmlIn(xml.document_element().internal_object(), words).read(chest);
  EXPECT_EQ(chest.m_vPos, kv_Point());
}

}  // namespace
