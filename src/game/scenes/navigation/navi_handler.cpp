/*
 * Moves the interface between a town's root, its feature screens and the world map. A target goes
 * through MoveUI(), which closes what is open, activates the screen, sets the flags, highlights a
 * node and picks the HUD set; OnUI_Root() goes back by closing the feature screens and restoring
 * the town's icons and stage HUD. The town is read from GamePlace, while the world map is only the
 * flag m_IsWorld. Both can hold at once, so code that tells them apart has to test IsWorld()
 * first.
 */
#include "game/scenes/navigation/navi_handler.h"

#include "data/enums/screen_ids.h"
#include "engine/core_engine.h"
#include "game/battle/players/moving_indicator.h"
#include "game/chat/chat_manager.h"
#include "game/friends/friend_helper.h"
#include "game/guild/guild_manager.h"
#include "game/items/stores/store_screen.h"
#include "game/scenes/hud/hud_manager.h"
#include "game/scenes/navigation/navi_button.h"
#include "game/scenes/navigation/navi_manager.h"
#include "game/scenes/navigation/navi_node_ids.h"
#include "game/scenes/step_switching_screen.h"
#include "game/shop/billing_store_screen.h"
#include "game/social/net_cafe_helper.h"
#include "game/story/portrait_manager.h"
#include "game/town/editing/step_hometown_building.h"
#include "game/town/editing/step_hometown_deco.h"
#include "game/town/step_hometown.h"
#include "game/town/step_metropolis.h"
#include "game/worldmap/worldmap_screen.h"
#include "rules/missions/game_event_helper.h"
#include "ui/animation/animator.h"
#include "ui/ui_mgr.h"

namespace {

// Not the root's icons, the chat, the world map's mission list, or the popups that a feature closes itself.
using Id = UIFileCID;
// OnInactiveAll_UI() closes exactly these, so a new feature screen has to be added or it stays
// open beneath the next one. QuestIcon and MiniMap are listed too, which is why the town roots
// activate them again after closing.
constexpr UIFileCID FEATURE_SCREENS[] = {
    // clang-format off
    Id::Inventory, Id::Worldmap, Id::ItemUpgrade, Id::Costume, Id::FriendMain, Id::DunnetMenu, Id::BillingStore,
    Id::CouponBox, Id::MultiMatch, Id::Map, Id::MiniMap, Id::Achievement, Id::LoginBonus,
    Id::Formation, Id::Formation_Input, Id::Formation_Change,
    Id::Reinforce, Id::Reinforce_Target, Id::Reinforce_Consume, Id::Reinforce_Cut, Id::Reinforce_Result,
    Id::Combine, Id::Combine_Target, Id::Combine_Consume, Id::Combine_Cut, Id::Combine_Result,
    Id::FellowInfo, Id::DragonFarm, Id::DragonFarm_Consume, Id::DragonFarm_Cut, Id::DragonFarm_Result,
    Id::PlayerInfo, Id::OptionSetting, Id::UserInfo, Id::ClassChange, Id::ClassChange_Cut, Id::ClassChange_Result,
    Id::Breakthrough, Id::Breakthrough_Target, Id::Breakthrough_Cut, Id::Breakthrough_Result,
    Id::Postbox, Id::Postbox_Write,
    Id::StoreBuy, Id::StoreBuy_Confirm, Id::StoreSell, Id::StoreSell_Confirm,
    Id::StoreCraft, Id::StoreCraft_Confirm, Id::StoreCraft_Confirm_Last, Id::StoreCraft_Result,
    Id::StoreRepair, Id::StoreRepair_Confirm, Id::StoreRepair_Result,
    Id::FellowSwitching, Id::FishingConfirm, Id::FishingMain, Id::InventoryNew, Id::FishBook,
    Id::GuildCreate, Id::GuildDestroy, Id::GuildMenu, Id::FellowGrind, Id::StoreFellowPoint, Id::FellowGrindSelect,
    Id::QuestIcon,
    // clang-format on
};

// The holder is allocated once and not freed, so no static destructor touches the handler at
// program exit. reset() is what lets the handler go.
kv_Ref<NaviHandler>& instance = *new kv_Ref<NaviHandler>;

kv_UIMgr& screens() { return *kv_UIMgr::INST; }
NaviManager& nodes() { return NaviManager::INSTANCE(); }
HudManager& hud() { return HudManager::INSTANCE(); }

// Looks the layer up by type among those the engine runs, so it does nothing when that layer was
// not entered.
template <class Layer>
void leave() {
  if (Layer* const layer = kv_EngineINST->FindFromClass<Layer>()) kv_EngineINST->Leave(layer);
}

// They belong to the root of a town, and would lie over a page.
constexpr UIFileCID ROOT_ICONS[] = {Id::Achievement_icon, Id::NoticeIcon, Id::DunnetIcon};
void showIcons() {
  for (const UIFileCID icon : ROOT_ICONS) screens().ckey_active(icon);
}
void hide(UIFileCID screen) {
  if (screens().ckey_isActivated(screen)) screens().ckey_deActive(screen);
}
// Also closes MapTitle, which showIcons() does not open.
void hideIcons() {
  for (const UIFileCID icon : ROOT_ICONS) hide(icon);
  hide(Id::MapTitle);
}

void refreshMoney() {
  if (HudItem* const item = hud().GetHUDItem(HudItemId::MONEY)) item->Update();
}

// The same button sits on three bars, so each gets the lock. The function asks the guild manager
// whenever it runs, so joining or leaving a guild needs no new call here. A missing node, or one
// that is no NaviButton, fails the cast and is skipped.
void refreshGuildButtons() {
  qd_GuildManager::UpdateNewMemberNoti();
  for (const int key : {NaviNodeId::HOME_GUILD, NaviNodeId::WORLD_GUILD, NaviNodeId::CITY_GUILD})
    if (auto* const button = dynamic_cast<NaviButton*>(nodes().GetNode(key)))
      button->setLockFunc([](NaviButton&) { return !qd_GuildManager::IsJoinedGuild(); });
}

}  // namespace

// Makes the handler on first use, and again on the first call after reset(). A reference must
// therefore not be kept across a reset.
NaviHandler& NaviHandler::INSTANCE() {
  if (!instance) instance = kv_Make<NaviHandler>();
  return *instance;
}

// The holder is emptied before dispose() runs, so a call to INSTANCE() from within it cannot
// return the handler being disposed. Without a handler nothing happens.
void NaviHandler::reset() {
  if (const kv_Ref<NaviHandler> old = std::exchange(instance, nullptr)) old->dispose();
}

// Both editing steps are made once and entered again on each visit, so they must last until
// dispose().
NaviHandler::NaviHandler()
    : m_StepBuilding(kv_Make<Step_HomeTown_Building>()), m_StepDeco(kv_Make<Step_HomeTown_Deco>()) {}

// Defined here, where both step types are complete; the header only declares them.
NaviHandler::~NaviHandler() = default;

void NaviHandler::dispose() {
  m_StepBuilding->dispose();
  m_StepDeco->dispose();
  kv_IBase::dispose();
}

// --- The place ---

bool NaviHandler::IsHomeTown() const { return GamePlace::here() == GamePlace::HOME_TOWN; }
bool NaviHandler::IsMetropolis() const { return GamePlace::here() == GamePlace::METROPOLIS; }

void NaviHandler::StopPlayer() {
  if (GamePlace* const place = GamePlace::running()) place->StopPlayer();
}

// --- Opening ---

void NaviHandler::MoveUI(int uiFileCID, int naviNodeCID, Mode mode) { MoveUI(uiFileCID, naviNodeCID, mode, nullptr); }

// The order matters. The conversation check comes first, so a refused move leaves flags, node and
// HUD untouched. OnInactiveAll() resets both flags, so they are set after it, and the HUD comes
// last because its choice depends on the place.
void NaviHandler::MoveUI(int uiFileCID, int naviNodeCID, Mode mode, const kv_Awakened& funcReturn) {
  if (PortraitMgr::INST && PortraitMgr::INST->IsPlayInteraction()) return;
  if (mode == Mode::FULL) OnInactiveAll(), hideIcons();

  // A screen that is leaving counts as open until its animation ends.
  if (kv_CoreLayerUI* const screen = screens().ckey_find(uiFileCID)) screen->GetAnimator().StopAnimation(true);
  if (!screens().ckey_isActivated(uiFileCID)) screens().ckey_active(uiFileCID, funcReturn);

  const bool isWorldMap = uiFileCID == Id::Worldmap;
  // Opening the inventory in FULL gives root false and overlaped true; the world map gives true
  // and false. A SIDE or POPUP screen leaves the root flag as it was but still sets m_IsOverlaped.
  if (mode == Mode::FULL) m_IsRoot = isWorldMap;
  m_IsOverlaped = !isWorldMap;
  OnNaviNode(naviNodeCID);
  chooseHud(mode);
}

void NaviHandler::OnNaviNode(int naviNodeCID) {
  if (naviNodeCID == NaviNodeId::NONE) nodes().ClearActiveNodeAll();
  else nodes().ActiveNode(naviNodeCID, false);
}

void NaviHandler::chooseHud(Mode mode) {
  if (mode == Mode::POPUP) return;
  const bool isFull = mode == Mode::FULL;
  // The world goes first because IsHomeTown() can hold beneath it. With the world map as the
  // place, a FULL screen gets World_Content and a SIDE one World_Popup.
  if (IsWorld()) hud().ActiveHUD(isFull ? HUDCID::World_Content : HUDCID::World_Popup);
  else if (IsHomeTown()) hud().ActiveHUD(isFull ? HUDCID::HomeTown_Content : HUDCID::HomeTown_Popup);
  else if (IsMetropolis()) hud().ActiveHUD(isFull ? HUDCID::Metropolis_Content : HUDCID::Metropolis_Popup);
}

// An editing step is an engine layer, not a screen, so MoveUI() cannot open it and its steps are
// repeated here. OnInactiveAll() first takes out a step still running in the home town, and it
// leaves m_IsRoot true during editing.
void NaviHandler::enterEditing(kv_Ref<kv_IScene> layer) {
  OnInactiveAll(), hideIcons();
  kv_EngineINST->Enter(std::move(layer));
  OnNaviNode(NaviNodeId::NONE);
  hud().ActiveHUD(HUDCID::HomeTown_Content);
}

// Reads the latest full screen at the moment of the call, so leaving the map means calling this
// before the screens close.
void NaviHandler::crossFade(bool towardsScreens) {
  const auto fade = kv_Make<Step_SwitchingScreen>();
  kv_EngineINST->Enter(fade, true);
  fade->Start(towardsScreens, screens().LastestFullScreenActivated());
}

// --- Back to the root ---

void NaviHandler::OnUI_Root(bool isWorldMapIsRoot) {
  // By default, closing a feature opened over the world map returns to the map, not to the town.
  if (isWorldMapIsRoot && IsWorld()) return OnUI_WorldMap();

  // Must precede OnUI_HomeTown(): its closing pass reads this flag, and would leave the world map
  // open if it were still set.
  m_IsWorldMission = false;
  if (IsHomeTown()) OnUI_HomeTown();
  else if (IsMetropolis()) OnUI_Metropolis();
  // Cleared before the redirect below, so that OnUI_WorldMap() treats the map as newly entered and
  // cross-fades to it.
  m_IsWorld = false;
  // The request is used up only at home: && keeps the exchange from running in the metropolis,
  // where it stays pending. So a map asked for there opens at the first home root, once.
  if (IsHomeTown() && std::exchange(m_IsNeedRedirectWorldMap, false)) OnUI_WorldMap();

  nodes().ClearActiveNode(NaviNodeType::Button);
  if (NetCafeHelper::IsNetCafe()) hud().ActiveHUDItem(HudItemId::NET_CAFE);
  else hud().InactiveHUDItem(HudItemId::NET_CAFE);
  refreshGuildButtons();
  FriendHelper::UpdateAlarmDisplay();
  if (auto* const store = kv_AwakeScreen<BillingStore_UI>(Id::BillingStore))
    store->m_CurStoreType = BillingStore_UI::E_STORE_TYPE_PAY;
}

void NaviHandler::OnUI_HomeTown() {
  Store_UI::IsOut = true;
  // Has to come before OnInactiveAll(), which closes the map and with it the screen the fade asks
  // for.
  if (screens().ckey_findCidKey(screens().LastestFullScreenActivated()) == Id::Worldmap) crossFade(false);
  OnInactiveAll();
  showIcons();
  screens().ckey_active(Id::QuestIcon);
  refreshMoney();
  FriendHelper::TryRefreshFriendList(true);
  nodes().ActiveNode(NaviNodeId::HOME_BAR);
  if (auto* const world = kv_AwakeScreen<Worldmap_UI>(Id::Worldmap)) {
    GameEventHelper::Refresh_MultiBanner();
    if (NaviNode* const button = nodes().GetNode(NaviNodeId::HOME_WORLD)) button->setAlarm(world->GetNewMissionNew());
  }
  hud().ActiveHUD(HUDCID::HomeTown_Stage);
}

void NaviHandler::OnUI_Metropolis() {
  Store_UI::IsOut = true;
  OnInactiveAll();
  showIcons();
  screens().ckey_active(Id::MiniMap);
  refreshMoney();
  // OnInactiveAll_Metropolis() has just shut all chat windows, so the default mode is set after
  // it.
  Chatting_Mgr::INST().setWindowMode(Chatting_Mgr::CHAT_WINDOW_DEFAULT);
  nodes().ActiveNode(NaviNodeId::CITY_BAR);
  hud().ActiveHUD(HUDCID::Metropolis_Stage);
}

// --- Closing ---

void NaviHandler::OnInactiveAll() {
  // In neither town no screen closes, and only the two flags are reset.
  if (IsHomeTown()) OnInactiveAll_HomeTown();
  else if (IsMetropolis()) OnInactiveAll_Metropolis();
  m_IsRoot = true;
  m_IsOverlaped = false;
}

void NaviHandler::OnInactiveAll_HomeTown() {
  MovingIndicatorHelper::Stop();
  leave<Step_HomeTown_Deco>();
  leave<Step_HomeTown_Building>();
  OnInactiveAll_UI(m_IsWorldMission);
  Chatting_Mgr::INST().setWindowMode(Chatting_Mgr::CHAT_WINDOW_DEFAULT);
  nodes().InactiveNode(NaviNodeId::BUILDINGS_BAR);
}

void NaviHandler::OnInactiveAll_Metropolis() {
  OnInactiveAll_UI();
  Chatting_Mgr::INST().DeActiveAllChattingUI();
}

void NaviHandler::OnInactiveAll_UI(bool isWorldStage) {
  for (const UIFileCID screen : FEATURE_SCREENS) {
    if (isWorldStage && screen == Id::Worldmap) continue;
    hide(screen);
  }
}
