/*
 * Puts items on a figure standing in a scene and takes them off again, then judges the result by
 * how many parts the figure's current look has. The figure and two sample items are shared by the
 * tests through the fixture, and each count first lets pending work settle.
 */
#include "data/tables/items/item_tables.h"
#include "model/equip_manager.h"
#include "player/items/equip_helper.h"
#include "support/changed_row.h"
#include "support/sample_items.h"
#include "support/stages/figure_stage.h"

namespace {

using namespace qd_EquipHelper;

struct EquipLooks : FigureStage {
  static kv_Ref<kv_EquipItemBase> item(int cid) { return kv_EquipItemBase::ConvFrom(CEquipItemData{cid, 1}); }
  std::ptrdiff_t partsWorn() {
    settle();
    // The ID 0 means that nothing is worn, so there are no arguments to look up.
    if (figure->GetEquipID() == 0) return 0;
    const auto& parts = kv_EquipManager::INST->GetEquipArgs(figure->GetEquipID())->mMatsetList;
    return std::ranges::count_if(parts, [](const auto& part) { return bool(part); });
  }

  const kv_Ref<PlainEntity> figure = scene.addFigure(EntityType::NPC, MAN, SPOT);
  const kv_Ref<kv_EquipItemBase> sword = item(itemNamed("brook_sword")), hat = item(itemNamed("straw_hat"));
};

TEST_F(EquipLooks, EachItemComesAndGoesByItself) {
  TryEquipResource(*figure, *sword);
  const auto ofSword = partsWorn();
  EXPECT_GT(ofSword, 0);
  TryEquipResource(*figure, *hat);
  EXPECT_GT(partsWorn(), ofSword);
  TryUnEquipResource(*figure, *hat);
  // Back to the sword's own count, so the hat took nothing of the sword with it.
  EXPECT_EQ(partsWorn(), ofSword);
  // A null figure is accepted and changes nothing.
  TryToUnEquipAll(nullptr);
  TryToUnEquipAll(figure.get());
  EXPECT_EQ(partsWorn(), 0);
}

TEST_F(EquipLooks, OnlyEquipmentCostumesAndRodsShow) {
  for (const int cid : {int(itemNamed("copper_ring")), 9999}) {  // without a look, without a row
    TryEquipResource(*figure, *item(cid));
    TryUnEquipResource(*figure, *item(cid));
  }
  ChangedRow row(hat->itemInfo());
  // The same hat is tried under two categories, so only the category can decide whether it shows.
  row->m_eItem_Category = ItemCategoryType::Fishing_Lure;
  TryEquipResource(*figure, *hat);
  EXPECT_EQ(partsWorn(), 0);
  row->m_eItem_Category = ItemCategoryType::Fishing_Rod;
  TryEquipResource(*figure, *hat);
  EXPECT_GT(partsWorn(), 0);
}

}  // namespace
