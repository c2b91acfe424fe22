/*
 * Forges small effect sources in a fresh folder and checks what comes out: the binary file read
 * back through kv_SeqEffFile, or the text of the error. The last test instead walks the sample's
 * effect table and looks at pixels of the drawn sheets. The forging tests share a fixed second
 * source, so that the source under test can refer to its effect and pictures.
 */
#include <gtest/gtest.h>

#include <set>

#include "data/tables/combat/hit_tables.h"
#include "effect/seq_file.h"
#include "files/content.h"
#include "forge/format.h"
#include "fresh_folder.h"
#include "gallery/effect_sheet.h"
#include "gallery/small_game.h"
#include "platform/files.h"

namespace {

struct ForgedEffects : testing::Test {
  // What forge says of these effects: nothing if they are sound.
  std::string forge(const std::string& effects) const {
    platform::writeFile(folder.path() + "/in/a.effects.xml", "<effects>\n" + effects + "</effects>");
    platform::writeFile(folder.path() + "/in/b.effects.xml", R"(<effects><palette red="#FF0000" blue="#0000FF"/>
      <picture name="dot" soft="4"/><picture name="star" glyph="⭐"/>
      <effect name="pop" key="1" ms="400">
        <owner alpha="1 0"/><layer show="dot" tint="red" x="0 10"/><burst show="star" count="3" reach="20"/>
      </effect></effects>)");
    try {
      forgeEffects(folder.path() + "/in", folder.path());
      return "";
    } catch (const std::runtime_error& error) {
      // Cuts off the folder and "/in/", 4 characters, so that the text begins with the file's name
      // wherever the folder lies.
      return std::string(error.what()).substr(folder.path().size() + 4);
    }
  }
  FreshFolder folder;
};

TEST_F(ForgedEffects, OneThatIsLikeAnotherChangesTintSizeAndSpeed) {
  ASSERT_EQ(forge(R"(<effect key="2" like="pop" tint="blue" size="3" speed="2" file="media/x/Big.eff.xml"/>)"), "");
  kv_Content content;
  // The output keeps the path of the file attribute, but in small letters and without ".xml".
  content.bytes = std::make_shared<std::string>(platform::readFile(folder.path() + "/media/x/big.eff").value());
  kv_SeqEffFile file;
  ASSERT_EQ(file.read(content), 0);
  // One dot, 3 stars in 5 variants and the owner make 17, in this order.
  ASSERT_EQ(file.layers.size(), 2u + 3 * 5);
  const kv_SeqEffKey& last = file.layers[0].keys.back();
  // Speed 2 halves 400 ms to 200, size 3 takes x from 10 to 30, and the red tint of pop has become
  // blue.
  EXPECT_EQ(std::tuple(last.ms, last.pose.x, last.pose.red, last.pose.blue), std::tuple(200, 30, 0, 1));
  EXPECT_EQ(file.layers[1].keys[0].pose.red, 1);                                    // had no tint
  EXPECT_NE(file.layers[1].keys.back().pose.x, file.layers[4].keys.back().pose.x);  // in another variant
  EXPECT_EQ(file.layers.back().type, kv_SeqEff_Layer::OWNER);
  // The owner keeps its scale in spite of size="3".
  EXPECT_EQ(file.layers.back().keys[0].pose.scaleX, 1);
}

TEST_F(ForgedEffects, MistakesAreToldWithPlaceAndName) {
  const std::pair<const char*, const char*> cases[] = {
      {R"(<effect name="e" ms="9"><layer show="moon"/></effect>)", "effect e: no such picture: moon"},
      {R"(<effect name="e" ms="9"><layer show="dot" alpha="1 x"/></effect>)", "effect e: alpha: x is no number"},
      {R"(<effect name="e" ms="9"><owner aplha="1"/></effect>)", "effect e: <owner> has no attribute aplha"},
      {R"(<effect name="e"><owner/></effect>)", "effect e: 0 to 0 is no time within its 0 ms"},
      {R"(<effect key="7" like="plop"/>)", "effect 7: no such effect: plop"},
      {R"(<effect name="e" like="e"/>)", "effect e: it is like itself"},
      {R"(<effect key="2" like="pop"/><effect name="e" key="2" like="pop"/>)", "effect e: the key 2 is not free"},
      {R"(<hits element="Fire" normal="1" critical="5"/>)", "no effect has the key 5"}};
  for (const auto& [source, message] : cases) EXPECT_EQ(forge(source), std::string("a.effects.xml:2: ") + message);
}

TEST(SampleEffects, AllLoadAndShow) {
  SmallGame game;
  auto sheet = effectSheet(game, 0);
  const int cell = sheet->width() / 12;
  int page = 0, top = 0;
  kv_VcommonEffectTable::INST().ForEach([&](const kv_EffectMetaType& row) {
    // The rows must come in the order in which the sheet shows them from the top down; once top
    // has reached the height, the page is full and the next row is looked for on a new one.
    if (top == sheet->height()) sheet = effectSheet(game, ++page), top = 0;
    std::set<std::uint32_t> colours;  // at any time, on grass: a large one may come from outside its cell
    for (int y = 24; y < cell; y += 3)
      for (int x = 0; x < sheet->width() / 2; x += 3) colours.insert(sheet->pixel(x, top + y));
    EXPECT_GT(colours.size(), 1u) << row.m_Resource;
    return top += cell, true;
  });
  // Fails if the table was empty, since the loop would then have checked nothing.
  EXPECT_GT(top, 0);
  for (int element = ElementalType::Fire; element <= ElementalType::All; ++element) {
    const auto* row = kv_VelementalHitTable::INST().Get(element);
    ASSERT_TRUE(row);
    EXPECT_TRUE(
        kv_VcommonEffectTable::INST().Find(row->m_vecElementalHitData[2].m_vecElementalHitRes[1].m_nResourceKey));
  }
}

}  // namespace
