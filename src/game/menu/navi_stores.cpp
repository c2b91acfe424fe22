// The targets that lead into the stores of the player's own buildings, and into the premium store.
#include "base/events/event_helper.h"
#include "data/data_factory.h"
#include "data/enums/screen_ids.h"
#include "data/tables/world/building_tables.h"
#include "game/actors/players/player.h"
#include "game/menu/building_info_helper.h"
#include "game/menu/charge_prompt.h"
#include "game/menu/menu_screen.h"
#include "game/menu/navi_handler.h"
#include "game/menu/navi_manager.h"
#include "game/menu/npc_screen.h"
#include "game/scenes/place.h"
#include "player/pastimes/gacha_model.h"
#include "player/town/hometown_model.h"
#include "player/user_db.h"
#include "ui/ui_mgr.h"
#include "world/entities/core_entity.h"

using namespace NaviNodeId;

namespace {

using Id = UIFileCID;
using Building = NaviHandler::Building;

constexpr int STORE_BUILDING = 2, FORGE_BUILDING = 3, ALCHEMY_BUILDING = 4;

// The level at which the player has that building; null without it.
Building FindBuildingLevelInfo(int buildingCID) {
  // The player's record of the building holds the key of its level, and that key leads to the row
  // of the level table.
  const CHometownBuildingData* const owned = kv_UserDB::HometownModel().GetBuildingDataByBuildCid(buildingCID);
  return owned ? kv_DataFactory::BuildingLevelInfoData().Get(owned->m_BuildingLevelCID) : nullptr;
}

void showStones(MenuScreen& store) { store.onMenu(kv_GachaModel::CategoryTypeDragonstone); }

}  // namespace

// --- The player's own buildings ---

// Alchemy repairs nothing, so it has no bar, also when the player comes back to it.
void NaviHandler::OnUI_StoreCraft(Building building) {
  open(STORE_CRAFT, building);
  // The building is read back from the NPC's screen because the parameter is null when a
  // navigation button leads here, and so cannot tell alchemy from the forge.
  const Building visited = NPC_UI::BuildingLevelInfo();
  if (visited && visited->m_cidBuildingCID == ALCHEMY_BUILDING) OnNaviNode(NONE);
}

void NaviHandler::OnUI_ItemStore() {
  if (const Building store = FindBuildingLevelInfo(STORE_BUILDING)) OnUI_StoreBuy(store);
}

void NaviHandler::OnUI_Forge() {
  if (const Building forge = FindBuildingLevelInfo(FORGE_BUILDING)) OnUI_StoreCraft(forge);
}

void NaviHandler::OnUI_Repair() {
  if (const Building forge = FindBuildingLevelInfo(FORGE_BUILDING)) OnUI_StoreRepair(forge);
}

void NaviHandler::OnUI_Alchemy() {
  const Building alchemy = FindBuildingLevelInfo(ALCHEMY_BUILDING);
  if (!alchemy) return;
  OnUI_StoreCraft(alchemy);
  // Clears the bar whatever building the NPC's screen reports.
  OnNaviNode(NONE);
}

void NaviHandler::OnUI_ItemUpgrade() {
  const Building yard = FindBuildingLevelInfo(BuildingCID::names().value("HTown_Itemupgrade"));
  if (!yard) return;
  // Set before the move, so that the level's key is in place when the screen opens.
  qd_BuildingInfoHelper::CURRENT_OPEN_BUILDING_BUILDINGLEVELCID = yard->m_cidKey;
  MoveUI(Id::ItemUpgrade, NONE);
}

// --- The premium store ---

void NaviHandler::markPremiumStore() {
  const kv_GachaModel& offers = kv_UserDB::GachaModel();
  // Asking for a button makes its tree if need be. The marks live on the nodes and go with them,
  // so they have to be set again once the nodes are made anew.
  for (const int key : {HOME_LOTTERY, CITY_LOTTERY, WORLD_LOTTERY}) {
    NaviNode* const button = NaviManager::INSTANCE().GetNode(key);
    if (!button) continue;
    button->setBonus(offers.IsBonusOpen());
    // The bonus takes precedence: with a bonus and a new offer at once only the bonus mark is on,
    // with a new offer alone only the alarm.
    button->setAlarm(!offers.IsBonusOpen() && offers.IsNewGacha());
  }
}

void NaviHandler::openPremiumStore(int naviNodeCID, int category) {
  const auto prepare = [this, category](int, kv_CoreLayerUI* screen) {
    // The cast gives null for a missing screen as well as for one of another class; then neither
    // category nor node is touched.
    auto* const store = dynamic_cast<MenuScreen*>(screen);
    if (!store) return;
    store->onMenu(category);
    OnNaviNode(NONE);
  };
  MoveUI(Id::BillingStore, naviNodeCID, Mode::FULL, {this, prepare});
}

void NaviHandler::OnUI_GachaStore() { openPremiumStore(LOTTERY, kv_GachaModel::CategoryTypeGacha); }
void NaviHandler::OnUI_FreeStore() { openPremiumStore(LOTTERY, kv_GachaModel::CategoryTypeGachaFree); }
void NaviHandler::OnUI_CouponStore() { openPremiumStore(COUPON_STORE, kv_GachaModel::CategoryTypeCoupon); }
void NaviHandler::OnUI_FellowPointStore() {
  openPremiumStore(FELLOW_POINT_LOTTERY, kv_GachaModel::CategoryTypeFellowpoint);
}

bool NaviHandler::beginCharge() {
  if (!IsHomeTown() && !IsMetropolis()) return true;
  // The orders are cleared before the waiting room is looked at, so they are gone even when the
  // answer is false. Outside the towns nothing is cleared and the answer is true.
  if (auto* const player = dynamic_cast<IPlayer*>(GamePlace::running()->Player())) player->Reserve_Clear();
  return !IsMetropolis() ||
         !(kv_UIMgr::INST->ckey_isActivated(Id::MultiMissionBrief) || kv_UIMgr::INST->ckey_isActivated(Id::MultiReady));
}

void NaviHandler::OnUI_DragonStoneStore() {
  if (!beginCharge()) return;
  // Outside the towns the store is woken directly, without MoveUI: the flags, the highlighted node
  // and the HUD set stay as they are.
  if (!IsHomeTown() && !IsMetropolis())
    return kv_UIMgr::INST->ckey_active<MenuScreen>(Id::BillingStore, this, showStones);

  MoveUI(Id::BillingStore, STONE_STORE);
  OnNaviNode(NONE);
  // The store is looked up again when the event runs, as it may have closed by then. Choosing the
  // page this way also works if the store was open already, when MoveUI would skip a function
  // given to it.
  const auto showLater = [] {
    if (auto* const store = kv_AwakeScreen<MenuScreen>(Id::BillingStore)) showStones(*store);
  };
  qd_EventHelper::DispatchEvent(0, {this, showLater});
}

void NaviHandler::OnUI_CashWarnning() { qd_UIDataSettingHelper::OpenChargeDragonStonePopup(); }
