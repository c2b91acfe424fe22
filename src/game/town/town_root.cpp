// What the two towns show at their root, and what they put away for a feature.
#include "data/enums/screen_ids.h"
#include "engine/core_engine.h"
#include "game/actors/players/moving_indicator.h"
#include "game/chat/chat_manager.h"
#include "game/friends/friend_helper.h"
#include "game/guild/guild_manager.h"
#include "game/items/stores/store_screen.h"
#include "game/menu/hud_manager.h"
#include "game/menu/navi_button.h"
#include "game/menu/navi_handler.h"
#include "game/menu/navi_manager.h"
#include "game/shop/billing_store_screen.h"
#include "game/town/editing/step_hometown_building.h"
#include "game/town/editing/step_hometown_deco.h"
#include "game/town/game_events.h"
#include "game/town/metropolis/step_metropolis.h"
#include "game/town/step_hometown.h"
#include "game/worldmap/worldmap_screen.h"
#include "player/social/guild_model.h"
#include "player/user_db.h"
#include "ui/ui_mgr.h"

namespace {

using Id = UIFileCID;

kv_UIMgr& screens() { return *kv_UIMgr::INST; }
NaviManager& nodes() { return NaviManager::INSTANCE(); }
HudManager& hud() { return HudManager::INSTANCE(); }
NaviHandler& navigation() { return NaviHandler::INSTANCE(); }

// Both towns run this before they activate their own screens and bars, so that the closing does
// not put those away again. The store flag has to be set before OnInactiveAll closes what is open.
void leaveFeatures() {
  Store_UI::IsOut = true;  // a store that closes now says farewell
  navigation().OnInactiveAll();
  if (auto* const store = kv_AwakeScreen<BillingStore_UI>(Id::BillingStore))
    store->m_CurStoreType = BillingStore_UI::E_STORE_TYPE_PAY;  // the free one is for one visit
  NaviHandler::showIcons(true);
}

void showBars(int bar, int hudSet) {
  nodes().ActiveNode(bar);
  hud().ActiveHUD(hudSet);
  NaviHandler::markPremiumStore();
  qd_GuildManager::UpdateNewMemberNoti();
  // All three guild buttons get the lock, whichever bar is active, and a missing one is skipped.
  // Membership is asked each time the lock is tested, so joining or leaving a guild needs no new
  // call.
  for (const int key : {NaviNodeId::HOME_GUILD, NaviNodeId::WORLD_GUILD, NaviNodeId::CITY_GUILD})
    if (auto* const button = dynamic_cast<NaviButton*>(nodes().GetNode(key)))
      button->setLockFunc([](NaviButton&) { return !kv_UserDB::GuildModel().isMember(); });
  FriendHelper::UpdateAlarmDisplay();
}

// --- Editing: one layer at a time ---

void edit(const kv_Ref<Step_HometownBuildBase>& layer) {
  // What is open is closed and the icons are hidden before the layer is entered; the editing HUD
  // replaces the town's at the end.
  navigation().OnInactiveAll();
  NaviHandler::showIcons(false);
  kv_EngineINST->Enter(layer);
  navigation().OnNaviNode(NaviNodeId::NONE);
  hud().ActiveHUD(HUDCID::HomeTown_Content);
}

}  // namespace

// --- The home town ---

void Step_Hometown::showRoot() {
  // Read before leaveFeatures closes the screens, while the last full screen can still be told.
  if (screens().ckey_findCidKey(screens().LastestFullScreenActivated()) == Id::Worldmap) NaviHandler::crossFade(false);
  leaveFeatures();
  screens().ckey_active(Id::QuestIcon);
  FriendHelper::TryRefreshFriendList(true);
  showBars(NaviNodeId::HOME_BAR, HUDCID::HomeTown_Stage);
  GameEventHelper::Refresh_MultiBanner();
  Worldmap_UI::refreshAlarm();
}

void Step_Hometown::closeFeatures() {
  MovingIndicatorHelper::Stop();
  // Both editing layers share this base class, so one lookup finds whichever is running.
  kv_EngineINST->Leave(kv_EngineINST->FindFromClass<Step_HometownBuildBase>());
  NaviHandler::OnInactiveAll_UI(navigation().IsWorldMapMission());
  Chatting_Mgr::INST().setWindowMode(Chatting_Mgr::CHAT_WINDOW_DEFAULT);
  nodes().InactiveNode(NaviNodeId::BUILDINGS_BAR);
}

void Step_Hometown::editBuildings() { edit(kv_Make<Step_HomeTown_Building>()); }
void Step_Hometown::editDecorations() { edit(kv_Make<Step_HomeTown_Deco>()); }

// --- The metropolis ---

void Step_MetroPolis::showRoot() {
  leaveFeatures();
  // Activated after the general closing, as is the quest icon at home.
  screens().ckey_active(Id::MiniMap);
  Chatting_Mgr::INST().setWindowMode(Chatting_Mgr::CHAT_WINDOW_DEFAULT);
  showBars(NaviNodeId::CITY_BAR, HUDCID::Metropolis_Stage);
}

void Step_MetroPolis::closeFeatures() {
  NaviHandler::OnInactiveAll_UI();
  // Here all of the chat's screens go, while the home town only sets its window back to the
  // default mode.
  Chatting_Mgr::INST().DeActiveAllChattingUI();
}
