/*
 * Works the page for rods and lures and the popup it opens, where a piece is chosen, compared and
 * put on. The fixture puts the gear into the account and tells the client of it before the page
 * opens; listed(), choose() and shown() then read and work the popup. A change goes through the
 * server, so the tests call awaitClosed() before they read the page again.
 */
#include "data/enums/screen_ids.h"
#include "game/fishing/fishing_equip_popup.h"
#include "game/fishing/fishing_main_screen.h"
#include "game/items/costumes/costume_tile.h"
#include "game/scenes/loading/loading_bar_helper.h"
#include "player/status_model.h"
#include "protocol/messages/entity_messages.h"
#include "protocol/messages/fishing_messages.h"
#include "protocol/messages/item_messages.h"
#include "server/game/refusals.h"
#include "support/robot/list_hand.h"
#include "support/robot/middle.h"
#include "support/stages/item_stage.h"
#include "ui/lists/list_control.h"

namespace {

using Id = UIFileCID;

// The lures get 401 to 403 below, so none of the added pieces share a uid.
constexpr std::uint32_t CANE = 301, WILLOW = 302;

// The fishing page of a player with two rods and all kinds of lures, who has not chosen any of them.
struct Tackle : testing::Test {
  Tackle() {
    // The account has to own what the notify further down tells the client, or a later equip
    // request would name a rod that the account lacks.
    robot.account().m_vecGear.push_back({itemNamed("cane_rod"), CANE, 1, 50});
    robot.account().m_vecGear.push_back({itemNamed("willow_rod"), WILLOW, 1, 100});
    robot.push(CPacket_UPDATE_ITEM_W_NOTIFY{
        .m_ItemDataVec = {{itemNamed("cane_rod"), CANE, 1, 50}, {itemNamed("willow_rod"), WILLOW, 1, 100}}});
    CPacket_UPDATE_ITEM_S_NOTIFY lures;
    // The counter lives in the loop's own initializer and is raised before use, so the three lures
    // get 401, 402 and 403.
    for (std::uint32_t uid = 400;
         const char* const key : {"cork_popper", "tin_minnow", "rubber_frog"})  // and has worms
      lures.m_ItemDataVec.push_back({itemNamed(key), ++uid, 12});
    auto& held = robot.account().m_vecStack;
    held.insert(held.end(), lures.m_ItemDataVec.begin(), lures.m_ItemDataVec.end());
    robot.push(lures);
    // The page is opened last, so it starts out with all of the gear known.
    kv_UIMgr::INST->ckey_active(Id::FishingMain);
    robot.wait(300);
  }

  std::string text(const char* id) { return robot.text(Id::FishingMain, id); }
  void openPopup(const char* button) {
    robot.tap(Id::FishingMain, button);
    robot.wait(300);
  }
  // The popup is reached through the page, so FishingMain has to be open whenever this is called.
  static kv_CoreLayerUI& popup() { return *kv_OpenScreen<FishingMain_UI>(Id::FishingMain)->EquipUI(); }
  void awaitClosed() {
    // Both are needed: the popup gone and the wait for the server over. With one of them alone the
    // page could be read too early.
    robot.until([&] { return !popup().IsActivated() && !qd_LoadingBarHelper::NowSemiLoading(); });
  }
  ListHand list() { return {robot, {popup(), "list_equip_item"}}; }
  std::string listed() {
    std::string names;
    ListHand hand = list();
    // Reads the rows behind the list and not the drawn ones, so their order and number do not
    // depend on what is scrolled into view.
    const auto& rows = hand.control().DataProvider();
    for (int i = 0; i < rows.length(); ++i)
      names += std::string(ItemCID::names().name(rows.getItemAt<db_CostumeEquip>(i)->item->itemCID())) + ' ';
    return names;
  }
  void choose(const char* name) {
    list().tap(name);
    robot.wait(200);
  }
  // Turns a whole group into one string, so that two groups, or all values of one, can be compared
  // at once.
  std::string shown(const char* group) { return dump(robot.control({popup(), group})); }

  ItemStage robot;
};

TEST_F(Tackle, ARodIsComparedPutOnAndSwapped) {
  EXPECT_EQ(text("label_name_rod") + text("label_power_rod") + text("label_count_lure"), "--");
  robot.picture("nothing");
  openPopup("btn_change_rod");
  EXPECT_EQ(listed(), "cane_rod willow_rod ");
  EXPECT_FALSE(robot.control({popup(), "btn_change"}).IsEnable());
  // With nothing chosen there is nothing to compare, so both sides look alike and the button is
  // off.
  EXPECT_EQ(shown("group_equip_before"), shown("group_equip_after"));
  choose("Willow rod");  // it needs level 3
  EXPECT_FALSE(robot.control({popup(), "btn_change"}).IsEnable());
  choose("Cane rod");
  robot.picture("compared");
  robot.tap({popup(), "btn_change"});
  awaitClosed();
  EXPECT_EQ(text("label_name_rod") + ' ' + text("label_toughness_num_rod"), "Cane rod 50/50");
  EXPECT_EQ(text("label_pc_stat_power_item") + text("label_pc_stat_power_buff"), "(+40)");
  robot.picture("worn");

  // Takes away the level that kept the button off above, so that the same rod can now be put on.
  ChangedRow easy(itemRow("willow_rod"));
  easy->m_nRequire_FishingLevel = 0;
  openPopup("btn_change_rod");
  // The cane rod is worn by now and is no longer offered.
  EXPECT_EQ(listed(), "willow_rod ");
  choose("Willow rod");
  EXPECT_EQ(shown("group_rod_status"), "Power|54|40(met)|Casting|74|50(met)|Line|64|40(met)|");
  robot.tap({popup(), "btn_change"});
  awaitClosed();
  EXPECT_EQ(text("label_name_rod"), "Willow rod");
  robot.tap(Id::FishingMain, "icon_item_rod");
  robot.wait(300);
  robot.picture("details");
  EXPECT_TRUE(robot.sees("Gives way, and then it does not."));
}

TEST_F(Tackle, TheOpenPageFollowsWhateverIsTold) {
  EXPECT_EQ(text("label_catch_fish"), "0");
  // The page is already open and is not opened again, so the 7 can only get there if the page
  // follows the packet.
  robot.push(CPacket_FISHING_INFO_RES{.m_FishDataVec = {{FishCID(1), 100, 7}}});
  robot.wait(100);
  EXPECT_EQ(text("label_catch_fish"), "7");
}

TEST_F(Tackle, EnergyAndARefusalKeepTheChoice) {
  openPopup("btn_change_rod");
  choose("Cane rod");
  // The status changes while a row is chosen, which must not undo the choice.
  robot.push(CPacket_UPDATE_STATUS{
      .m_UserUID = robot.account().uid(), .m_usType = std::uint32_t(UpdateStatusType::Energy), .m_nParam1 = 25});
  robot.wait(500);
  robot.server.next<CPacket_EQUIP_ITEM_REQ>().refuse<CPacket_EQUIP_ITEM_RES>(NO_SUCH_ITEM);
  robot.tap({popup(), "btn_change"});
  // The popup stays open after a refusal, so awaitClosed() would wait in vain here. The first
  // back() below closes the message, the second the popup.
  robot.until([] { return !qd_LoadingBarHelper::NowSemiLoading(); });
  robot.wait(500);
  robot.back();
  robot.wait(500);
  // The button is off while no row is chosen, so finding it on shows that the choice has outlived
  // both the update and the refusal.
  EXPECT_TRUE(robot.control({popup(), "btn_change"}).IsEnable());
  robot.back();
  awaitClosed();
}

TEST_F(Tackle, LuresAreSortedAndChanged) {
  const std::pair<const char*, int> levels[] = {
      {"cork_popper", 1}, {"tin_minnow", 4}, {"rubber_frog", 2}, {"fat_worm", 5}};
  // Kept to the end of the test, so that all four rows have their new levels each time the list is
  // built.
  std::vector<std::unique_ptr<ChangedRow<kv_ItemBaseInfoType>>> changed;
  for (const auto& [key, level] : levels) {
    changed.push_back(std::make_unique<ChangedRow<kv_ItemBaseInfoType>>(itemRow(key)));
    (*changed.back())->m_nRequire_FishingLevel = level;
  }
  openPopup("btn_change_lure");
  // Lures within the player's level come first, 2 before 1, followed by those beyond it, 5 before
  // 4.
  EXPECT_EQ(listed(), "rubber_frog cork_popper fat_worm tin_minnow ");  // the player has level 2
  choose("Rubber frog");
  EXPECT_EQ(shown("group_lure_status"), "Allure|0|20(met)|");
  robot.picture("compared");
  for (const char* const order : {"By grade", "By level", "By grade"}) {
    robot.tapAt(middleOf(robot, {popup(), "btn_sort_list"})), robot.wait(100);  // each of many quick taps is a step
    EXPECT_EQ(robot.text({popup(), "btn_sort_list"}), order);
  }

  // The frog was chosen before the three changes of order and must still be the one that is put
  // on.
  robot.tap({popup(), "btn_change"});
  awaitClosed();
  EXPECT_EQ(text("label_name_lure") + ' ' + text("label_count_lure"), "Rubber frog 12");
  openPopup("btn_change_lure");
  // The lure in use leaves the list, just as the worn rod does.
  EXPECT_EQ(listed(), "cork_popper fat_worm tin_minnow ");
}

TEST_F(Tackle, ExperienceCountsWithinTheLevel) {
  // The experience is a total. Level 1 takes 50 points, so 70 points at level 2 are shown as 20 of
  // the 70 that this level takes. Level 0 is shown as 1, and level 99 reads MAX instead of a
  // fraction.
  const struct {
    int level, exp;
    const char* text;
  } cases[] = {{2, 70, "Fishing level 2 20/70"}, {0, 20, "Fishing level 1 20/50"}, {99, 3000, "Fishing level 99 MAX"}};
  for (const auto& [level, exp, shown] : cases) {
    // Changed in a copy of the present data, so that everything but level and experience goes back
    // as it was.
    CLoginUserData user = kv_UserDB::UserStatusModel().userData();
    user.m_UserBasicInfo.m_sFishingLevel = level, user.m_UserBasicInfo.m_nFishingExp = exp;
    kv_UserDB::UserStatusModel().UpdateLevelUp(user);
    robot.push(CPacket_FISHING_CHANGE_LURE_RES{0, 0});  // any change of the status
    robot.wait(100);
    EXPECT_EQ(text("label_fishing_level") + ' ' + text("label_fishing_exp"), shown);
  }
}

}  // namespace
