/*
 * Loads the client's tables from small CSV, XML and binary inputs and checks what their lookups
 * answer, above all for missing cells, unknown names, duplicates and keys out of range. Most tests
 * write a file into a fresh folder through the fixture's file(), pass the returned name to Load
 * and then ask the table. What the code reports on the way is collected by the fixture and
 * compared as text. Several tests also send a table through its binary form and back. The tests of
 * derived tables and of the fellows' order need no files and build their rows in place.
 */
#include "data/tables/client/client_tables.h"

#include <fmt/format.h>
#include <gtest/gtest.h>

#include <map>
#include <pugixml.hpp>

#include "base/bytes.h"
#include "base/debugger.h"
#include "data/constants/constant_table.h"
#include "data/tables/characters/act_tables.h"
#include "data/tables/characters/fellow_formation.h"
#include "data/tables/characters/player_tables.h"
#include "data/tables/client/sound_list.h"
#include "data/tables/combat/hit_tables.h"
#include "data/tables/combat/relation_tables.h"
#include "data/tables/combat/state_effect_tables.h"
#include "data/tables/derived_tables.h"
#include "data/tables/items/instance_item_tables.h"
#include "data/tables/world/fishing_factors.h"
#include "data/tables/world/foreground_table.h"
#include "data/text_l10n.h"
#include "files/csv.h"
#include "files/domain.h"
#include "fresh_folder.h"
#include "platform/files.h"
#include "support/reports.h"

namespace {

// Each test gets its own empty folder and its own collected reports, so files and messages of one
// test cannot reach another.
class ClientTablesTest : public testing::Test {
 protected:
  // The path of a new file with that text; each line end becomes CR LF.
  std::string file(const std::string& name, std::string_view text) {
    std::string content;
    // The text must come with bare line feeds: a CR LF in it would turn into CR CR LF. Binary data
    // must not go this way either, since each byte 0x0A in it would grow to two.
    for (const char c : text) content += c == '\n' ? "\r\n" : std::string(1, c);
    platform::writeFile(temp.path() + "/" + name, content);
    // The file is written before Refresh, so that kv_DOMAIN looks at the folder with the new file
    // already in it. The name returned is relative to that folder, as Load expects it.
    kv_DOMAIN::SetFolders(temp.path(), "");
    kv_DOMAIN::Refresh();
    return name;
  }

  FreshFolder temp;
  Reports reports;
};

TEST_F(ClientTablesTest, ElementsAreNeutralUntilTheirTableIsThere) {
  kv_ElementalTable table;
  EXPECT_FALSE(table.Load("data_csv/missing.csv"));
  EXPECT_EQ(table.Find(ElementalType::Fire, ElementalType::Water), 100);
  EXPECT_EQ(reports.take(), "Failed to load data_csv/missing.csv\n");

  // A file with nothing but its header loads well, yet the table has no rows and still answers
  // 100.
  EXPECT_TRUE(table.Load(file("e.csv", "Index,Atk_Type\n")));
  EXPECT_EQ(table.Find(ElementalType::Fire, ElementalType::Water), 100);

  // With rows present, a pair inside the table that no cell fills gives 0 and no longer 100. The
  // blank line does not end the reading, as the row of All behind it is found. Indexes outside the
  // table, -1 and 9 here, keep the neutral 100 in spite of the rows named MAX and NIL.
  EXPECT_TRUE(table.Load(file("e.csv",
                              "Index,Atk_Type\n1,Fire,1,2,3,4,5,6,7\n\n2,All,9,9,9,9,9,9,9\n3,MAX,5,5,5,5,5,5,5\n"
                              "4,NIL,5,5,5,5,5,5,5")));
  EXPECT_EQ(table.Find(ElementalType::Fire, ElementalType::Water), 2);
  EXPECT_EQ(table.Find(ElementalType::Fire, ElementalType::All), 0);
  EXPECT_EQ(table.Find(ElementalType::All, ElementalType::Fire), 9);
  EXPECT_EQ(table.Find(ElementalType::Wind, ElementalType::Fire), 0);
  EXPECT_EQ(table.Find(-1, 3), 100);
  EXPECT_EQ(table.Find(9, 3), 100);
}

TEST_F(ClientTablesTest, SynastryKeepsEachPairAndTheLastDescription) {
  const std::string csv = "h,h\n0,Bite,Human,50,700\n1,Bite,Beast,0,701\n2,None,Human,5,1\n";
  const std::string xml =
      "<All><Rows><r Attack_Type='Bite' Race_Type='Human' Param_Value='50' DescriptionTID='700'/>"
      "<r Attack_Type='Bite' Race_Type='Beast' Param_Value='0' DescriptionTID='701'/></Rows></All>";
  // Both files hold the same Bite rows, so one set of checks serves both forms; SCOPED_TRACE names
  // the file when one fails.
  for (const std::string& path : {file("s.csv", csv), file("s.xml", xml)}) {
    SCOPED_TRACE(path);
    kv_SynastryTable table;
    EXPECT_TRUE(table.Load(path));
    EXPECT_EQ(table.Find(AttackType::Bite, RaceType::Human), 50);
    // A written 0 is a real value and differs from a pair without a row, which gives 100. The
    // CSV's row for None and Human has a 5, but that pair must answer 100 as well.
    EXPECT_EQ(table.Find(AttackType::Bite, RaceType::Beast), 0);
    EXPECT_EQ(table.Find(AttackType::Bite, RaceType::Dragon), 100);
    EXPECT_EQ(table.Find(AttackType::None, RaceType::Human), 100);
    EXPECT_EQ(table.Find(46, RaceType::Human), 100);
    // The description belongs to the attack type and not to the pair, so the 701 of the second
    // Bite row replaces the 700 of the first.
    EXPECT_EQ(table.FindSynastryType(AttackType::Bite)->m_nDescriptTID, 701);
    EXPECT_NE(table.FindSynastryType(0), nullptr);
    EXPECT_EQ(table.FindSynastryType(46), nullptr);
  }
}

TEST_F(ClientTablesTest, AlliancesNameTheirCells) {
  // Behind the alliance the cells come in threes: ally, relation, target. Only the word true
  // counts as a target, in capitals or not; the 1 here and the yes in the XML are false. The three
  // that begin with NIL must not disturb the rest.
  const std::string csv = "h,h\n1,PC,Red,Hostile,TRUE,Blue,Friendly,1,NIL,None,true\n";
  const std::string xml =
      "<All><r Alliance='PC'><a Ally='Red' AllyRelation='Hostile' TargetType='True'/>"
      "<b Ally='Blue' AllyRelation='Friendly' TargetType='yes'/></r></All>";
  for (const std::string& path : {file("a.csv", csv), file("a.xml", xml)}) {
    SCOPED_TRACE(path);
    kv_AllianceTable table;
    EXPECT_TRUE(table.Load(path));
    EXPECT_TRUE(table.Find(AllianceType::PC, AllianceType::Red)->m_bTarget);
    EXPECT_EQ(table.Find(AllianceType::PC, AllianceType::Red)->m_eRelationType, AllyRelationType::Hostile);
    EXPECT_FALSE(table.Find(AllianceType::PC, AllianceType::Blue)->m_bTarget);
    // An ally without cells still has an entry, with None in it; a null pointer comes only for an
    // alliance outside the table.
    EXPECT_EQ(table.Find(AllianceType::PC, AllianceType::Green)->m_eAllyType, AllianceType::None);
    EXPECT_EQ(table.Find(10, 1), nullptr);
    EXPECT_EQ(table.Find(-1, 1), nullptr);
  }
}

TEST_F(ClientTablesTest, TablesThatOnlyHoldTheirCells) {
  kv_StateTable states;
  // The cells after MOVE stand in the order of the target states, and ATTACK finds the third of
  // them, Refuse. A state without a row gives 0, one outside the table -1.
  EXPECT_TRUE(states.Load(file("s.csv", "h,h\n1,MOVE,Change,Wait,Refuse,,,,Change\n")));
  EXPECT_EQ(states.Find(StateType::MOVE, StateType::ATTACK), StateTransType::Refuse);
  EXPECT_EQ(states.Find(StateType::DIE, StateType::IDLE), 0);
  EXPECT_EQ(states.Find(7, 0), -1);
  kv_TargetingRoleTable roles;
  EXPECT_TRUE(roles.Load(file("r.csv", "h,h\n1,Mage,Guard,Keep,Nearest\n")));
  EXPECT_EQ(roles.FindRoleType(TargetRoleType::Mage)->m_CounterRole, TargetRoleType::Guard);
  EXPECT_EQ(roles.FindRoleType(13), nullptr);
  kv_TargetingElementalTable elements;
  EXPECT_TRUE(elements.Load(file("t.csv", "h,h\n1,Fire,Wind,Keep,Nearest\n")));
  EXPECT_EQ(elements.FindElementalType(ElementalType::Fire)->m_CounterElemental, ElementalType::Wind);
  EXPECT_EQ(elements.FindElementalType(9), nullptr);
}

TEST_F(ClientTablesTest, TheFirstOfTwoEffectsStandsAndTheRestIsRead) {
  kv_VcommonEffectTable table;
  EXPECT_TRUE(
      table.Load(file("e.xml",
                      "<All><a Key='100' Resource='Media/Effect/A.eff.xml' Category='Hit' UsingRealTimer='TRUE'/>"
                      "<a Key='100' Resource='b'/><a Key='101' Resource='c' Blending='Additive'/></All>")));
  // The resource is kept in lower case, and the second row with key 100 changes nothing in the
  // first: its Blending stays 0 and its resource is not "b". Unlike in the alliance table, TRUE in
  // capitals leaves this flag false.
  EXPECT_EQ(table.Find(100)->m_Resource, "media/effect/a.eff.xml");
  EXPECT_FALSE(table.Find(100)->m_UsingRealTimer);
  EXPECT_EQ(table.Find(100)->m_Blending, 0);
  EXPECT_EQ(table.Find(101)->m_Blending, 5);
  // FindKey looks for a part of the resource: "effect/a" lies within "media/effect/a.eff.xml".
  // Without a match it gives -1.
  EXPECT_EQ(table.FindKey("effect/a"), 100);
  EXPECT_EQ(table.FindKey("nowhere"), -1);

  const std::string bytes = table.SerializeBinarys();
  // Each shorter piece of the bytes, the empty one included, must be refused. A new table for each
  // size keeps one attempt from helping the next.
  for (std::size_t size = 0; size < bytes.size(); ++size)
    EXPECT_FALSE(kv_VcommonEffectTable().DeserializeBinarys(bytes.substr(0, size)));
  kv_VcommonEffectTable again;
  EXPECT_TRUE(again.DeserializeBinarys(bytes));
  EXPECT_EQ(again.SerializeBinarys(), bytes);
  // A failed Load does not keep the old rows: key 100 is gone afterwards.
  EXPECT_FALSE(table.Load("missing.xml"));
  EXPECT_EQ(table.Find(100), nullptr);
}

TEST_F(ClientTablesTest, HitEffectsOfAnElement) {
  kv_VelementalHitTable cells;
  EXPECT_TRUE(
      cells.Load(file("h.csv", "h,h\n1,Fire,Melee,CriticalHit,100,top,,,,,,,Nobody\n2,None,Melee\n3,Ash,Melee\n")));
  // This refers into the table, so cells must not be loaded again while data is in use.
  const auto& data = cells.Get(ElementalType::Fire)->m_vecElementalHitData;
  ASSERT_EQ(data.size(), 3u);
  EXPECT_EQ(data[0].m_eVHittingCategory, VHittingCategory::Melee);
  EXPECT_EQ(data[0].m_vecElementalHitRes[0].m_eDepthType, DepthType::top);
  EXPECT_EQ(data[0].m_vecElementalHitRes[1].m_eVeffType, -1);
  EXPECT_EQ(data[1].m_eVHittingCategory, VHittingCategory::None);
  EXPECT_EQ(cells.Get(0), nullptr);
  EXPECT_EQ(cells.Get(-1), nullptr);

  kv_VelementalHitTable elements;
  EXPECT_TRUE(elements.Load(file("h.xml",
                                 "<All><x Key='Fire'><HittingData HittingCategory='Range'>"
                                 "<ElementalRes ResourceKey='7'/></HittingData><Other/></x></All>")));
  // Only the key is given in the XML, so the type and the depth show their defaults, NormalHit and
  // front. An empty CSV cell gave -1 for the type instead.
  const auto& result = elements.Get(ElementalType::Fire)->m_vecElementalHitData[0].m_vecElementalHitRes[0];
  EXPECT_EQ(result.m_eVeffType, VHittingType::NormalHit);
  EXPECT_EQ(result.m_nResourceKey, 7);
  EXPECT_EQ(result.m_eDepthType, DepthType::front);

  kv_VhitSoundEffectTable sounds;
  EXPECT_TRUE(sounds.Load(file("v.csv", "h,h\n1,Stone,11,12,13\n2,MAX,1,1,1\n")));
  EXPECT_EQ(sounds.Find(DefenceType::Stone, HittingType::Miss), 13);
  // The first pair settles the type of the list, which lets the others be bare braces. Each of
  // them has one index outside the table and gets 0.
  for (auto [defence, hitting] : {std::pair(7, 0), {-1, 0}, {2, 3}}) EXPECT_EQ(sounds.Find(defence, hitting), 0);
}

TEST_F(ClientTablesTest, FellowsStandAroundTheirLeader) {
  using Type = kv_FellowFormationType;
  const std::string xml = "<All><r Type='BACK_ALL'><a dx='30' dy='-50'/><a/><a/><a dx='9'/></r></All>";
  for (const std::string& path :
       {file("f.csv", "h,h\n1,BACK_ALL,30,-50,0,0,0,0\n2,MAX,1,1,1,1,1,1\n"), file("f.xml", xml)}) {
    kv_FellowFormationTable table;
    EXPECT_TRUE(table.Load(path));
    const kv_Vector3D leader{100, 200, 5};
    // The place is 30 and -50. Direction 2 adds the -50 to x and takes the 30 from y: 100 - 50 =
    // 50 and 200 - 30 = 170. Direction 1 turns the x part around, which gives 150, and 8 answers
    // like 1. The last argument turns the y part around: 200 + 30 = 230.
    EXPECT_EQ(table.Find(leader, 2, Type::BACK_ALL, 0), (kv_Vector3D{50, 170, 5}));
    EXPECT_EQ(table.Find(leader, 1, Type::BACK_ALL, 0), (kv_Vector3D{150, 170, 5}));
    EXPECT_EQ(table.Find(leader, 8, Type::BACK_ALL, 0), (kv_Vector3D{150, 170, 5}));
    EXPECT_EQ(table.Find(leader, 2, Type::BACK_ALL, 0, true), (kv_Vector3D{50, 230, 5}));
    // 10 - 50 and 10 - 30 would fall below zero, so both stop at 0.
    EXPECT_EQ(table.Find({10, 10, 0}, 2, Type::BACK_ALL, 0), (kv_Vector3D{0, 0, 0}));
    // FORWARD_ALL has no row and so adds nothing, which leaves the rounding to be seen: 10.5
    // becomes 11 and 20.4 becomes 20.
    EXPECT_EQ(table.Find({10.5, 20.4, 0}, 2, Type::FORWARD_ALL, 2), (kv_Vector3D{11, 20, 0}));
    EXPECT_FALSE(table.Find(leader, 2, Type::NONE, 0) || table.Find(leader, 2, Type::MAX, 0));
    // Places run from 0 to 2. The XML row has a fourth element, but place 3 has no answer all the
    // same.
    EXPECT_FALSE(table.Find(leader, 2, Type::BACK_ALL, 3) || table.Find(leader, 2, Type::BACK_ALL, -1));
  }
  // The function is static and needs no loaded table; a pair without a formation gives NONE.
  const auto type = kv_FellowFormationTable::FindFormationType;
  EXPECT_EQ(type(0, 3), Type::FORWARD_ALL);
  EXPECT_EQ(type(0, 0), Type::FORWARD_1_FORWARD_PC);
  EXPECT_EQ(type(1, 1), Type::FORWARD_1_BACK_PC);
  EXPECT_EQ(type(1, 0), Type::BACK_ALL);
  EXPECT_EQ(type(0, 4), Type::NONE);
}

TEST(FellowFormation, TheFrontComesFirstThenTheRaces) {
  // Each standing is a set position and a race. Fellow 4 has the defaults, INT_MAX and -1, which
  // put it last, and 99 from the formation below is not in this map at all.
  const std::map<unsigned, kv_FellowStanding> fellows = {{1, {1, 0}}, {2, {0, 9}}, {3, {0, -1}}, {4, {}},
                                                         {5, {0, 4}}, {6, {0, 2}}, {7, {0, 4}}};
  struct Entry {
    unsigned m_FellowUID;
  };
  std::vector<Entry> formation;
  for (unsigned uid : {4, 1, 3, 99, 7, 2, 5, 6}) formation.push_back({uid});
  const auto sorted = kv_FellowFormationTable::GetSortedFellowListFromFormationData(
      fellows, formation, [](const kv_FellowStanding& fellow) { return fellow; });
  std::vector<std::pair<int, int>> places;
  for (const kv_FellowStanding& fellow : sorted) places.emplace_back(fellow.setPosition, fellow.race);
  // The lower position comes first and then the lower race, except that race -1 goes behind the
  // others of its position. Equal standings, fellows 5 and 7, both stay, and the unknown 99 is
  // left out: eight entries give seven places.
  EXPECT_EQ(places, (std::vector<std::pair<int, int>>{{0, 2}, {0, 4}, {0, 4}, {0, 9}, {0, -1}, {1, 0}, {INT_MAX, -1}}));
}

TEST_F(ClientTablesTest, FishingFactors) {
  std::string csv = "h\n";
  // Line i holds i.5 in its fourth cell, so a factor's value tells which line it was read from:
  // 1.5 is the first and 62.5 the last.
  for (int i = 1; i <= 62; ++i) csv += "x,y,z," + std::to_string(i) + ".5\n";
  FishingFactorTable table;
  EXPECT_TRUE(table.Load(file("f.csv", csv)));
  EXPECT_EQ(table.BASESTAT_CASTING, 1.5);
  EXPECT_EQ(table.RESULT_SIZERATIO_SPECIAL, 62.5);
  const std::string bytes = table.SerializeBinarys();
  // 62 factors of 4 bytes each. Bytes of another length are refused and leave the table as it was,
  // here at 0.
  EXPECT_EQ(bytes.size(), 248u);
  FishingFactorTable again;
  EXPECT_FALSE(again.DeserializeBinarys(bytes.substr(1)));
  EXPECT_EQ(again.BASESTAT_CASTING, 0);
  EXPECT_TRUE(again.DeserializeBinarys(bytes));
  EXPECT_EQ(again.SerializeBinarys(), bytes);

  table.BASESTAT_CASTING = 10, table.LEVELCONSTANT_CASTING = 2, table.LEVELUP_CASTING = 1.5;
  // At level 4 this is 10 + 2 * 1.5 * 4.
  EXPECT_EQ(table.baseStats(4).casting, 22);
  // The marks are measured down from the largest size over the span of 100: Big begins at 200 -
  // 0.3 * 100 = 170 and Special at 200 - 0.05 * 100 = 195. Both limits belong to the higher grade.
  table.RESULT_SIZERATIO_BIG = 0.3, table.RESULT_SIZERATIO_SPECIAL = 0.05;
  using Size = FishingFactorTable::Size;
  for (auto [size, mark] : {std::pair(169, Size::Usual), {170, Size::Big}, {194, Size::Big}, {195, Size::Special}})
    EXPECT_EQ(table.grade(size, 100, 200), mark) << size;
}

TEST_F(ClientTablesTest, ConstantsOfTheGame) {
  kv_ConstantTable table;
  EXPECT_FALSE(table.Load("missing.csv"));
  EXPECT_EQ(table.m_fHomeMoveSpeed_Constant, 1);
  EXPECT_EQ(table.m_DragonForm_StepSize, 1);

  std::string line;
  // Apart from cell 35, each number equals its place in the row, so the checks below show which
  // cell a constant came from.
  for (int i = 0; i < 64; ++i) line += std::to_string(i == 35 ? 100 : i) + ",";
  // Thirty pairs of key and address follow the 64 numbers. Two of them are DEFAULT_URL, and the
  // later one, page5, is the one that counts.
  for (int i = 0; i < 30; ++i) line += i == 3 || i == 5 ? "DEFAULT_URL,page" + std::to_string(i) + "," : ",,";
  line.pop_back();
  // The full row stands twice, yet the lists must not double: there are still 3 event points and
  // 30 addresses.
  EXPECT_TRUE(table.Load(file("c.csv", "h,h\n,1,1\n" + line + "\n" + line)));
  EXPECT_EQ(table.m_fMetroMoveSpeed_Constant, 1);
  EXPECT_EQ(table.m_FellowGrindBonusRate, 37u);
  EXPECT_EQ(table.m_DragonForm_StepSize, 33);
  EXPECT_EQ(table.m_GameEventNPCPos.size(), 3u);
  EXPECT_EQ(table.m_HomeTownNPCPos.at(9), (kv_Point{62, 63}));
  EXPECT_EQ(table.URLInfo().size(), 30u);
  EXPECT_EQ(table.DefaultUrl(), "page5");

  // This throws away the report of the missing file, so that the comparison below sees only the
  // one for the short row.
  reports.take();
  EXPECT_FALSE(table.Load(file("short.csv", "h,h\n0.5,,2\n")));
  EXPECT_EQ(reports.take(), "short.csv lacks constants\n");
  // Although Load failed, the cells that were there are taken over; the empty second one leaves
  // its constant at 1.
  EXPECT_EQ(table.m_fHomeMoveSpeed_Constant, 0.5);
  EXPECT_EQ(table.m_fMetroMoveSpeed_Constant, 1);

  kv_ConstantTable fromXml;
  EXPECT_TRUE(
      fromXml.Load(file("c.xml",
                        "<All><Combat Battle_View_Radius='12.9'/><NPCPos><a PosX='3' PosY='4'/><a PosX='x'/></NPCPos>"
                        "<WebURL><a urlkey='DEFAULT_URL' url='x'/></WebURL></All>")));
  // A whole number is cut and not rounded, 12.9 to 12. A position that is no number or not given
  // counts as 0, and its point stays in the list.
  EXPECT_EQ(fromXml.m_nBattle_View_Radius, 12);
  EXPECT_EQ(fromXml.m_HomeTownNPCPos, (std::vector<kv_Point>{{3, 4}, {0, 0}}));
  EXPECT_EQ(fromXml.DefaultUrl(), "x");
}

TEST_F(ClientTablesTest, SoundsOfTheFourLists) {
  file("data_csv/SoundListInfo_BGM.csv", "Key\n1,1,0,BGM,0,0,0,0,/Media\\Song.mp3,0\n");
  // The last key, 65537, is cut to 1 and so falls on the same sound as the first row.
  file("data_csv/SoundListInfo_Voice.csv",
       "Key\n1,0.58,0.25,Voice,3,0.01,5,900,a,100\nHello,1\n,1\n65537,0.5,,Noise,,,,,b\n");
  kv_SoundDataParser sounds;
  sounds.Load();
  EXPECT_EQ(sounds.Get(1)->resource, "media/song.mp3");
  // The list a sound comes from fills the upper 16 bits of its key: BGM 0, Voice 1, SE 2 and
  // Common 3. Number 1 of Voice is therefore 65536 + 1.
  EXPECT_EQ(sounds.Get(65537)->resource, "b");  // a number has 16 bits, and the later line stands
  // Noise is no known category, which gives 65535.
  EXPECT_EQ(sounds.Get(65537)->eCategory, 65535);
  EXPECT_EQ(sounds.Get(196609), nullptr);
  EXPECT_EQ(std::ranges::count(reports.take(), '\n'), 2);

  file("data_csv/SoundListInfo_Voice.csv", "Key\n1,0.58,0.25,Voice,3,0.01,5,900,a,100\n");
  file("data_csv/SoundListInfo_SE.csv", "Key\n");
  sounds.Load();
  const std::string bytes = sounds.SerializeBinarys();
  kv_SoundDataParser again;
  EXPECT_FALSE(again.DeserializeBinarys(bytes.substr(0, bytes.size() - 1)));
  EXPECT_TRUE(again.DeserializeBinarys(bytes));
  const kv_SoundListInfoType& voice = *again.Get(65537);
  // The volume is kept in whole hundredths and cut: 0.58 * 100 falls just below 58 in a double, so
  // 57 remain.
  EXPECT_EQ(voice.volume, 0.57);
  EXPECT_EQ(voice.volumeMin, 0.25);
  EXPECT_EQ(voice.attenuationCoefficient, 0.01);
  EXPECT_EQ(voice.attenuationStartRange, 5);
  EXPECT_EQ(voice.attenuationEndRange, 900);
  EXPECT_EQ(voice.skipTick, 100);
  EXPECT_EQ(voice.eCategory, SoundCategoryType::Voice);

  pugi::xml_document document;
  // Neither the name nor the number that does not fit may make a sound. In particular, the last
  // key must not be cut to its low 16 bits, 65535. The first row has no volume and no ranges and
  // shows the defaults, 1 and 1024.
  document.load_string("<All><a Key='2' Resource='x'/><a Key='Name'/><a Key='4294967295'/></All>");
  again.DeserializeXMLs(document.document_element(), kv_SoundFileCategoryType::Common);
  EXPECT_EQ(again.Get(196610)->volume, 1);
  EXPECT_EQ(again.Get(196608 + 65535), nullptr);
  EXPECT_EQ(again.Get(196610)->attenuationEndRange, 1024);
}

TEST_F(ClientTablesTest, SoundsWriteWhatTheyRead) {
  std::string csv = "Key\r\n1000,-0.01,7,None,0,1,0,0,a,0\r\n";
  // For 7 the row reads 7,0.075,0,BGM,7,0.07,0,7,a"※7,9. The extra 5 puts the volume between two
  // hundredths, and the resource carries a quote and a character beyond ASCII that have to survive
  // the writing.
  for (int percent = 0; percent <= 100; ++percent)
    csv += fmt::format("{0},{1}5,0,{2},{0},0.0{0},0,{0},a\"※{0},9\r\n", percent, percent / 100.0,
                       percent % 2 ? "BGM" : "");
  kv_SoundDataParser sounds, again;
  kv_CSV file(csv);
  sounds.DeserializeCSVs(file, kv_SoundFileCategoryType::SE);
  // 0x203E8 is number 1000 of the SE list. Its volume of -0.01 is raised to 0 and its least volume
  // of 7 lowered to 1.
  EXPECT_EQ(sounds.Get(0x203E8)->volume, 0);
  EXPECT_EQ(sounds.Get(0x203E8)->volumeMin, 1);

  const std::string written = sounds.SerializeCSVs(kv_SoundFileCategoryType::SE);
  EXPECT_EQ(written.substr(0, written.find('\r')),
            "Key,Volume,MinVolume,Category,LinkedSoundID,Attenuation_coefficient,Attenuation_start_range,"
            "Attenuation_end_range,Resource,SkipTick");
  kv_CSV copy(written);
  again.DeserializeCSVs(copy, kv_SoundFileCategoryType::SE);
  // The binary forms are compared, so each sound and field they hold has to come through the CSV
  // unchanged.
  EXPECT_EQ(again.SerializeBinarys(), sounds.SerializeBinarys());
}

TEST_F(ClientTablesTest, XmlMayStandInANamespace) {
  // Elements and attributes all carry the prefix, and the tables must find them by the part behind
  // it, in nested elements too.
  const auto spaced = [](const std::string& rows) { return "<n:All xmlns:n='urn:n'>" + rows + "</n:All>"; };
  kv_VcommonEffectTable effects;
  EXPECT_TRUE(effects.Load(file("e.xml", spaced("<n:a n:Key='100' n:Resource='a' n:Blending='Additive'/>"))));
  ASSERT_TRUE(effects.Find(100));
  EXPECT_EQ(effects.Find(100)->m_Resource, "a");
  EXPECT_EQ(effects.Find(100)->m_Blending, 5);

  kv_ConstantTable constants;
  EXPECT_TRUE(
      constants.Load(file("c.xml", spaced("<n:Friend n:Friend_Count_Max='50'/><n:NPCPos><n:a n:PosX='3'/></n:NPCPos>"
                                          "<n:WebURL><n:a n:urlkey='DEFAULT_URL' n:url='x'/></n:WebURL>"))));
  EXPECT_EQ(constants.m_nFriend_Count_Max, 50);
  EXPECT_EQ(constants.m_HomeTownNPCPos, (std::vector<kv_Point>{{3, 0}}));
  EXPECT_EQ(constants.DefaultUrl(), "x");

  pugi::xml_document document;
  // One row serves two readers: the sounds take the resource and the texts take the text, which
  // arrives with its &lt; already turned into <.
  document.load_string(spaced("<n:a n:Key='2' n:Resource='x' n:Text='&lt;b>two' n:IsHTML='true'/>").c_str());
  kv_SoundDataParser sounds;
  sounds.DeserializeXMLs(document.document_element(), kv_SoundFileCategoryType::BGM);
  ASSERT_TRUE(sounds.Get(2));
  EXPECT_EQ(sounds.Get(2)->resource, "x");
  kv_TextL10N texts;
  texts.DeserializeXMLs(document.document_element());
  ASSERT_TRUE(texts.GetInfo(2));
  EXPECT_EQ(texts.Get(2), "<b>two");
  EXPECT_TRUE(texts.GetInfo(2)->m_bHtml);
}

TEST_F(ClientTablesTest, TextsOfTheBodiesInTheList) {
  kv_TextL10N texts;
  texts.LoadTextXml();
  EXPECT_EQ(reports.take(), "Failed to load L10N/data/jpn/TextListInfo.csv\n");

  kv_ByteWriter body;
  // A binary body with one text under key 6, the key that the XML body uses as well.
  body.u32(1), body.u32(6), body.u32(6), body.flag(false), body.text("binary");
  // Written directly, since file() would change line feeds within the bytes. The calls of file()
  // below refresh kv_DOMAIN, so this one has to come before them.
  platform::writeFile(temp.path() + "/l10n/data/jpn/more.txt", body.bytes);
  file("l10n/data/jpn/texts.xml", "<All><a Key='5' Text='five'/><a Key='6' Text='six'/></All>");
  // Only the first cell of a line names a body, and there is no header line to skip. A body that
  // is missing or cannot be read is reported and the next one follows. As more.txt comes last, its
  // text replaces "six" under key 6.
  file("l10n/data/jpn/TextListInfo.csv", "texts.xml,x\n\ngone.xml\nTextListInfo.csv\nmore.txt\n");
  texts.LoadTextXml();
  EXPECT_EQ(texts.Get(5), "five");
  EXPECT_EQ(texts.Get(6), "binary");
  EXPECT_EQ(reports.take(),
            "Failed to deserialize resource l10n/data/jpn/gone.xml\n"
            "Failed to deserialize resource l10n/data/jpn/TextListInfo.csv\n");
}

TEST(DerivedTables, AnswerByOtherKeysThanTheRows) {
  struct Level {
    int m_cidKey, m_cidBuildingCID, m_nBuildingLevel;
  };
  kv_BuildTreeCIDListTable buildings;
  // Level 2 occurs twice and the later row stands, 55. The rows with levels 10 and -1 are not
  // kept, so asking for them gives 0 like any unknown pair.
  buildings.Create(std::vector<Level>{{51, 5, 1}, {52, 5, 2}, {53, 5, 10}, {54, 5, -1}, {55, 5, 2}});
  EXPECT_EQ(buildings.Get(5, 1), 51);
  EXPECT_EQ(buildings.Get(5, 2), 55);
  for (auto [building, level] : {std::pair(5, 0), {5, 10}, {5, -1}, {6, 1}})
    EXPECT_EQ(buildings.Get(building, level), 0);

  struct Form {
    int m_cidKey, m_eDP_Elemental_Type, m_nDP_Tier_Level;
  };
  D_FormSearchingTable forms;
  forms.Create(std::vector<Form>{{1, 3, 1}, {2, 3, 2}, {3, 3, 2}});
  EXPECT_EQ(forms.Get(3, 2), 3);
  EXPECT_EQ(forms.Get(4, 2), 0);

  const std::vector<kv_CharSituationActInfoType> situations{{9, 1}, {4, 1}, {6, 2}};
  ActCidToSituationActCidTable acts;
  acts.Create(situations);
  // The acts of a situation keep the order of the rows, 9 before 4, and are not sorted.
  EXPECT_EQ(*acts.FindList(1), (std::vector{9, 4}));
  // The table hands out pointers to the rows it was created from, so situations has to outlive
  // acts. The same holds for states and levels below.
  EXPECT_EQ(acts.FindInfoList(2)->at(0), &situations[2]);
  EXPECT_TRUE(acts.Has(1, 4) && !acts.Has(1, 6) && !acts.HasList(3) && !acts.FindList(3));

  const std::vector<kv_StateEffectInfoType> states{{9, 1, 1}, {4, 1, 2}, {6, 2, 1}, {7, 1, 2}};
  kv_StateEffectLevelTable levels;
  levels.Create(states);
  EXPECT_EQ(levels.Get(1, 2), &states[3]);
  EXPECT_EQ(levels.Get(2, 2), nullptr);

  std::vector<kv_CharacterMakingInfoType> parts;
  // The keys of category 2 come unsorted on purpose: the list is ordered by key as 10, 20, 30, so
  // place 1 is 20 and place 2 is 30. A place past the end gives -1, and category 7 gives an empty
  // list in spite of its row.
  for (auto [key, category] : {std::pair(30, 2), {10, 2}, {20, 2}, {5, 7}, {6, 0}})
    parts.push_back({.m_cidKey = key, .m_eCategoryType = category});
  kv_CharacterMakingTable making;
  making.Create(parts);
  const auto all = [](int, int, const kv_CharacterMakingInfoType&) { return true; };
  EXPECT_EQ(making.GetMakingDataList(2, 1, all).at(2)->m_cidKey, 30);
  EXPECT_EQ(making.GetMakingDataAt(2, 1, all, 1), 20);
  EXPECT_EQ(making.GetMakingDataAt(2, 1, all, 3), -1);
  EXPECT_TRUE(making.GetMakingDataList(7, 1, all).empty());

  struct Drops {
    std::map<int, kv_InstanceItemDropInfoType> rows;
    const kv_InstanceItemDropInfoType* Get(int id) const { return rows.contains(id) ? &rows.at(id) : nullptr; }
  };
  const Drops drops{{{1, {1, {{1}, {2}}}}, {2, {2, {{3}}}}}};
  kv_InstanceItemDropTable dropTable;
  dropTable.Create(Drops());
  EXPECT_EQ(dropTable.GetDropCategory(1), nullptr);
  dropTable.Create(drops);
  // The answer points into row 1 of drops, where category 2 is the second entry. Category 3 stands
  // only in row 2 and is not found.
  EXPECT_EQ(dropTable.GetDropCategory(2), &drops.rows.at(1).m_vecDrop_Parabola[1]);
  EXPECT_EQ(dropTable.GetDropCategory(3), nullptr);
}

TEST_F(ClientTablesTest, ForegroundsStayUpToTheFirstBadOne) {
  // The row of type Fog is passed over and does not make Load fail.
  const std::string good =
      "<a Type='OnMapFloating' Key='clouds' Texture='c.png' Alpha='0.5' DriftX='12' Factor='1.5'/><a Type='Fog'/>";
  kv_ForeGroundTable table;
  ASSERT_TRUE(table.Load(file("good.xml", "<r>" + good + "<a Type='OnScreen' Key='dusk' Texture='d.png'/></r>")));
  // This points into the table, so it is read before the loads below replace the rows.
  const auto* clouds = dynamic_cast<const kv_ForeGround_OnMapFloating*>(table.Find("clouds"));
  ASSERT_TRUE(clouds);
  EXPECT_EQ(fmt::format("{} {} {} {}", clouds->m_fAlpha, clouds->m_fDriftX, clouds->m_fDriftY, clouds->m_fFactor),
            "0.5 12 0 1.5");
  EXPECT_EQ(table.Find("dusk")->m_fAlpha, 1);

  // Three ways to be bad: a key used before, a texture left out and a number that cannot be read.
  // In each case Load fails, the rows ahead of the bad one stay, and GetURL still names the last
  // file that loaded in full.
  for (const char* bad : {"Key='clouds' Texture='d.png'", "Key='dusk'", "Key='dusk' Texture='d.png' DriftY='fast'"}) {
    EXPECT_FALSE(table.Load(file("bad.xml", "<r>" + good + "<a Type='OnScreen' " + bad + "/></r>"))) << bad;
    EXPECT_EQ(table.Find("clouds")->m_Texture, "c.png");
    EXPECT_FALSE(table.Find("dusk"));
    EXPECT_EQ(table.GetURL(), "good.xml");
  }
}

}  // namespace
