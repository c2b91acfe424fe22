// The targets that lead into the NPCs' stores and into the premium store.
#include "base/events/event_helper.h"
#include "data/data_factory.h"
#include "data/enums/screen_ids.h"
#include "data/tables/world/building_tables.h"
#include "game/battle/players/player.h"
#include "game/fillers/charge_prompt.h"
#include "game/items/stores/store_screen.h"
#include "game/scenes/navigation/navi_handler.h"
#include "game/scenes/navigation/navi_node_ids.h"
#include "game/scenes/step_core_running.h"
#include "game/shop/billing_store_screen.h"
#include "game/town/building_info_helper.h"
#include "platform/trace.h"
#include "player/pastimes/gacha_model.h"
#include "player/town/hometown_model.h"
#include "player/user_db.h"
#include "ui/ui_mgr.h"

using namespace NaviNodeId;

namespace {

using Id = UIFileCID;
using Building = NaviHandler::Building;

// Keys for FindBuildingLevelInfo(); the alchemy one is also compared with the building being
// visited.
constexpr int STORE_BUILDING = 2, FORGE_BUILDING = 3, ALCHEMY_BUILDING = 4;

// The level at which the player has that building; null without it.
Building FindBuildingLevelInfo(int buildingCID) {
  // Two lookups: the player's record for the building holds the id of its current level, and that
  // id finds the row in the level table.
  const CHometownBuildingData* const owned = kv_UserDB::HometownModel().GetBuildingDataByBuildCid(buildingCID);
  return owned ? kv_DataFactory::BuildingLevelInfoData().Get(owned->m_BuildingLevelCID) : nullptr;
}

// A given building wins. Otherwise the row is the hut's first level, whatever the player owns, so
// the fishing stores also get a building when a navigation button opens them.
Building orFishingHut(Building building) {
  if (building) return building;
  return kv_DataFactory::BuildingLevelInfoData().Get(BuildingLevelCID::names().value("HTown_Fishing_Trade_Lv1"));
}

bool isVisitingAlchemy() {
  const Building visited = NPC_UI::BuildingLevelInfo();
  return visited && visited->m_cidBuildingCID == ALCHEMY_BUILDING;
}

void showCategory(BillingStore_UI& store, int storeType, int category) {
  store.SetCurStoreType(storeType);
  store.OnChangeStoreCategoryType(category, true);
}

void showStones(BillingStore_UI& store) {
  showCategory(store, BillingStore_UI::E_STORE_TYPE_KEPT, kv_GachaModel::CategoryTypeDragonstone);
}

}  // namespace

// --- The NPCs' stores ---

struct NaviHandler::StoreTarget {
  // The name is only viewed, not copied, so it must outlive the call; the callers pass literals.
  std::string_view name;
  UIFileCID screen;
  int node, kind;
};

// Shared path of the NPC stores. The callback sets the store up before the screen opens, while
// MoveUI() does the closing, the highlight and the HUD. A screen that is no Store_UI is left as it
// is.
void NaviHandler::openStore(const StoreTarget& target, Building building) {
  platform::trace("Navi > " + std::string(target.name));
  // Kind and building are captured by value because target is a temporary of the caller and may be
  // gone when the callback runs.
  const auto prepare = [this, kind = target.kind, building](int, kv_CoreLayerUI* screen) {
    auto* const store = dynamic_cast<Store_UI*>(screen);
    if (!store) return;
    // A store that has yet to greet takes its own kind afterwards.
    if (Store_UI::ShopCategory() != Store_UI::SHOP_FIRST) Store_UI::SetShopCategory(kind);
    if (building) store->SetInfo(building);
    // MoveUI() highlights target.node after it has activated the screen, which can undo this.
    // OnUI_StoreCraft() therefore clears the highlight once more when the move is done.
    if (kind == Store_UI::SHOP_CRAFT && isVisitingAlchemy()) OnNaviNode(NONE);
  };
  MoveUI(target.screen, target.node, Mode::FULL, {this, prepare});
}

void NaviHandler::OnUI_StoreBuy(Building building) {
  openStore({"OnUI_StoreBuy", Id::StoreBuy, STORE_BUY, Store_UI::SHOP_BUY}, building);
}

void NaviHandler::OnUI_StoreSell(Building building) {
  openStore({"OnUI_StoreSell", Id::StoreSell, STORE_SELL, Store_UI::SHOP_SELL}, building);
}

void NaviHandler::OnUI_StoreCraft(Building building) {
  openStore({"OnUI_StoreCraft", Id::StoreCraft, STORE_CRAFT, Store_UI::SHOP_CRAFT}, building);
  if (isVisitingAlchemy()) OnNaviNode(NONE);  // also when the player comes back to it
}

void NaviHandler::OnUI_StoreRepair(Building building) {
  openStore({"OnUI_StoreRepair", Id::StoreRepair, STORE_REPAIR, Store_UI::SHOP_REPAIR}, building);
}

// Has a screen of its own but buys with the ordinary SHOP_BUY kind.
void NaviHandler::OnUI_StoreFellowPoint(Building building) {
  openStore({"OnUI_StoreFellowPoint", Id::StoreFellowPoint, FELLOW_POINT_BUY, Store_UI::SHOP_BUY}, building);
}

// Uses the same screen and kind as OnUI_StoreSell(); only the highlighted node and the traced name
// differ.
void NaviHandler::OnUI_StoreFellowPointSell(Building building) {
  openStore({"OnUI_StoreFellowPointSell", Id::StoreSell, FELLOW_POINT_SELL, Store_UI::SHOP_SELL}, building);
}

void NaviHandler::OnUI_FishCraft(Building building) {
  openStore({"OnUI_FishCraft", Id::StoreCraft, FISHING_CRAFT, Store_UI::SHOP_CRAFT}, orFishingHut(building));
}

void NaviHandler::OnUI_FishRepare(Building building) {
  openStore({"OnUI_FishRepare", Id::StoreRepair, FISHING_REPAIR, Store_UI::SHOP_REPAIR}, orFishingHut(building));
}

// --- The player's own buildings ---

void NaviHandler::OnUI_ItemStore() {
  if (const Building store = FindBuildingLevelInfo(STORE_BUILDING)) OnUI_StoreBuy(store);
}

// One building serves two targets: the forge crafts here and repairs in OnUI_Repair().
void NaviHandler::OnUI_Forge() {
  if (const Building forge = FindBuildingLevelInfo(FORGE_BUILDING)) OnUI_StoreCraft(forge);
}

void NaviHandler::OnUI_Repair() {
  if (const Building forge = FindBuildingLevelInfo(FORGE_BUILDING)) OnUI_StoreRepair(forge);
}

void NaviHandler::OnUI_Alchemy() {
  const Building alchemy = FindBuildingLevelInfo(ALCHEMY_BUILDING);
  if (!alchemy) return;
  // Opening the craft store highlights STORE_CRAFT, so the clearing has to follow it. It does not
  // rely on isVisitingAlchemy(), which looks at the NPC screen's building and not at this one.
  OnUI_StoreCraft(alchemy);
  OnNaviNode(NONE);  // it repairs nothing, so it has no bar
}

void NaviHandler::OnUI_ItemUpgrade() {
  // This building is found by its table name, where the others use a fixed id.
  const Building yard = FindBuildingLevelInfo(BuildingCID::names().value("HTown_Itemupgrade"));
  if (!yard) return;
  // Set before the move, so the level is already in place when the screen opens.
  qd_BuildingInfoHelper::CURRENT_OPEN_BUILDING_BUILDINGLEVELCID = yard->m_cidKey;
  MoveUI(Id::ItemUpgrade, NONE);
}

// --- The premium store ---

void NaviHandler::openPremiumStore(int naviNodeCID, int storeType, int category) {
  const auto prepare = [this, storeType, category](int, kv_CoreLayerUI* screen) {
    auto* const store = dynamic_cast<BillingStore_UI*>(screen);
    if (!store) return;
    showCategory(*store, storeType, category);
    OnNaviNode(NONE);
  };
  MoveUI(Id::BillingStore, naviNodeCID, Mode::FULL, {this, prepare});
}

void NaviHandler::OnUI_GachaStore() {
  openPremiumStore(LOTTERY, BillingStore_UI::E_STORE_TYPE_KEPT, kv_GachaModel::CategoryTypeGacha);
}

void NaviHandler::OnUI_FreeStore() {
  openPremiumStore(LOTTERY, BillingStore_UI::E_STORE_TYPE_FREE, kv_GachaModel::CategoryTypeGachaFree);
}

void NaviHandler::OnUI_CouponStore() {
  openPremiumStore(COUPON_STORE, BillingStore_UI::E_STORE_TYPE_KEPT, kv_GachaModel::CategoryTypeCoupon);
}

void NaviHandler::OnUI_FellowPointStore() {
  openPremiumStore(FELLOW_POINT_LOTTERY, BillingStore_UI::E_STORE_TYPE_FELLOWPOINT,
                   kv_GachaModel::CategoryTypeFellowpoint);
}

// Opens the store on its dragon stones in one of two ways. In a town it is a full move, with the
// category set by a later event; elsewhere it only activates the screen over whatever is running.
void NaviHandler::OnUI_DragonStoneStore() {
  kv_UIMgr& screens = *kv_UIMgr::INST;
  // This path skips MoveUI(), so flags, highlighted node and HUD set stay as they are, and nothing
  // closes.
  if (!IsHomeTown() && !IsMetropolis()) return screens.ckey_active<BillingStore_UI>(Id::BillingStore, this, showStones);

  // Clears what the player has reserved, and does so even when the check below then keeps the
  // store shut. A town must be running here, though it may have no commanded player.
  if (IPlayer* const player = Step_CoreRunning::running()->commandedPlayer()) player->Reserve_Clear();
  if (IsMetropolis() && (screens.ckey_isActivated(Id::MultiMissionBrief) || screens.ckey_isActivated(Id::MultiReady)))
    return;

  MoveUI(Id::BillingStore, STONE_STORE);
  OnNaviNode(NONE);
  // Finds the store again when the event arrives, since it may have closed in the meantime. Unlike
  // a callback given to MoveUI(), this also sets the category of a store that was open already.
  const auto showLater = [] {
    if (auto* const store = kv_AwakeScreen<BillingStore_UI>(Id::BillingStore)) showStones(*store);
  };
  qd_EventHelper::DispatchEvent(0, {this, showLater});
}

void NaviHandler::OnUI_CashWarnning() { qd_UIDataSettingHelper::OpenChargeDragonStonePopup(); }
