/*
 * Moves the player between the root of a place and the screens of its features. MoveUI does the
 * opening: it wakes the screen, then sets the flags, the highlighted node and the HUD set, in that
 * order. OnUI_Root leads back, to the world map if the player is there and otherwise to the
 * place's own root.
 */
#include "game/menu/navi_handler.h"

#include "data/enums/screen_ids.h"
#include "data/tables/client/menu_tables.h"
#include "engine/core_engine.h"
#include "game/menu/hud_manager.h"
#include "game/menu/navi_manager.h"
#include "game/scenes/place.h"
#include "game/scenes/step_switching_screen.h"
#include "ui/animation/animator.h"
#include "ui/ui_mgr.h"

namespace {

using Id = UIFileCID;

kv_Ref<NaviHandler>& instance = *new kv_Ref<NaviHandler>;

kv_UIMgr& screens() { return *kv_UIMgr::INST; }
NaviManager& nodes() { return NaviManager::INSTANCE(); }
HudManager& hud() { return HudManager::INSTANCE(); }

// The story has put the menu away, and brings it back after the talk.
bool isNpcTalking() { return hud().chosenSet() == HUDCID::Story; }

}  // namespace

NaviHandler& NaviHandler::INSTANCE() {
  if (!instance) instance = kv_Make<NaviHandler>();
  return *instance;
}

void NaviHandler::reset() {
  // The slot is emptied before dispose(), so a call of INSTANCE() meanwhile makes a new handler
  // instead of returning the one that is ending.
  if (const kv_Ref<NaviHandler> old = std::exchange(instance, nullptr)) old->dispose();
}

// --- The place ---

bool NaviHandler::IsHomeTown() const { return GamePlace::here() == GamePlace::HOME_TOWN; }
bool NaviHandler::IsMetropolis() const { return GamePlace::here() == GamePlace::METROPOLIS; }

void NaviHandler::StopPlayer() {
  if (GamePlace* const place = GamePlace::running()) place->StopPlayer();
}

// --- Opening ---

void NaviHandler::MoveUI(int uiFileCID, int naviNodeCID, Mode mode) { MoveUI(uiFileCID, naviNodeCID, mode, nullptr); }

void NaviHandler::MoveUI(int uiFileCID, int naviNodeCID, Mode mode, const kv_Awakened& funcReturn) {
  if (isNpcTalking()) return;
  if (mode == Mode::FULL) OnInactiveAll(), showIcons(false);

  // A screen that is leaving counts as open until its animation ends.
  if (kv_CoreLayerUI* const screen = screens().ckey_find(uiFileCID)) screen->GetAnimator().StopAnimation(true);
  if (!screens().ckey_isActivated(uiFileCID)) screens().ckey_active(uiFileCID, funcReturn);

  const bool isWorldMap = uiFileCID == Id::Worldmap;
  // This has to follow OnInactiveAll(), which sets m_IsRoot to true. A full move to the inventory
  // ends with root false and overlapped true, one to the world map with the reverse; the other
  // modes leave m_IsRoot alone.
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
  // The world is asked first, so its sets win while m_IsWorld is on, whatever the place.
  if (IsWorld()) hud().ActiveHUD(isFull ? HUDCID::World_Content : HUDCID::World_Popup);
  else if (IsHomeTown()) hud().ActiveHUD(isFull ? HUDCID::HomeTown_Content : HUDCID::HomeTown_Popup);
  else if (IsMetropolis()) hud().ActiveHUD(isFull ? HUDCID::Metropolis_Content : HUDCID::Metropolis_Popup);
}

void NaviHandler::crossFade(bool towardsScreens) {
  const auto fade = kv_Make<Step_SwitchingScreen>();
  kv_EngineINST->Enter(fade, true);
  fade->Start(towardsScreens, screens().LastestFullScreenActivated());
}

// --- Back to the root ---

void NaviHandler::OnUI_Root(bool isWorldMapIsRoot) {
  if (isWorldMapIsRoot && IsWorld()) return OnUI_WorldMap();

  m_IsWorldMission = false;
  // The place shows its root while m_IsWorld still has its old value; the flag falls only
  // afterwards.
  if (GamePlace* const place = GamePlace::running()) place->showRoot();
  m_IsWorld = false;
  // The place is tested before the exchange, so a request made in the metropolis survives a return
  // to the root there.
  if (IsHomeTown() && std::exchange(m_IsNeedRedirectWorldMap, false)) OnUI_WorldMap();
  nodes().ClearActiveNode(NaviNodeType::Button);
}

void NaviHandler::showIcons(bool on) {
  for (const UIFileCID icon : {Id::Achievement_icon, Id::NoticeIcon, Id::DunnetIcon})
    if (on) screens().ckey_active(icon);
    else screens().ckey_deActive(icon);
  // The title is only hidden here; turning the icons on does not bring it back.
  if (!on) screens().ckey_deActive(Id::MapTitle);
}

void NaviHandler::OnInactiveAll() {
  if (GamePlace* const place = GamePlace::running()) place->closeFeatures();
  m_IsRoot = true;
  m_IsOverlaped = false;
}
