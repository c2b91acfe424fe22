/*
 * Plays the equipment screen as a user would: a robot taps controls by id, and the tests compare
 * the texts, visible groups, list contents and worn items that follow. Dresser adds the screen's
 * shortcuts to whatever robot it is given, and the CostumeScreen fixture drives one on an item
 * stage, while the last test uses a town robot with a server account. A usual path is to open a
 * slot's list, choose an item, press a button and await the group that should return. Server
 * replies that a test wants to refuse, drop or send by itself must be arranged before the press
 * that causes the request.
 */
#include "data/enums/screen_ids.h"
#include "data/tables/characters/player_tables.h"
#include "data/tables/combat/skill_tables.h"
#include "game/items/costumes/costume_tile.h"
#include "game/scenes/loading/loading_bar_helper.h"
#include "player/status_model.h"
#include "protocol/messages/item_messages.h"
#include "support/journeys/town_robot.h"
#include "support/robot/list_hand.h"
#include "support/robot/middle.h"
#include "support/stages/item_stage.h"
#include "ui/controls/image_material.h"
#include "ui/lists/list_control.h"

namespace {

using Id = UIFileCID;
using Function = ItemEquipFunctionType;

// Uids of the items that tests hand out themselves. The expected strings spell them as numbers, so
// "14:203 " is the worn brooch.
constexpr std::uint32_t CHARM = 201, BROOCH = 203, AMULET = 204, DRESS = 205;

// A robot on the equipment screen.
template <class Player>
struct Dresser : Player {
  // This and press() hide the functions of the same name in Robot, so a test that looks for a list
  // row or a plain text has to write robot.Robot::sees.
  bool sees(const char* id) { return Robot::sees(Id::Costume, id); }
  std::string text(const char* id) { return Robot::text(Id::Costume, id); }
  // The base depends on Player, so tap and wait are found only through this->.
  void press(const char* id) { this->tap(Id::Costume, id), this->wait(200); }
  void choose(ListHand& list, const ListHand::Row& row, const char* button = "") {
    list.tap(row, button), this->wait(200);
  }
  // Both conditions count. After a refusal the list's group has been visible all along, and only
  // the end of the semi-loading tells that the answer has been handled.
  void await(const char* group) {
    this->until([&] { return sees(group) && !qd_LoadingBarHelper::NowSemiLoading(); });
    this->wait(200);
  }
  // The value, the arrow and the change of a stat.
  std::string stat(const char* id) {
    // Goes by the position of the children: 2 is the value, 3 the upward arrow, 4 the downward one
    // and 5 the change, which gives "96 ^26". The space is there even without a change, hence "96
    // ". The cast to a reference throws if a child is not a label.
    const auto& row = this->control({Id::Costume, id}).Children();
    const auto text = [&](std::size_t place) { return dynamic_cast<kv_TextLabel&>(*row[place]).text(); };
    return text(2) + ' ' + (row[3]->visible() ? "^" : row[4]->visible() ? "v" : "") + text(5);
  }

  ListHand accessories{*this, {Id::Costume, "list_accessory_slot"}}, clothes{*this, {Id::Costume, "list_costume_slot"}},
      items{*this, {Id::Costume, "list_costume_item"}};
};

struct CostumeScreen : testing::Test {
  // Every test of this fixture starts with the screen already open, so one that alters table rows
  // or slots and wants them read on opening has to call open() again.
  CostumeScreen() { open(); }

  // Puts the item in the account and pushes the matching notification, so that both the account
  // and the client know the same uid.
  void own(const char* key, std::uint32_t uid) {
    robot.account().m_vecGear.push_back({itemNamed(key), uid, 1});
    robot.push(CPacket_UPDATE_ITEM_W_NOTIFY{.m_ItemDataVec = {{itemNamed(key), uid, 1}}});
  }
  // Deactivates the screen first, because activating one that is already open would not show what
  // a fresh opening does.
  void open() {
    kv_UIMgr::INST->ckey_deActive(Id::Costume);
    robot.wait(300);
    kv_UIMgr::INST->ckey_active(Id::Costume);
    robot.wait(300);
  }
  std::string worn() { return wornBy(robot.account().uid()); }
  std::string shownAt(int place) { return dump(robot.control(robot.accessories.row(place))); }
  // Reads the data behind the list and not its tiles, so rows out of sight count too. An empty
  // list gives "".
  std::string listed() {
    std::string uids;
    const kv_ListCollection& rows = robot.items.control().DataProvider();
    for (int i = 0; i < rows.length(); ++i)
      uids += std::to_string(rows.getItemAt<db_CostumeEquip>(i)->item->itemUID()) + ' ';
    return uids;
  }
  bool isEnabled(const char* id) { return robot.control({Id::Costume, id}).IsEnable(); }

  Dresser<ItemStage> robot;
};

// The numbers form a chain: 96 with the notched sword and +26 for the Brook sword make 122, from
// which the notched sword then takes 26. Unarmed the value is 75, and the notched sword's +21
// leads back to 96.
TEST_F(CostumeScreen, AWeaponIsComparedChangedAndTakenOff) {
  const auto attackWith = [&](const char* sword) {
    robot.choose(robot.items, sword);
    return robot.stat("stat_atk");
  };
  // Worn items may be read only after the equipment group is back, since the change is complete
  // only then.
  const auto wornAfter = [&](const char* button) {
    robot.press(button);
    robot.await("group_equipment");
    return worn();
  };
  EXPECT_TRUE(robot.sees("label_skill_empty"));
  robot.picture("gear");
  robot.press("btn_change_weapon");
  // Nothing is chosen in the list yet, so there is nothing to change to.
  EXPECT_FALSE(isEnabled("btn_change"));
  EXPECT_EQ(robot.stat("stat_crtd") + '|' + robot.stat("stat_atk"), "×1 |96 ");
  EXPECT_EQ(attackWith("Brook sword") + '|' + robot.stat("stat_crtr"), "96 ^26|5% ^4%");
  robot.picture("compared");
  EXPECT_EQ(wornAfter("btn_change"), "1:103 13:102 ");
  EXPECT_EQ(robot.text("label_skill_cooltime"), "Cool-down 6s");
  robot.picture("changed");

  robot.press("btn_change_weapon");
  EXPECT_EQ(attackWith("Notched sword"), "122 v-26");
  EXPECT_EQ(wornAfter("btn_cancel"), "13:102 ");
  EXPECT_FALSE(robot.sees("group_weapon_element"));
  robot.picture("unarmed");

  robot.press("btn_add_weapon");
  EXPECT_EQ(attackWith("Notched sword"), "75 ^21");
  robot.picture("added");
  robot.press("btn_back_list");
  EXPECT_TRUE(robot.sees("btn_add_weapon"));
}

TEST_F(CostumeScreen, ASecondTapIsNotForTheViewThatTheFirstHasBrought) {
  robot.press("btn_change_weapon");
  robot.choose(robot.items, "Brook sword");
  // Keeps the point that was pressed, because the button itself will be gone when the second tap
  // lands there.
  const kv_Point button = robot.Robot::press({Id::Costume, "btn_change"});
  robot.release();
  // Waits for the group alone. await() would add a pause and let the second tap come too late to
  // be a hasty one.
  robot.until([&] { return robot.sees("group_equipment"); });
  robot.tapAt(button);  // an accessory's "Add"
  robot.wait(300);
  EXPECT_TRUE(robot.sees("group_equipment"));
}

TEST_F(CostumeScreen, WhatIsWornIsNotOfferedThoughTheWarehouseListsIt) {
  // The sword with this uid is already worn, so after this it is both on the player and in the
  // warehouse's list.
  own("notched_sword", NOTCHED_SWORD);
  robot.press("btn_change_weapon");
  EXPECT_EQ(listed(), std::to_string(BROOK_SWORD) + ' ');
  EXPECT_FALSE(robot.sees("label_nothing"));
  robot.press("btn_back_list");
  // The only accessory around is the worn ring, so the list for a free place has nothing to offer.
  robot.choose(robot.accessories, 1, "btn_add");
  EXPECT_EQ(listed(), "");
  EXPECT_TRUE(robot.sees("label_nothing"));
}

TEST_F(CostumeScreen, WhatThePlayerCannotUseAnyMoreIsMarked) {
  ChangedRow sword(itemRow("notched_sword")), ring(itemRow("copper_ring"));
  ChangedRow cleave(kv_DataFactory::Skill().Get(SkillCID::names().value("cleave")));
  ChangedRow effects(kv_DataFactory::ItemEquipmentEffectInfo().Get(itemNamed("notched_sword")));
  // Checked before the rows change, so that the marks seen later can come only from the changes.
  EXPECT_FALSE(robot.sees("group_notapply"));
  sword->m_nRequire_BaseLevel = 99, ring->m_nRequire_BaseLevel = 99;
  // A cool-down of 0 is written as "-", which gives "Cool-down - s".
  effects->m_cidSkillEffect_SkillCID = SkillCID::names().value("cleave"), cleave->m_nCoolDown_Time = 0;
  setSharpness(NOTCHED_SWORD, 0);
  // The screen was opened with the old rows, so it has to open again to judge the items by the new
  // ones.
  open();
  EXPECT_TRUE(robot.sees("group_notapply") && robot.sees("btn_change_weapon"));
  EXPECT_TRUE(robot.Robot::sees(robot.accessories.row(0, "group_notapply")));
  EXPECT_EQ(robot.text("label_skill_cooltime"), "Cool-down - s");
  robot.picture("without_effect");

  const std::uint32_t player = robot.account().uid();
  robot.push(CPacket_UPDATE_ITEM_W_EQUIP_NOTIFY{player, 0, {{itemNamed("festival_dress"), DRESS, player}}});
  robot.press("btn_costume_equip");
  EXPECT_TRUE(robot.sees("group_notapply_setcostume") && robot.sees("btn_change_setcostume"));
  robot.press("item_icon_setcostume");
  robot.wait(300);
  robot.picture("dress_for_women");
}

// A worn sword that the player may not use adds nothing to the value, so the whole gain of its
// successor must show as the change, and the value after the exchange must equal the old value
// plus that change.
TEST_F(CostumeScreen, WhatHasNoEffectAnyMoreTakesNothingFromItsSuccessor) {
  ChangedRow sword(itemRow("notched_sword"));
  sword->m_nRequire_BaseLevel = 99;
  open();
  robot.press("btn_change_weapon");
  robot.choose(robot.items, "Brook sword");
  const std::string shown = robot.stat("stat_atk");
  const std::size_t arrow = shown.find('^');
  // Without an arrow, npos + 1 would wrap to 0 and the sum below would quietly take the value
  // twice.
  ASSERT_NE(arrow, std::string::npos) << shown;
  robot.picture("better");
  robot.press("btn_change");
  robot.await("group_equipment");
  robot.press("btn_change_weapon");
  // stoi stops at the first character that is no digit. If the text were "75 ^47", it would read
  // 75 and 47, and "122 " would be expected.
  EXPECT_EQ(robot.stat("stat_atk"), std::to_string(std::stoi(shown) + std::stoi(shown.substr(arrow + 1))) + ' ');
}

TEST_F(CostumeScreen, EachAccessoryKeepsItsPlace) {
  own("pebble_charm", CHARM), own("feather_brooch", BROOCH);
  const auto placeOf = [](std::uint32_t uid) { return kv_UserDB::EquipModel().GetAccessorySlotPos(uid); };
  EXPECT_EQ(placeOf(COPPER_RING), 0);
  const std::string ring = shownAt(0);
  // Row 1 stays empty throughout, so its "Add" button tells whether the limit leaves room for one
  // more.
  const auto canAddAnother = [&] { return robot.control(robot.accessories.row(1, "btn_add")).IsEnable(); };
  ChangedRow hero(kv_DataFactory::PC().Get(kv_UserDB::UserStatusModel().CID()));
  // The ring takes one of the two places. The charm fills the second, after which adding is
  // disabled, though exchanging the charm for the brooch still works.
  hero->m_nBasic_Accessory_Limit = 2;
  EXPECT_TRUE(canAddAnother());
  // Picks row 3 while 1 and 2 are free, to show that the item goes where it was asked for and not
  // to the first gap.
  robot.choose(robot.accessories, 3, "btn_add");
  robot.choose(robot.items, "Pebble charm");
  robot.press("btn_ok");
  robot.await("group_equipment");
  EXPECT_EQ(placeOf(CHARM), 3);
  EXPECT_FALSE(canAddAnother());
  robot.choose(robot.accessories, 3, "btn_change");
  robot.choose(robot.items, "Feather brooch");
  robot.press("btn_change");
  robot.await("group_equipment");
  EXPECT_EQ(worn(), "1:101 13:102 14:203 ");
  EXPECT_EQ(placeOf(BROOCH), 3);
  EXPECT_EQ(shownAt(0), ring);
  robot.picture("accessories");

  // Forgets both places. On opening, the worn accessories are given places from 0 upwards, so the
  // brooch moves from 3 to 1.
  for (const std::uint32_t uid : {COPPER_RING, BROOCH}) kv_UserDB::EquipModel().SetAccessorySlotPos(uid, -1);
  open();  // as after a login
  EXPECT_EQ(std::pair(placeOf(COPPER_RING), placeOf(BROOCH)), std::pair(0, 1));
}

TEST_F(CostumeScreen, AnExchangeMayBeginWithWhatIsPutOn) {
  own("pebble_charm", CHARM);
  const std::uint32_t player = robot.account().uid();
  robot.choose(robot.accessories, 0, "btn_change");
  robot.choose(robot.items, "Pebble charm");
  // The request gets no answer, which leaves it to the test to send the two notifications in the
  // less usual order: first the charm put on, then the ring taken off. For a moment both are worn,
  // yet the charm must end in row 0 and row 1 must stay free.
  robot.server.next<CPacket_SWAP_ITEM_REQ>().ignore();
  robot.press("btn_change");
  robot.push(CPacket_UPDATE_ITEM_W_EQUIP_NOTIFY{player, 0, {{itemNamed("pebble_charm"), CHARM, player}}});
  robot.await("group_equipment");
  robot.push(CPacket_UPDATE_ITEM_W_UNEQUIP_NOTIFY{player, {{itemNamed("copper_ring"), COPPER_RING, player}}});
  robot.wait(300);
  EXPECT_TRUE(robot.Robot::sees(robot.accessories.row(0, "btn_change")));
  EXPECT_TRUE(robot.Robot::sees(robot.accessories.row(1, "btn_add")));
}

TEST_F(CostumeScreen, TheListSortsByAnyValueAndKeepsTheSelection) {
  own("pebble_charm", CHARM), own("feather_brooch", BROOCH), own("spring_amulet", AMULET);
  // The dress is no accessory, so 205 must not turn up in any of the orders below.
  own("festival_dress", DRESS);
  ChangedRow charm(itemRow("pebble_charm"));
  // Level 9 is more than the player has, which disables "btn_ok", and it also puts the charm first
  // when sorting by level.
  charm->m_nRequire_BaseLevel = 9;
  robot.choose(robot.accessories, 1, "btn_add");
  robot.choose(robot.items, "Pebble charm");
  EXPECT_FALSE(isEnabled("btn_ok"));
  std::string orders;
  for (int key = 0; key < 7; ++key) {
    orders += robot.text("btn_sort_list") + ": " + listed() + '\n';
    robot.tapAt(middleOf(robot, {Id::Costume, "btn_sort_list"})), robot.wait(100);  // each of many quick taps is a step
    // Sorting moves the charm, from index 1 by grade to index 0 by level for instance, so the
    // selection is compared by uid and not by index.
    EXPECT_EQ(robot.items.control()
                  .DataProvider()
                  .getItemAt<db_CostumeEquip>(robot.items.control().selectedIndex())
                  ->item->itemUID(),
              CHARM);
  }
  EXPECT_EQ(orders,
            "By grade: 204 201 203 \n"
            "By level: 201 204 203 \n"
            "By attack: 204 201 203 \n"
            "By defence: 201 204 203 \n"
            "By hit points: 204 201 203 \n"
            "By crit. damage: 204 201 203 \n"
            "By crit. rate: 203 204 201 \n");
  // Seven taps have led round to "By grade" again, so this eighth one gives "By level", which must
  // outlast leaving the list.
  robot.press("btn_sort_list");
  robot.press("btn_back_list");
  robot.choose(robot.accessories, 1, "btn_add");
  EXPECT_EQ(robot.text("btn_sort_list"), "By level");
}

TEST_F(CostumeScreen, ChangesAreCutAndTinyOnesShowOnlyTheirArrow) {
  own("pebble_charm", CHARM);
  ChangedRow ring(kv_DataFactory::ItemEquipmentEffectInfo().Get(itemNamed("copper_ring")));
  ChangedRow charm(kv_DataFactory::ItemEquipmentEffectInfo().Get(itemNamed("pebble_charm")));
  // The critical damage differs by 500, shown as 0.05, so the unit is a ten-thousandth. A critical
  // rate of 5 is then 0.05%, too little for a figure, and only the arrow remains. The 40 hit
  // points are lost altogether.
  ring->m_vecConst_Effect = {{Function::HP_UP, 40}, {Function::Critical_Damage_UP, 1000}};
  charm->m_vecConst_Effect = {{Function::Critical_Damage_UP, 1500}, {Function::Critical_Rate_UP, 5}};
  robot.choose(robot.accessories, 0, "btn_change");
  robot.choose(robot.items, "Pebble charm");
  // Drops the value and keeps the rest from the space on, so an unchanged stat gives a single
  // space.
  const auto change = [&](const char* id) { return robot.stat(id).substr(robot.stat(id).find(' ')); };
  EXPECT_EQ(change("stat_hp") + change("stat_def") + change("stat_crtd") + change("stat_crtr"), " v-40  ^0.05 ^");
}

TEST_F(CostumeScreen, ARefusalLeavesTheListOpenAndTheGameFree) {
  // Lowers the limit to the number of slots in use, so there is no room for a sword that is taken
  // off.
  kv_UserDB::ItemModel().UpdateMaxItemSlot(kv_UserDB::ItemModel().GetWarehouseSlotSize());
  robot.press("btn_change_weapon");
  // Drops what has been logged so far, so that the empty log below speaks only of "btn_cancel":
  // the client refuses by itself and sends nothing.
  robot.server.log();
  robot.press("btn_cancel");
  EXPECT_TRUE(robot.Robot::sees("Your bag is full, so this has to stay on."));
  robot.picture("full");
  robot.back();
  robot.wait(300);
  EXPECT_EQ(robot.server.log(), "");

  robot.server.next<CPacket_SWAP_ITEM_REQ>().refuse<CPacket_SWAP_ITEM_RES>(-12345);  // no message has that number
  robot.choose(robot.items, "Brook sword");
  robot.press("btn_change");
  robot.await("group_list_costume");
  EXPECT_EQ(worn(), "1:101 13:102 ");
}

// Only the notification that this player has put something on may end the waiting. Neither taking
// off the old sword nor another player's hat is enough.
TEST_F(CostumeScreen, AChangeEndsWithWhatThePlayerPutsOn) {
  const std::uint32_t player = robot.account().uid();
  robot.server.next<CPacket_SWAP_ITEM_REQ>().ignore();
  robot.press("btn_change_weapon");
  robot.choose(robot.items, "Brook sword");
  robot.press("btn_change");
  // Pauses before it looks, to give the screen time to end the wait wrongly.
  const auto isWaiting = [&] {
    robot.wait(200);
    return qd_LoadingBarHelper::NowSemiLoading() && robot.sees("group_list_costume");
  };
  EXPECT_TRUE(isWaiting());
  robot.push(CPacket_UPDATE_ITEM_W_UNEQUIP_NOTIFY{player, {{itemNamed("notched_sword"), NOTCHED_SWORD, player}}});
  EXPECT_TRUE(isWaiting());
  kv_UserDB::EquipModel().UpdateEquipItem({player + 1, 0, {{itemNamed("straw_hat"), 999, player + 1}}});
  EXPECT_TRUE(isWaiting());
  robot.push(CPacket_UPDATE_ITEM_W_EQUIP_NOTIFY{player, 0, {{itemNamed("brook_sword"), BROOK_SWORD, player}}});
  robot.await("group_equipment");
}

TEST(CostumeJourney, AHatFromTheBagIsOnThePlayersHeadInTheTown) {
  Dresser<TownRobot> robot;
  Account& account = robot.server.account("veteran");
  account.m_vecGear.push_back({itemNamed("pebble_charm"), CHARM, 1});
  robot.open(Id::Costume);
  robot.picture("gear");
  ChangedRow charm(kv_DataFactory::ItemEquipmentEffectInfo().Get(itemNamed("pebble_charm")));
  // Goes back without confirming, so the charm is never put on and the same comparison can be made
  // twice.
  const auto defence = [&] {
    robot.choose(robot.accessories, 1, "btn_add");
    robot.choose(robot.items, "Pebble charm");
    const std::string shown = robot.stat("stat_def");
    robot.press("btn_back_list");
    return shown;
  };
  EXPECT_EQ(defence(), "37 ^8");
  // The skill adds to the defence as well, so the comparison has to show something other than the
  // plain +8.
  charm->m_cidSkillEffect_SkillCID = SkillCID::names().value("iron_skin");
  EXPECT_NE(defence(), "37 ^8");

  robot.press("btn_costume_equip");
  robot.choose(robot.clothes, "Head", "btn_add");
  robot.choose(robot.items, "Straw hat");
  robot.press("btn_ok");
  robot.await("group_costume");
  robot.picture("clothes");
  // Leaves from inside an item list of the clothes, to show that the next opening starts with the
  // equipment again.
  robot.choose(robot.clothes, 7, "btn_change");
  robot.back();
  robot.until([&] { return !robot.isOpen(Id::Costume); });
  robot.wait(1000);
  robot.picture("town");
  robot.open(Id::Costume);
  EXPECT_TRUE(robot.sees("group_equipment"));
}

}  // namespace
