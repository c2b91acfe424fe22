/*
 * Checks the lookup between words and numbers in kv_Names, in both directions. Most names come
 * from enumerations declared with their values, the rest from an enumeration made here and from a
 * kv_Names filled by hand. A word that is not found gives -1 or the caller's fallback, and a
 * number without a name gives empty text.
 */
#include "data/enums/enumeration.h"

#include <gtest/gtest.h>

#include "data/enums/character_types.h"
#include "data/enums/item_types.h"
#include "data/enums/screen_ids.h"
#include "data/enums/screen_types.h"
#include "data/enums/world_types.h"
#include "data/records/content_id.h"

namespace {

TEST(Enumeration, WordsAndTheirValues) {
  // Words match by exact case and digits are not converted. MAX can be looked up but is not shown
  // as a name, so 5 in ZoneType gives empty text. In UIFileCID dunTalk is 0 as well, whose name
  // stays None.
  const struct {
    const kv_Names& names;
    const char* word;
    int value;
    const char* shown;
  } cases[] = {
      {ZoneType::names(), "HomeTown", ZoneType::HomeTown, "HomeTown"},
      {ZoneType::names(), "Hometown", -1, ""},
      {ZoneType::names(), "None", 0, "None"},
      {ZoneType::names(), "NIL", -1, ""},
      {ZoneType::names(), "MAX", 5, ""},
      {ZoneType::names(), "", -1, ""},
      {ZoneType::names(), "2", -1, ""},
      {DepthType::names(), "none", 0, "none"},
      {DepthType::names(), "None", -1, ""},
      {StateType::names(), "IDLE", 0, "IDLE"},
      {FellowRarityType::names(), "SS_Rare", 6, "SS_Rare"},
      {ItemStackMaxType::names(), "Stack_25", 25, "Stack_25"},
      {ItemStackMaxType::names(), "MAX", 100, ""},
      {GuildMemberLevelType::names(), "Regular", 9, "Regular"},
      {UIFileCID::names(), "DunTalk", 119, "DunTalk"},
      {UIFileCID::names(), "ExpiredServices", 197, "ExpiredServices"},
      {UIFileCID::names(), "dunTalk", 0, "None"},
      {UIFileCID::names(), "NIL", -1, ""},
      {IconType::names(), "SYNERGY_CONDITION", 36, "SYNERGY_CONDITION"},
      {HUDCID::names(), "Fishing_Simple", 17, "Fishing_Simple"},
  };
  for (const auto& c : cases) {
    EXPECT_EQ(c.names.value(c.word), c.value) << c.word;
    EXPECT_EQ(c.names.name(c.value), c.shown) << c.word;
  }
  EXPECT_EQ(ZoneType::names().value("Hometown", 0), 0);
  EXPECT_EQ(ZoneType::names().name(99), "");
}

// The underscore at the end is there because static is a keyword and cannot be an enumerator.
KV_ENUM(Keywords, None, static_, Other_Word);

TEST(Enumeration, AWordOfTheLanguageLosesItsUnderscore) {
  EXPECT_EQ(Keywords::names().name(Keywords::static_), "static");
  EXPECT_EQ(Keywords::names().value("Other_Word"), Keywords::Other_Word);
}

TEST(Names, ALaterValueReplacesAnEarlierOne) {
  kv_Names names;
  for (int i = 0; i < 1000; ++i) names.add("row" + std::to_string(i), i);
  // Moves row5 from 5 to 2000, which leaves 5 without a name.
  names.add("row5", 2000);
  // A second word for 7 can be looked up, but the earlier row7 remains the name shown.
  names.add("again", 7);
  EXPECT_EQ(names.value("row999"), 999);
  EXPECT_EQ(names.value("row5"), 2000);
  EXPECT_EQ(names.name(2000), "row5");
  EXPECT_EQ(names.name(5), "");
  EXPECT_EQ(names.name(7), "row7");
  // The 1000 rows and "again"; adding row5 twice does not count twice.
  EXPECT_EQ(names.count(), 1001);
}

}  // namespace
