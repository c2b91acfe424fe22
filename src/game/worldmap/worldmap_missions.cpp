/*
 * Leads from a tapped spot to the start of its mission or fishing. ActiveMissionUI() opens the
 * hidden list and sends the camera off; its arrival calls onCompleteForceMoving(), which shows the
 * list by the spot. A choice in the list opens a start popup, and PopupConsumeAPInfo() asks for a
 * yes before its start call runs. takeTrip() keeps the spot and the mission when the player goes
 * to another screen, and restoreKept() replays the same steps on return.
 */
#include "base/events/event_helper.h"
#include "data/constants/const_tids.h"
#include "data/constants/const_vars.h"
#include "data/data_factory.h"
#include "data/enums/screen_ids.h"
#include "data/tables/client/sound_list.h"
#include "data/tables/world/fishing_tables.h"
#include "data/tables/world/mission_tables.h"
#include "data/text_l10n.h"
#include "engine/core_engine.h"
#include "game/fillers/figures/worldmap_spot.h"
#include "game/menu/navi_handler.h"
#include "game/menu/navi_manager.h"
#include "game/menu/navi_node_ids.h"
#include "game/scenes/place.h"
#include "game/worldmap/fishing_confirm_screen.h"
#include "game/worldmap/fishing_places.h"
#include "game/worldmap/mission_list_screen.h"
#include "game/worldmap/mission_start_screen.h"
#include "game/worldmap/party_confirmation.h"
#include "game/worldmap/worldmap_screen.h"
#include "player/status_model.h"
#include "player/user_db.h"
#include "rules/missions/game_event_helper.h"
#include "sound/effect_players.h"
#include "ui/animation/animator.h"
#include "ui/ui_mgr.h"

// From a tapped spot over its mission list to a confirmed mission, and back there after a trip to another screen.

using V = kv_ConstVars;
using Id = UIFileCID;

// --- The mission list ---

// It opens hidden, and shows when the camera has arrived.
void Worldmap_UI::ActiveMissionUI(UI_WorldmapSpot& spot) {
  constexpr int TAP = qd_SoundCategoryHelper::convert(kv_SoundFileCategoryType::Common, 3);
  kv_PlayerSe::Play(TAP);
  kv_UIMgr::INST->ckey_active<WorldMap_Mission_UI_2>(
      Id::WorldmapMissionList, this, [this, spot = kv_Ref(&spot)](WorldMap_Mission_UI_2& list) {
        list.ActiveLinkedMission(
            *spot, {this, [this](int cid, std::uint32_t event) { OnSelectedMission(cid, event, false); }},
            {this, [this] { CloseMissionUI(); }},
            {this, [this](int cid, std::uint32_t event) { OnSelectedFishing(cid, event, false); }});
        list.SetVisible_NoAnim(false);
      });
  spot.SetSpotState(UI_WorldmapSpot::STATE_CLICK);
  // The old selection goes first: if the same spot is chosen again, the reverse order would leave
  // it unselected.
  if (const kv_Ref before = SelectedSpot()) before->setSelected(false);
  spot.setSelected(true);
  m_SelectedSpot = &spot;
  m_bReservedActiveMission = true;

  // A spot at x 500 is focused as if it stood at 526.
  constexpr int ASIDE = 26;  // map units
  const kv_Vector3D& at = spot.CurPos();
  SetCameraEvent(m_view.CalcSpotFocusPos(kv_ToInt(at.x) + ASIDE, kv_ToInt(at.y), V::WORLDMAP_ZOOM_FOCUS),
                 V::WORLDMAP_ZOOM_FOCUS);
  NaviManager& nodes = NaviManager::INSTANCE();
  if (const NaviNode* const bar = nodes.GetActiveNode(NaviNodeType::SideContainer)) nodes.InactiveNode(bar->key());
}

void Worldmap_UI::onCompleteForceMoving() {
  // The camera arrives after plain zooms too; the flag marks the glide that a list waits for, and
  // is used up here.
  if (!std::exchange(m_bReservedActiveMission, false)) return;
  if (const kv_Ref spot = SelectedSpot()) ShowSpotInfo(*spot);
}

void Worldmap_UI::ShowSpotInfo(UI_WorldmapSpot& spot) {
  constexpr int TITLE_RISE = 30;
  auto* const list = kv_WakeScreen<WorldMap_Mission_UI_2>(Id::WorldmapMissionList);
  if (!list) return;
  list->setVisible(true);
  const kv_CoreControl* const title = list->GetTitleComponent();
  // A spot at 400, 300 on the screen, with a box 80 wide and a title 120 wide, puts the title at
  // 340, 350.
  const kv_Point at = m_view.WorldPosToScreenPos({spot.CurPos().x, spot.CurPos().y});
  const double half = title ? title->GetLocalBound().width / 2 : 0;
  const double below = spot.ViewAABB() ? spot.ViewAABB()->width : 0;
  list->SetTitlePos(kv_ToInt(at.x - half), kv_ToInt(at.y + below - TITLE_RISE));
}

// Takes back the look of the spot alone: m_SelectedSpot is left as it is, and SelectedSpot() still
// finds it.
void Worldmap_UI::deselectSpot() {
  const kv_Ref spot = SelectedSpot();
  if (!spot) return;
  spot->SetSpotState(UI_WorldmapSpot::STATE_IDLE);
  spot->setSelected(false);
}

void Worldmap_UI::CloseMissionUI(bool activatesMenu) {
  const kv_Ref held(this);
  deselectSpot();
  // Cleared before the next glide, whose arrival would otherwise try to show the list that closes
  // here.
  m_bReservedActiveMission = false;
  kv_UIMgr::INST->ckey_deActive(Id::WorldmapMissionList);
  SetCameraEvent(m_view.mapPoint(), V::WORLDMAP_ZOOM_DEFAULT);
  if (activatesMenu) NaviManager::INSTANCE().ActiveNode(NaviNodeId::WORLD_BAR);
}

// --- A choice in it ---

static bool isListAnimated() {
  // A list that is absent, or has no animator, counts as being at rest.
  const kv_CoreLayerUI* const list = kv_UIMgr::INST->ckey_find(Id::WorldmapMissionList);
  return list && list->animator() && list->animator()->IsPlayedAnimation();
}

void Worldmap_UI::OnSelectedMission(int missionCid, std::uint32_t gameEventId, bool skipAnimation) {
  // Late choices are dropped once the list has closed. SelectMission() itself has no such
  // condition, and can be called without a list.
  if (kv_UIMgr::INST->ckey_isActivated(Id::WorldmapMissionList)) SelectMission(missionCid, gameEventId, skipAnimation);
}

void Worldmap_UI::SelectMission(int missionCid, std::uint32_t gameEventId, bool skipAnimation) {
  if (!skipAnimation && isListAnimated()) return;
  kv_UIMgr::INST->ckey_active<WorldMap_MissionStart_UI>(
      Id::WorldmapMissionStart, this, [=, this](WorldMap_MissionStart_UI& popup) {
        popup.SetMissionInfo(missionCid, gameEventId, SelectedSpot(), {this, [this](int cid) { OnStartMission(cid); }});
      });
}

void Worldmap_UI::OnSelectedFishing(int placeCid, std::uint32_t gameEventId, bool skipAnimation) {
  if (!kv_UIMgr::INST->ckey_isActivated(Id::WorldmapMissionList) || (!skipAnimation && isListAnimated())) return;
  kv_UIMgr::INST->ckey_active<FishingConfirm_UI>(Id::FishingConfirm, this, [=, this](FishingConfirm_UI& popup) {
    popup.SetFishingInfo(placeCid, gameEventId, SelectedSpot(), {this, [this] { OnStartFishing(); }});
  });
}

// --- The confirmation ---

void Worldmap_UI::PopupConsumeAPInfo(int missionCid, kv_Call<int> start) {
  if (!isActive()) return;
  const kv_MissionExInfoType* const mission = kv_DataFactory::MissionEx().Get(missionCid);
  if (!mission) return;
  const std::string question = kv_TextL10N::INST().GetFormat(kv_ConstTIDs::WORLDMAP_CONSUME_AP,
                                                             std::to_string(mission->m_Condition.m_nEntering_Ap),
                                                             std::to_string(kv_UserDB::UserStatusModel().Energy()));
  m_confirmation.close();
  // The three answers: change the party, which is a trip to the formation screen; close; and yes.
  m_confirmation.watch(
      PartyConfirmation::open(question, {{this, [=, this] { takeTrip(NaviNodeId::FORMATION, missionCid); }},
                                         m_confirmation.closing(),
                                         {this, [=, this] { onConfirmed(missionCid, start); }}}));
}

void Worldmap_UI::onConfirmed(int missionCid, const kv_Call<int>& start) {
  constexpr int PAUSE_MS = 250;
  m_confirmation.close();
  // The lambda copies the start call, which came by reference, so it outlives this method. The map
  // may close within the 250 ms, so that is asked again.
  qd_EventHelper::DispatchEvent(PAUSE_MS, {this, [=, this] {
                                             if (isActive()) start(missionCid);
                                           }});
}

// --- Trips to another screen, from which the player returns to the same choice ---

void Worldmap_UI::takeTrip(int naviNodeCid, int missionCid) {
  const kv_Ref held(this);
  if (GamePlace::here() != GamePlace::HOME_TOWN) return;
  // Kept in members of their own, because DeActivatingCall() clears m_SelectedSpot when the map
  // closes. A mission of 0 stands for a trip from fishing.
  _selectedSpot = m_SelectedSpot;
  _selectedMissionCid = missionCid;
  NaviHandler::INSTANCE().open(naviNodeCid);
  NaviHandler::crossFade(true);
}

void Worldmap_UI::MoveToFishingEquip() { takeTrip(NaviNodeId::FISHING_TACKLE); }
void Worldmap_UI::MoveToFishingRepare() { takeTrip(NaviNodeId::FISHING_REPAIR); }
void Worldmap_UI::MoveToFishingBook() { takeTrip(NaviNodeId::FISH_BOOK); }

// Once: whatever the player does then, only another trip keeps a choice. Each step builds on the one before, and none
// comes if the map has closed meanwhile, or was opened for a quest.
void Worldmap_UI::restoreKept() {
  constexpr int LIST_MS = 50, POPUP_MS = 100, CONFIRMATION_MS = 150;
  // Runs after each refresh of the spots, so it does nothing unless a kept spot still exists and
  // no list is open.
  if (!_selectedSpot.lock() || kv_UIMgr::INST->ckey_isActivated(Id::WorldmapMissionList)) return;
  const auto later = [this](int ms, auto step) {
    qd_EventHelper::DispatchEvent(ms, {this, [this, step] {
                                         if (isActive() && m_openingQuest == 0) step();
                                       }});
  };
  // The exchange empties the member at once, so a second refresh within the 50 ms finds nothing to
  // restore.
  later(LIST_MS, [this, kept = std::exchange(_selectedSpot, {})] {
    if (const auto spot = kept.lock()) ActiveMissionUI(*spot);
  });
  // 0 came from fishing: the popup for the present fishing place is the last step then.
  const int mission = std::exchange(_selectedMissionCid, 0);
  if (mission == 0)
    return later(POPUP_MS, [this] { OnSelectedFishing(kv_FishingHelper::GetNowFishingPlaceInfo().m_cidKey, 0, true); });
  // Skips the animation check, as the list opened about 50 ms earlier may still be moving. The
  // delays all count from now: 50, 100 and 150 ms.
  later(POPUP_MS, [=, this] { OnSelectedMission(mission, GameEventHelper::GetEventID(mission), true); });
  later(CONFIRMATION_MS, [=, this] { PopupConsumeAPInfo(mission, {this, [this](int cid) { OnStartMission(cid); }}); });
}
