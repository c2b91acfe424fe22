/*
 * Opens the stores and the other building screens through the handlers of navi() and checks what
 * each handler has told its screen. The building and the shop category are static on NPC_UI and
 * Store_UI, so visit() reads them without a screen, and they carry over from one call to the next.
 * The premium store is read through its screen object by premiumStore(). Steps within a test
 * therefore depend on those before them.
 */
#include "data/data_factory.h"
#include "data/tables/world/building_tables.h"
#include "game/items/stores/store_screen.h"
#include "game/shop/billing_store_screen.h"
#include "game/worldmap/worldmap_screen.h"
#include "support/stages/navi_stage.h"

namespace {

// Gives each kind of store a default constructor, as makeScreen is handed only a type and Store_UI
// wants its kind as an argument.
template <int Kind>
struct Keeper : Store_UI {
  Keeper() : Store_UI(Kind) {}
};

// What the targets tell the screens that they open.
struct NaviTargets : NaviStage {
  NaviTargets()
      : NaviStage({{UIFileCID::StoreBuy, "media/ui/bin/test/npc.ui.xml", UILayerGroup::NORMAL,
                    makeScreen<Keeper<Store_UI::SHOP_BUY>>},
                   {UIFileCID::StoreSell, "media/ui/bin/test/npc.ui.xml", UILayerGroup::NORMAL,
                    makeScreen<Keeper<Store_UI::SHOP_SELL>>},
                   {UIFileCID::StoreCraft, "media/ui/bin/test/npc.ui.xml", UILayerGroup::NORMAL,
                    makeScreen<Keeper<Store_UI::SHOP_CRAFT>>},
                   {UIFileCID::StoreRepair, "media/ui/bin/test/npc.ui.xml", UILayerGroup::NORMAL,
                    makeScreen<Keeper<Store_UI::SHOP_REPAIR>>},
                   {UIFileCID::GuildCreate, "media/ui/bin/test/npc.ui.xml", UILayerGroup::NORMAL, makeScreen<NPC_UI>},
                   {UIFileCID::BillingStore, "media/ui/bin/cash_store.ui.xml", UILayerGroup::NORMAL,
                    makeScreen<BillingStore_UI>},
                   {UIFileCID::Worldmap, "None", UILayerGroup::NORMAL, makeScreen<Worldmap_UI>}}) {}

  static std::string visit() {
    const auto* const building = NPC_UI::BuildingLevelInfo();
    // A visit without a building gives the name of key 0 instead of reading through null. The
    // level's name comes first and then the category, as in "general_store_2 1".
    return fmt::format("{} {}", BuildingLevelCID::names().name(building ? int(building->m_cidKey) : 0),
                       Store_UI::ShopCategory());
  }
  static std::string premiumStore() {
    const auto& store = *kv_AwakeScreen<BillingStore_UI>(UIFileCID::BillingStore);
    return fmt::format("type {}{} category {}", store.m_CurStoreType, store.m_IsFellowPoint ? " points" : "",
                       store.m_CurStoreCategoryType);
  }
};

TEST_F(NaviTargets, AStoreIsThatOfItsBuildingUntilAnotherIsVisited) {
  build("general_store_2"), build("forge_1");
  navi().OnUI_ItemStore();
  EXPECT_EQ(visit(), "general_store_2 1");
  // Selling names no building, so the store visited last stays and only the category goes from 1
  // to 2. Crafting after the repair stays with the forge in the same way.
  navi().OnUI_StoreSell();
  EXPECT_EQ(visit(), "general_store_2 2");
  navi().OnUI_Repair();
  EXPECT_EQ(visit(), "forge_1 4");
  navi().OnUI_StoreCraft();
  EXPECT_EQ(visit(), "forge_1 3");
  navi().OnUI_FishRepare();
  EXPECT_EQ(visit(), "HTown_Fishing_Trade_Lv1 4");

  // The guild screen is a plain NPC_UI: its building replaces the last one, while the category
  // stays at the 4 of the repair.
  navi().OnUI_GuildCreate(kv_DataFactory::BuildingLevelInfoData().Get(BuildingLevelCID::names().value("old_oak_1")));
  EXPECT_EQ(visit(), "old_oak_1 4");
  Store_UI::IsOut = false;
  navi().OnUI_Root();
  EXPECT_TRUE(Store_UI::IsOut);
}

TEST_F(NaviTargets, ThePremiumStoreHasItsTitleAlsoAfterTheFellowsWheel) {
  navi().OnUI_FellowPointStore();
  // The screen is already open from the call before, so the title has to be right on a living
  // screen and not just on a new one.
  navi().OnUI_DragonStoneStore();
  robot.wait(500);
  EXPECT_EQ(robot.text(UIFileCID::BillingStore, "label_title"), "Wheels and more");
}

TEST_F(NaviTargets, ThePremiumStoreKeepsItsTypeUntilTheRoot) {
  navi().OnUI_FreeStore();
  EXPECT_EQ(premiumStore(), "type 1 category 1");
  navi().OnUI_FellowPointStore();
  EXPECT_EQ(premiumStore(), "type 1 points category 4");
  navi().OnUI_CouponStore();
  EXPECT_EQ(premiumStore(), "type 1 category 2");
  EXPECT_EQ(state(), "[107] 14/16 hud 3 over");
  navi().OnUI_DragonStoneStore();
  robot.step();
  EXPECT_EQ(premiumStore(), "type 1 category 3");
  // The root ends the stay at type 1. The gacha store then starts at type 0, which the dragon
  // stone store below takes over, although it reported type 1 before.
  navi().OnUI_Root();
  navi().OnUI_GachaStore();
  EXPECT_EQ(premiumStore(), "type 0 category 0");

  enter<Step_MetroPolis>();
  kv_UIMgr::INST->ckey_active(UIFileCID::MultiReady);
  navi().OnUI_DragonStoneStore();
  EXPECT_EQ(state(), "[52] 57/0 hud 2 root") << "not from the waiting room";
  // The waiting room holds the store back until the client has left it; the same call then goes
  // through.
  robot.client().LeaveRunning();
  navi().OnUI_DragonStoneStore();
  EXPECT_EQ(premiumStore(), "type 0 category 3");
  robot.back();
  EXPECT_FALSE(isOpen(UIFileCID::BillingStore));
}

TEST_F(NaviTargets, AnOpenWorldMapStillTakesAQuest) {
  navi().OnUI_WorldMap();
  // The map is open already, so the quest must reach it without a fresh opening.
  navi().OnUI_WorldMap(7);
  EXPECT_EQ(kv_OpenScreen<Worldmap_UI>(UIFileCID::Worldmap)->openingQuest(), 7);
}

}  // namespace
