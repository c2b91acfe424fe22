/*
 * Checks the pages that tell about a fellow, a class or the dragon: role, stats, growth, and the
 * difference between two states of one fellow. A case fills a page from the fellow model or the
 * tables and compares the dump of its texts, where a label's state follows in brackets. Pages are
 * filled again and again without being reset, so the cases also show what a second filling
 * replaces or hides.
 */
#include "data/tables/characters/class_tables.h"
#include "data/tables/items/item_tables.h"
#include "game/fillers/characters/comparison_fillers.h"
#include "game/fillers/characters/dragon_fillers.h"
#include "game/fillers/characters/info_tab_fillers.h"
#include "player/fellows/fellow_model.h"
#include "support/stages/item_stage.h"
#include "ui/controls/skinable.h"
#include "ui/lists/list_control.h"
#include "world/actors/equip_item_status.h"

namespace {

using namespace qd_UIDataSettingHelper_Tab;

struct InfoTabs : testing::Test {
  // The pages are nested: the screen holds a kv_Skinable, and the controls to fill are in the
  // layer that it has as its content.
  kv_CoreLayerUI& page(const std::string& id) const { return *screen.FindCustomId<kv_Skinable>(id)->Content(); }
  std::string filled(const CFellowData* fellow) {
    SetTabRoleBase(&page("skin_role"), fellow);
    SetTabStatBase(&page("skin_stat"), fellow);
    SetTabStatImpv(&page("skin_growth"), fellow, 1);
    robot.wait(100);
    return dump(page("skin_role")) + '\n' + dump(page("skin_stat")) + '\n' + dump(page("skin_growth"));
  }

  ItemStage robot;
  kv_CoreLayerUI& screen = robot.open("fellow_pages");
};

TEST_F(InfoTabs, APageTellsAllAboutAFellowAndClearsForNone) {
  EXPECT_EQ(filled(kv_UserDB::FellowModel().GetFellowData(BRAM)),
            "Bram|ELEMENTAL 4|WEAPON_TYPE_FELLOW 5|icon|Lv5|Melee|22%|Wrestler|Rank|+0/+4|Breakthroughs|0/2|"
            "ETC_32 1|Fighter|ETC_32 5|Close combat|ETC_32 7|Sturdy|\n"
            "Hit points|416|Attack|38|Defence|25|Crit. damage|×1.5|Crit. rate|4%|Harms everybody alike.|\n"
            "Hit points|460|to|1538|Attack|36|to|188|Defence|21|to|101|Crit. damage|×1.5|to|×1.5|"
            "Crit. rate|5%|to|5%|Harms everybody alike.|");
  robot.picture("bram");
  // This follows the filling with Bram on purpose. Without a fellow the role page loses his name,
  // level and class, while the stat pages keep the numbers written last and change only the text
  // on enemies.
  EXPECT_EQ(filled(nullptr),
            "|ELEMENTAL 0|WEAPON_TYPE_FELLOW 0|||22%||Rank||Breakthroughs|0/0|"
            "ETC_32 1|Fighter|ETC_32 5|Close combat|ETC_32 7|Sturdy|\n"
            "Hit points|416|Attack|38|Defence|25|Crit. damage|×1.5|Crit. rate|4%|Plain blow|\n"
            "Hit points|460|to|1538|Attack|36|to|188|Defence|21|to|101|Crit. damage|×1.5|to|×1.5|"
            "Crit. rate|5%|to|5%|Plain blow|");
}

TEST_F(InfoTabs, TheDifferenceIsThatOfWhoIsShown) {
  const CFellowData fellow = *kv_UserDB::FellowModel().GetFellowData(BRAM);
  CFellowData better = fellow;
  ++better.m_sLevel;
  // One level is worth 437 - 416 = 21 hit points. The amount is written without a sign, and only
  // the colour tells whether the fellow shown is the better one. Equal fellows, or none to compare
  // with, hide the difference. The first pair comes again after that to see that the difference
  // returns.
  const std::pair<const CFellowData*, const CFellowData*> shownAndOther[] = {
      {&better, &fellow}, {&fellow, &better}, {&fellow, &fellow}, {&better, &fellow}, {&better, nullptr}};
  const char* expected[] = {"437|(  21)(met)|", "416|(  21)(coloured)|", "416|Attack|", "437|(  21)(met)|",
                            "437|Attack|"};
  for (int i = 0; const auto& [shown, other] : shownAndOther) {
    SetTabStatBase(&page("skin_stat"), shown, other);
    // The dump has to begin with the expected text, hence position 0. The counter has already
    // moved on when the message is written, so the first pair is reported as 1.
    EXPECT_EQ(dump(page("skin_stat")).find(std::string("Hit points|") + expected[i++]), 0u) << i;
  }
}

TEST_F(InfoTabs, WhatALevelIsSaidToBringIsWhatIsReadAfterwards) {
  kv_CoreLayerUI& stats = page("skin_stat");
  // Skips ahead to the first digit, because a difference is written as (  21) with a bracket and
  // blanks in front. The reading stops at the closing bracket.
  const auto number = [&](const std::string& id) {
    const std::string text = stats.FindCustomId_Safety<kv_TextLabel>(id).text();
    return std::atoi(text.c_str() + text.find_first_of("0123456789"));
  };
  CFellowData before = *kv_UserDB::FellowModel().GetFellowData(BRAM), after = before;
  // Bram starts at level 5, so the steps run from 5 to 6 up to 19 to 20.
  for (; before.m_sLevel < 20; before = after) {
    ++after.m_sLevel;
    for (const std::string stat : {"label_hp", "label_atk"}) {
      // The page is first filled with the lower level alone to read its number, then with the
      // higher one and the difference. The sum has to be exact at each step, as in 416 + 21 = 437,
      // so rounding may not make the difference disagree with the two numbers that a player sees.
      SetTabStatBase(&stats, &before);
      const int now = number(stat);
      SetTabStatBase(&stats, &after, &before);
      EXPECT_EQ(now + number(stat + "_compare"), number(stat)) << stat << " at level " << after.m_sLevel;
    }
  }
}

// A weapon in hand decides, even a plain one.
TEST_F(InfoTabs, TheTextOnEnemiesFollowsTheWeaponOrTheClass) {
  kv_CoreLayerUI& stats = page("skin_stat");
  const int swordsman = ClassCID::names().value("swordsman");
  const auto told = [&](const kv_EquipItemStatus* worn) {
    SetStat_SlayerInfo(&stats, swordsman, worn);
    return robot.text({stats, "label_slayer_desc"});
  };
  kv_EquipItemStatus worn(1);
  // With nothing in hand, the text is that of the swordsman's class.
  EXPECT_EQ(told(&worn), "Harms everybody alike.");
  worn.EquipItem(kv_WornItem::of(itemNamed("notched_sword"), 1));
  ChangedRow effects(kv_DataFactory::ItemEquipmentEffectInfo().Get(itemNamed("notched_sword")));
  // The sword stays in hand while its row is changed, so the text has to be taken from the row at
  // each call. An attack type of None then gives the plain text and does not fall back to that of
  // the class.
  effects->m_eAttack_Type = AttackType::Crush;
  EXPECT_EQ(told(&worn), "Machines take 120 %.");
  effects->m_eAttack_Type = AttackType::None;
  EXPECT_EQ(told(&worn), "Plain blow");
}

TEST_F(InfoTabs, AnotherClassAndTheDragonAreShownWithTheirModels) {
  kv_CoreLayerUI &stats = page("skin_stat"), &figure = robot.open("cut_in");
  const auto* ruffian = kv_DataFactory::Class().Get(ClassCID::names().value("ruffian"));
  // The same filler is run on two different layers, one for the numbers and one for the figure.
  // The dragon later goes into the same two and has to replace the ruffian there.
  for (kv_CoreLayerUI* layer : {&stats, &figure}) qd_UIDataSettingHelper::SetClassComparisonInfo(layer, ruffian);
  robot.wait(500);
  robot.picture("ruffian");
  EXPECT_EQ(dump(stats), "Hit points|526|Attack|90|Defence|19|Crit. damage|×1.6|Crit. rate|9%||");

  for (kv_CoreLayerUI* layer : {&stats, &figure}) qd_UIDataSettingHelper::SetDragonInfo(layer);
  robot.wait(500);
  robot.picture("dragon");
  EXPECT_EQ(dump(stats), "Hit points|1468|Attack|126|Defence|63|Crit. damage|×1.5|Crit. rate|5%||");
}

TEST_F(InfoTabs, AGrowthStepTellsWhatItChanges) {
  kv_CoreLayerUI& panel = robot.open("growth_panel");
  auto& skills = *panel.FindCustomId<kv_ListControl>("list_skill");
  skills.SetVisible_NoAnim(false);  // without a tile
  const CFellowData* bram = kv_UserDB::FellowModel().GetFellowData(BRAM);
  qd_UIDataSettingHelper::SetReinforceComparisonInfo(&panel, bram);
  qd_UIDataSettingHelper::SetCombineComparisonInfo(&panel, bram, 5, 20);
  EXPECT_EQ(dump(panel), "+0|+1|Lv5|Lv20 MAX||(+318)(met)||||");
  qd_UIDataSettingHelper::SetBreakthroughComparisonInfo(&panel, bram, 0);
  // The gain of 44 is the 460 hit points after the step less the 416 that the stat page shows for
  // Bram now. The levels written by the earlier fillers are still there, since this one leaves
  // them alone.
  EXPECT_EQ(dump(panel), "+0|+1|Lv5|Lv20 MAX|Foreman Bram|(+44)(met)|460|1538||");
  qd_UIDataSettingHelper::SetDragonFullStatInfo(&panel);
  qd_UIDataSettingHelper::SetDragonSkillInfo(&panel);
  EXPECT_EQ(robot.text({panel, "label_total_hp"}), "1468");
  // The list gets its two skills although it is hidden, so the data can be checked even when no
  // tile is made.
  EXPECT_EQ(skills.DataProvider().length(), 2);
}

}  // namespace
