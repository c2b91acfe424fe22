/*
 * Fills a panel with data of the player, a fellow, a class or a guild member and compares what is
 * then visible with one expected string. The panel is opened, the filler writes to the controls
 * whose ids carry the given prefix and suffix, and the control tree is walked into "id=value|"
 * parts. Because hidden and empty controls leave no part, a full comparison also catches a filler
 * that writes too much. Some cases change table rows first to reach limits that the ordinary data
 * does not have.
 */
#include "game/fillers/characters/character_fillers.h"

#include <ctime>

#include "data/actor_records.h"
#include "data/tables/characters/class_tables.h"
#include "data/tables/characters/fellow_tables.h"
#include "data/tables/combat/skill_tables.h"
#include "game/fillers/characters/experience_fillers.h"
#include "game/fillers/characters/stat_fillers.h"
#include "game/fillers/skills/skill_fillers.h"
#include "player/buff_models.h"
#include "player/fellows/fellow_model.h"
#include "protocol/messages/shop_messages.h"
#include "protocol/records/profile_records.h"
#include "support/stages/item_stage.h"
#include "ui/controls/entity_renderer.h"
#include "ui/controls/image_material.h"
#include "ui/lists/list_control.h"

namespace {

using namespace qd_UIDataSettingHelper;

// What a panel shows, each with the part of its id that tells it apart.
std::string written(const kv_CoreLayerUI& screen, const kv_CoreControl& control) {
  // A hidden control hides its whole subtree, so nothing below it is read.
  if (!control.visible()) return "";
  std::string id(screen.SearchCustomIDBy(control.GetID()));
  // Four characters go in all, two at each end: "a_label_name_z" becomes "label_name".
  if (id.starts_with("a_")) id = id.substr(2, id.size() - 4);
  std::string shown, below;
  // Stars have no text, so their x position stands for them. With no visible star the group is
  // handled like any other control.
  if (id == "group_grade")
    for (const auto& star : control.Children())
      if (star->visible()) below += fmt::format("star {}|", star->local_x());
  if (!below.empty()) return below;
  if (const auto* model = dynamic_cast<const kv_UIEntityRenderer*>(&control)) {
    if (model->GetTargetEntity()) shown = "yes";
  } else if (const auto* image = dynamic_cast<const kv_ImageMaterial*>(&control)) {
    const auto& part = image->rates();
    // A cropped image gives its horizontal range. An uncropped one reads "yes", except for
    // experience bars, which leave no part when full; a bar missing from an expected string is
    // therefore full or untouched, while "1 to 1" is an empty right half.
    if (part.u0 != 0 || part.u1 != 1) shown = fmt::format("{:.4g} to {:.4g}", part.u0, part.u1);
    else if (!id.starts_with("img_exp")) shown = "yes";
  } else if (const auto* list = dynamic_cast<const kv_ListControl*>(&control)) {
    // Only rows that are skills count, and each gives its type, so the string also shows their
    // order.
    for (int i = 0; i < list->DataProvider().length(); ++i)
      if (const auto* row = list->DataProvider().getItemAt<db_SkillInfo>(i)) shown += row->type() + ' ';
  } else if (!id.empty() || control.Children().empty()) {
    // A control with children gives no text of its own; its children speak for it. For a leaf the
    // last character of the dump is cut off.
    shown = control.Children().empty() ? dump(control) : "";
    if (!shown.empty()) shown.pop_back();
  }
  if (shown == "None 0") shown.clear();
  // The children of a list are skipped, as its rows were already read from the data provider.
  if (!dynamic_cast<const kv_ListControl*>(&control))
    for (const auto& child : control.Children()) below += written(screen, *child);
  return shown.empty() ? below : fmt::format("{}{}{}|", id, id.empty() ? "" : "=", shown) + below;
}

const kv_ClassInfoType* classNamed(std::string_view key) {
  return kv_DataFactory::Class().Get(ClassCID::names().value(key));
}

// Opens the panel again for each fill and hands the filler the prefix and suffix, so controls are
// found only if the filler adds both to its ids.
struct CharacterFillers : testing::Test {
  std::string filled(const std::function<void(const Panel&)>& fill) {
    kv_CoreLayerUI& screen = stage.open("filler_panel");
    fill({&screen, "a_", "_z"});
    return written(screen, screen);
  }

  ItemStage stage;
  // Members are initialised in the order of declaration, so this lookup must stay below the stage
  // to run after it is set up.
  const CFellowData* bram = kv_UserDB::FellowModel().GetFellowData(BRAM);
};

// The short and the full panel must agree on the totals, such as 658 HP, but only the full one
// splits off the (+40) that comes from items.
TEST_F(CharacterFillers, WriteThePlayerAsHeIsNow) {
  const auto player = [](auto& panel) { SetPlayerInfo(panel); };
  EXPECT_EQ(filled(player),
            "label_name=ann|label_base_level=Lv8|label_class_level=Lv3|label_full_class_level=Rank 3/10|"
            "label_range=Melee|label_hp=658|label_atk=96|label_def=37|label_crtd=×1.5|label_crtr=5%|"
            "icon_element=ELEMENTAL 7|icon_class=CLASS 1|entity_model=yes|");
  const auto full = [](auto& panel) { SetPlayerFullStatInfo(panel); };
  EXPECT_EQ(filled(full),
            "label_total_hp=658|label_itembonus_hp=(+40)|label_total_atk=96|label_itembonus_atk=(+21)|"
            "label_total_def=37|label_total_crtd=×1.5|label_total_crtr=5%|label_no_boost=no boost|");
  // An active buff adds its own label, here (+3) on defence, and removes the "no boost" text.
  stage.push(CPacket_UPDATE_BUFF_NOTIFY{{{kv_BuffModel::DEFENCE, 1000}}});
  EXPECT_NE(filled(full).find("label_buff_def=(+3)|"), std::string::npos) << filled(full);
  EXPECT_EQ(filled(full).find("no boost"), std::string::npos);
  EXPECT_EQ(filled([](auto& panel) { SetClassInfo(panel, classNamed("ruffian")); }),
            "label_name=Ruffian|label_full_class_level=Class Lv 2/10|icon_class=CLASS 3|");
}

// The class level is shown one lower than it is stored, so a stored 3 reads +2. Experience of
// 40/180 gives 22% as text, rounded down, and 0.2222 as the width of the bar.
TEST_F(CharacterFillers, WriteAFellowWithItsMarksAndStars) {
  const auto fellow = [&](auto& panel) { SetFellowInfo(panel, bram); };
  EXPECT_EQ(filled(fellow),
            "label_name=Bram|label_base_level=Lv5|label_class_level=+0|label_full_class_level=Rank +0/+4|"
            "label_full_promotion=Breakthrough 0/2|label_range=Melee|label_exp_percent=22%|label_hp=416|label_atk=38|"
            "label_def=25|label_crtd=×1.5|label_crtr=4%|icon_element=ELEMENTAL 4|icon_class=WEAPON_TYPE_FELLOW 5|"
            "icon_portrait=FELLOW 1|icon_portrait2=FELLOW 1 grade1 element4 level5|entity_model=yes|"
            "img_exp=0 to 0.2222|star 87|");

  ChangedRow row(kv_DataFactory::Fellow().Get(bram->m_FellowCID));
  // The copy keeps the changes to levels away from the fellow that the player owns.
  CFellowData strong = *bram;
  strong.m_sClassLevel = 3, strong.m_sLevel = row->m_nFellow_BaseLv_Limit;
  row->m_eFellowSpecificType = FellowSpecificType::DragonExpFellow, row->m_eFellow_Rarity = FellowRarityType::Rare;
  const std::string shown = filled([&](auto& panel) { SetFellowInfo(panel, &strong); });
  // Stars are centred on x 87: one star stands there, and three stand at 46, 87 and 128, 41 apart.
  for (const char* part : {"label_class_level=+2|label_simple_class_level=+2|", "=Rank +2/+4|", "percent=100%|",
                           "icon_sub=ETC_64 205|", "star 46|star 87|star 128|"})
    EXPECT_NE(shown.find(part), shown.npos) << part << " is not in " << shown;
  EXPECT_EQ(shown.find("label_base_level"), shown.npos);
  EXPECT_EQ(filled([&](auto& panel) { SetFellowInfoEx(panel, bram); }), "img_grade_big_text=01.png|");
}

// The element follows the member's weapon if there is one. A member with the player's own name is
// filled from the player's data instead.
TEST_F(CharacterFillers, WriteAGuildMemberAndThePlayerAmongThem) {
  constexpr int DAY = 86400;
  CGuildMember member{
      .m_sGuildMemberLevel = 1, .m_wstrUserName = "Ida", .m_sGender = 2, .m_sClassLevel = 4, .m_sLevel = 9};
  member.m_nClass = ClassCID::names().value("archer"), member.m_sDragonLv = 2, member.m_bIsOnline = true;
  const auto shown = [&](int away) {
    // The time is taken anew for each fill, so the age is right to within the moment the fill
    // takes.
    member.m_nLastLoginTime = int(std::time(nullptr)) - away;
    return filled([&](auto& panel) { SetGuildMemberInfo(panel, member); });
  };
  const std::string ida = shown(5 * 3600);
  EXPECT_EQ(ida,
            "label_name=Ida|label_base_level=9|label_class_level=4|label_dragon_level=2|"
            "label_friend_skill_name=A friend's bow|label_last_login_time=Today|icon_element=ELEMENTAL 3|"
            "icon_class=CLASS 12|icon_dragon=ELEMENTAL_DRAGON 7|icon_friend_skill=SKILL 20|online|master|");
  // Ages are rounded down and a month is 30 days. The minute short of 30 days leaves room for the
  // clock to move on before the fill. A login in the future, as with a clock that is ahead, still
  // reads "Today".
  const std::pair<int, const char*> times[] = {
      {-DAY, "Today"}, {30 * DAY - 60, "29 d ago"}, {30 * DAY, "1 mo ago"}, {400 * DAY, "1 y ago"}};
  for (const auto& [away, text] : times) EXPECT_NE(shown(away).find(text), std::string::npos) << shown(away);
  const int blade = ItemCID::names().value("brook_sword");
  const ChangedRow forEveryClass(kv_DataFactory::ItemBaseInfo().Get(blade));
  // The member is an archer, so the sword's demand for a class is lifted before she gets it; her
  // element icon then changes from 3 to 2.
  forEveryClass->m_cidRequire_Class = 0;
  member.m_nEquipWeaponItemCID = blade;
  EXPECT_NE(shown(0).find("icon_element=ELEMENTAL 2|"), std::string::npos) << shown(0);
  // Now level 8, class level 3 and dragon level 1 appear, not the 9, 4 and 2 set in the record
  // above.
  member.m_wstrUserName = "ann";
  EXPECT_EQ(shown(0),
            "label_name=ann|label_base_level=8|label_class_level=3|label_dragon_level=1|"
            "label_friend_skill_name=A friend's sword|label_last_login_time=Today|icon_element=ELEMENTAL 7|"
            "icon_class=CLASS 1|icon_dragon=ELEMENTAL_DRAGON 7|icon_friend_skill=SKILL 15|online|master|");
}

// The bar consists of two halves, each showing its own part of the progress: 180/660 is 0.2727, so
// the left half is filled to twice that, 0.5455, and the right one is empty.
TEST_F(CharacterFillers, WriteExperienceUpToTheLimitAndBeyondByFeeding) {
  EXPECT_EQ(filled([](auto& panel) { SetPlayerExpInfo(panel); }),
            "label_exp=180/660|label_exp_percent=27%|label_exp_base_level=Lv8|img_exp_left=0 to 0.5455|"
            "img_exp_right=1 to 1|");
  ChangedRow ruffian(classNamed("ruffian"));
  const auto inClass = [&] { return filled([&](auto& panel) { SetClassExpInfo(panel, classNamed("ruffian")); }); };
  EXPECT_EQ(inClass(),
            "label_exp=100/350|label_exp_percent=28%|label_exp_level=Class Lv2|img_exp=0 to 0.2857|"
            "img_exp_left=0 to 0.5714|img_exp_right=1 to 1|");
  // The class is at level 2, so this makes that its last level. Both numbers are then 200 higher
  // than before, and the percentage is a fixed 100%, not the 54% that 300/550 would give.
  ruffian->m_nMaxLevelLimit = 2;
  EXPECT_EQ(inClass(), "label_exp=300/550|label_exp_percent=100%|label_exp_level=Class Lv2 MAX|");

  ChangedRow row(kv_DataFactory::Fellow().Get(bram->m_FellowCID));
  row->m_nFellow_BaseLv_Limit = 8;
  // The fellow starts with 40/180 at level 5. Adding 200 makes 240, which is cut to 180/180 if the
  // level stays, or leaves 60/240 at level 6, a quarter of the bar. Adding 700 passes 180, 240 and
  // 312 and leaves 8 for the bar, while the text stays at 312/312.
  const struct {
    int added, levelAfter;
    const char* shown;
  } meals[] = {
      {0, 5, "label_exp=40/180|label_exp_expect_add=0|img_exp_expect_left=0 to 0.4444|img_exp_expect_right=1 to 1|"},
      {200, 5, "label_exp=180/180|label_exp_expect_add=200|"},
      {200, 6,
       "label_exp=60/240|label_exp_expect_add=200|label_exp_after_level=Lv6|img_exp_left=0 to 0|"
       "img_exp_right=1 to 1|img_exp_expect_left=0 to 0.5|img_exp_expect_right=1 to 1|img_levelup_mark=yes|"},
      {700, 8,
       "label_exp=312/312|label_exp_expect_add=700|label_exp_after_level=MAX|img_exp_left=0 to 0|"
       "img_exp_right=1 to 1|img_exp_expect_left=0 to 0.0404|img_exp_expect_right=1 to 1|img_levelup_mark=yes|"}};
  // The level after the meal is an argument, which is why the same 200 can be shown with and
  // without a level gained.
  for (const auto& meal : meals)
    EXPECT_EQ(filled([&](auto& panel) { SetCombineExpectInfo(panel, bram, meal.added, meal.levelAfter); }), meal.shown);
}

// RAW takes the direction from the exact values, ROUNDED from the values as they are displayed.
TEST_F(CharacterFillers, CompareStatsByEitherTestOfTheSign) {
  using namespace qd_CharStatsHelper;
  kv_StatDictionary before, after;
  const std::tuple<StatKey, double, double> changes[] = {{E_STAT_TYPE_HP_TOTAL, 100, 100.5},
                                                         {E_STAT_TYPE_ATK_TOTAL, 50, 47},
                                                         {E_STAT_TYPE_DEF_TOTAL, 10.1, 9.9},  // reads 10 and 9
                                                         {E_STAT_TYPE_CRITICAL_TOTAL, 1.5, 1.504},
                                                         {E_STAT_TYPE_CRITICAL_RATE_TOTAL, 5, 5}};
  for (const auto& [key, was, is] : changes) before.set(key, was), after.set(key, is);
  const auto compared = [&](SignTest test) {
    return filled([&](auto& panel) { showStatDifferences(panel, before, after, test); });
  };
  // HP goes from 100 to 100.5, so RAW shows an up arrow beside a difference of 0. The equal
  // critical rate leaves no part in either mode.
  EXPECT_EQ(compared(SignTest::RAW),
            "label_hp_compare=(  0)(met)|label_atk_compare=(  3)(coloured)|label_def_compare=(+1)(coloured)|"
            "label_crtd_compare=(  ×0)(met)|img_hp_up=yes|img_atk_down=yes|img_crtd_up=yes|");
  // Changes too small to be displayed, those of HP and critical damage, now vanish along with
  // their arrows.
  EXPECT_EQ(compared(SignTest::ROUNDED),
            "label_atk_compare=(  3)(coloured)|label_def_compare=(+1)(coloured)|img_atk_down=yes|");
}

// Looks first at the rows that the panels list, then at the order the list functions return for
// different levels.
TEST_F(CharacterFillers, ListTheSkillsOfAClassInTheirOrder) {
  const kv_ClassInfoType* swordsman = classNamed("swordsman");
  const auto players = [](auto& panel) { SetPlayerSkillInfo(panel); };
  EXPECT_EQ(filled(players), "list_skill=manual manual auto passive |");
  ChangedRow sword(kv_DataFactory::ItemEquipmentEffectInfo().Get(itemNamed("notched_sword")));
  // Giving the sword a skill adds a row of type "weapon" at the end of the player's list.
  sword->m_cidSkillEffect_SkillCID = SkillCID::names().value("cleave");
  EXPECT_EQ(filled(players), "list_skill=manual manual auto passive weapon |");
  const auto compared = [&](auto& panel) { SetClassComparisonSkillInfo(panel, swordsman); };
  EXPECT_EQ(filled(compared), "list_skill=manual manual auto passive weapon |");
  const ChangedRow forAll(itemRow("notched_sword"));
  // The class comparison takes its weapon skill only from a weapon that demands this class, so
  // clearing the demand removes the row.
  forAll->m_cidRequire_Class = {};
  EXPECT_EQ(filled(compared), "list_skill=manual manual auto passive |");

  ChangedRow row(swordsman);
  const auto skill = [](std::string_view key) { return SkillCID(SkillCID::names().value(key)); };
  // Each entry has a skill, the level from which it is held, and whether it counts as
  // multi_passive. Cleave is listed twice, for levels 1 and 4, and is a manual skill of the class
  // as well.
  row->m_vecClass_Passive_Skill_Info = {
      {skill("cleave"), 1, true}, {skill("iron_skin"), 1, false}, {skill("ram"), 3, true}, {skill("cleave"), 4, true}};
  const auto order = [](const SkillRows& rows) {
    std::string keys;
    for (const auto& held : rows)
      keys += std::string(SkillCID::names().name(held->skill()->m_cidKey)) + ':' + held->type() + ' ';
    return keys;
  };
  // At level 2 only the two entries for level 1 count. The order is manual, auto, multi_passive,
  // passive.
  EXPECT_EQ(order(GetSkillList(swordsman, 2)), "cleave:manual ram:auto cleave:multi_passive iron_skin:passive ");
  // Here multi_passive comes first, and ram, held from level 3, stands before cleave, held from
  // level 1. The second cleave needs level 4 and is left out.
  EXPECT_EQ(order(GetMultiFellowSkillList(swordsman, 3)),
            "ram:multi_passive cleave:multi_passive iron_skin:passive war_banner:manual ");
  // The list for the tab starts with multi_passive too, but goes on with manual, auto and then
  // passive.
  EXPECT_EQ(order(qd_UIDataSettingHelper_Tab::GetSkillList(swordsman, 3, true)),
            "ram:multi_passive cleave:multi_passive cleave:manual shield_wall:manual ram:auto iron_skin:passive ");
  EXPECT_EQ(order(GetSkillList(swordsman, 0)), "");
}

// A filler has to return without effect when its row, its data or its controls are not there.
TEST_F(CharacterFillers, LeaveOtherLayoutsAndMissingRowsAlone) {
  // Ids that no table has are combined with negative levels, so a level used as an index before
  // the row is checked would show up here.
  const CFellowData unknown{.m_FellowCID = 9999, .m_ClassCID = 9999, .m_sLevel = -5, .m_sClassLevel = -5};
  const auto all = [&](const Panel& panel, const CFellowData* fellow, const kv_ClassInfoType* itsClass) {
    SetFellowInfo(panel, fellow), SetFellowInfoEx(panel, fellow), SetFellowFullStatInfo(panel, fellow);
    SetFellowExpInfo(panel, fellow), SetCombineExpectInfo(panel, fellow, 9999, 9999);
    SetFellowSkillInfo(panel, fellow), SetFellowMultiSkillInfo(panel, fellow);
    SetClassInfo(panel, itsClass), SetClassExpInfo(panel, itsClass), SetClassComparisonSkillInfo(panel, itsClass);
    SetFriendSkillInfo(panel, itsClass), SetFellowGrowthStatInfo(panel, fellow ? int(fellow->m_FellowCID) : 0, 9999);
  };
  EXPECT_EQ(filled([&](auto& panel) { all(panel, &unknown, nullptr), all(panel, nullptr, nullptr); }), "");
  for (const char* name : {"item_icons", "filler_panel_wrong"}) {
    kv_CoreLayerUI& other = stage.open(name);
    // The dump is taken before any filler runs; since none may change these layouts, one
    // comparison at the end covers them all.
    const std::string before = dump(other);
    all(&other, bram, classNamed("swordsman"));
    SetPlayerInfo(&other), SetPlayerFullStatInfo(&other), SetPlayerGrowthStatInfo(&other), SetPlayerExpInfo(&other);
    SetPlayerSkillInfo(&other), SetGuildMemberInfo(&other, {});
    showStatDifferences(&other, {}, {}, SignTest::RAW);
    EXPECT_EQ(dump(other), before);
  }
}

}  // namespace
