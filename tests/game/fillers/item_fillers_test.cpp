/*
 * Checks what the detail panel of an item says about weapons, rods, rings and materials. The three
 * fillers are run one after another on the same panel and all its texts are dumped. Values come
 * from the tables unless the uid belongs to an owned item of the same kind, whose own state then
 * counts. Several cases change rows of the tables to reach values that the sample data does not
 * have.
 */
#include "game/fillers/items/item_fillers.h"

#include "data/tables/combat/skill_tables.h"
#include "support/stages/item_stage.h"

namespace {

using namespace qd_UIDataSettingHelper;

void fillAll(const Panel& panel, int cid, std::uint32_t uid) {
  SetItemDetailDefaultInfo(panel, cid, uid);
  SetItemDetailWeaponEffectInfo(panel, cid, uid, 2);
  SetitemDetailWeaponSkillInfo(panel, cid);
}

struct ItemFillers : testing::Test {
  // With a uid of 0 there is no owned item, so the panel tells what the tables say.
  std::string filled(std::string_view key, std::uint32_t uid = 0) {
    fillAll({&screen, "a_", "_z"}, itemNamed(key), uid);
    return dump(screen);
  }
  // Looks for pieces of the dump and not for all of it. The bars inside a piece matter, since they
  // show that two texts stand side by side with nothing between them.
  void expectShown(const std::string& shown, std::initializer_list<std::string_view> parts) {
    for (const auto part : parts) EXPECT_NE(shown.find(part), shown.npos) << part << " is not in " << shown;
  }

  ItemStage stage;
  kv_CoreLayerUI& screen = stage.open("item_panel");
};

TEST_F(ItemFillers, WriteAllOfAWeaponFromTheTablesOrFromTheOwnedOne) {
  const auto* sword = kv_DataFactory::ItemEquipmentEffectInfo().Get(itemNamed("brook_sword"));
  ChangedRow skill(kv_DataFactory::Skill().Get(sword->m_cidSkillEffect_SkillCID));
  // The time is in thousandths, so 12500 is written as 12.5 s.
  skill->m_nCoolDown_Time = 12500;
  const std::string ofTables = filled("brook_sword");
  EXPECT_EQ(
      ofTables,
      "ITEM_WEAPON 2 grade3 element2|From level 5(met)|Brook sword|Polished with sand from the bed of the brook.|3|"
      "|200/200|ATK.png|42|CRTR.png|2%|Weapon|Swordsman(met)|ELEMENTAL_DRAGON 2|Water|"
      "SKILL 1|Cleave|Attack|12.5 s|One wide stroke that spares nobody who stands in front of you.||");

  setSharpness(BROOK_SWORD, 12);
  // The owned sword has its own wear and stats: 12 of 200, an attack of 47 instead of 42 and a
  // rate of 4% instead of 2%. In the two lines below, an unknown uid and the uid of another kind
  // of sword must both lead back to the tables.
  expectShown(filled("brook_sword", BROOK_SWORD), {"|12/200|ATK.png|47|CRTR.png|4%|"});
  EXPECT_EQ(filled("brook_sword", 9999), ofTables);
  EXPECT_EQ(filled("brook_sword", NOTCHED_SWORD), ofTables);

  // A passive skill has no picture in front of its name, so the name follows right after the
  // element, and the picture of a state comes after the time. A time of 0 is written as a dash.
  skill->m_nCoolDown_Time = 0, skill->m_eCategory = SkillCategoryType::Passive;
  expectShown(filled("brook_sword"), {"|Water|Cleave|", "|- s|STATEEFFECT "});
}

TEST_F(ItemFillers, ColourRequirementsAndBearValuesOutOfRange) {
  expectShown(filled("wolf_fang"), {"ITEM_MATERIAL 1 grade1|Wolf fang|"});
  {
    ChangedRow rod(itemRow("cane_rod"));
    // Three is not met and two is, so the same line is seen in both colours for a player whose
    // fishing level is 2.
    rod->m_nRequire_FishingLevel = 3;
    expectShown(filled("cane_rod"), {"From fishing level 3(unmet)|", "|-||Any class(met)|"});
    rod->m_nRequire_FishingLevel = 2;
    expectShown(filled("cane_rod"), {"From fishing level 2(met)|"});
  }

  ChangedRow ring(itemRow("copper_ring"));
  ChangedRow effects(kv_DataFactory::ItemEquipmentEffectInfo().Get(itemNamed("copper_ring")));
  // The rate is in hundredths of a percent, so 1234 is 12.34%, and the damage is in
  // ten-thousandths, so 15000 is ×1.5. The panel has an order of its own: damage comes first
  // although the row names the rate first.
  effects->m_vecConst_Effect = {{ItemEquipFunctionType::Critical_Rate_UP, 1234},
                                {ItemEquipFunctionType::Critical_Damage_UP, 15000}};
  ring->m_cidRequire_Class = ClassCID::names().value("archer"), ring->m_eItem_Grade = 0;
  expectShown(filled("copper_ring"),
              {"|-|", "CRTD.png|×1.5|CRTR.png|12.34%|", "|Archer(unmet)|ELEMENTAL_DRAGON 7|None|"});
  expectShown(filled("copper_ring", COPPER_RING), {" tinted|"});

  // There is room for two effects. Defence goes to the front, the damage moves to the second place
  // and the rate is no longer shown.
  effects->m_vecConst_Effect.push_back({ItemEquipFunctionType::DEF_UP, 8});
  ring->m_eRequire_Gender = GenderType::Female, effects->m_eElemental_Type = 99, ring->m_eLink_EquipSlot = -1;
  expectShown(filled("copper_ring"), {"|-|DEF.png|8|CRTD.png|×1.5||For women|ELEMENTAL_DRAGON 99||"});

  const std::string before = dump(screen);
  // An item that is in no table writes nothing, so the panel still tells about the ring.
  fillAll({&screen, "a_", "_z"}, 9999, 0);
  EXPECT_EQ(dump(screen), before);
}

// The fillers must leave a layout as it is when it does not have the controls they expect, even
// for a sword that exists and is owned. The last call has no layer at all and passes if it simply
// returns.
TEST_F(ItemFillers, LeaveOtherLayoutsAlone) {
  for (const char* name : {"item_icons", "item_panel_wrong"}) {
    kv_CoreLayerUI& other = stage.open(name);
    const std::string before = dump(other);
    fillAll(&other, itemNamed("brook_sword"), BROOK_SWORD);
    EXPECT_EQ(dump(other), before);
  }
  fillAll(nullptr, itemNamed("brook_sword"), 0);
}

}  // namespace
