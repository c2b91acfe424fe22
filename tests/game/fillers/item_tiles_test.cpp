/*
 * Fills list rows with hand-made data and checks what the tiles show, which taps they answer and
 * what they leave running. The tests build items, pass them to list() or setData() and read the
 * tiles back through dump() or by visibility. ListHand does the tapping, and the callbacks stored
 * in the data report back through locals captured by reference. Where a case needs unusual table
 * values, a ChangedRow alters the row before the tile is filled from it.
 */
#include "data/tables/characters/class_tables.h"
#include "data/tables/combat/skill_tables.h"
#include "data/tables/items/reward_tables.h"
#include "effect/effect_mgr.h"
#include "game/fillers/items/item_ui_helper.h"
#include "game/fillers/skills/skill_fillers.h"
#include "game/fillers/skills/skill_tile.h"
#include "game/items/costumes/costume_tile.h"
#include "game/items/crafting/upgrade_tile.h"
#include "game/party/classes/class_tile.h"
#include "game/worldmap/reward_tiles.h"
#include "support/stages/tile_stage.h"

namespace {

using Category = MissionRewardCategoryType;

struct ItemTiles : TileStage {
  ItemTiles() : TileStage("item_rows") {}
};

TEST_F(ItemTiles, ARewardRunsOnlyItsOwnEffectsAndOnlyThePreviewTakesTaps) {
  const kv_NormalRewardType rows[] = {{.m_eCategory = Category::Item, .m_eRareHighlight = 2},
                                      {.m_eCategory = Category::Coupon, .m_eRareHighlight = 1},
                                      {.m_eCategory = Category::Fellow, .m_eRareHighlight = 3}};
  const int cids[] = {itemNamed("festival_dress"), 2, FellowCID::names().value("odile")};
  std::vector<kv_ListItem> rewards;
  std::vector<int> tapped;
  // The loop takes the rows by reference because every reward stores the address of its row, so
  // the array has to outlive both lists.
  for (const kv_NormalRewardType& row : rows) {
    const auto reward = kv_Make<db_MissionNormalReward>();
    reward->m_itemCID = cids[rewards.size()], reward->m_eCategoryType = row.m_eCategory, reward->m_nRewardValue = 3;
    reward->m_IconType = "ITEM_BOOSTER", reward->m_nIconIndex = 2, reward->m_eItem_Grade = 1;
    reward->m_normalRwdType = &row, reward->m_nRareHighlight = row.m_eRareHighlight;
    reward->m_Function = [&](int cid, int category) { tapped = {cid, category}; };
    rewards.push_back(reward);
  }
  auto& preview = list<kv_TileRewardPreview>("list_preview", rewards);
  auto& result = list<kv_TileMissionNormalReward>("list_result", rewards);
  robot.picture("rewards");
  EXPECT_EQ(dump(*result.GetItemRenderer(1)), "ITEM_BOOSTER 2 grade1 x3|");
  // Index 3 lies past the three rewards: the preview hides its spare tile, while the result list
  // keeps it on show.
  EXPECT_EQ(std::pair(preview.GetItemRenderer(3)->visible(), result.GetItemRenderer(3)->visible()),
            std::pair(false, true));
  ListHand(robot, result).tap(0);
  EXPECT_TRUE(tapped.empty());
  ListHand(robot, preview).tap(2);
  EXPECT_EQ(tapped, (std::vector{cids[2], int(Category::Fellow)}));

  expectReusable(preview), expectReusable(result);
  // Both lists share one effect manager, so the six are counted over them together. The number
  // falls to two once the preview's first tile takes the second reward and the result list is
  // emptied.
  EXPECT_EQ(kv_EffectMgr::INST->Length(), 6);
  preview.GetItemRenderer(0)->setData(rewards[1]);
  result.DataProvider().removeAll();
  EXPECT_EQ(kv_EffectMgr::INST->Length(), 2);
}

TEST_F(ItemTiles, AnUpgradeRowIsChosenByItsButtonAndShownByItsIcon) {
  using Row = kv_TileItemUpgrade::Row;
  std::uint32_t chosen = 0;
  const auto row = [&](std::uint32_t uid, bool isChosen) {
    return kv_ToListItem(Row{const_cast<kv_ItemBase*>(ownedItem(uid)), false,
                             [&](kv_TileItemUpgrade& tile) { chosen = tile.itemUID(); }, isChosen});
  };
  setSharpness(NOTCHED_SWORD, 0);
  auto& items = list<kv_TileItemUpgrade>("list_upgrade", {row(NOTCHED_SWORD, true), row(BROOK_SWORD, false)});
  expectReusable(items);
  ListHand hand(robot, items);
  EXPECT_EQ(robot.text(hand.row(0, "item_button")) + robot.text(hand.row(1, "item_level")), "ChosenLv5");
  hand.tap(1, "item_button");
  EXPECT_EQ(chosen, BROOK_SWORD);
  robot.picture("upgrade");
  // The icon leads to the item's own view, where the sharpness set to 0 above reads as 0/100.
  hand.tap(0, "item_icon");
  robot.until([&] { return robot.sees("0/100"); });
}

TEST_F(ItemTiles, ACostumeRowColoursOnlyWhatItsOwnItemLacks) {
  ChangedRow sword(itemRow("brook_sword"));
  // Class and level are set beyond what the player meets; the zero grade and zero name id give the
  // "-" and the empty name in the dump.
  sword->m_cidRequire_Class = ClassCID::names().value("archer"), sword->m_nRequire_BaseLevel = 9,
  sword->m_eItem_Grade = 0, sword->m_nName_TID = 0;
  setSharpness(BROOK_SWORD, 0);
  auto& items =
      list<kv_TileCostumeList>("list_costume", {kv_Make<db_CostumeEquip>(itemNamed("brook_sword"), BROOK_SWORD),
                                                kv_Make<db_CostumeEquip>(itemNamed("straw_hat"), STRAW_HAT)});
  EXPECT_EQ(dump(*items.GetItemRenderer(0)),
            "ITEM_WEAPON 2 element2 tinted||Class(unmet)|Archer(unmet)|Grade|-|From level 9(unmet)|");
  EXPECT_EQ(dump(*items.GetItemRenderer(1)), "ITEM_COS_HELM 1 grade2|Straw hat|Class|Any|Grade|2|From level 1(met)|");
  expectReusable(items);

  ListHand hand(robot, items);
  hand.tap("Straw hat");
  robot.until([&] { return items.GetItemRenderer(1)->isSelect(); });  // with no equipment screen to tell
  robot.picture("costumes");
  hand.tap(1, "icon_item");
  robot.until([&] { return robot.sees("Shade for one."); });
}

TEST_F(ItemTiles, ASkillRowShowsThePanelsOfItsSkill) {
  const auto* itsClass = kv_DataFactory::Class().Get(ClassCID::names().value("swordsman"));
  const kv_SkillInfoType* cleave = kv_DataFactory::Skill().Get(SkillCID::names().value("cleave"));
  ChangedRow skill(cleave);
  kv_ItemRenderer& tile = *list<kv_TileFellowSwitch>("list_skill", {nullptr}).GetItemRenderer(0);
  // The one tile is refilled for each case, so a panel left over from the case before would turn
  // up in the string.
  const auto panels = [&](kv_ListItem item) {
    tile.setData(item);
    std::string shown;
    for (const std::string name : {"empty", "active", "passive", "synergy"})
      if (tile.Is_UIControlVisible("group_" + name)) shown += name + ' ';
    return shown;
  };
  skill->m_ConditionEffect = {};
  EXPECT_EQ(panels(kv_Make<db_SkillInfo>(cleave, itsClass, "auto")), "active ");
  // The row is changed in place, so cleave now reads as passive, and the condition set here adds
  // the synergy panel.
  skill->m_eCategory = SkillCategoryType::Passive, skill->m_ConditionEffect.m_eCondition = 1;
  EXPECT_EQ(panels(kv_Make<db_SkillInfo>(cleave, itsClass, "passive")), "passive synergy ");
  // Without a class no panel shows, not even the empty one, which is kept for a null item.
  EXPECT_EQ(panels(kv_Make<db_SkillInfo>(cleave, nullptr, "passive")), "");
  EXPECT_EQ(panels(nullptr), "empty ");
}

TEST_F(ItemTiles, AClassRowIsDarkUntilThePlayerMayTakeIt) {
  const auto row = [](std::string_view key, bool isCurrent, bool isEnabled) {
    const auto row = kv_Make<ClassData>();
    row->clsInfo = kv_DataFactory::Class().Get(ClassCID::names().value(key));
    row->current = isCurrent, row->enable = isEnabled;
    return row;
  };
  auto& classes = list<Party_Class_Tile>(
      "list_class", {row("swordsman", true, true), row("ruffian", false, true), row("archer", false, false)});
  EXPECT_EQ(dump(*classes.GetItemRenderer(0)), "CLASS 1|Swordsman|Class Lv 3/10|Now|");
  EXPECT_EQ(dump(*classes.GetItemRenderer(2)), "CLASS 12|Archer|Class Lv 1/5|");
  expectReusable(classes);
  ListHand(robot, classes).tap("Archer");
  robot.wait(100);
  robot.picture("classes");
  EXPECT_TRUE(classes.GetItemRenderer(2)->Is_UIControlVisible("panel_selected"));
  // Refilling the same tile with an enabled row has to bring its colour back to the identity
  // matrix.
  classes.GetItemRenderer(2)->setData(row("archer", false, true));
  EXPECT_EQ(classes.GetItemRenderer(2)->LocalColor(), kv_ColorMatrix::IDENTITY);
}

}  // namespace
