/*
 * Loads the game's tables from a copy of the forged sample and checks which mistakes are told and
 * in what words. Most tests change a few cells in the copy, load it with loadGameData() and then
 * ask checkTables() for its messages. The tables are reached through shared instances, so a test
 * has to load its own data before it looks at them. The last two tests forge as well, one a patch
 * that is installed over the sample and one a source that has to be refused.
 */
#include <gtest/gtest.h>

#include <algorithm>
#include <stdexcept>

#include "data/constants/const_tids.h"
#include "data/constants/const_vars.h"
#include "data/constants/constant_table.h"
#include "data/tables/combat/relation_tables.h"
#include "data/text_l10n.h"
#include "forge/format.h"
#include "forge/publishing/install.h"
#include "forged_sample.h"
#include "fresh_folder.h"
#include "platform/files.h"
#include "tables/checks.h"
#include "tables/game_data.h"

namespace {

using Lines = std::vector<std::string>;

// Each test gets its own folder, and names are given relative to it.
class Tables : public testing::Test {
 protected:
  std::string path(const std::string& name) const { return temp.path() + "/" + name; }
  // A failed ASSERT leaves only this helper and not the test that called it.
  void write(const std::string& name, std::string_view text) { ASSERT_TRUE(platform::writeFile(path(name), text)); }
  // Replaces the first place where the text stands and fails if there is none, so a change can't
  // silently do nothing once the sample has moved on. The text must be long enough to hit the
  // intended row first.
  void change(const std::string& name, std::string_view from, std::string_view to) {
    std::string text = platform::readFile(path(name)).value();
    const auto at = text.find(from);
    ASSERT_NE(at, text.npos) << from;
    write(name, text.replace(at, from.size(), to));
  }
  // The tests spoil their data, so they work on a copy and leave the forged sample as it is.
  void forgeSample() { std::filesystem::copy(forgedSample(), path("asset"), std::filesystem::copy_options::recursive); }

  FreshFolder temp;
};

// The other tests rely on this one: as the untouched sample gives no messages, whatever they get
// comes from their own changes.
TEST_F(Tables, TheSampleIsSound) {
  forgeSample();
  EXPECT_TRUE(loadGameData(path("asset")));
  EXPECT_EQ(checkTables(), Lines());
  EXPECT_EQ(checkTexts(), Lines());
  EXPECT_EQ(kv_ElementalTable::INST().Find(ElementalType::Water, ElementalType::Fire), 150);
  EXPECT_TRUE(kv_AllianceTable::INST().Find(AllianceType::PC, AllianceType::Red)->m_bTarget);
  EXPECT_EQ(kv_ConstantTable::INST().m_DragonForm_StepSize, 100);
}

TEST_F(Tables, EveryMistakeIsFound) {
  forgeSample();
  const std::string csv = "asset/data_csv/";
  change(csv + "ElementalTable.csv", ",Water,", ",Watr,");
  change(csv + "SkillInfo.csv", "cleave_damage", "cleave_damge");
  // The row is still valid under its new number. It is missed because the code itself asks for
  // 657.
  change(csv + "SkillInfo.csv", "657,partner_leaves", "656,partner_leaves");
  // With a reach of 0 fireball still wants an enemy as its target, which it could then never have.
  change(csv + "SkillInfo.csv", ",600,Enemy", ",0,Enemy");
  change(csv + "SkillEffectInfo.csv", "cleave_damage,damage,14000", "cleave_damage,damage,1-4");
  change(csv + "SkillEffectInfo.csv", "summon,wolf", "summon,wlof");
  // Moving the second level to 4 leaves a hole at 2, and that hole is what gets reported.
  change(csv + "StateEffectInfo.csv", "burn,2,", "burn,4,");
  // The emptied value is told under shield_wall, the effect that uses this row, and not under
  // guard.
  change(csv + "StateEffectInfo.csv", "guard,1,8,0,4000", "guard,1,8,0,");
  change(csv + "CharSituationActInfo.csv", "65538", "65599");
  change(csv + "VskillInfo.csv", "SKILL_LAUNCH_002", "media/skill01.png");
  // Replaces the whole table with a single row whose text number doesn't exist.
  write(csv + "MultiSupportBuffInfo.csv", "Index,Name_TID\r\n1,7999999\r\n");
  platform::removeFile(path(csv + "LoadingTipInfo.csv"));
  // This one change gives three messages: the row has no numeric id, the file therefore fails to
  // load, and the table is left without levels.
  write(csv + "PCBaseExpInfo.csv", "Index\r\nOne,5\r\n");
  // Files that are missing or can't be read make loading fail, yet the checks still run over the
  // tables that did load.
  EXPECT_FALSE(loadGameData(path("asset")));
  // The whole list is compared, so the order counts as well: what went wrong while loading comes
  // first, then what the checks found. Thirteen changes give fifteen messages, as the broken
  // experience table accounts for three.
  EXPECT_EQ(checkTables(), (Lines{
                               "Failed to load data_csv/LoadingTipInfo.csv",
                               "data_csv/PCBaseExpInfo.csv: no id for the row \"One\"",
                               "Failed to load data_csv/PCBaseExpInfo.csv",
                               "data_csv/ElementalTable.csv row 3: Atk_Type \"Watr\" is unknown",
                               "SkillInfo cleave: SkillEffectCID \"cleave_damge\" is unknown",
                               "VskillInfo cleave: Launch_Animation: there is no file media/skill01.png",
                               "MultiSupportBuffInfo 1: Name_TID: there is no text 7999999",
                               "SkillInfo: the code needs a row 657",
                               "SkillInfo fireball: it needs a target, but reaches nobody",
                               "SkillEffectInfo cleave_damage: value 1 \"1-4\" is no RATE",
                               "SkillEffectInfo wolf_call: value 1 \"wlof\" is no MONSTER",
                               "StateEffectGroupInfo burn: its level 2 is missing",
                               "StateEffectInfo shield_wall: it has no DEF_A_RATE",
                               "CharSituationActInfo wolf_dies: there is no sound \"65599\"",
                               "PCBaseExpInfo: it has no levels",
                           }));
}

TEST_F(Tables, WhatTheClientLacksIsFoundWithTheReason) {
  forgeSample();
  const std::string csv = "asset/data_csv/";
  // The lost SkillInfo shows in other tables too: VskillInfo and ClassInfo name skills, and
  // without the list of names theirs can't be resolved.
  for (const char* name : {"SkillInfo.csv", "SoundListInfo_BGM.csv", "AllianceTable.csv"})
    platform::removeFile(path(csv + name));
  // One constant is known but has text where a number belongs, the other has a name that no
  // constant bears.
  write("asset/const/const_vars.dat", R"({"CHATTINGMGR_MAX": "many", "Chat": 1})");
  write("asset/const/const_tids.dat", "{");
  change(csv + "VhitSoundEffectTable.csv", "Stone,131084", "Stone,77");
  change(csv + "SynastryTable.csv", "Bird,120,0", "Bird,120,7999999");
  // The heading has two columns and the row four cells, which is still too few for this table.
  write(csv + "VelementalHitTable.csv", "Index,Key\r\n1,Fire,Melee,NormalHit\r\n");
  EXPECT_FALSE(loadGameData(path("asset")));
  const Lines lines = checkTables();
  // Each message is looked for by itself, so further consequences of the missing files don't fail
  // the test.
  for (const char* line :
       {"Failed to load data_csv/SkillInfo.csv", "data_csv/VskillInfo.csv: the names of SkillCID are missing",
        "data_csv/ClassInfo.csv: the names of SkillCID are missing", "Failed to load data_csv/ClassInfo.csv",
        "Failed to load data_csv/SoundListInfo_BGM.csv", "Failed to load data_csv/AllianceTable.csv",
        "constant CHATTINGMGR_MAX wants a number, not \"many\"", "no constant is called Chat",
        "Failed to load const/const_tids.dat: it is no JSON object",
        "VhitSoundEffectTable Stone, Normal: there is no sound 77", "SynastryTable Pierce: there is no text 7999999",
        "data_csv/VelementalHitTable.csv row 1 has too few cells"})
    EXPECT_NE(std::ranges::find(lines, line), lines.end()) << line;
}

TEST_F(Tables, MistakesOfCharactersAndTheWorldAreFound) {
  forgeSample();
  const std::string csv = "asset/data_csv/";
  // Only PCInfo gets the new number, so three tables disagree afterwards: PCInfo 99 has no class,
  // the making of character 2 finds no player character, and the class change sees two different
  // ids.
  change(csv + "PCInfo.csv", "\r\n2,pc_ruffian,", "\r\n99,pc_ruffian,");
  // The row moves to the end but keeps its experience. So level 7 is missing, and level 51 asks
  // for no more than the one before it.
  change(csv + "PCBaseExpInfo.csv", "\r\n7,", "\r\n51,");
  // Moves the form from tier 2 to tier 1, so it is tier 2 that lacks the element.
  change(csv + "DragonFormInfo.csv", "Zero,2,", "Zero,1,");
  change(csv + "MissionExInfo.csv", "BaseLv,,1,None,,0,None,,0,3,", "MissionClearLog,mil_01,1,None,,0,None,,0,3,");
  change(csv + "QuestInfo.csv", "Monster_Hunt,bog_sprite", "Monster_Hunt,bog_spirit");
  // Spoils two cells of one row, and each is told by itself.
  change(csv + "StorySceneInfo.csv", "Mission_Start,bog_01,20", "Mission_Start,bog_1,21");
  change(csv + "ItemBaseInfo.csv", ",mud_eel,", ",mud_eal,");
  // These files can all be read; only what they say about each other is wrong, so loading succeeds
  // and the mistakes are left to the checks.
  EXPECT_TRUE(loadGameData(path("asset")));
  EXPECT_EQ(checkTables(), (Lines{
                               "MissionExInfo forest_01: Condition.Open_Condition_StrA: \"mil_01\" is no MissionCID",
                               "QuestInfo brook_2: Purpose[1].Purpose_Target: \"bog_spirit\" is no MonsterCID",
                               "StorySceneInfo at_the_bog: OpenPlace.Target: \"bog_1\" is no MissionCID",
                               "StorySceneInfo at_the_bog: Sequence[1].NPC_Dialog_TID: there is no line 21",
                               "PCInfo pc_ruffian: no class has its id",
                               "CharacterMakingInfo 2: no player character has the id of its class",
                               "PCClassChangeInfo ruffian: its player character has another id than the class",
                               "DragonFormInfo: tier 2 has no form of the element Zero",
                               "PCBaseExpInfo: level 7 is missing",
                               "PCBaseExpInfo 51: 1820 is no more than the level before has",
                               "FishInfo mud_eel: no item has its name",
                           }));
}

// Each by itself is a row that no reader objects to.
TEST_F(Tables, WhatNoPlayerCouldReachIsFound) {
  forgeSample();
  const std::string csv = "asset/data_csv/";
  // Now brook_1 waits for brook_3, which waits for it in turn by two ways, over brook_2 and over
  // mill_01. Each circle is told with its own path.
  change(csv + "QuestInfo.csv", "Quest,arrival", "Quest,brook_3");
  // The spot now waits for forest_01, which itself waits for the spot, so neither could ever open.
  change(csv + "WorldmapSpotInfo.csv", "wolf_wood,BaseLv,1", "wolf_wood,MissionClearLog,forest_01");
  change(csv + "WorldmapUIInfo.csv", "media/ui/worldmap/valley_8.png", "None");
  // The portal that led to sector 1 now leads to 7. That is wrong twice: 7 doesn't exist, and no
  // way is left into 1.
  change(csv + "ZoneExInfo.csv", "AllKill,0,None,1,0", "AllKill,0,None,7,0");
  // Level 3 now stands twice and level 2 not at all, so the one change gives two messages.
  change(csv + "BuildingLevelInfo.csv", "forge_2,forge,2", "forge_2,forge,3");
  change(csv + "StoreInfo.csv", "Mpolis_Weaponstore,weapon_store", "Mpolis_Weaponstore,city_store");
  // With the other condition the scene no longer has a quest that ends it, and it would be
  // repeated without end.
  change(csv + "StorySceneInfo.csv", "Repeat_No_Quest_CID,arrival", "Quest_CID,arrival");
  // The mistake is made in NPCInfo but told by the dialogue that needs the portrait.
  change(csv + "NPCInfo.csv", "portraits/jasper,", "portraits/jaspar,");
  // Without the monster the rules can't fill two of the mission's texts, one for the {3} and one
  // for the {0}.
  change(csv + "MissionExInfo.csv", "bog_sprite,TimeLose", "None,TimeLose");
  // The place needs exactly one row that lists its fish, and now it has none.
  change(csv + "FishSpawnInfo.csv", "mill_pond,mill_pond", "mill_pond,None");
  change(csv + "ItemBaseInfo.csv", "FISHING,14", "FISHING,99");
  EXPECT_TRUE(loadGameData(path("asset")));
  // Eleven changes give fifteen messages, because four of them are wrong in two ways.
  EXPECT_EQ(checkTables(), (Lines{
                               "ItemBaseInfo fat_worm: IconType: there is no picture of FISHING 99",
                               "MissionExInfo bog_01: its rules have nothing for the {3} in \"{3}s to defeat: {4}\"",
                               "MissionExInfo bog_01: its rules have nothing for the {0} in \"{0}s ({1}/{2})\"",
                               "ZoneExInfo wolf_wood: a portal of its sector 0 leads to 7, which isn't there",
                               "ZoneExInfo wolf_wood: nobody gets to its sector 1",
                               "QuestInfo brook_1: it waits for itself: brook_1, brook_3, brook_2",
                               "MissionExInfo forest_01: it waits for itself: forest_01, wolf_wood",
                               "QuestInfo brook_1: it waits for itself: brook_1, brook_3, mill_01",
                               "WorldmapUIInfo valley: the map shows only with all of its 8 pictures",
                               "StorySceneInfo dry_brook: no quest ends it, so it plays at every visit",
                               "NPCDialogInfo 50: NPCInfo jasper has no NPC_Portrait, or that has no picture "
                               "\"_Normal.png\"",
                               "BuildingLevelInfo forge_3: its building has another row of level 3",
                               "BuildingInfo forge: its level 2 is missing",
                               "BuildingInfo weapon_store: there is no store in it",
                               "FishingPlaceInfo mill_pond: not exactly one row of FishSpawnInfo lists its fish",
                           }));
}

TEST_F(Tables, MistakesInTradeAndMenusAreFound) {
  forgeSample();
  const std::string csv = "asset/data_csv/";
  // Has two consequences: the sword's upgrade now uses a recipe that doesn't take the sword, and
  // nothing offers the old recipe any more.
  change(csv + "ItemBaseInfo.csv", "upgrade_sword", "upgrade_bow");
  change(csv + "ItemBaseInfo.csv", "PropInfo,bench", "PropInfo,bank");
  change(csv + "StoreGoodsInfo.csv", "1,Brem,15", "1,FellowPoint,15");
  change(csv + "CraftOpenInfo.csv", "whetstone", "None");
  // Names are compared with their case, so Odile isn't odile.
  change(csv + "GachaInfo.csv", "Fellow,odile", "Fellow,Odile");
  // The ring was part of a collection and had its source here, so the collection can no longer be
  // completed.
  change(csv + "NormalRewardInfo.csv", "Item,copper_ring", "Item,rope");
  // Hangs the entry under one of its own descendants, which closes a circle in the menu.
  change(csv + "NaviInfo.csv", "hometown,SideContainer,None", "hometown,SideContainer,hometown_hero");
  change(csv + "NaviInfo.csv", "Player_Level,5", "Player_Level,five");
  // The name exists, but as a mission, so a check that only asked whether it is known anywhere
  // would miss this.
  change(csv + "InformationGroupInfo.csv", "QuestClear_CID,arrival", "QuestClear_CID,forest_01");
  EXPECT_TRUE(loadGameData(path("asset")));
  const Lines lines = checkTables();
  for (const char* line :
       {"ItemBaseInfo notched_sword: the recipe of its upgrade doesn't take the item itself",
        "ItemBaseInfo bench: ChangeData_Link: \"bank\" is no PropCID",
        "StoreGoodsInfo ilse_rope: its store doesn't show goods with such a price",
        "CraftInfo whetstone: nobody offers it", "CraftInfo upgrade_sword: nobody offers it",
        "GachaInfo wheel: GoodsList[1].GoodsCID: \"Odile\" is no FellowCID",
        "MissionRewardExInfo forest_01: nobody finds copper_ring, a part of its collection",
        "NaviInfo hometown: it hangs under itself",
        "NaviInfo class_change: ButtonInfo.ButtonLockParam: \"five\" is no number",
        "InformationGroupInfo first_journey: OpenQualification[1].OpenValue: \"forest_01\" is no QuestCID"})
    EXPECT_NE(std::ranges::find(lines, line), lines.end()) << line;
}

TEST_F(Tables, APatchChangesAConstantAndAText) {
  forgeSample();
  // Fills the shared tables with the unpatched values first, so the second load has to replace
  // them.
  loadGameData(path("asset"));
  const std::string id = std::to_string(kv_ConstTIDs::BTN_OK);
  // The list names both files by the paths they have below the asset folder, and they are written
  // under the same paths below.
  write("patch/patch.xml",
        "<patch><pack key='pack_0_1' begin='0' end='1'><file key='const/const_vars.dat' deflate='true'/>"
        "<file key='l10n/data/jpn/texts.xml' deflate='true'/></pack></patch>");
  write("patch/const/const_vars.dat", R"({"INSTANTMGR_COUNT_VISIBLE": 7})");
  write("patch/l10n/data/jpn/texts.xml", "<All><Text Key='" + id + "' Text='Fine'/></All>");
  forgeFolder(path("patch"), path("server"));
  // Has to come before installing, since installPatches() is told only where the patches come from
  // and not where they go.
  platform::setStorageFolder(path("storage"));
  installPatches(path("server"));

  // The second folder holds the installed patch, and its files win over those of the first.
  EXPECT_TRUE(loadGameData(path("asset"), path("storage")));
  EXPECT_EQ(kv_ConstVars::INSTANTMGR_COUNT_VISIBLE, 7);
  EXPECT_EQ(kv_TextL10N::INST().Get(kv_ConstTIDs::BTN_OK), "Fine");
  EXPECT_FALSE(checkTexts().empty());  // the patched file has no other text
}

TEST_F(Tables, ForgeRefusesWhatTheClientWouldPassOver) {
  // Holds five mistakes at once: a table and a category with misspelled names, a key that stands
  // twice, and an attribute and a child element that the row has no place for.
  write("asset/tables/skills.xml",
        "<Tables><SkillInfo><Row Key='fire' Colour='Red'><Text Name='x'/></Row>"
        "<Row Key='fire'/><Row Key='ice' Category='Actve'/></SkillInfo><SkilInfo/></Tables>");
  try {
    forgeFolder(path("asset"), path("made"));
    // Reached only if nothing was thrown. FAIL() returns from the test and throws nothing itself,
    // so the catch below doesn't see it.
    FAIL();
  } catch (const std::runtime_error& error) {
    // One exception carries all the mistakes, a line for each. The unknown table comes first
    // although it stands last in the source, and the second row called fire is told apart as "fire
    // 2".
    EXPECT_STREQ(error.what(),
                 "skills.xml: no table is called SkilInfo\n"
                 "SkillInfo fire 2: its name or its id stands twice\n"
                 "SkillInfo fire: it has no place for Colour\n"
                 "SkillInfo fire: it has no place for Text\n"
                 "SkillInfo ice: nobody knows the Category \"Actve\"");
  }
}

}  // namespace
