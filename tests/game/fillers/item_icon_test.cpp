/*
 * Checks the item icon from its stored form to its pixels: reading it from XML and from both
 * binary versions, taking its marks from rows, owned items and fellows, and drawing them. The
 * cases look at it in three ways, by its properties, by a dump of its marks and by cutting it out
 * of a picture. Its helpers are checked as well, namely those that colour worn items, choose the
 * icon of a present, and work out the numbers of element and restriction icons.
 */
#include "game/fillers/items/item_icon.h"

#include <gtest/gtest.h>

#include <pugixml.hpp>

#include "base/bytes.h"
#include "data/actor_records.h"
#include "data/tables/characters/fellow_tables.h"
#include "game/fillers/items/item_ui_helper.h"
#include "game/scenes/icon_defs.h"
#include "resource/icon_factory.h"
#include "support/stages/item_stage.h"
#include "ui/core/control_factory.h"
#include "ui/core/ui_value.h"

namespace {

// Reads the fields by their property names, so it covers both what was stored and what getProperty
// gives for it.
std::string fieldsOf(kv_ItemIcon& icon) {
  std::string text;
  for (const char* name : {"element", "grade", "stack", "stack_type", "category", "index"})
    text += icon.getProperty(name).text() + ' ';
  return text;
}

std::string readBytes(const std::string& bytes, std::uint32_t version) {
  kv_ByteReader in(bytes);
  const auto icon = kv_ControlFactory::Create<kv_ItemIcon>();
  // A failed read gives a word that cannot be mistaken for fields.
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

  // Keeps the common part that the writer made and cuts off the last seven numbers of two bytes
  // each. The older layout is then written by hand in their place, with wider numbers and the
  // category as a text.
  out.bytes.resize(out.bytes.size() - 7 * 2);  // its six numbers and the count of states
  // 70000 does not fit into two bytes, so it comes back whole only if the older version reads
  // four. The category is written in small letters below and has to be found all the same.
  for (const int number : {5, 6, 70000, 1}) out.i32(number);
  out.text("item_weapon"), out.i32(8), out.text("unused"), out.i16(0);
  EXPECT_EQ(readBytes(out.bytes, kv_CoreControl::VER_1_0_0), "5 6 70000 1 ITEM_WEAPON 8 ");
}

TEST(ItemIcon, TakesItsMarksFromRowsAndRecords) {
  ItemStage stage;
  const auto icon = kv_ControlFactory::Create<kv_ItemIcon>();
  icon->Set_ItemBase(ownedItem(NOTCHED_SWORD));
  EXPECT_EQ(dumpOf(*icon), "ITEM_WEAPON 1 grade1 x1 element7 upgradable");
  icon->Set_ItemType(itemRow("festival_dress"), 0);
  EXPECT_EQ(dumpOf(*icon), "ITEM_COS_TOP 10 grade5 set");
  {
    ChangedRow material(itemRow("wolf_fang"));
    // The row now has a recipe and the slot of a set, yet the dump shows neither mark, because a
    // material does not get them.
    material->m_cidItem_UpgradeRecipe = 1, material->m_eLink_EquipSlot = ItemEquipSlotType::SetCostume;
    icon->Set_ItemBase(ownedItem(1));
    EXPECT_EQ(dumpOf(*icon), "ITEM_MATERIAL 1 grade1 x12");
  }

  CFellowData fellow{
      .m_FellowCID = FellowCID::names().value("bram"), .m_ClassCID = 9999, .m_sLevel = 7, .m_sClassLevel = 3};
  // Takes the item off first, so that nothing of it is left when the fellow is shown.
  icon->Set_ItemType(nullptr, 0);
  icon->Set_FellowData(&fellow);
  // The class 9999 is not in the tables, so there is no element to show and 0 is used. The class
  // level on the icon is one less than that in the record, 2 for 3.
  EXPECT_EQ(std::tuple(icon->category(), icon->level, icon->class_level, icon->element), std::tuple("FELLOW", 7, 2, 0));
  fellow.m_FellowCID = 9999;
  icon->Set_FellowData(&fellow);
  EXPECT_EQ(dumpOf(*icon), "None 0");

  const auto name = kv_ControlFactory::Create<kv_TextLabel>();
  // From 0 to 10 the name runs from red to amber, and the icon is tinted alike: the green of
  // 0xFFC000 is 0xC0, which is 192 of 255. From 11 to 100 the colour passed in, here 1, comes back
  // and the icon is left alone. Above 100 only the name changes.
  const struct {
    int sharpness;
    std::uint32_t name;
    double green;
  } wear[] = {{0, 0xFF0000, 0}, {10, 0xFFC000, 192 / 255.0}, {11, 1, 1}, {100, 1, 1}, {101, 0x0080D1, 1}};
  for (const auto& c : wear) {
    setSharpness(NOTCHED_SWORD, c.sharpness);
    qd_UIHelper::SetItemStateColor(icon.get(), name.get(), &kv_ColorMatrix::IDENTITY, 1, itemNamed("notched_sword"),
                                   NOTCHED_SWORD);
    EXPECT_EQ(name->DefaultFormat().color, c.name) << c.sharpness;
    EXPECT_DOUBLE_EQ(icon->LocalColor().MG(), c.green) << c.sharpness;
  }

  const auto present = kv_ControlFactory::Create<kv_Icon>();
  // The same control is used for each present. An unknown type or number therefore has to clear
  // the picture of the one before, or the empty result below would not come out.
  const auto shown = [&](int type, int cid) {
    return qd_UIHelper::SetUpIconByPresentType(type, cid, present.get()), dump(*present);
  };
  EXPECT_EQ(shown(PresentType::VudezeDurozud, 0), "ETC_64 57|");
  EXPECT_EQ(shown(7, 0) + shown(PresentType::Item, 9999) + shown(PresentType::Fellow, 9999), "");
  EXPECT_EQ(shown(PresentType::Coupon, CouponCID::names().value("rich_day")), "ITEM_BOOSTER 1|");
}

// Rows of the picture: grades; stacks and elements; marks and wear; fellows.
TEST(ItemIcon, DrawsEachMarkAndNothingForAGradeOutOfRange) {
  ItemStage stage{{.isSeen = true}};
  kv_CoreLayerUI& screen = stage.open("item_icons");
  const auto icon = [&](int n) -> kv_ItemIcon& {
    return *screen.FindCustomId<kv_ItemIcon>("item_" + std::to_string(n));
  };
  // The first 33 icons start out alike, so any difference between two of them comes from the marks
  // set below.
  for (int n = 0; n < 33; ++n) icon(n).Set_ItemType(itemRow("honey_jar"), 0);
  for (int n = 0; n <= 10; ++n) icon(n).grade = n;
  icon(11).stack = 1, icon(12).stack = 1, icon(12).SetVisibleStackNum(false), icon(13).stack = 99;
  // The elements run from 1 for icon 14 to 8 for icon 21.
  for (int n = 14; n < 22; ++n) icon(n).element = n - 13, icon(n).stack = 5;
  icon(22).upgradeString = true, icon(23).setcostumeString = true, icon(24).setIndex(0);
  setSharpness(NOTCHED_SWORD, 0), setSharpness(BROOK_SWORD, 5);
  icon(25).Set_ItemBase(ownedItem(NOTCHED_SWORD)), icon(26).Set_ItemBase(ownedItem(BROOK_SWORD));
  // These three have grades just outside the range. The last also has an element, which must not
  // be drawn either, so all three have to look the same.
  icon(27).grade = 11, icon(28).grade = -1, icon(29).element = 1, icon(29).grade = 11;
  for (int n = 33; n < 44; ++n)
    icon(n).Set_FellowInfo(kv_DataFactory::Fellow().Get(FellowCID::names().value("odile")), n < 35 ? 0 : 12);
  // The grade given to icon 34 must not show, since a fellow's icon looks the same without it. The
  // other changes here must be seen.
  icon(34).grade = 5, icon(36).class_level = 2, icon(37).fellowSpecificType = 1, icon(38).fellowSpecificType = 2;
  stage.wait(500);

  const auto picture = stage.picture("item_icons");
  // Cuts 86 by 86 pixels out of the picture, starting at the icon's corner, so that icons in
  // different places can be compared.
  const auto looks = [&](int n) {
    const kv_Rectangle box = stage.box(icon(n));
    std::vector<std::uint32_t> pixels;
    for (int y = 0; y < 86; ++y)
      for (int x = 0; x < 86; ++x) pixels.push_back(picture->pixel(int(box.x) + x, int(box.y) + y));
    return pixels;
  };
  // Icon 12 has a stack whose number is hidden, so it has to look like icon 1, which has none.
  // Icon 11 below has the same stack with the number shown and has to look different.
  for (const auto& [a, b] : {std::pair{1, 12}, {27, 28}, {27, 29}, {33, 34}})
    EXPECT_TRUE(looks(a) == looks(b)) << a << ' ' << b;
  for (const auto& [a, b] : {std::pair{0, 1},
                             {1, 2},
                             {9, 10},
                             {1, 11},
                             {11, 13},
                             {14, 15},
                             {1, 22},
                             {22, 23},
                             {24, 27},
                             {33, 35},
                             {35, 36},
                             {35, 37},
                             {37, 38}})
    EXPECT_FALSE(looks(a) == looks(b)) << a << ' ' << b;
}

TEST(IconDefs, StepByTierAndKnowWhatARestrictionCovers) {
  using namespace kv_ElementalIconDef;
  EXPECT_EQ(std::tuple(ConvToTierIcon(2, 3), ConvToTierIcon(2, 0), ConvToIcon(7)), std::tuple(18, 2, 7));
  EXPECT_EQ(std::tuple(ConvToDragonPortraitIcon(7, 2), ConvToDragonPortraitSilhouetteIcon(1, 1)), std::tuple(30, 31));
  EXPECT_EQ(kv_IconFactory::GetIconPath(IconType::ELEMENTAL_DRAGON, dragonIcon(2, 2)),
            kv_IconFactory::GetIconPath(IconType::ELEMENTAL, ConvToDragonPortraitIcon(2, 2)));
  // Elements outside the range give 0, which here is 8 for the tiers, 0 for the portraits and -1
  // for the plain icon.
  EXPECT_EQ(ConvToTierIcon(8, 3) + ConvToDragonPortraitIcon(0, 2) + ConvToIcon(-1), 0);
  std::string marks;
  for (int restriction = 0; restriction <= 6; ++restriction, marks += ' ')
    for (int kind = 0; kind <= 4; ++kind)
      marks += std::to_string(kv_RestrictionIconDef::ConvToIconCompare(restriction, kind));
  // Each group is a restriction from 0 to 6, and each digit in it a kind from 0 to 4. Restrictions
  // 1 to 3 cover the kind of the same number, 4 covers the kinds 2 and 3, and 5 covers 1 to 3. A
  // covered kind gives its number plus 5, and all else gives 0.
  EXPECT_EQ(marks, "00000 06000 00700 00080 00780 06780 00000 ");
}

}  // namespace
