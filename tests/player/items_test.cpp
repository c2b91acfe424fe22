/*
 * Follows items from the server's notices into the warehouse and onto the wearer. The warehouse
 * tests deliver stacks, gear and bonuses in varying order and check amounts, slots and lists. The
 * equipment tests log in first, then put items on and take them off, and check who wears what,
 * which skills that gives and which events are heard. Notices may come early, twice or for unknown
 * items, and the models have to end in the right state regardless.
 */
#include <climits>

#include "data/tables/items/item_tables.h"
#include "player/status_model.h"
#include "protocol/messages/entity_messages.h"
#include "protocol/messages/item_messages.h"
#include "protocol/messages/login_messages.h"
#include "support/reports.h"
#include "support/sample_items.h"
#include "support/stages/player_stage.h"

namespace {

using Event = kv_EventType_Item;
using Stacks = CPacket_UPDATE_ITEM_S_NOTIFY;
using Gear = CPacket_UPDATE_ITEM_W_NOTIFY;
using Bonuses = CPacket_UPDATE_ITEM_W_EFFECT_NOTIFY;

struct Warehouse : testing::Test, PlayerStage {
  kv_ItemModel& items = kv_UserDB::ItemModel();
  const ItemCID fang = itemNamed("wolf_fang"), bench = itemNamed("bench"), sword = itemNamed("brook_sword");
};

TEST_F(Warehouse, FollowsTheTotalsOfItsNoticesAndCountsSlots) {
  const struct {
    // Each record is item, UID and new total. A total replaces the old one: 5 and then 100 leaves
    // 100, not 105. Zero or less removes the stack, and a stack that returns goes to the end.
    kv_List<CItemSData> records;
    const char* held;
    // Started stacks count as whole slots: 100 fangs at 99 to a slot take 2, and 6 more take 1.
    // INT_MAX fangs fill 21691754 slots with one left over, hence the + 1. Two swords' totals
    // would overflow, so the sum stops at INT_MAX.
    int slots;
  } cases[] = {
      {{{fang, 1, 0}, {fang, 2, -3}}, "", 0},
      {{{bench, 1, 25}, {fang, 2, 99}, {sword, 3, 3}}, "1x25 2x99 3x3 ", 3 + 1 + 3},
      {{{fang, 1, 5}, {fang, 2, 6}, {fang, 1, 100}}, "1x100 2x6 ", 3},
      {{{fang, 1, 5}, {fang, 2, 6}, {fang, 1, -3}}, "2x6 ", 1},
      {{{fang, 1, 5}, {fang, 2, 6}, {fang, 1, 0}, {fang, 1, 7}}, "2x6 1x7 ", 2},
      {{{fang, 1, INT_MAX}}, "1x2147483647 ", INT_MAX / 99 + 1},
      {{{sword, 1, INT_MAX}, {sword, 2, INT_MAX}}, "1x2147483647 2x2147483647 ", INT_MAX},
  };
  for (const auto& [records, held, slots] : cases) {
    // Empties the warehouse, so that no case inherits the items of the one before.
    items.InitBeginItemList();
    deliver(Stacks{0, records});
    EXPECT_EQ(shown(items.GetWarehouse()), held);
    EXPECT_EQ(items.GetWarehouseSlotSize(), slots) << held;
  }
  // Still the last case: the two totals of INT_MAX are capped here as well.
  EXPECT_EQ(items.GetItemStackCount(sword), INT_MAX);
}

TEST_F(Warehouse, IsSilentUntilItsListHasEndedAndMayOverflowItsMaximum) {
  events.hear(Event::UPDATE_WAREHOUSE, Event::INIT_WAREHOUSE, Event::INIT_EQUIP_STORAGE);
  deliver(Stacks{0, {{fang, 1, 5}}});
  deliver(Bonuses{});
  EXPECT_EQ(events.take(), "");
  deliver(CPacket_RESELL_ITEM_RES{});
  deliver(CPacket_ITEM_LIST_RES{0, 2});
  deliver(Stacks{0, {{bench, 2, 25}, {fang, 3, 2}}});
  EXPECT_EQ(events.take(), "updatewarehouse initwarehouse initequipstorage updatewarehouse ");
  // The list allowed 2 slots, but 1 + 3 + 1 are in use, and the maximum given is never below that
  // here.
  EXPECT_EQ(items.GetWarehouseMaxSlotSize(), 5);
  deliver(Stacks{0, {{bench, 2, 0}}});
  EXPECT_EQ(items.GetWarehouseMaxSlotSize(), 2) << "what was too much has gone";
  deliver(Stacks{0, {{bench, 2, 25}}});
  items.UpdateMaxItemSlot(2);
  deliver(CPacket_RESELL_ITEM_RES{});
  // Five slots are in use again, yet this time the maximum stays at 2.
  EXPECT_EQ(items.GetWarehouseMaxSlotSize(), 2);
  // Of the two fang stacks the first one is given, while the count below adds both, 5 + 2.
  EXPECT_EQ(items.GetWarehouseItem(fang)->itemUID(), 1u);
  EXPECT_EQ(items.GetItemStackCount(fang), 7);
}

TEST_F(Warehouse, GearTakesBonusesBeforeAndAfterItComesAndKeepsItsFirstSharpness) {
  // Item 1 does not exist yet; its bonuses must be kept until it comes.
  deliver(Bonuses{{{.m_uid = 1, .m_natkUp = 4, .m_ncriticalRateUp = 7, .m_ncriticalDmgUp = 9}}});
  deliver(Gear{0, {{sword, 1, 1, 400}, {itemNamed("willow_rod"), 2, 1}}});
  deliver(Stacks{0, {{fang, 3, 1}}});
  // Item 3 is a plain stack, so a bonus for it must do no harm.
  deliver(Bonuses{{{.m_uid = 2, .m_nhpUp = 6}, {.m_uid = 3, .m_nhpUp = 1}}});
  // The same sword told again with sharpness 20, which must not replace the 400.
  deliver(Gear{0, {{sword, 1, 1, 20}}});
  // The references keep the items alive after the warehouse lets go of them.
  const kv_Ref first = dynamic_cast<kv_EquipableItemBase*>(items.GetItem(1));
  const kv_Ref rod = dynamic_cast<kv_EquipableItemBase*>(items.GetItem(2));
  // The row gives 42 and the notice 4.
  EXPECT_EQ(first->addATK_Total(), 42 + 4);
  EXPECT_EQ(first->addCRT_RATE_Total(), 200 + 7);
  EXPECT_EQ(first->addCRT_Total(), 9);
  EXPECT_EQ(first->Sharpness(), 400);
  EXPECT_EQ(rod->addHP_Total(), 6);
  EXPECT_EQ(rod->addFishing_Power_Const(), 80 + 5);

  deliver(Gear{0, {{sword, 1, 0}}});
  EXPECT_TRUE(first->IsGone());
  EXPECT_EQ(first->itemInfo()->m_cidKey, sword);  // for a list's row that still holds it
}

TEST_F(Warehouse, ACopyTakesAllThatBothKindsHaveAndOutlivesItsSource) {
  deliver(Bonuses{{{.m_uid = 1, .m_natkUp = 4}}});
  const auto worn = kv_EquipItemBase::ConvFrom(CEquipItemData{sword, 1, 77});
  worn->setSharpness(30);
  // Starts as another item with another UID and amount, so whatever is not copied would show.
  const auto copy = kv_Make<kv_EquipItemBase>(fang, 2u, 9, 0u);
  copy->CopyFrom(*worn);
  // The copy must not lean on its source for anything read below.
  worn->dispose();
  EXPECT_EQ(shown({copy}), "1x1 ");
  EXPECT_EQ(copy->itemInfo()->m_cidKey, sword);
  EXPECT_EQ(copy->slotType(), std::uint32_t(ItemEquipSlotType::Weapon));
  EXPECT_EQ(copy->addATK_Total(), 42 + 4);
  EXPECT_EQ(copy->Sharpness(), 30);
  EXPECT_EQ(copy->equipOwnerUID(), 77u);

  copy->CopyFrom(*kv_EquipableItemBase::ConvFrom(CItemWData{sword, 3, 1, 5}));  // which has no owner
  // Item 3 has no bonuses, so the 4 from the first source must be gone, while the owner stays for
  // want of a new one.
  EXPECT_EQ(copy->addATK_Total(), 42);
  EXPECT_EQ(copy->equipOwnerUID(), 77u);
}

TEST_F(Warehouse, ListsByCategoryAndBearsItemsWithoutARow) {
  Reports reports;
  deliver(Gear{0, {{sword, 1, 1}, {itemNamed("straw_hat"), 2, 1}, {itemNamed("cane_rod"), 3, 1}, {-7, 4, 500}}});
  deliver(Stacks{0, {{itemNamed("fat_worm"), 5, 2}, {-7, 6, 500}}});
  // Two records lack the row, but it is reported once.
  EXPECT_EQ(reports.take(), "the item -7 has no row\n");
  // Six records, six slots: 500 units without a row do not take a slot each.
  EXPECT_EQ(items.GetWarehouseSlotSize(), 6);
  EXPECT_EQ(shown(items.GetEquipItemList(ItemEquipSlotType::Weapon)), "1x1 ");
  // The hat is a costume, so it is found only in the costume list.
  EXPECT_EQ(shown(items.GetEquipItemList(ItemEquipSlotType::FreePart)), "");
  EXPECT_EQ(shown(items.GetCostumeItemList(ItemEquipSlotType::FreePart)), "2x1 ");
  EXPECT_EQ(shown(items.GetFishingItemList(ItemCategoryType::Fishing_Rod)), "3x1 ");
  EXPECT_EQ(shown(items.GetFishingItemList(ItemCategoryType::Fishing_Lure)), "5x2 ");
  // Asked for a category that is not fishing gear, the list stays empty although a sword is held.
  EXPECT_EQ(shown(items.GetFishingItemList(ItemCategoryType::Equipment)), "");
}

struct Equipment : Warehouse {
  void SetUp() override {
    ASSERT_TRUE(logIn());
    player = account().uid();
    // Listens only after the login, whose own events would otherwise come first.
    events.hear(Event::EQUIP_ITEM, Event::UNEQUIP_ITEM, Event::UPDATE_EQUIPITEM, Event::SWAPEQUIP_ITEM);
  }
  void putOn(ItemCID cid, std::uint32_t uid, std::uint32_t owner = 0) {
    deliver(CPacket_UPDATE_ITEM_W_EQUIP_NOTIFY{player, 0, {{cid, uid, owner ? owner : player}}});
  }
  // Sends no item ID, so the item has to be found by its UID.
  void takeOff(std::uint32_t uid) { deliver(CPacket_UPDATE_ITEM_W_UNEQUIP_NOTIFY{player, {{0, uid, player}}}); }

  kv_EquipModel& equipment = kv_UserDB::EquipModel();
  std::uint32_t player = 0;
  const int cleave = SkillCID::names().value("cleave");
};

TEST_F(Equipment, AccessoriesTakeTheFirstOfSixPlaces) {
  for (const std::uint32_t uid : {2u, 3u}) putOn(itemNamed("pebble_charm"), uid);
  takeOff(2);
  // Worn items read slot:UID. Accessories use 13 to 18; taking off 2 frees 14 and does not move 3
  // up from 15.
  EXPECT_EQ(wornBy(player), "1:101 13:102 15:3 ");
  for (std::uint32_t uid = 4; uid <= 8; ++uid) putOn(itemNamed("pebble_charm"), uid);
  // Item 4 fills the gap at 14, then 5, 6 and 7 follow. Item 8 finds no place but is still known.
  EXPECT_EQ(wornBy(player), "1:101 13:102 14:4 15:3 16:5 17:6 18:7 ");
  EXPECT_TRUE(equipment.GetEquipItem(8));
  takeOff(8);
  EXPECT_EQ(wornBy(player), "1:101 13:102 14:4 15:3 16:5 17:6 18:7 ");
  putOn(itemNamed("pebble_charm"), 9);
  takeOff(3);
  // Item 9 had no place until 3 left, then took the one that came free.
  EXPECT_EQ(wornBy(player), "1:101 13:102 14:4 15:9 16:5 17:6 18:7 ") << "an exchange that began with what is put on";
  // Below the range, between used slots and past the last accessory place.
  for (const int position : {-1, 10, 19}) EXPECT_FALSE(equipment.GetEquipItemFromSlotType(player, position));
}

TEST_F(Equipment, AnExchangeMayBeginWithWhatIsPutOn) {
  putOn(sword, 2);
  takeOff(NOTCHED_SWORD);
  // The old sword leaves after the new one took slot 1, so its removal must not empty that slot.
  EXPECT_EQ(wornBy(player), "1:2 13:102 ");
}

TEST_F(Equipment, ASwordThatWasReplacedDoesNotComeBack) {
  putOn(sword, 2);
  takeOff(2);
  // Unlike a waiting accessory, a replaced sword does not return when its successor goes.
  EXPECT_EQ(wornBy(player), "13:102 ");
}

TEST_F(Equipment, BonusesMayComeAfterAnItemWasPutOn) {
  putOn(sword, 2);
  deliver(Bonuses{{{.m_uid = 2, .m_natkUp = 4}}});
  EXPECT_EQ(equipment.GetEquipItem(2)->addATK_Total(), 42 + 4);
}

TEST_F(Equipment, TheParkedNoticeTellsTheLatestSharpnessOnce) {
  deliver(Gear{0, {{sword, 7, 1, 10}}});
  // The total 0 takes the sword out of the warehouse, but its sharpness is kept for when it is put
  // on.
  deliver(Gear{0, {{sword, 7, 0, 20}}});
  EXPECT_EQ(equipment.GetItemSharpness(7)->m_nsharpness, 20);
  putOn(sword, 7, 55);
  EXPECT_EQ(equipment.GetEquipItem(7)->Sharpness(), 20);
  putOn(sword, 7, 55);
  // Only the first time brings the update with 20; by the second the kept value is used up.
  EXPECT_EQ(events.take(), "equipitem(7) updateequip(55,7,20) equipitem(7) ");
}

TEST_F(Equipment, AnItemIsAsSharpAsItWasLastWhateverElseTheServerTellsBefore) {
  deliver(Gear{0, {{sword, 7, 1, 10}}});
  deliver(Gear{0, {{sword, 7, 0, 20}}});
  // Another item's notice in between must not displace what is kept for item 7.
  deliver(Gear{0, {{sword, 8, 1, 30}}});
  putOn(sword, 7, 55);
  EXPECT_EQ(equipment.GetEquipItem(7)->Sharpness(), 20);
}

TEST_F(Equipment, RecordsThatFitNowhereHarmNothing) {
  Reports reports;
  putOn(-7, 1);
  takeOff(999);
  // Addressed to someone else, so it changes nothing, although the record inside names the player.
  deliver(CPacket_UPDATE_ITEM_W_EQUIP_NOTIFY{player + 1, 0, {{sword, 2, player}}});
  EXPECT_EQ(events.take(), "equipitem(1) unequipitem(999," + std::to_string(player) + ") ");
  EXPECT_EQ(wornBy(player), "1:101 13:102 ");
  // An item without a row is left out unless the second argument asks for hidden ones too. Its
  // slot is -1 read as unsigned.
  EXPECT_FALSE(equipment.GetEquipItem(1));
  EXPECT_EQ(equipment.GetEquipItem(1, true)->slotType(), 4294967295u);
  takeOff(1);
  EXPECT_FALSE(equipment.GetEquipItem(1, true));

  deliver(CPacket_UPDATE_ITEM_W_EQUIP_NOTIFY{player, 0, {{sword, 3, 0}}});  // the owner 0 is the player
  EXPECT_EQ(wornBy(player), "1:3 13:102 ");
  EXPECT_TRUE(equipment.GetEquipItem(NOTCHED_SWORD));
  EXPECT_EQ(equipment.GetEquipItem(3)->equipOwnerUID(), player);
  // One entry for each worn item: the sword gives cleave and the ring 0.
  EXPECT_EQ(itemSkillsOf(player), (std::vector{cleave, 0}));
  events.take();
  deliver(CPacket_UPDATE_ITEM_W_UNEQUIP_NOTIFY{player, {{sword, 3, 0}}});
  EXPECT_EQ(events.take(), "unequipitem(3," + std::to_string(player) + ") ");
}

TEST_F(Equipment, WhatThePlayerHasNotGrownIntoIsHiddenAndGivesNoSkill) {
  CLoginUserData user = account().m_User;
  // Sends the same user with just the level changed.
  const auto reach = [&](int level) {
    user.m_UserBasicInfo.m_sLevel = level;
    deliver(CPacket_LEVEL_UP{player, 0, user});
  };
  reach(4);
  putOn(sword, 7);
  putOn(sword, 8, 55), putOn(itemNamed("copper_ring"), 9, 55), putOn(itemNamed("copper_ring"), 10, 55);
  // The sword needs level 5. It hides at 4, but the old sword does not show in its place either.
  EXPECT_EQ(wornBy(player), "13:102 ");
  EXPECT_TRUE(equipment.GetEquipItemFromSlotType(player, ItemEquipSlotType::Weapon, true));
  EXPECT_EQ(itemSkillsOf(player), std::vector{0});
  // The rule is for the player alone; what others wear is shown as told.
  EXPECT_EQ(wornBy(55), "1:8 13:9 14:10 ");
  EXPECT_EQ(itemSkillsOf(55), (std::vector{cleave, 0}));
  reach(5);
  EXPECT_EQ(wornBy(player), "1:7 13:102 ");
  EXPECT_EQ(itemSkillsOf(player), (std::vector{cleave, 0}));

  int visits = 0;
  // The visitor clears the model in the middle of the walk, and both visits must still take place.
  equipment.ForEachEquipItemSkill(player, [&](int) { return equipment.ClearAll(), ++visits, true; });
  EXPECT_EQ(visits, 2);
}

TEST_F(Equipment, AnswersCanBeAppliedWithoutNotices) {
  equipment.RecvSwapEquipItem({0, {sword, BROOK_SWORD, player}, {0, NOTCHED_SWORD, player}});
  equipment.RecvUnEquipItem({0, {0, COPPER_RING, player}});
  equipment.RecvEquipItem({0, {itemNamed("cane_rod"), 7, player}});
  // The swap is one event for two changes, named after the sword that was put on.
  EXPECT_EQ(events.take(), "swapequipitem(103) unequipitem(102," + std::to_string(player) + ") equipitem(7) ");
  EXPECT_EQ(wornBy(player), "1:103 12:7 ");
  EXPECT_EQ(equipment.GetEquipItemFishingRod(player)->itemUID(), 7u);
  // The ring is off, so the 0 now comes from the rod.
  EXPECT_EQ(itemSkillsOf(player), (std::vector{cleave, 0}));
}

}  // namespace
