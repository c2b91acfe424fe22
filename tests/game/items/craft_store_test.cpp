/*
 * Walks through crafting in a building, from the list of recipes over two questions and the work
 * effect to the result, using a town robot and the server account "veteran". The fixture splits
 * that path into steps that build on each other: visitKitchen() signs in and opens the store,
 * choose() ends at the first question, and confirmTwice() sends the request and lets the server
 * answer. Materials and money have to be set in the account before signing in, as the client takes
 * them over from there.
 */
#include "data/data_factory.h"
#include "data/enums/screen_ids.h"
#include "data/tables/items/craft_tables.h"
#include "files/local_storage.h"
#include "game/fillers/noti_archive.h"
#include "game/items/crafting/step_craft_success_effect.h"
#include "game/items/crafting/store_craft_screen.h"
#include "game/items/crafting/store_craft_tile.h"
#include "game/menu/navi_handler.h"
#include "player/status_model.h"
#include "player/user_db.h"
#include "protocol/messages/entity_messages.h"
#include "protocol/messages/item_messages.h"
#include "protocol/network_util.h"
#include "support/changed_row.h"
#include "support/journeys/control_dump.h"
#include "support/journeys/home_view.h"
#include "support/journeys/town_robot.h"
#include "support/robot/list_hand.h"
#include "support/sample_items.h"
#include "ui/lists/list_control.h"
#include "ui/ui_mgr.h"

namespace {

using Id = UIFileCID;

struct CraftStore : testing::Test {
  ListHand recipes() { return {robot, {Id::StoreCraft, "list_item"}}; }
  Account& veteran() { return robot.server.account("veteran"); }
  // Removes any stacks of the item first, so the player has exactly this count. The counter is
  // static and each call takes the next uid, which one test relies on to find a stack.
  void give(const char* item, int count) {
    static std::uint32_t uid = 900;
    std::erase_if(veteran().m_vecStack, [=](const auto& stack) { return stack.m_cid == itemNamed(item); });
    veteran().m_vecStack.push_back({itemNamed(item), ++uid, count});
  }
  // The effect object exists only while the building works, so finding it tells that the work is
  // going on.
  static bool isAtWork() { return kv_EngineINST->FindFromClass<Step_CraftSucessEffect>() != nullptr; }

  void visitKitchen() {
    robot.signIn("veteran");
    robot.goToRoot();
    NaviHandler::INSTANCE().OnUI_Alchemy();
    robot.until([&] { return robot.isOpen(Id::StoreCraft); });
    robot.wait(500);
  }
  // A recipe must be selected before its button works, and the helper sees to that, unlike the
  // plain tap that one test uses to show the difference.
  void choose(const std::string& name) {
    recipes().tapInSelected(name, "btn_craft");
    robot.until([&] { return robot.isOpen(Id::StoreCraft_Confirm); });
    robot.wait(300);
  }
  void confirmTwice(const std::string& picture = "") {
    robot.tap(Id::StoreCraft_Confirm, "btn_confirm");
    robot.until([&] { return robot.isOpen(Id::StoreCraft_Confirm_Last); });
    robot.wait(300);
    if (!picture.empty()) robot.picture(picture);
    robot.tap(Id::StoreCraft_Confirm_Last, "btn_confirm");
    robot.wait(200);
    robot.server.settle();
  }

  TownRobot robot;
};

TEST_F(CraftStore, WrenMakesACharmAndThePlayerPutsItOn) {
  // Exactly what one charm needs, as is the money of 150, so all three are down to 0 afterwards
  // and a second attempt has too little.
  give("millstone_grit", 3), give("rope", 1);
  veteran().m_User.m_StatusInfo.m_nBrem = 150;
  visitKitchen();
  robot.picture("kitchen");
  recipes().tap("Pebble charm", "btn_craft");
  robot.wait(300);
  EXPECT_FALSE(robot.isOpen(Id::StoreCraft_Confirm)) << "the first tap selects";
  // A change of status has nothing to do with the recipes, and the selection must survive the
  // update that it causes.
  robot.server.push("veteran", CPacket_UPDATE_STATUS{.m_UserUID = veteran().uid(),
                                                     .m_usType = std::uint32_t(UpdateStatusType::FellowPoint),
                                                     .m_nParam1 = 21});
  robot.server.settle();
  robot.wait(100);
  EXPECT_EQ(recipes().control().selectedIndices().size(), 1u) << "whatever else changes";
  choose("Pebble charm");
  // The rope was given last and has the highest uid, so the grit, given just before it, has the
  // one below.
  const CItemSData grit{itemNamed("millstone_grit"), veteran().m_vecStack.back().m_uid - 1, 3};
  const auto materials = [&] { return dump(robot.control({Id::StoreCraft_Confirm, "list_material"})); };
  const std::string enough = materials();
  // With 0 the list of materials must look different from before, and with 3 again the same, all
  // while the question stays open.
  for (const int count : {0, 3}) {
    robot.server.push("veteran", CPacket_UPDATE_ITEM_S_NOTIFY{.m_ItemDataVec = {{grit.m_cid, grit.m_uid, count}}});
    robot.server.settle();
    robot.wait(100);
    EXPECT_EQ(materials() == enough, count == 3) << "the question counts what is there";
  }
  robot.picture("question");
  confirmTwice("last_question");
  robot.until(isAtWork);
  EXPECT_EQ(kv_UserDB::UserStatusModel().Brem(), 0);
  EXPECT_EQ(held("millstone_grit") + held("rope"), 0);
  robot.wait(2100);
  robot.picture("at_work");
  robot.until([&] { return robot.isOpen(Id::StoreCraft_Result); });
  EXPECT_FALSE(isAtWork());
  robot.wait(400);
  robot.picture("made");
  robot.tap(Id::StoreCraft_Result, "btn_close");
  robot.wait(400);
  robot.picture("offer");
  robot.tap("OK");
  robot.wait(300);
  robot.server.settle();
  // The bag no longer holds the charm, because accepting the offer has put it on as the third worn
  // item.
  EXPECT_EQ(held("pebble_charm"), 0) << "it is worn";
  EXPECT_EQ(kv_UserDB::EquipModel().wornItems(kv_UserDB::UserStatusModel().UID()).size(), 3u);
  robot.picture("store_again");
  choose("Pebble charm");
  confirmTwice();
  robot.picture("too_little");
}

TEST_F(CraftStore, TheForgeListsWhatIsOpenAndMarksWhatIsNew) {
  give("millstone_grit", 1), give("spring_water", 1);
  constexpr int BUILDINGS = kv_StorageType::E_STORAGE_TYPE_CRAFT_NEW, FORGE = 3;
  robot.signIn("veteran");
  robot.goToRoot();
  // The mark of the forge is there before the first visit and is cleared by opening the store.
  EXPECT_TRUE(qd_NotiArchive::GetNewNoti(BUILDINGS, FORGE));
  robot.open(Id::StoreCraft);
  EXPECT_FALSE(qd_NotiArchive::GetNewNoti(BUILDINGS, FORGE));
  EXPECT_EQ(recipes().control().DataProvider().length(), 3) << "the forge's second level has more";
  EXPECT_TRUE(recipes().control().DataProvider().getItemAt<CraftData>(0)->is_can);
  EXPECT_TRUE(recipes().control().DataProvider().getItemAt<CraftData>(0)->is_new);
  choose("Lucky dip");
  robot.picture("lucky_dip");

  const auto isShown = [](const char* id) {
    return kv_UIMgr::INST->ckey_findCustomID(Id::StoreCraft_Confirm, id)->visible();
  };
  EXPECT_TRUE(isShown("icon_reward_hidden_0"));
  EXPECT_FALSE(isShown("icon_reward_hidden_1")) << "it is a surprise";

  // A refusal gives the store its input back.
  robot.server.next<CPacket_CRAFT_ITEM_REQ>().refuse<CPacket_CRAFT_ITEM_RES>(-28797);
  confirmTwice();
  robot.wait(300);
  robot.picture("refused");
  robot.tap("OK");
  robot.wait(300);
  EXPECT_TRUE(kv_OpenScreen<StoreCraft_UI>(Id::StoreCraft)->inputchildren);
  EXPECT_FALSE(isAtWork());

  robot.back();
  robot.until([&] { return !robot.isOpen(Id::StoreCraft); });
  robot.open(Id::StoreCraft);
  // On the second visit the recipe is still listed but no longer counts as new.
  EXPECT_FALSE(recipes().control().DataProvider().getItemAt<CraftData>(0)->is_new);
}

TEST_F(CraftStore, ARecipeIsListedOnceAndOnlyIfItMakesSomething) {
  visitKitchen();
  const CraftCID charm = CraftCID::names().value("pebble_charm"), whetstone = CraftCID::names().value("whetstone");
  const ChangedRow kitchen(kv_DataFactory::CraftOpenInfo().Get(CraftOpenCID::names().value("kitchen_first")));
  const ChangedRow nothing(kv_DataFactory::CraftInfo().Get(whetstone));
  // The charm stands here twice and must appear once. The whetstone loses its rewards in the next
  // line and must not appear at all, which leaves one row.
  kitchen->m_vecCraft_CID = {{whetstone}, {charm}, {charm}};
  nothing->m_vecCraft_Reward = {};
  // Makes the open store build its list again from the changed rows.
  kv_OpenScreen<StoreCraft_UI>(Id::StoreCraft)->EndCraft();
  robot.wait(300);
  robot.picture("one_recipe");
  EXPECT_EQ(recipes().control().DataProvider().length(), 1);
}

TEST_F(CraftStore, WhoeverLeavesWhileTheBuildingWorksComesBackToTheStore) {
  give("millstone_grit", 3), give("rope", 1);
  visitKitchen();
  choose("Pebble charm");
  confirmTwice();
  robot.until(isAtWork);
  robot.wait(500);
  // Leaving does not stop the work: the result still opens, and closing it and declining the offer
  // leads back to the store.
  robot.back();
  robot.wait(1000);
  robot.picture("left");
  robot.until([&] { return robot.isOpen(Id::StoreCraft_Result); });
  robot.wait(400);
  robot.tap(Id::StoreCraft_Result, "btn_close");
  robot.wait(600);
  robot.tap("Cancel");
  robot.wait(600);
  robot.picture("back");
  EXPECT_TRUE(robot.isOpen(Id::StoreCraft));
  // The offer was declined, so the charm lies in the bag instead of being worn.
  EXPECT_EQ(held("pebble_charm"), 1);
  robot.back();
  robot.until([&] { return !robot.isOpen(Id::StoreCraft); });
}

}  // namespace
